import { act, dialog, expect, open, test } from './test'

test('schools and mentors have searches of their own, and each opens to its people', async ({
  page,
  sample,
}) => {
  const { users } = sample.world
  users.update(users.where('name', 'Telma Abrantes')[0], { name: null })
  await open(page, 'admin', '/#/reports/activities')
  const rows = page.locator('tbody tr')
  await act(page, 'Próxima página').click()
  await expect(rows).toHaveCount(3)
  await act(page, 'Pesquisar').click()
  await page.getByPlaceholder('Nome').fill('agua')
  await expect(rows).toHaveText([/Unidade Água Fria/])
  await page.getByRole('link', { name: 'Detalhar Unidade Água Fria' }).click()
  const school = dialog(page, 'Detalhamento da Escola')
  await expect(school.getByText('Unidade Água Fria / Equipe Água Fria, noite').first()).toBeVisible()
  await expect(school.getByText('--', { exact: true })).toBeVisible()
  await act(school, 'Fechar').click()
  await expect(rows).toHaveText([/Unidade Água Fria/])

  // What is still being typed is lost with its list.
  await page.getByPlaceholder('Nome').fill('boa')
  await act(page, 'MENTORES').click()
  await expect(page.getByRole('img', { name: /^1 mentoria: \d+ participantes, / })).toBeVisible()
  await page.waitForTimeout(800)
  await expect(rows).toHaveCount(10)
  await page.getByRole('link', { name: 'Detalhar Eduardo Nakamura' }).click()
  const mentor = dialog(page, 'Detalhamento do Mentor')
  await expect(mentor.locator('tbody tr')).toHaveCount(3)
  await act(mentor, 'Pesquisar').click()
  await mentor.getByPlaceholder('Nome').fill('ninguém')
  await expect(mentor.getByText('Nenhum resultado encontrado')).toBeVisible()
  await page.goBack()
  await expect(rows).toHaveCount(10)

  await page.goto('/#/reports/activities/99999/mentors')
  await expect(page).toHaveURL(/reports\/activities$/)
  await expect(page.getByRole('dialog')).toHaveCount(0)

  // Whoever has gone on to another page stays there.
  const isRefused = page.waitForResponse(/mentor_activity_details/)
  sample.next({ path: /mentor_activity_details$/ }, { status: 404, delay: 1500 })
  await page.getByRole('link', { name: 'Detalhar Eduardo Nakamura' }).click()
  await act(mentor, 'Fechar').click()
  await page.getByText('Geral', { exact: true }).click()
  await isRefused
  await page.waitForTimeout(300)
  await expect(page).toHaveURL(/reports\/general$/)

  await page.getByText('Atividades', { exact: true }).click()
  await page.getByRole('link', { name: 'Detalhar Unidade Água Fria' }).click()
  await expect(school).toBeVisible()
  await page.reload()
  await expect(dialog(page, 'Detalhamento da Escola: Unidade Água Fria')).toBeVisible()
})

test('other institutions have neither the tab nor the page', async ({ page, at }) => {
  await open(page, 'diretora', at('aurora', '/#/reports/activities'))
  await expect(page).toHaveURL(/processes/)
  await page.goto(at('aurora', '/#/reports/general'))
  await expect(page.getByText('Canais').last()).toBeVisible()
  await expect(page.getByText('Atividades', { exact: true })).toHaveCount(0)
})
