/*
 * Tests the group picker on a page that prints the ids of ticked and unticked groups. A tick on a
 * group holds for the groups below it unless they are unticked themselves, and the tests check
 * that this survives paging, searching, saving and scrolling. Groups are added to sample.world and
 * requests rerouted before the page is opened, so that its first reading is affected too.
 */
import type { Page } from '@playwright/test'
import { act, expect, kitTest as test } from './test'

const box = (page: Page, name: string) => page.getByRole('checkbox', { name, exact: true })

test('each line shows what the lists of ticked and unticked groups say', async ({ page, sample }) => {
  const idOf = (name: string) => sample.world.groups.where('name', name)[0].id
  const [first, ...others] = sample.world.groups.where('parentId', idOf('Oficinas'))
  const chosen = page.getByRole('region', { name: 'Escolhidos' }).locator('output')
  const removed = page.getByRole('region', { name: 'Retirados' }).locator('output')

  await page.goto('/#/GroupPickers')
  await act(page, 'Escolher').click()
  await box(page, 'Oficinas').click()
  await act(page, 'Abrir Oficinas').click()
  await box(page, first.name).click()
  await expect(box(page, others[0].name)).toBeChecked()
  await expect(box(page, 'Oficinas')).toBeChecked({ indeterminate: true })
  await act(page, 'Mostrar mais de Oficinas').click()
  await expect(box(page, others.at(-1)!.name)).toBeChecked()
  // Only the exception is listed: the other workshops owe their tick to 'Oficinas', even the last,
  // which came into view after the click.
  await expect(removed).toHaveText(String(first.id))

  await act(page, 'Pesquisar').click()
  await page.keyboard.type('turma')
  await box(page, 'Turma única').click()
  // The word boundary keeps an id such as 7 from matching the end of 17.
  await expect(chosen).toHaveText(new RegExp(`\\b${idOf('Turma única')}$`))
  await box(page, 'Selecionar esta página').click()
  await page.getByRole('button', { name: /Selecionar todos os \d+ grupos/ }).click()
  await expect(page.getByText('grupos da pesquisa estão selecionados.')).toBeVisible()
  await act(page, 'Salvar').click()

  await act(page, 'Escolher').click()
  await expect(box(page, 'Turma única')).toBeChecked()
  await expect(box(page, 'Oficinas')).toBeChecked({ indeterminate: true })
  await expect(box(page, 'Coordenação')).not.toBeChecked()
  for (const name of ['Ensino Fundamental', 'Anos iniciais', 'Alfabetização'])
    await act(page, `Abrir ${name}`).click()
  await expect(box(page, 'Turma de apoio')).toBeChecked()
  await act(page, 'Abrir Oficinas').click()
  await expect(box(page, first.name)).not.toBeChecked()
  await expect(box(page, others[0].name)).toBeChecked()
})

test('the boxes of a search are those of its newest answer, and go with the tree', async ({
  page,
  sample,
}) => {
  const { groups } = sample.world
  const [team] = groups.where('name', 'Turma da tarde')
  // Fifteen copies, ids 1000 to 1014, under the same parent. With 6 groups that the sample already
  // has for 'turma' they make the 21 that are selected below.
  for (let id = 1000; id < 1015; id++) groups.add({ ...team, id, name: `Turma ${id}` })
  await page.goto('/#/GroupPickers')
  await act(page, 'Filtrar por grupos').click()
  for (const name of ['Ensino Fundamental', 'Anos iniciais', 'Alfabetização'])
    await act(page, `Abrir ${name}`).click()
  await expect(box(page, 'Turma 1014')).toBeVisible()

  let answer = () => {}
  sample.next({ path: /groups$/ }, { until: new Promise<void>((resolve) => (answer = resolve)) })
  await act(page, 'Pesquisar').click()
  // The wait starts before the typing, so the request cannot slip by. Once it is out and held, the
  // newer search for 'turma' is answered first.
  const asked = page.waitForRequest(/unidade/)
  await page.keyboard.type('unidade')
  await asked
  await page.getByPlaceholder('Nome do grupo ou equipe').fill('turma')
  await expect(box(page, 'Turma 1000')).toBeVisible()
  const late = page.waitForResponse(/unidade/)
  answer()
  // Only when the old answer has arrived in full can the steps below show that it did not replace
  // the newer boxes.
  await (await late).finished()

  await box(page, 'Selecionar esta página').click()
  await page.getByRole('button', { name: /Selecionar todos os 21 grupos/ }).click()
  await act(page, 'Pesquisar').click()
  await expect(box(page, 'Turma única')).toBeChecked()
  await box(page, 'Ensino Fundamental').click()
  await expect(box(page, 'Ensino Fundamental')).not.toBeChecked()
  await expect(box(page, 'Turma 1014')).not.toBeChecked()
  // Each id from 1000 to 1014 contains '10', so one left behind would show.
  await expect(page.getByRole('region', { name: 'Escolhidos' }).locator('output')).not.toContainText('10')
})

test('of thousands of groups those in view are drawn, and show a tick on all', async ({ page, sample }) => {
  const [{ id: parentId }] = sample.world.groups.where('name', 'Oficinas')
  const [workshop] = sample.world.groups.where('parentId', parentId)
  for (let number = 1000; number < 4000; number++)
    sample.world.groups.add({ ...workshop, id: number, name: `Turma ${number}` })
  // Asks for 4000 groups at a time, so the 3000 new ones fit in one answer. The pattern takes the
  // brackets plain or encoded and keeps them as found: page%5Bsize%5D=50 becomes
  // page%5Bsize%5D=4000.
  await page.route(/groups\?/, (route) =>
    route.continue({
      url: route
        .request()
        .url()
        .replace(/(page\[size\]|page%5Bsize%5D)=\d+/, '$1=4000'),
    }),
  )
  await page.goto('/#/GroupPickers')
  await act(page, 'Escolher').click()
  await act(page, 'Abrir Oficinas').click()
  await box(page, 'Oficinas').click()
  // The wheel scrolls what is under the pointer, hence the hover.
  await page.getByRole('treeitem').first().hover()
  await page.mouse.wheel(0, 100_000)
  const lines = page.getByRole('treeitem').filter({ hasText: /Turma 2/ })
  await expect(lines.first().getByRole('checkbox')).toBeChecked()
  expect(await page.getByRole('treeitem').count()).toBeLessThan(200)
})
