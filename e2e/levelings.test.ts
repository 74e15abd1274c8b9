/*
 * Takes the levelings page through its whole life: building a questionnaire, closing it half done,
 * failing requests, locks, and colleagues at work on the same one. The helpers each do one step
 * and wait until the dialogs are back to the expected number, so they can be strung together. The
 * questionnaire is itself a dialog, hence one dialog means that it is open with nothing on top,
 * and none means that the list is back. Changes are checked on the page, after a reload, or in the
 * sample world.
 */
import type { Page } from '@playwright/test'
import { act, comeBack, dialog, dialogs, expect, open, test } from './test'

const address = '/#/processes/levelings'
const card = (page: Page, name: string) => page.locator('.resource-info-card').filter({ hasText: name })
const name = (page: Page) => page.getByLabel('Nome do questionário de nivelamento')
const question = (page: Page) => page.getByText('Deseja salvar as informações antes de sair da edição?')
/** The handles of the competencies, as long as no panel with questions is open. */
const mods = (page: Page) => page.locator('.outer-handler')

async function openLevelings(page: Page, login: string) {
  await open(page, login, address)
}

/**
 * Expects the list to be open. The questionnaire opens at once under its default name, which the
 * tests then use to find its card.
 */
async function create(page: Page) {
  await act(page, 'Criar processo de nivelamento').click()
  await expect(name(page)).toHaveValue('Novo nivelamento')
}

