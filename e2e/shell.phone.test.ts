import { installPhone } from '../testing/phone'
import { expect, onPhone, open, signIn, test } from './test'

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
  await page.getByRole('dialog').getByRole('button', { name: 'Sair' }).click()
  await expect(page.getByLabel('Senha', { exact: true })).toBeVisible()
  expect(registered()).toEqual(['professor@escola.example'])

  await context.setOffline(false)
  await expect.poll(registered).toEqual([])
  await page.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(page, 'mentora')
  await expect.poll(registered).toEqual(['mentora@escola.example'])
})

test('a phone that is opened without a line, and stays open for days, shows what is new', async ({
  page,
  sample,
}) => {
  const { world } = sample
  const address = /\/api\//
  const setLine = (isOnline: boolean) =>
    page.evaluate((isOnline) => {
      Object.defineProperty(navigator, 'onLine', { value: isOnline, configurable: true })
      dispatchEvent(new Event(isOnline ? 'online' : 'offline'))
    }, isOnline)
  const main = page.getByRole('main')
  const tab = (name: string) => page.getByRole('navigation', { name: 'Áreas' }).getByRole('link', { name })
  await open(page, 'professor', '/#/mobile/courses')
  await expect(tab('Canais')).toBeVisible()

  await page.clock.install()
  await page.route(address, (route) => route.abort())
  await page.addInitScript(installPhone)
  await page.addInitScript(() =>
    Object.defineProperty(navigator, 'onLine', { value: false, configurable: true }),
  )
  await page.reload()
  await onPhone(page, (phone) => phone.happen('ready'))
  await expect(main).toContainText('Não foi possível carregar os cursos.')
  await tab('Canais').tap()
  await expect(main).toContainText('Não foi possível carregar os canais.')

  await page.unroute(address)
  await setLine(true)
  const channel = main.getByRole('link', { name: /^Planejamento/ })
  await expect(channel).toBeVisible()
  await expect.poll(() => world.pushDevices.all.map(({ token }) => token)).toEqual(['token-1'])

  const comeBackAfterDays = async () => {
    await page.clock.fastForward(3 * 24 * 60 * 60 * 1000)
    await main.tap({ position: { x: 1, y: 1 } })
  }
  await tab('Cursos').tap()
  const [course] = world.courses.where('name', 'Educação inclusiva')
  await expect(main.getByText(course.name)).toBeVisible()
  world.courses.update(course, { name: 'Educação para todos' })
  await comeBackAfterDays()
  await expect(main.getByText('Educação para todos')).toBeVisible()

  await tab('Portfólio').tap()
  await expect(main.getByText('Frações com pizza')).toBeVisible()
  world.videos.update(world.videos.where('title', 'Frações com pizza')[0], { title: 'Frações com bolo' })
  await comeBackAfterDays()
  await expect(main.getByText('Frações com bolo')).toBeVisible()

  await tab('Canais').tap()
  await expect(channel).toBeVisible()
  const [former] = world.channels.where('slug', 'planejamento')
  world.channels.update(former, { name: 'Planejamento de março' })
  await comeBackAfterDays()
  await expect(main.getByRole('link', { name: /^Planejamento de março/ })).toBeVisible()
  world.channels.update(former, { name: 'Planejamento de abril' })
  await tab('Canais').tap()
  await main.getByRole('link', { name: /^Planejamento de abril/ }).tap()

  await expect(page.getByRole('button', { name: /^Assistir a/ }).first()).toBeVisible()
  const [{ id: videoId }] = world.videos.where('title', 'Rodas de conversa com os pequenos')
  world.channelVideos.add({ channelId: former.id, videoId, createdAt: new Date() })
  await onPhone(page, (phone) =>
    phone.happen('message', { tap: 'foreground', redirect: '/channels/planejamento?videoId=4' }),
  )
  await expect(
    page.getByRole('button', { name: 'Assistir a Rodas de conversa com os pequenos' }),
  ).toBeVisible()
})
