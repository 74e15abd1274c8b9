import { expect, open, test } from './test'

const home = '/processes/mentored'

/** What is typed, where it leads, and the title there. */
const addresses: Record<string, [string, string, string][]> = {
  admin: [
    ['/courses/99999', '/courses', 'Cursos'],
    ['/cycle/99999/preview', '/processes/all', 'Processos de formação'],
    ['/courses/99999/users', '/courses', 'Cursos'],
    ['/processes/evaluations/99999/preview', '/processes/all', 'Processos de formação'],
    ['/reports/courses/99999/users/99999', '/reports/courses', 'Relatórios'],
    ['/cycle/99999/courses', '/processes/all', 'Processos de formação'],
    ['/channels/99999', '/channels', 'Canais'],
    ['/institution', '/institution/configuration', 'Configurações da sua organização'],
    ['/settings', '/settings/users', 'Configurações'],
    ['/nest', '/courses', 'Cursos'],
    ['/dashboard', '/dashboard', 'Dashboard'],
    ['/user', '/user/gallery', 'Helena Albuquerque'],
  ],
  professor: [
    ['/courses/6/users/6/evaluation', '/courses', 'Cursos'],
    ['/cycle/8', home, 'Processos de formação'],
    ['/courses/6/users', '/courses', 'Cursos'],
    ['/reports/formations/11/feedback', home, 'Processos de formação'],
    ['/channels', '/channels', 'Canais'],
    ['/settings/groups', home, 'Processos de formação'],
    ['/user/favorites', '/user/favorites', 'Rafael Tavares'],
    ['/nada/aqui', home, 'Processos de formação'],
  ],
}

for (const [login, table] of Object.entries(addresses))
  test(`${login} types addresses, and each leads to a page that may be read`, async ({ page }) => {
    await open(page, login, '/#/user/profile')
    for (const [typed, end, title] of table)
      await test.step(typed, async () => {
        await page.goto(`/#${typed}`)
        await expect(page).toHaveURL(`/#${end}`)
        await expect(page.getByRole('heading', { level: 1, name: title }).first()).toBeVisible()
      })
  })
