import { expect, kitTest as test } from './test'

test.beforeEach(({ page }) => page.goto('/#/DialogSelectMultipleResources'))

test('people picked by hand and by keyboard, on several pages and in several searches, are those that the page gets', async ({
  page,
}) => {
  await page.getByRole('region', { name: 'Páginas de 20' }).getByRole('button').click()
  const search = page.getByLabel('Procurar participantes')
  const list = page.getByRole('listbox', { name: 'Adicionar participantes' })
  const person = (name: string) => list.getByRole('option', { name })
  await expect(person('Adriana Lopes')).toBeVisible()

  // By keyboard, into the second page.
  await expect(search).toBeFocused()
  for (const key of ['ArrowDown', 'ArrowDown', 'Space', 'ArrowDown', 'Space', 'End'])
    await page.keyboard.press(key)
  await expect(person('Gabriela Moura')).toBeAttached()
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Space')
  await expect(page.getByText('3 participantes selecionados')).toBeVisible()

  // By hand, in a search.
  await search.fill('tavares')
  await person('Rafael Tavares').click()
  await search.fill('aline')
  await expect(person('Aline Cardoso')).toHaveAttribute('aria-selected', 'true')
  await person('Aline Cardoso').click()
  await search.fill('')
  await expect(person('Adriana Lopes')).toHaveAttribute('aria-selected', 'true')

  await page.getByRole('button', { name: 'Salvar' }).click()
  await expect(list).toBeHidden()
  await expect(page.getByRole('status')).toHaveText('Adriana Lopes, Murilo Antunes, Rafael Tavares')
})

test('5,000 people stand under their initials, and a new one among them is shown', async ({ page }) => {
  await page.getByRole('region', { name: '5.000 de uma vez' }).getByRole('button').click()
  const list = page.getByRole('listbox')
  await expect(list.getByRole('option', { name: 'Adélia Alencar Alencar' })).toBeInViewport()

  await list.press('End')
  await expect(list.getByRole('group', { name: 'Z' }).getByRole('option').last()).toHaveText(
    'Zélia Jardim Jardim',
  )
  await page.getByRole('button', { name: 'Novo participante' }).click()
  await expect(list.getByRole('option', { name: 'Nova Pessoa 5001', selected: true })).toBeInViewport()
})
