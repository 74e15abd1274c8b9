/*
 * Tests the settings page for groups, and the picker that can add them, against slow and failing
 * answers and changes made by others. openGroups signs in and opens the page, line finds one group
 * in the tree, and scrollToEnd brings in a long tree to its end. The tests change groups through
 * the page or straight in sample.world, and several reload to compare the tree with what the
 * server holds. Answers set up with sample.next have to be queued before the step that asks for
 * them.
 */
import { devices, type Page } from '@playwright/test'
import { act, comeBack, expect, open, test } from './test'

async function openGroups(page: Page, login = 'admin', address = '/#/settings/groups') {
  await open(page, login, address)
}

/**
 * The name must be the whole text of an element, so 'Coordenação' does not find 'Coordenação
 * pedagógica'.
 */
const line = (page: Page, name: string) =>
  page.getByRole('treeitem').filter({ has: page.getByText(name, { exact: true }) })

async function scrollToEnd(page: Page, count: number) {
  const lines = page.getByRole('treeitem')
  // More lines appear as the end comes into view, so each try hovers the line that is last by now,
  // scrolls, and looks for the count for 300 ms. It repeats until the count is exact or 10 seconds
  // are over; too many lines fail as well as too few.
  await expect(async () => {
    await lines.last().hover()
    await page.mouse.wheel(0, 2000)
    await expect(lines).toHaveCount(count, { timeout: 300 })
  }).toPass({ timeout: 10_000 })
  return lines.allInnerTexts()
}

test('on a slow line no group goes missing, whatever is opened or deleted', async ({ page, sample }) => {
  await openGroups(page)
  await expect(line(page, 'Ensino Fundamental')).toBeVisible()
  // Counted before anything is deleted, hence the top.length - 1 further down.
  const top = sample.world.groups.where('institutionId', 1).filter(({ parentId }) => !parentId)
  // Queued once the tree is visible, so the first load does not use them up. The openings and the
  // deletion then overlap with answers that are 400 ms late.
  for (let index = 0; index < 6; index++) sample.next({ method: 'GET', path: /groups$/ }, { delay: 400 })

  await act(page, 'Abrir Ensino Fundamental').click()
  await act(page, 'Abrir Oficinas').click()
  await act(page, 'Deletar Unidade Afogados').click()
  await act(page, 'Sim, excluir').click()
  await expect(page.getByText('Unidade Afogados foi excluído com sucesso.')).toBeVisible()
  await expect(line(page, 'Anos iniciais')).toBeVisible()
  // With this branch closed, the lines of level 2 are those of 'Oficinas' alone.
  await act(page, 'Fechar Ensino Fundamental').click()
  const more = act(page, 'Mostrar mais de Oficinas')
  await more.click()
  await expect(more).toHaveCount(0)
  await expect(page.getByRole('treeitem', { level: 2 })).toHaveCount(25)

  await act(page, 'Fechar Oficinas').click()
  const lines = await scrollToEnd(page, top.length - 1)
  await page.reload()
  // The tree that was changed while in use must equal, line by line, the one read afresh.
  expect(await scrollToEnd(page, top.length - 1)).toEqual(lines)
})

test('whoever joins a team is counted there, and the team is renamed as it is typed', async ({
  page,
  browser,
  sample,
}) => {
  const phone = await browser.newContext({ ...devices['iPhone 13'], locale: 'pt-BR' })
  const visitor = await phone.newPage()
  await visitor.goto(sample.links.publicCycle)
  await visitor.getByLabel('Seu nome').fill('Zélia Prado')
  await visitor.getByLabel('Seu email').fill('zelia.prado@escola.example')
  await visitor.getByLabel('Seu cpf').pressSequentially('12345678909')
  await visitor.getByLabel('Senha de acesso').fill('segredo1')
  await visitor.getByLabel('Selecione um grupo').click()
  await visitor.getByRole('option', { name: 'Turma da tarde' }).click()
  await visitor.getByRole('button', { name: 'CRIAR MEU PERFIL E COMEÇAR' }).click()
  await expect(visitor.getByRole('heading', { name: 'Alfabetização em rede' })).toBeVisible()
  await phone.close()

  await openGroups(page)
  const ancestors = ['Ensino Fundamental', 'Anos iniciais', 'Alfabetização']
  for (const name of ancestors) await act(page, `Abrir ${name}`).click()
  // The newcomer counts in each group above the team: 16 now, and 15 once removed again.
  for (const name of ancestors) await expect(line(page, name)).toContainText('16 participantes ativos')

  await act(page, 'Editar Turma da tarde').click()
  const editor = page.getByRole('dialog')
  await expect(editor.getByRole('row', { name: /Zélia Prado/ })).toBeVisible()
  const name = editor.getByLabel('Nome da equipe')
  await name.fill('Turma ')
  // The name is stored without its trailing space. If the reading below put that 'Turma' into the
  // field, typing '3B' would give 'Turma3B'.
  await expect.poll(() => sample.world.groups.where('name', 'Turma')).toHaveLength(1)
  const read = page.waitForResponse(
    (response) => response.request().method() === 'GET' && /groups\/\d+$/.test(response.url()),
  )
  await comeBack(page)
  await (await read).finished()
  // One frame gives the page time to draw what it has read before the typing goes on.
  await page.evaluate(() => new Promise(requestAnimationFrame))
  await page.keyboard.type('3B')
  await expect(name).toHaveValue('Turma 3B')
  await editor.getByRole('button', { name: 'Pesquisar' }).click()
  await page.keyboard.type('prado')
  await expect(editor.getByRole('row')).toHaveCount(2)
  await act(page, 'Remover Zélia Prado').click()
  sample.next({ method: 'DELETE', path: /users/ }, { status: 500 })
  await act(page, 'Sim, remover').click()
  await expect(page.getByText('Erro ao excluir participante. Tente novamente')).toBeVisible()
  await act(page, 'Sim, remover').click()
  await expect(editor.getByText('Nenhum participante encontrado.')).toBeVisible()
  // The question and the row are gone, and focus must still be inside the editor, or keyboard
  // users would lose their place.
  await expect(editor.locator(':focus')).toHaveCount(1)
  // The alert is still there, and leaves it in reach.
  await act(page, 'Fechar').click({ timeout: 2000 })

  await expect(line(page, 'Turma 3B')).toContainText('1 participante ativo')
  await page.reload()
  for (const name of ancestors) await act(page, `Abrir ${name}`).click()
  for (const name of ancestors) await expect(line(page, name)).toContainText('15 participantes ativos')
  await expect(line(page, 'Turma 3B')).toContainText('1 participante ativo')
})