async function addMod(page: Page, title: string) {
  await act(page, 'Adicionar competência').click()
  await page.getByLabel('Título').fill(title)
  await act(page, 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
}

/**
 * `next` is the label of the question to skip to, which must exist already, or there is no such
 * option to choose.
 */
async function addQuestion(page: Page, text: string, answer: string, next?: string) {
  // The first such button on the page, so the caller has to see to it that this one belongs to the
  // right panel.
  await act(page, 'Adicionar pergunta').first().click()
  await page.getByRole('textbox', { name: 'Enunciado da Pergunta' }).fill(text)
  await act(page, 'Adicionar nova resposta').click()
  await page.getByLabel('Resposta', { exact: true }).fill(answer)
  if (next) {
    await page.getByText('avança o usuário para outra pergunta?').click()
    await page.getByLabel('Selecione uma pergunta').click()
    await page.getByRole('option', { name: next }).click()
  }
  // Looked for inside the dialog, as the questionnaire beneath stays in the page.
  await act(dialog(page), 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
}

async function addResult(page: Page, title: string, minimum: number, maximum: number) {
  await act(page, 'Adicionar resultado').last().press('Enter')
  await page.getByLabel('Nome do resultado').fill(title)
  await page.getByLabel('De', { exact: true }).fill(String(minimum))
  await page.getByLabel('Até', { exact: true }).fill(String(maximum))
  await act(dialog(page), 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
}

/**
 * For a questionnaire that can be closed without a question. An incomplete one asks first, and the
 * count would not reach 0.
 */
async function close(page: Page) {
  await act(page, 'Fechar').click()
  await expect(dialogs(page)).toHaveCount(0)
}

test('an editor builds a questionnaire in the order that she wants, and finds it again', async ({ page }) => {
  await openLevelings(page, 'editora')
  await create(page)
  for (const title of ['Leitura', 'Escrita', 'Oralidade']) await addMod(page, title)
  const end = (await act(page, 'Mover Leitura').boundingBox())!
  await act(page, 'Mover Oralidade').hover()
  await page.mouse.down()
  // Moves in 8 steps, since a drag is followed through the moves in between and a single jump may
  // pass for none.
  await page.mouse.move(end.x, end.y, { steps: 8 })
  await page.waitForTimeout(100)
  await page.mouse.up()
  // The drag has made it Oralidade, Leitura, Escrita. One step down by keyboard gives Oralidade,
  // Escrita, Leitura, so both ways of moving are covered.
  await act(page, 'Mover Leitura').press('ArrowDown')
  const order = ['Oralidade', 'Escrita', 'Leitura'].map((title) => `Mover ${title}`)
  // Reads the labels of the handles from top to bottom, as the order on the page is what counts.
  const readOrder = () => mods(page).evaluateAll((all) => all.map((one) => one.getAttribute('aria-label')))
  expect(await readOrder()).toEqual(order)

  // From the last one up: the first button is that of the panel just opened.
  for (const [title, text, answer, next] of [
    ['Leitura', 'Como você lê?', 'Em voz alta'],
    ['Escrita', 'Quando a turma escreve?', 'Todos os dias'],
    ['Oralidade', 'Quem conta histórias?', 'Ninguém', '3.1 - Como você lê?'],
  ]) {
    await page.getByText(title, { exact: true }).click()
    // The question of Leitura is made first, so that Oralidade can point to it. Its label is 3.1
    // because Leitura stands third and this is its first question.
    await addQuestion(page, text, answer, next)
  }
  // Added out of order on purpose of coverage: 90 to 100, 0 to 49 and 50 to 89 together leave no
  // score out, which is the 100% looked for after the reload.
  await addResult(page, 'Domínio', 90, 100)
  await addResult(page, 'Começo', 0, 49)
  await addResult(page, 'Avanço', 50, 89)
  // There is nothing left to add: the focus goes on to what was added last.
  await expect(act(page, 'Editar Avanço')).toBeFocused()
  await close(page)
  await act(page, 'Editar Novo nivelamento').click()
  await expect(mods(page)).toHaveCount(3)

  // A page that goes at once has no time to read.
  await name(page).fill('Linguagens')
  await page.reload()
  await act(page, 'Editar Linguagens').click()
  await expect(page.getByText('De 50 até 89 %')).toBeVisible()
  await expect(page.getByText('100%')).toBeVisible()
  expect(await readOrder()).toEqual(order)
  await page.getByText('Oralidade', { exact: true }).click()
  await act(page, 'Editar Quem conta histórias?').click()
  await expect(page.getByLabel('Selecione uma pergunta')).toHaveValue('3.1 - Como você lê?')
})

test('whoever closes an incomplete questionnaire decides what becomes of it', async ({ page, sample }) => {
  await openLevelings(page, 'editora')
  // Closes with the given answer to the question, and waits until the questionnaire is gone.
  const leave = async (answer: string) => {
    await act(page, 'Fechar').click()
    await expect(question(page)).toBeVisible()
    await act(page, answer).click()
    await expect(dialogs(page)).toHaveCount(0)
  }
  const created = card(page, 'Novo nivelamento')
  await create(page)
  // With nothing in it, leaving is enough to make the new questionnaire disappear. Once it has a
  // competency, as below, the same answer keeps it.
  await leave('Sair')
  await expect(created).toHaveCount(0)
  await create(page)
  await leave('Salvar nivelamento')
  await expect(created).toHaveCount(1)

  await create(page)
  await addMod(page, 'Leitura')
  await leave('Sair')
  await expect(created).toHaveCount(2)
  await create(page)
  await addMod(page, 'Escrita')
  await act(page, 'Fechar').click()
  // The removal fails once. The questionnaire has to stay open with its question, so that the same
  // button can be pressed again.
  sample.next({ method: 'DELETE', path: /leveling_forms/ }, { status: 500 })
  await act(page, 'Descartar e sair').click()
  await expect(page.getByText('Erro ao remover nivelamento')).toBeVisible()
  await act(page, 'Descartar e sair').click()
  await expect(dialogs(page)).toHaveCount(0)
  await expect(created).toHaveCount(2)

  await act(page, 'Editar Planejamento por projetos').click()
  await name(page).fill('Projetos')
  // This one was not made in this visit, so discarding must not delete it. The card is looked for
  // under its new name after the reload.
  await leave('Descartar e sair')

  // What a colleague has added stays.
  await create(page)
  await addMod(page, 'Leitura')
  const { levelingForms, levelingMods } = sample.world
  const levelingFormId = levelingForms.all.at(-1)!.id
  // The newest form is the one just created. With a competency from somebody else in it,
  // discarding may no longer remove it, so the count goes up to 3.
  const theirs = levelingMods.add({ levelingFormId, name: 'Oralidade', description: '', position: 2 })
  await leave('Descartar e sair')
  await expect(created).toHaveCount(3)
  // Removed behind the page's back, which brings the count down to 2 after the reload.
  levelingForms.remove(levelingForms.get(levelingFormId))
  levelingMods.remove(theirs)
  await act(page, 'Editar Tecnologia na sala de aula').click()
  await expect(name(page)).toBeVisible()
  await close(page)
  await page.reload()
  await expect(card(page, 'Projetos')).toBeVisible()
  await expect(created).toHaveCount(2)
})

test('what the server refuses stands as it did, and what was typed stays', async ({ page, sample }) => {
  await openLevelings(page, 'admin')
  await act(page, 'Editar Planejamento por projetos').click()
  await act(page, 'Adicionar competência').click()
  await page.getByLabel('Título').fill('Avaliação')
  sample.next({ method: 'POST', path: /leveling_forms/ }, { status: 500 })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Erro ao criar módulo')).toBeVisible()
  // The dialog has kept the title, so saving again is all it takes to get the third competency.
  await act(page, 'Salvar').click()
  await expect(mods(page)).toHaveCount(3)

  await act(page, 'Excluir Avaliação').click()
  sample.next({ method: 'DELETE', path: /leveling_forms/ }, { status: 500 })
  await act(page, 'Ok').click()
  await expect(page.getByText('Erro ao remover módulo')).toBeVisible()
  // The failed removal must leave the competency in the list, not take it out ahead of the answer.
  await expect(mods(page)).toHaveCount(3)

  // Made without an answer, it is no namesake of itself.
  await act(page, 'Adicionar resultado').last().click()
  await page.getByLabel('Nome do resultado').fill('Adiante')
  await page.getByLabel('De', { exact: true }).fill('60')
  await page.getByLabel('Até', { exact: true }).fill('80')
  // The rule is stored although the page sees an error, and the list soon shows it with 60 to 80.
  sample.next({ method: 'POST', path: /leveling_form_rules$/ }, { lose: true })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Erro ao salvar regra de nivelamento.')).toBeVisible()
  await expect(page.getByText('De 60 até 80 %')).toBeVisible()
  await page.getByLabel('Até', { exact: true }).fill('90')
  await act(page, 'Salvar').click()
  await expect(page.getByText('De 60 até 90 %')).toBeVisible()
  await expect(dialogs(page)).toHaveCount(1)
  // The second save has to change the stored rule from 80 to 90. A plain repeat would leave two
  // rules of that name, or be refused for the name.
  expect(sample.world.levelingFormRules.where('name', 'Adiante')).toHaveLength(1)

  // A name that is too short keeps back nothing else.
  await page.route(/leveling_forms/, (route) => route.abort())
  await name(page).fill('Pr')
  await page.getByLabel('Descrição').fill('Para os anos finais.')
  await act(page, 'Fechar').click()
  await expect(page.getByText('As últimas alterações não foram salvas.')).toBeVisible()
  await page.unroute(/leveling_forms/)
  await act(page, 'Salvar').click()
  // The description is saved by now, but the name is still too short, so the way out is to leave
  // without it.
  await act(page, 'Sair').click()
  // The card keeps its old name and has the new description.
  await expect(card(page, 'Planejamento por projetos')).toContainText('Para os anos finais.')
})

test('a questionnaire that a cycle uses is locked and stays, an unused one can go', async ({ page }) => {
  await openLevelings(page, 'admin')
  await act(page, 'Excluir Práticas de alfabetização').click()
  await expect(page.getByText('existem 3 formações que estão associadas a ele.')).toBeVisible()
  await act(page, 'OK').click()
  await act(page, 'Editar Práticas de alfabetização').click()
  await expect(page.getByText('utilizado em 3 processos de formação')).toBeVisible()
  // Two competencies would not give this count by themselves: the lock is shown at three places,
  // and none may be missing.
  await expect(page.getByLabel('Somente leitura')).toHaveCount(3)
  await close(page)
  await act(page, 'Excluir Avaliação formativa').click()
  await act(page, 'Ok').click()
  await expect(card(page, 'Avaliação formativa')).toHaveCount(0)
})

test('what a colleague does with the open questionnaire is kept, and why a change is refused is told', async ({
  page,
  sample,
}) => {
  const { cycles, levelingForms, levelingMods } = sample.world
  await openLevelings(page, 'admin')
  await act(page, 'Editar Planejamento por projetos').click()
  await expect(mods(page)).toHaveCount(2)
  const [form] = levelingForms.where('name', 'Planejamento por projetos')
  // Both changes are made while the dialog shows the old state. Saving the name must neither undo
  // the description nor bring the removed competency back.
  levelingForms.update(form, { description: 'De um colega' })
  levelingMods.remove(levelingMods.where('levelingFormId', form.id)[0])
  await name(page).fill('Projetos')
  // The name is saved without a button, so the world is asked until it arrives.
  await expect.poll(() => levelingForms.get(form.id).name).toBe('Projetos')
  expect(levelingForms.get(form.id).description).toBe('De um colega')
  await expect(mods(page)).toHaveCount(1)

  const [mod] = levelingMods.where('levelingFormId', form.id)
  await act(page, `Editar ${mod.name}`).click()
  // The same rule one level down: the title typed here and the description from the colleague must
  // both end up in the competency.
  levelingMods.update(mod, { description: 'De um colega' })
  await page.getByLabel('Título').fill('Resultados')
  await act(page, 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
  expect(levelingMods.get(mod.id)).toMatchObject({ name: 'Resultados', description: 'De um colega' })

  await act(page, 'Adicionar competência').click()
  await page.getByLabel('Título').fill('Avaliação')
  // From now on a cycle uses the questionnaire, which locks it. The open dialog doesn't know yet,
  // and its save is what gets refused.
  cycles.update(cycles.all[0], { levelingFormId: form.id })
  await act(page, 'Salvar').click()
  await expect(page.getByText('já está sendo utilizado em um processo de formação')).toBeVisible()
  await expect(page.getByLabel('Título')).toHaveValue('Avaliação')
  await act(page, 'Cancelar').click()
  // After the refusal the page shows the lock, without a reload.
  await expect(page.getByLabel(/Somente leitura/)).toHaveCount(3)

  cycles.update(cycles.all[0], { levelingFormId: null })
  levelingForms.remove(form)
  // Returning to the page makes it look again: it tells of the removal, closes the dialog and
  // drops the card.
  await comeBack(page)
  await expect(page.getByText('Projetos foi excluído por outra pessoa.')).toBeVisible()
  await expect(dialogs(page)).toHaveCount(0)
  await expect(card(page, 'Projetos')).toHaveCount(0)
})

test('a list that fails is no empty one, and only those who make cycles see it', async ({
  page,
  sample,
  at,
}) => {
  sample.next({ path: /leveling_forms$/ }, { status: 500 })
  await open(page, 'diretora', at('aurora', address))
  // The failure has to offer a retry. The invitation to create a first questionnaire belongs to
  // the list that was loaded and is empty.
  await act(page, 'Tentar novamente').click()
  await expect(page.getByText('Crie seu primeiro nivelamento')).toBeVisible()
  await expect(page.getByRole('tab', { name: 'Processos de Nivelamento' })).toHaveCount(0)

  // The address is opened directly, so the page itself must turn away a person without the right.
  await openLevelings(page, 'mentora')
  await expect(page.getByText('Você não tem permissões para acessar essa página.')).toBeVisible()
})
