import { dialog, expect, kitTest, open, test } from './test'

test('a manager follows hundreds of teachers, and writes to a mentor', async ({ page, sample }) => {
  const { world } = sample
  const [{ id: cycleId }] = world.cycles.where('name', 'Escrita criativa')
  const [process] = world.growthProcesses.where('cycleId', cycleId)
  for (let id = 1001; id <= 1300; id++)
    world.growthProcesses.add({ ...process, id, mentorId: null, status: 'available' })

  // Nothing else is hers.
  const [{ id: other }] = world.cycles.where('name', 'Docência compartilhada')
  for (const row of world.invitedGroups.where('cycleId', other)) world.invitedGroups.remove(row)

  await open(page, 'gestora', '/#/processes/turma/manager')
  await expect(page.getByRole('heading', { name: 'TURMA' })).toBeVisible()
  const people = page.getByRole('region', { name: 'Professores' })
  await expect(people).toContainText('1 - 10 de 306')
  await people.getByRole('combobox', { name: 'Exibir' }).click()
  await page.getByRole('option', { name: 'Todos' }).click()
  await expect(people).toContainText('1 - 306 de 306')
  // Only those in sight are drawn.
  expect(await people.locator('tbody tr').count()).toBeLessThan(100)

  await people.getByRole('button', { name: 'Filtrar' }).click()
  await page.getByRole('checkbox', { name: 'Não iniciado' }).click()
  await expect(people.getByRole('button', { name: /^Opções de/ })).toHaveCount(6)
  await page.getByRole('checkbox', { name: 'Em andamento' }).click()
  await expect(people).toContainText('Nenhum professor encontrado.')
  await page.getByRole('button', { name: 'Limpar filtros' }).click()
  await page.keyboard.press('Escape')
  const search = people.getByPlaceholder('Professor ou mentor')
  await search.fill('cecí')
  await expect(people.getByRole('button', { name: /^Opções de/ })).toHaveCount(6)

  await page.getByRole('button', { name: 'Opções de Cecília Nogueira' }).click()
  await page.getByText('Mensagem ao mentor').click()
  await page.getByLabel('Digite sua mensagem').fill('Bom trabalho!')
  await page.getByRole('button', { name: 'Enviar', exact: true }).click()
  await expect(page.getByText('Mensagem enviada com sucesso.')).toBeVisible()
})

kitTest('a mentor takes a teacher over, who goes from one table to the other', async ({ page, sample }) => {
  await page.goto('/?user=mentora#/OldCycleLists')
  await page.getByRole('button', { name: 'Acompanhar Observação em rede' }).click()
  const [taken, free] = [0, 1].map((index) => page.locator('.processes-table').nth(index))
  await expect(taken).toContainText('1 - 5 de 19')
  await expect(free).toContainText('1 - 5 de 26')
  await free
    .getByRole('button', { name: /^Associar-se ao processo/ })
    .first()
    .click()
  await page.getByRole('button', { name: 'Sim, associar-me' }).click()
  await expect(taken).toContainText('1 - 5 de 20')
  await expect(free).toContainText('1 - 5 de 25')
  await expect(page.getByRole('region', { name: 'Mentores' })).toHaveCount(0)

  const order = () =>
    sample.requests
      .filter(({ path }) => path.endsWith('/processes'))
      .at(-1)!
      .query.get('sort')
  for (const sort of [/^-.*name,scheduled_to$/, /^scheduled_to$/, /^[^-]*name,scheduled_to$/]) {
    await taken.getByRole('columnheader', { name: 'Professor' }).click()
    await expect.poll(order).toMatch(sort)
  }
})

kitTest('a group narrows the tables of a cycle down, and its mentors', async ({ page }) => {
  await page.goto('/#/OldCycleLists')
  await page.getByRole('button', { name: 'Acompanhar Observação em rede' }).click()
  const [taken, free] = [0, 1].map((index) => page.locator('.processes-table').nth(index))
  const mentors = page.getByRole('region', { name: 'Mentores' })
  await expect(mentors.getByRole('button', { name: /^Opções de/ })).toHaveCount(2)
  await taken.getByRole('button', { name: 'Filtrar por grupos' }).click()
  const groups = dialog(page, 'Filtrar por grupos')
  await groups.getByRole('checkbox', { name: 'Ensino Fundamental' }).click()
  await groups.getByRole('button', { name: 'Filtrar', exact: true }).click()
  for (const table of [free, taken]) await expect(table.locator('tbody tr')).toHaveCount(1)
  await expect(mentors.getByRole('button', { name: /^Opções de/ })).toHaveCount(1)

  // What was ticked and cancelled is forgotten.
  await expect(groups).toHaveCount(0)
  await free.getByRole('button', { name: 'Filtrar por grupos' }).click()
  await groups.getByRole('checkbox', { name: 'Oficinas' }).click()
  await groups.getByRole('button', { name: 'Cancelar' }).click()
  await expect(groups).toHaveCount(0)
  await taken.getByRole('button', { name: 'Filtrar por grupos' }).click()
  await expect(groups.getByRole('checkbox', { name: 'Ensino Fundamental' })).toBeChecked()
  await expect(groups.getByRole('checkbox', { name: 'Oficinas' })).not.toBeChecked()
})

kitTest('a participant finds what is open in a team, and begins once more', async ({ page, sample }) => {
  await page.goto('/?user=professor#/OldCycleLists')
  await page.getByLabel('Aba').selectOption('Professor: finalizados')
  await expect(page.getByRole('link', { name: /^Ver resultado/ })).toHaveCount(3)
  await page.getByLabel('Aba').selectOption('Professor: em andamento')
  await page.getByRole('button', { name: 'Acessar Alfabetização em rede' }).click()
  const cycle = page.getByRole('dialog', { name: 'Nome do ciclo: Alfabetização em rede' })
  await expect(cycle.getByRole('article')).toHaveCount(4)
  await cycle.getByRole('button', { name: 'Iniciar novo' }).dblclick()
  await expect(page).toHaveURL(/#\/cycle\/\d+$/)
  expect(
    sample.requests.filter(({ method, path }) => method === 'POST' && path.endsWith('/processes')),
  ).toHaveLength(1)
})
