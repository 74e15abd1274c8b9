/*
 * Checks the switches for notifications, both those of an institution and those of a single user.
 * Answers are delayed or refused through `sample.next` to show the order in which changes are
 * saved, and what becomes of a switch that was moved too early. The stored result is read from
 * `sample.world.notificationPreferences`.
 */
import type { Page } from '@playwright/test'
import { comeBack, expect, open, test } from './test'

const toggle = (page: Page, name: string) => page.getByRole('checkbox', { name })
/**
 * The same label appears on the institution's page and on the user's, after 'Push: ' or 'Email: '.
 */
const video = 'Um vídeo novo em um canal que você segue'

test('users choose among what administrators have sent, and hear of what was not saved', async ({
  page,
  browser,
  sample,
  at,
}) => {
  await open(page, 'admin', at('horizonte', '/#/institution/notifications'))
  // Sent at once, the second change would arrive before the first.
  sample.next({ method: 'PUT', path: /notifications/ }, { delay: 500 })
  await toggle(page, `Push: ${video}`).click()
  await toggle(page, `Push: ${video}`).click()
  await toggle(page, `Email: ${video}`).click()
  // A function, so that polling reads the stored preference anew.
  const saved = () => sample.world.notificationPreferences.all[0]
  // Push goes off and on again, and email goes off. The first request must nevertheless carry the
  // state after the first click alone: push off, email still on.
  await expect.poll(saved).toMatchObject({ email: false, push: true })
  // The server knows the kind by the type.
  expect(sample.requests.find(({ method }) => method === 'PUT')!.body).toEqual({
    data: { type: 'new_channel_video', attributes: { push: false, email: true } },
  })
  await page.reload()
  await expect(toggle(page, `Email: ${video}`)).not.toBeChecked()
  await expect(toggle(page, `Push: ${video}`)).toBeChecked()

  // A page from `browser` has its own cookies, so the teacher's session stays apart from the
  // administrator's.
  const other = await browser.newPage()
  await open(other, 'professor', at('horizonte', '/#/user/notifications'))
  const push = toggle(other, `Push: ${video}`)
  await expect(push).toBeChecked()
  // Email was switched off for the institution, so the user isn't offered it at all.
  await expect(toggle(other, `Email: ${video}`)).toHaveCount(0)
  // The delay leaves time to see the switch move at once, before the refusal moves it back.
  sample.next({ method: 'PUT', path: /notifications/ }, { status: 500, delay: 200 })
  await push.click()
  await expect(push).not.toBeChecked()
  await expect(other.getByText('Não foi possível salvar a configuração de notificação.')).toBeVisible()
  await expect(push).toBeChecked()
})

test('a change counts where it was made, and a refused one takes no other along', async ({
  page,
  sample,
  at,
}) => {
  await open(page, 'admin', at('horizonte', '/#/institution/notifications'))
  // The refusal is still pending when email is switched and the tab is left. Push stays on because
  // it was refused, and email is saved nonetheless.
  sample.next({ method: 'PUT', path: /notifications/ }, { status: 500, delay: 500 })
  await toggle(page, `Push: ${video}`).click()
  await toggle(page, `Email: ${video}`).click()
  await page.getByRole('tab', { name: 'Configurações' }).click()
  await expect(page.getByText('Não foi possível salvar a configuração de notificação.')).toBeVisible()
  await expect
    .poll(() => sample.world.notificationPreferences.all[0])
    .toMatchObject({ email: false, push: true })
})

test('a switch leaves the other one as a colleague has it by now, and shows that', async ({
  page,
  sample,
  at,
}) => {
  await open(page, 'admin', at('horizonte', '/#/institution/notifications'))
  // The page must have loaded email as on before a colleague turns it off, or it would know the
  // new state already.
  await expect(toggle(page, `Email: ${video}`)).toBeChecked()
  const { notificationPreferences: preferences } = sample.world
  preferences.update(preferences.all[0], { email: false })
  await toggle(page, `Push: ${video}`).click()
  await expect(toggle(page, `Email: ${video}`)).not.toBeChecked()
  // Had the click sent what the page showed, email would be on again.
  expect(preferences.all[0]).toMatchObject({ email: false, push: false })

  preferences.update(preferences.all[0], { push: true })
  // Nothing is clicked this time: coming back is enough to show the colleague's change.
  await comeBack(page)
  await expect(toggle(page, `Push: ${video}`)).toBeChecked()
})

test('preferences that cannot be loaded are no empty list', async ({ page, sample, at }) => {
  sample.next({ path: /users\/\d+\/notifications$/ }, { status: 500 })
  await open(page, 'professor', at('horizonte', '/#/user/notifications'))
  // The button takes the place of a list, so a failure can't be mistaken for having no
  // preferences.
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(toggle(page, `Email: ${video}`)).toBeChecked()
})
