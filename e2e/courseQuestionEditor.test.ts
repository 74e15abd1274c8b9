import type { Locator, Page } from '@playwright/test'
import { act, comeBack, dialog, dialogs, expect, open, test } from './test'

const panel = (page: Page, name: string) =>
  page.getByRole('button', { name }).and(page.locator('.panel-toggle'))
const feedback = (page: Page) => dialog(page).getByLabel('Feedback', { exact: true })
const answers = (page: Page) => dialog(page).getByLabel('Resposta', { exact: true })

/** A question with four answers, in a course that is being taught. */
async function show(page: Page) {
  await open(page, 'editora', '/#/courses')
  await act(page, 'Editar Alfabetização na prática').click()
  await panel(page, 'Sons, sílabas e letras').click()
  await panel(page, 'Uma criança escreve').click()
}

test('four answers that were changed stay with a failing server, and are all saved at the second try', async ({
  page,
  sample,
}) => {
  await show(page)
  await act(page, 'Editar Alfabética').click()
  await expect(answers(page).nth(2)).toBeFocused()
  for (const [index, field] of (await feedback(page).all()).entries())
    await field.fill(`Veja a lição ${index}.`)

  sample.next({ method: 'PATCH', path: /\/choices\/\d+$/ }, { status: 500 })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Não foi possível atualizar a atividade.')).toBeVisible()
  await expect(feedback(page).last()).toHaveValue('Veja a lição 3.')
  await act(dialog(page), 'Fechar').click()
  await expect(page.getByText('As últimas alterações não foram salvas.')).toBeVisible()
  await page.keyboard.press('Escape')

  const sent: string[] = []
  page.on('request', (request) => void (request.method() === 'PATCH' && sent.push(request.url())))
  await act(page, 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
  expect(sent).toHaveLength(1)
  await page.reload()
  await show(page)
  for (const [index, name] of ['Pré-silábica', '2 Silábica', 'Alfabética', 'Ainda nenhuma'].entries()) {
    await panel(page, name).click()
    await expect(page.getByText(`Veja a lição ${index}.`)).toBeVisible()
  }
})

test('what is begun in a dialog, and left, changes nothing for learners', async ({ page, sample }) => {
  await show(page)
  const texts = () => {
    const [{ questionId }] = sample.world.choices.where('text', 'Pré-silábica')
    return sample.world.choices
      .where('questionId', questionId)
      .map(({ text, percent }) => `${text} ${percent}`)
  }
  const before = texts()
  await act(page, 'Excluir Silábica').click()
  await expect(dialog(page)).toContainText('Esta resposta não pode ser excluída')
  await act(page, 'Ok').click()

  await act(page, 'Editar Pré-silábica').click()
  await answers(page).first().fill('')
  await expect(dialog(page)).toContainText('Preencha a resposta.')
  await act(page, 'Adicionar nova resposta').click()
  await expect(answers(page)).toHaveCount(5)
  await expect(answers(page).first()).toHaveValue('')
  await page.getByRole('radio', { name: 'Resposta correta' }).last().check()
  await act(page, 'Excluir resposta B').click()
  await expect(dialog(page)).toContainText('Esta resposta não pode ser excluída')
  await act(page, 'Ok').click()
  await page.getByRole('radio', { name: 'Resposta correta' }).nth(1).check()
  await act(page, 'Excluir resposta D').click()
  sample.next({ method: 'DELETE', path: /\/choices\/\d+$/ }, { status: 500 })
  await act(page, 'Ok').click()
  await expect(page.getByText('Erro ao remover resposta.')).toBeVisible()
  await expect(act(page, 'Excluir resposta D')).toBeFocused()
  await act(dialog(page), 'Fechar').click()
  await act(page, 'Descartar').click()
  await expect(dialogs(page)).toHaveCount(1)
  await expect.poll(texts).toEqual(before)
})

test('the last answer of a question that learners are at stays, and says why', async ({ page, sample }) => {
  const { choices, questions } = sample.world
  const [{ id, questionId }] = choices.where('text', 'Copiar o alfabeto')
  questions.update({ id: questionId }, { title: 'Sons < letras' })
  const [other, ...rest] = choices.where('questionId', questionId).filter((choice) => choice.id !== id)
  for (const choice of rest) choices.remove(choice)
  await open(page, 'editora', '/#/courses')
  await act(page, 'Editar Alfabetização na prática').click()
  await panel(page, 'Sons, sílabas e letras').click()
  await panel(page, 'Quais destas atividades').click()
  await expect(page.getByText('Sons < letras')).toBeVisible()
  const expectHeld = async () => {
    await expect(dialog(page)).toContainText('não conseguem concluir a atividade')
    await act(page, 'Ok').click()
  }
  await act(page, 'Excluir Copiar o alfabeto').click()
  // A colleague is faster.
  choices.remove(other)
  await act(page, 'Ok').click()
  await expect(page.getByText('não conseguem concluir a atividade')).toBeVisible()
  await act(page, 'Cancelar').click()
  await act(page, 'Excluir Copiar o alfabeto').click()
  await expectHeld()
  await act(page, 'Editar Copiar o alfabeto').click()
  await act(page, 'Excluir resposta 1').click()
  await expectHeld()
})

test('an answer that was made unheard of never gets to learners', async ({ page, sample }) => {
  await show(page)
  const [{ questionId }] = sample.world.choices.where('text', 'Alfabética')
  const untold = () => sample.world.choices.where('questionId', questionId).filter(({ text }) => !text).length
  const lose = async () => {
    sample.next({ method: 'POST', path: /\/choices$/ }, { lose: true })
    await act(page, 'Adicionar nova resposta').click()
    await expect(page.getByText('Não foi possível criar nova opção de resposta.')).toBeVisible()
    await expect(answers(page)).toHaveCount(sample.world.choices.where('questionId', questionId).length)
  }
  await act(page, 'Editar Alfabética').click()
  await lose()
  await act(page, 'Adicionar nova resposta').click()
  await expect(answers(page)).toHaveCount(5)
  expect(untold()).toBe(1)
  await answers(page).last().fill('Silábico-alfabética')
  await act(page, 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
  await act(page, 'Editar Alfabética').click()
  await lose()
  await act(dialog(page), 'Fechar').click()
  await expect.poll(untold).toBe(0)
})

test('an answer that a colleague adds stays, and what was typed into one that is gone can be copied', async ({
  page,
  sample,
}) => {
  const { choices } = sample.world
  await show(page)
  const [{ questionId, ...stored }] = choices.where('text', 'Alfabética')
  const untold = () => choices.where('questionId', questionId).filter(({ text }) => !text)
  await act(page, 'Editar Alfabética').click()
  const theirs = choices.add({ questionId, text: '', percent: 0, position: 9 })
  await act(page, 'Adicionar nova resposta').click()
  await expect.poll(untold).toHaveLength(2)
  await comeBack(page)
  await expect(answers(page)).toHaveCount(6)
  await act(dialog(page), 'Fechar').click()
  await expect.poll(untold).toEqual([theirs])
  choices.remove(theirs)

  await act(page, 'Editar Alfabética').click()
  await feedback(page).nth(2).fill('Veja a lição.')
  choices.remove(stored)
  await act(page, 'Salvar').click()
  await expect(dialog(page)).toContainText('Veja a lição.')
  await act(page, 'Ok').click()
  await act(page, 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
})

test('a question that a colleague has deleted holds nobody', async ({ page, sample }) => {
  await show(page)
  await act(page, 'Editar Alfabética').click()
  await feedback(page).last().fill('Veja a lição.')
  const [{ questionId }] = sample.world.choices.where('text', 'Alfabética')
  const { courseCardId } = sample.world.questions.get(questionId)
  sample.world.courseCards.remove(sample.world.courseCards.get(courseCardId!))
  sample.next({ method: 'PATCH', path: /\/choices\/\d+$/ }, { status: 500 })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Este item foi excluído por outra pessoa.')).toBeVisible()
  await expect(dialog(page)).toContainText('Veja a lição.')
  await act(page, 'Ok').click()
  await expect(dialogs(page)).toHaveCount(1)
})

test('no other answer goes while one is being removed', async ({ page, sample }) => {
  await show(page)
  await act(page, 'Editar Alfabética').click()
  await feedback(page).last().fill('Veja a lição.')
  let save = () => {}
  const until = new Promise<void>((resolve) => (save = resolve))
  sample.next({ method: 'PATCH', path: /\/choices\/\d+$/ }, { until })
  await act(page, 'Excluir resposta A').click()
  await act(page, 'Ok').click()
  await expect(dialogs(page)).toHaveCount(2)
  await act(page, 'Excluir resposta C').click()
  save()
  await expect(answers(page)).toHaveCount(3)
  await expect(answers(page).nth(1)).toHaveValue('Alfabética')
  expect(sample.world.choices.where('text', 'Pré-silábica')).toEqual([])
})

test('questions of every kind are made by keyboard alone, and judged as their editor wants it', async ({
  browser,
  baseURL,
  page,
  sample,
}) => {
  test.slow()
  const press = async (target: Locator, ...keys: string[]) => {
    await target.focus()
    for (const key of keys.length ? keys : ['Enter']) await page.keyboard.press(key)
  }
  const type = async (target: Locator, text: string) => {
    await target.focus()
    await page.keyboard.type(text)
  }
  const save = async () => {
    await press(act(dialog(page), 'Salvar'))
    await expect(dialogs(page)).toHaveCount(1)
  }
  const add = async (kind: string, text: string) => {
    await press(act(page, 'Criar atividade'))
    if (kind === 'Formulário') await press(act(page, kind))
    else {
      await press(act(page, 'Questão'))
      await press(act(page, kind))
    }
    await type(dialog(page).getByRole('textbox', { name: /^Enunciado/ }), text)
  }
  const addAnswer = async (text: string) => {
    const count = await answers(page).count()
    await press(act(page, 'Adicionar nova resposta'))
    await expect(answers(page)).toHaveCount(count + 1)
    await expect(answers(page).last()).toBeFocused()
    await page.keyboard.type(text)
  }

  await open(page, 'editora', '/#/courses')
  await press(act(page, 'Criar novo curso'))
  const name = dialog(page).getByLabel('Nome do curso')
  await press(name, 'Control+A')
  await page.keyboard.type('Ritmo na sala')
  await press(page.getByRole('radio', { name: 'Todos os usuários da organização' }), 'Space')
  await press(page.getByRole('switch', { name: 'Refazer atividade' }), 'Space')
  await press(page.getByRole('combobox', { name: 'Máximo de tentativas' }), 'Enter', 'ArrowDown', 'Enter')
  await press(page.getByRole('checkbox', { name: /^Mostrar feedback/ }), 'Space')
  await press(act(page, 'Criar novo módulo'))
  await type(dialog(page).getByLabel('Título'), 'Compasso')
  await save()
  await press(panel(page, 'Compasso'))

  await add('Múltipla escolha', 'Quantos tempos tem a valsa?')
  await type(answers(page), 'Dois')
  await addAnswer('Três')
  await press(page.getByRole('radio', { name: 'Resposta correta' }).last(), 'Space')
  await press(page.getByRole('switch', { name: 'Recorrência' }), 'Space')
  await press(page.getByRole('switch', { name: 'Comentários' }), 'Space')
  await press(page.getByRole('checkbox', { name: 'Os comentários serão obrigatórios' }), 'Space')
  await save()

  await add('V ou F', 'O que vale para o ritmo?')
  await type(answers(page), 'O silêncio faz parte dele.')
  await press(page.getByRole('radio', { name: 'V', exact: true }), 'Space')
  await save()

  await add('Nivelamento', 'Você canta com a turma?')
  await type(answers(page), 'Sempre')
  await addAnswer('Às vezes')
  await press(page.getByRole('slider').last(), 'ArrowLeft', 'ArrowLeft')
  await save()

  await add('Relacionar alternativas', 'De que família é cada um?')
  await type(answers(page).first(), 'Cordas')
  await type(answers(page).last(), 'Violão')
  await press(page.getByRole('combobox', { name: 'Item de resposta' }), 'Enter', 'ArrowDown', 'Enter')
  await save()

  await add('Checklist', 'O que marca o tempo?')
  await type(answers(page), 'Pandeiro')
  await press(page.getByRole('checkbox', { name: 'Deve ser marcada' }), 'Space')
  await save()

  await add('Aberta', 'Que cantiga a turma conhece?')
  await save()

  await add('Formulário', 'Planeje uma roda.')
  await type(answers(page).first(), 'Cantiga')
  await type(answers(page).last(), 'Duração')
  await save()

  await press(act(page, 'Mover De que família é cada um?'), 'ArrowUp')
  await press(panel(page, 'Quantos tempos'))
  await press(act(page, 'Mover Três'), 'ArrowUp')
  await press(act(page, 'Editar Dois'))
  await expect(answers(page).last()).toBeFocused()
  await expect(answers(page).last()).toHaveValue('Dois')
  await type(feedback(page).last(), 'Conte comigo: um, dois, três.')
  await save()
  await press(page.getByRole('switch', { name: 'Publicar Compasso' }), 'Space')
  await press(page.getByRole('switch', { name: 'O curso não está publicado' }), 'Space')
  await expect(page.getByRole('switch', { name: 'O curso está publicado' })).toBeEnabled()

  const { id } = sample.world.courses.where('name', 'Ritmo na sala')[0]
  const learner = await (await browser.newContext({ baseURL })).newPage()
  const go = (name: string | RegExp) => act(learner, name).click()
  await open(learner, 'professor', `/#/courses/${id}`)
  await expect(learner.getByRole('radio').first()).toHaveAccessibleName(/Três/)
  await learner.getByRole('radio', { name: /Dois/ }).check()
  await go('Enviar resposta')
  await expect(learner.getByText('Conte comigo')).toBeVisible()
  await expect(learner.getByText('Você tem mais 2 tentativas')).toBeVisible()
  await go('Refazer')
  await learner.getByRole('radio', { name: /Três/ }).check()
  await go('Enviar resposta')
  await go(/^Próximo/)
  await go('Voltar e comentar')
  await learner.keyboard.type('Dancei com a turma.')
  await learner.keyboard.press('Enter')
  await expect(learner.getByText('Dancei com a turma.')).toBeVisible()
  await go(/^Próximo/)

  await learner.getByRole('radio', { name: 'V' }).check()
  await go('Enviar resposta')
  await go(/^Próximo/)
  await learner.getByRole('listitem').filter({ hasText: 'Violão' }).getByRole('button').click()
  await dialog(learner).getByRole('radio').check()
  await go('Enviar resposta')
  await go(/^Próximo/)
  await learner.getByRole('radio', { name: /Às vezes/ }).check()
  await go('Enviar resposta')
  await go(/^Próximo/)
  await learner.getByRole('checkbox', { name: /Pandeiro/ }).check()
  await go('Enviar resposta')
  await go(/^Próximo/)
  await learner.getByRole('textbox', { name: 'Resposta' }).fill('Ciranda, cirandinha')
  await go('Enviar resposta')
  await go(/^Próximo/)
  await learner.getByRole('textbox').fill('Dez minutos')
  await go('Enviar resposta')
  await go(/^Próximo/)
  await act(learner, /^Aproveitamento/).click()
  await expect(learner.getByText('98%')).toBeVisible()
  await expect(learner.getByText('100%', { exact: true })).toHaveCount(4)
})