test('a name that the server refuses is asked about before it is given up', async ({ page, sample }) => {
  await openGroups(page)
  await act(page, 'Editar Coordenação').click()
  const name = page.getByLabel('Nome da equipe')
  await expect(name).toHaveValue('Coordenação')
  sample.next({ method: 'PUT', path: /groups/ }, { status: 500 })
  // Two refusals for three attempts: the first brings up the question, the second meets the first
  // 'Salvar', and the second 'Salvar' goes through.
  sample.next({ method: 'PUT', path: /groups/ }, { status: 500 })
  await name.fill('Coordenação pedagógica')
  await act(page, 'Fechar').click()
  await expect(page.getByText('As últimas alterações não foram salvas.')).toBeVisible()
  await act(page, 'Salvar').click()
  await expect(page.getByText('As últimas alterações não foram salvas.')).toBeVisible()
  await act(page, 'Salvar').click()
  await expect(line(page, 'Coordenação pedagógica')).toBeVisible()
})

test('whoever closes the editor at once hears that the group was refused', async ({ page, sample }) => {
  await openGroups(page)
  // The half second lets Escape close the editor before the refusal arrives, so the message cannot
  // depend on the dialog.
  sample.next({ method: 'POST', path: /groups$/ }, { status: 500, delay: 500 })
  await act(page, 'Adicionar grupo em Escola Horizonte').click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByText('Erro ao criar grupo.')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('what a colleague has deleted leaves the tree, and its editor closes', async ({ page, sample }) => {
  const remove = (name: string) => sample.world.groups.remove(sample.world.groups.where('name', name)[0])
  await openGroups(page)
  await act(page, 'Editar Mentoria').click()
  const name = page.getByLabel('Nome da equipe')
  await expect(name).toHaveValue('Mentoria')
  // Taken from the store while its editor is open, so the save of the new name meets a group that
  // is gone. The message uses the old name, not the one just typed.
  remove('Mentoria')
  await name.fill('Mentoria da rede')
  await act(page, 'Fechar').click()
  await expect(page.getByText('Mentoria foi excluído por outra pessoa.')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(line(page, 'Mentoria')).toHaveCount(0)

  // Here the group is gone before its deletion is asked for, and the line must leave the tree all
  // the same.
  remove('Turma única')
  await act(page, 'Deletar Turma única').click()
  await act(page, 'Sim, excluir').click()
  await expect(line(page, 'Turma única')).toHaveCount(0)
})

test('a group that is made in a picker can be ticked there, though it is empty', async ({ page }) => {
  await openGroups(page, 'admin', '/#/processes/all')
  await act(page, 'Editar Laboratório de ciências').click()
  await act(page, 'Adicionar grupo em Oficinas').click()
  await page.getByLabel('Nome do grupo', { exact: true }).fill('Ateliês')
  // The editor was opened from the picker, so last() closes the editor and leaves the picker open
  // for the tick.
  await act(page, 'Fechar').last().click()
  await page.getByRole('checkbox', { name: 'Ateliês' }).click()
  await expect(act(page, 'Salvar')).toBeEnabled()
})

test('a new institution begins with its first group, once the server can be reached', async ({
  page,
  sample,
  at,
}) => {
  sample.next({ method: 'GET', path: /groups$/ }, { status: 503 })
  await openGroups(page, 'diretora', at('aurora', '/#/settings/groups'))
  await expect(page.getByText('Não foi possível carregar os grupos.')).toBeVisible()
  // A failed load must not pass for an institution without groups, which is what this invitation
  // is for.
  await expect(page.getByText('Organize sua conta em grupos e equipes')).toHaveCount(0)
  await act(page, 'Tentar novamente').click()
  await act(page, 'Organizar minha conta').click()
  await act(page, 'Adicionar grupo em Colégio Aurora').click()
  await page.getByLabel('Nome do grupo', { exact: true }).fill('Ensino Médio')
  await act(page, 'Fechar').click()
  await expect(line(page, 'Ensino Médio')).toContainText('Nenhum participante')
  await page.reload()
  await expect(line(page, 'Ensino Médio')).toBeVisible()
})
