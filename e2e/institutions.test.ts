/*
 * Follows what depends on the chosen institution: colours, logo and areas change with it, survive
 * a reload, and leave nothing behind for the next person who signs in. A second group starts the
 * app with a renamed alias and checks where the old address leads.
 */
import { areas as areasOf, expect, open, signIn, test, userMenu } from './test'

test('the chosen institution decides colours, areas, rights and notifications', async ({
  page,
  sample,
  at,
}) => {
  await open(page, 'rede', at('app'))
  await page.getByRole('button', { name: 'Colégio Aurora' }).click()

  const areas = areasOf(page)
  const logo = page.getByRole('link', { name: 'Navegar para os processos.' })
  // Reads the computed styles, since the colour is a custom property of the body and the logo a
  // background image.
  const look = () =>
    logo.evaluate((element) => [
      getComputedStyle(document.body).getPropertyValue('--q-primary'),
      getComputedStyle(element).backgroundImage,
    ])
  await expect(areas).toHaveText(['Formação', 'Relatórios', 'Grupos e Usuários'])
  const aurora = await look()

  const menu = userMenu(page)
  await menu.click()
  await page.getByText('Escola Horizonte').click()
  await expect(areas).toHaveText(['Formação', 'Cursos', 'Canais'])
  const horizonte = await look()
  expect(horizonte[0]).not.toBe(aurora[0])
  expect(horizonte[1]).not.toBe(aurora[1])

  await page.reload()
  await expect(areas).toHaveText(['Formação', 'Cursos', 'Canais'])

  await menu.click()
  await page.getByText('Sair').click()
  await expect(page.getByText('rede@escola.example')).toBeVisible()
  await page.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(page, 'professor')
  await expect(areas).toHaveText(['Formação', 'Cursos', 'Canais'])
  await menu.click()
  await expect(page.getByText('Colégio Aurora')).toBeHidden()
  expect(sample.requests.length).toBeGreaterThan(0)
})

test.describe('an institution with a new alias', () => {
  // Pairs of old and new alias, separated by commas.
  test.use({ settings: { RENAMED_ALIASES: 'escola:horizonte,outra:aurora' } })

  test('is found at its old address', async ({ page, at }) => {
    // The host changes from escola to horizonte, and the old path with its query is dropped: a
    // visitor lands on the sign-in page with / as its target.
    await page.goto(at('escola', '/courses?tab=1'))
    await expect(page).toHaveURL(at('horizonte', '/#/login?redirect=/'))
  })
})
