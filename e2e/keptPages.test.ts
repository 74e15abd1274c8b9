/*
 * Plays two tabs of one browser against each other, with sign-outs and changes of account in
 * between. The tabs share a context, and thus their session, so each change made in one must show
 * in the other, even on a page that the browser brings back from its memory.
 */
import { findChromium } from '../tools/install.js'
import { areas, expect, open, signIn, test, userMenu } from './test'

// The browser keeps pages for its Back button, as it does for people. Only a whole one can.
test.use({
  launchOptions: async ({ launchOptions }, use) =>
    use({
      ...launchOptions,
      executablePath: findChromium(),
      ignoreDefaultArgs: ['--disable-back-forward-cache'],
    }),
})

test('a morning on one device: nobody meets what belongs to another', async ({
  page,
  context,
  sample,
  at,
}) => {
  // Looks up the name in the world, to compare it with the label of the user menu.
  const nameOf = (login: string) => {
    const [{ name }] = sample.world.users.where('email', `${login}@escola.example`)
    return new RegExp(name!)
  }
  const add = { name: 'Adicionar escala' }
  const other = await context.newPage()
  await open(page, 'admin', '/#/processes/scales')
  await expect(page.getByRole('button', add)).toBeVisible()
  await other.goto('/#/processes/scales')
  await expect(other.getByRole('button', add)).toBeVisible()

  await userMenu(page).click()
  await page.getByText('Sair').click()
  // Nothing is done in the second tab: it has to notice the sign-out by itself.
  await expect(other.getByRole('button', { name: 'Entrar', exact: true })).toBeVisible()
  await page.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(page, 'professor')
  await expect(userMenu(page)).toHaveAccessibleName(nameOf('professor'))
  await other.reload()
  await expect(userMenu(other)).toHaveAccessibleName(nameOf('professor'))

  // Leaves the app for a plain picture, so that the browser can keep the page as the professor saw
  // it.
  await page.goto(at('aurora', '/pictures/aurora-icon.svg'))
  await userMenu(other).click()
  await other.getByText('Sair').click()
  await other.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(other, 'rede')
  await other.getByRole('button', { name: 'Colégio Aurora' }).click()
  await expect(areas(other)).toHaveText(['Formação', 'Relatórios', 'Grupos e Usuários'])

  // The kept page returns with its old state, and must then show the account that signed in
  // meanwhile in the other tab.
  await page.goBack()
  await expect(userMenu(page)).toHaveAccessibleName(nameOf('rede'))
  await expect(areas(page)).toHaveText(['Formação', 'Relatórios', 'Grupos e Usuários'])
})
