/*
 * Works on the questions and results of one questionnaire, on the kit page and not in the whole
 * app. The tests mix three sources of change: what is typed in the dialog, what the server refuses
 * or delays, and what a colleague does in the sample world meanwhile. The rule behind them is that
 * typed text stays until it is saved or dropped by choice, and that cancelling removes nothing
 * that belongs to somebody else.
 */
import type { Page } from '@playwright/test'
import { act, dialog, dialogs, expect, kitTest as test } from './test'

const statement = (page: Page) => page.getByRole('textbox', { name: 'Enunciado da Pergunta' })
/**
 * Counts from 0 in the order of the dialog, so index 1 is answer B.
 */
const answer = (page: Page, index: number) => page.getByLabel('Resposta', { exact: true }).nth(index)

const question = 'Como você escolhe um recurso digital para a aula?'

test.beforeEach(({ page }) => page.goto('/#/LevelingSections'))

test('results cover every score once, and stay as typed when the server refuses them', async ({
  page,
  sample,
}) => {
  const results = page.getByRole('region', { name: 'Resultados do nivelamento' })
  const add = results.getByRole('button', { name: 'Adicionar resultado' })
  const type = async (name: string, from: string, to: string) => {
    await page.getByLabel('Nome do resultado').fill(name)
    await page.getByLabel('De', { exact: true }).fill(from)
    await page.getByLabel('Até', { exact: true }).fill(to)
  }
  await expect(add).toBeDisabled()
  // Opens a gap: 60% stay covered, and only then can a result be added. The range from 40 to 79
  // fills it up to 100% further down.
  await act(page, 'Excluir Uso frequente').click()
  await expect(results).toContainText('60%')

  await add.click()
  // Wrong on both counts: the name matches Primeiros passos apart from its capitals, and 39
  // already belongs to another range.
  await type('primeiros PASSOS', '39', '79')
  await expect(dialog(page)).toContainText('Já existe uma regra com o mesmo nome')
  await expect(dialog(page)).toContainText('incluido em um intervalo existente.')
  await expect(act(page, 'Salvar')).toBeDisabled()
  await type('Uso diário', '40', '79')
  sample.next({ path: /rules$/ }, { status: 500 })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Erro ao salvar regra de nivelamento.')).toBeVisible()
  await act(page, 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(0)
  // The order matters too: the new result stands between its neighbours by score, not at the end.
  await expect(results).toContainText(/100%.*Primeiros passos.*Uso diário\s*De 40 até 79 %.*Referência/)
  await expect(add).toBeDisabled()
})

test('a new question skips ahead after a reload, and one without a text is gone', async ({ page }) => {
  const add = act(page, 'Adicionar pergunta').first()
  const questions = page.locator('.outer-handler')
  await expect(add).toBeVisible()
  const count = await questions.count()
  await add.click()
  await expect(questions).toHaveCount(count + 1)
  // The question is in the list as soon as the dialog opens, so cancelling has to take it out
  // again.
  await act(page, 'Cancelar').click()
  await expect(questions).toHaveCount(count)

  await add.click()
  await statement(page).fill('Você grava aulas?')
  await expect(act(page, 'Salvar')).toBeDisabled()
  await act(page, 'Adicionar nova resposta').click()
  await expect(answer(page, 0)).toBeFocused()
  await page.keyboard.type('Nunca')
  await page.getByLabel('Justificativa da resposta').fill('Então siga adiante.')
  await page.getByText('Esta alternativa avança').click()
  await page.getByLabel('Selecione uma pergunta').click()
  // Kept as text, since the same words must turn up after the reload, in the list and in the
  // dialog.
  const target = (await page.getByRole('option').last().textContent())!
  await page.getByRole('option').last().click()
  await act(page, 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(0)

  await page.reload()
  await page.getByText('Você grava aulas?').click()
  await page.getByText('Nunca').click()
  await expect(page.getByText('avança para a questão:')).toBeVisible()
  await expect(page.getByText(target)).toBeVisible()
  await act(page, 'Editar Nunca').click()
  await expect(answer(page, 0)).toBeFocused()
  await expect(page.getByLabel('Selecione uma pergunta')).toHaveValue(target)
})

test('what a colleague adds to a new question stays, and what is typed into an answer that is gone can be copied', async ({
  page,
  sample,
}) => {
  const { choices, questions } = sample.world
  await act(page, 'Adicionar pergunta').first().click()
  await expect(statement(page)).toBeVisible()
  // The question just added is the last one in the world, although its dialog is still open and
  // nothing has been typed.
  const theirs = { questionId: questions.all.at(-1)!.id, text: 'Às vezes', percent: 100, position: 1 }
  const { id } = choices.add(theirs)
  await act(page, 'Cancelar').click()
  await expect(dialogs(page)).toHaveCount(0)
  // Cancelling would remove an empty question, but this one now holds the answer of a colleague,
  // so it stays.
  await expect(act(page, 'Editar')).toBeVisible()
  expect(choices.get(id)).toMatchObject(theirs)

  await act(page, `Editar ${question}`).click()
  await answer(page, 1).fill('Pergunto aos colegas.')
  const [{ questionId }] = choices.where('text', 'A partir do que a turma precisa aprender.')
  // Removes the answer that is being edited as index 1. Its text is then shown in a message, from
  // which it can be copied.
  choices.remove(choices.where('questionId', questionId)[1])
  await expect(page.getByText('Pergunto aos colegas.')).toBeVisible()
  await act(page, 'Ok').click()
  // Now the question itself goes, and the same is expected of its statement.
  questions.remove(questions.get(questionId))
  await statement(page).fill('Como você escolhe?')
  await expect(dialog(page)).toContainText('Como você escolhe?')
  await act(page, 'Ok').click()
  await expect(dialogs(page)).toHaveCount(0)
})

test('what the server refuses stays in the dialog, and what is cancelled stays on the server', async ({
  page,
  sample,
}) => {
  const edit = act(page, `Editar ${question}`)
  await edit.click()
  await statement(page).fill('Como você escolhe?')
  await answer(page, 1).fill('Pergunto aos colegas.')
  sample.next({ path: /choices\/\d+$/ }, { status: 422 })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Não foi possível salvar a questão.')).toBeVisible()
  await expect(statement(page)).toHaveText('Como você escolhe?')
  await expect(answer(page, 1)).toHaveValue('Pergunto aos colegas.')

  // Typed while an answer is being removed, it stays, and is saved with the rest. So does what a colleague has settled.
  const [best] = sample.world.choices.where('text', 'A partir do que a turma precisa aprender.')
  // The colleague changes the percentage and the editor the text of the same answer. The save has
  // to keep both, so the text goes out without the old percentage.
  sample.world.choices.update(best, { percent: 70 })
  // Half a second is the time in which the next steps act, while the removal of C is still under
  // way.
  sample.next({ path: /choices\/\d+$/ }, { delay: 500 })
  await act(page, 'Excluir resposta C').click()
  await act(page, 'Ok').click()
  // No other one goes in its place.
  await act(page, 'Excluir resposta A').click()
  await answer(page, 0).fill('Pelo objetivo da aula.')
  // Two answers are left: C is gone, and the click on A in the meantime has removed nothing.
  await expect(answer(page, 2)).toHaveCount(0)
  await expect(answer(page, 0)).toHaveValue('Pelo objetivo da aula.')
  await act(page, 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(0)
  expect(sample.world.choices.get(best.id)).toMatchObject({ text: 'Pelo objetivo da aula.', percent: 70 })

  // Emptied, each keeps the text that it had. A new answer without one goes.
  await act(page, 'Editar Como você escolhe?').click()
  await act(page, 'Adicionar nova resposta').click()
  await expect(answer(page, 2)).toBeFocused()
  // Nor does it take along what a colleague has begun.
  const theirs = sample.world.choices.add({
    questionId: best.questionId,
    text: '',
    percent: 100,
    position: 9,
  })
  await answer(page, 1).fill('')
  // Emptying the answer sets something going during which Cancel is disabled. The next line waits
  // for its end.
  await expect(act(page, 'Cancelar')).toBeDisabled()
  await expect(act(page, 'Cancelar')).toBeEnabled()
  await statement(page).fill('')
  await expect(act(page, 'Salvar')).toBeDisabled()
  await act(page, 'Cancelar').click()
  // The two old answers and the empty one of the colleague. The editor's own empty answer is gone.
  await expect.poll(() => sample.world.choices.where('questionId', best.questionId)).toHaveLength(3)
  sample.world.choices.remove(theirs)
  await page.reload()
  await page.getByText('Como você escolhe?').click()
  await expect(page.locator('.inner-handler ~ * > .title')).toHaveText([
    'Pelo objetivo da aula.',
    'Pergunto aos colegas.',
  ])
})
