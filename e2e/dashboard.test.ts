/*
 * Checks the widgets of the dashboard: what each role gets to see, how a widget loads or fails by
 * itself, and how hiding one is saved with the user. The names of hidden widgets are kept in
 * `excludedWidgets` of the user's row, which the tests read through `sample.world` and also change
 * there to play a second device. Delays and failures are arranged with `sample.next` before the
 * page sends the request in question.
 */
import type { Page } from '@playwright/test'
import { dialog, expect, open, test } from './test'

const widget = (page: Page, name: string) => page.getByRole('region', { name })
const tick = (page: Page, name: string) => page.getByRole('checkbox', { name })
const openMenu = (page: Page) => page.getByRole('button', { name: 'Widgets' }).click()

test('a teacher hides the channels while the server fails, and takes them back on another browser', async ({
  page,
  browser,
  sample,
  at,
}) => {
  await open(page, 'professor', '/#/dashboard')
  await expect(widget(page, 'Canais').getByRole('listitem')).toHaveCount(3)
  // Only one saving fails. The widget is hidden all the same, and the choice has to reach the
  // server later without another click.
  sample.next({ method: 'PUT', path: /user$/ }, { status: 500 })
  await openMenu(page)
  await tick(page, 'Canais').click()
  await expect(page.getByText('Não foi possível salvar os seus widgets.')).toBeVisible()
  await expect(widget(page, 'Canais')).toHaveCount(0)

  // Whatever he does next, it is tried again.
  await page.keyboard.press('Escape')
  await widget(page, 'Processos de formação').getByRole('link', { name: 'Ver todos' }).click()
  const [{ id }] = sample.world.users.where('email', 'professor@escola.example')
  // The row is read anew on every call, which lets `expect.poll` wait for a saving that happens in
  // the background.
  const saved = () => sample.world.users.get(id).excludedWidgets
  await expect.poll(saved).toEqual(['channels'])

  const other = await browser.newPage()
  // Marks how many requests there were before the second browser opens, so that the check below
  // looks only at later ones. A hidden widget must not even ask for its data.
  const asked = sample.requests.length
  await open(other, 'professor', at('horizonte', '/#/dashboard'))
  // Of his several processes there, it is the one that runs.
  await expect(
    widget(other, 'Processos de formação').getByRole('listitem').filter({ hasText: 'Alfabetização em rede' }),
  ).toContainText('% finalizado')
  await expect(widget(other, 'Canais')).toHaveCount(0)
  expect(sample.requests.slice(asked).filter(({ path }) => path.includes('followed_timeline'))).toEqual([])

  // Sent at once, the next choices would arrive before the first.
  sample.next({ method: 'PUT', path: /user$/ }, { delay: 700 })
  // The wait has to begin before the click, or a quick answer could be missed. It takes the first
  // answer to a request that mentions 'welcome'.
  const first = other.waitForResponse((answer) => Boolean(answer.request().postData()?.includes('welcome')))
  await openMenu(other)
  await tick(other, 'Bem vindo').click()
  await tick(other, 'Canais').click()
  // Starting with the channels hidden, the three clicks lead to channels and welcome, then welcome
  // alone, then nothing.
  await tick(other, 'Bem vindo').click()
  // If the later choices overtook the delayed one, the list would be empty for a moment and then
  // be filled again. Checking only after the slow answer reveals that.
  await first
  await expect.poll(saved).toEqual([])
  await other.keyboard.press('Escape')
  await widget(other, 'Canais').getByRole('link', { name: 'Rodas de conversa com os pequenos' }).click()
  await expect(dialog(other)).toContainText('Rodas de conversa com os pequenos')
  await expect(other).toHaveURL(/channels\/sala-de-aula-viva$/)
})

test('what was hidden on another device stays hidden', async ({ page, sample }) => {
  await open(page, 'professor', '/#/dashboard')
  const [{ id }] = sample.world.users.where('email', 'professor@escola.example')
  const user = () => sample.world.users.get(id)
  await expect(widget(page, 'Canais')).toBeVisible()
  // The open page doesn't know of this change. Saving its own older list would leave 'channels'
  // alone and show the welcome again.
  sample.world.users.update(user(), { excludedWidgets: ['welcome'] })
  await openMenu(page)
  await tick(page, 'Canais').click()
  await expect(tick(page, 'Bem vindo')).not.toBeChecked()
  expect(user().excludedWidgets).toEqual(['welcome', 'channels'])
})

test('each widget waits and fails by itself, and without any the page says so', async ({ page, sample }) => {
  // Both are arranged before the page opens, because the widgets load with it: one fails while the
  // other is still waiting.
  sample.next({ path: /cycles$/ }, { status: 500 })
  sample.next({ path: /followed_timeline/ }, { delay: 1000 })
  await open(page, 'mentora', '/#/dashboard')
  const cycles = widget(page, 'Processos de formação')
  await cycles.getByRole('button', { name: 'Tentar novamente' }).click()
  // She has no process of her own: it is the average of those that she mentors.
  await expect(cycles.getByRole('listitem').first()).toContainText('25.0% finalizado')
  // The list knows the cycles by now, and still opens on her own tab.
  await cycles.getByRole('link', { name: 'Ver todos' }).click()
  await expect(page).toHaveURL(/processes\/mentor$/)
  await page.goBack()
  await cycles.getByRole('link', { name: /Escrita criativa/ }).click()
  await expect(dialog(page, 'Escrita criativa')).toContainText('Rafael Tavares')
  await page.goto('/#/dashboard')
  await expect(widget(page, 'Canais').getByRole('listitem')).toHaveCount(3)

  await openMenu(page)
  // These are all the widgets that she has, so the last click leaves the page empty and brings up
  // the text.
  for (const name of ['Bem vindo', 'Ciclos de formação', 'Canais']) await tick(page, name).click()
  await expect(
    page.getByText('Não existem widgets habilitados em seu dashboard neste momento.'),
  ).toBeVisible()
})

test('who follows nothing is told where the channels are', async ({ page }) => {
  await open(page, 'admin', '/#/dashboard')
  await expect(widget(page, 'Canais')).toContainText('disponíveis no(a) Escola Horizonte.')
  await openMenu(page)
  await expect(page.getByRole('checkbox')).toHaveCount(2)
  await page.keyboard.press('Escape')
  await page.getByRole('link', { name: 'biblioteca de Canais' }).click()
  await expect(page.getByRole('heading', { name: 'Canais', level: 1 })).toBeVisible()
})
