import { installPhone } from '../testing/phone'
import { expect, onPhone, signIn, test } from './test'

test('inside the phone app, a message opens its page and the phone is registered for its user', async ({
  page,
  sample,
}) => {
  await page.addInitScript(installPhone)
  await page.goto('/')
  await onPhone(page, (phone) => {
    phone.happen('ready')
    phone.happen('message', { tap: 'background', redirect: '/courses' })
  })
  await signIn(page, 'professor')
  await expect(page).toHaveURL(/#\/mobile\/courses/)
  await expect.poll(() => sample.world.pushDevices.all.map(({ token }) => token)).toEqual(['token-1'])

  await onPhone(page, (phone) =>
    phone.happen('message', { aps: { alert: { title: 'Novo <i>comentário</i>', body: 'Ana & Lia' } } }),
  )
  await expect(page.getByRole('alert')).toContainText('Novo <i>comentário</i>')
  await onPhone(page, (phone) =>
    phone.happen('link', { deepLink: 'https://morvish.example/#/mobile/profile' }),
  )
  await page.getByText('Sair').click()
  await expect(page.getByLabel('Senha', { exact: true })).toBeVisible()
  await expect.poll(() => sample.world.pushDevices.all).toEqual([])
})

test('who signs out without a connection gets no more messages there once it is back', async ({
  page,
  context,
  sample,
}) => {
  const registered = () =>
    sample.world.pushDevices.all.map(({ userId }) => sample.world.users.get(userId).email)
  await page.addInitScript(installPhone)
  await page.goto('/')
  await onPhone(page, (phone) => phone.happen('ready'))
  await signIn(page, 'professor')
  await expect.poll(registered).toEqual(['professor@escola.example'])
  await page.getByText('Perfil').click()
  await expect(page.getByText('Sair')).toBeVisible()
  await context.setOffline(true)
  await page.getByText('Sair').click()
  await expect(page.getByLabel('Senha', { exact: true })).toBeVisible()
  expect(registered()).toEqual(['professor@escola.example'])

  await context.setOffline(false)
  await expect.poll(registered).toEqual([])
  await page.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(page, 'mentora')
  await expect.poll(registered).toEqual(['mentora@escola.example'])
})
