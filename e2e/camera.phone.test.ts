import type { Sample } from '../sample/server'
import { installPhone, type Phone } from '../testing/phone'
import type { UploadOrder } from '../src/platform/shell'
import { expect, onPhone, signIn, test } from './test'

/** What the phone does while the app is closed. */
async function send({ url, parameters, fileField }: UploadOrder, sample: Sample) {
  const form = new FormData()
  for (const [name, value] of Object.entries(parameters)) form.append(name, value)
  form.append(fileField, new Blob(['0123456789']), 'aula.mp4')
  const { pathname } = new URL(url)
  expect((await fetch(`${sample.url}${pathname}`, { method: 'POST', body: form })).ok).toBe(true)
}

test('a lesson recorded in the phone app arrives with its name, though the app is closed meanwhile', async ({
  page,
  sample,
}) => {
  sample.media.transcodingTime = 0
  await page.addInitScript(installPhone)
  await page.goto('/')
  await onPhone(page, (phone) => {
    phone.happen('ready')
    phone.getConnection = () => 'cellular'
  })
  await signIn(page, 'professor')
  await page.getByRole('link', { name: 'Portfólio' }).click()
  await page.getByRole('button', { name: 'Adicionar mídia' }).click()
  await page.getByText('Gravar novo vídeo').click()
  await page.getByRole('button', { name: 'Gravar', exact: true }).click()
  await page.getByRole('button', { name: 'Usar meus dados móveis' }).click()
  await page.getByLabel('Título').fill('Horta na escola')
  await page.getByRole('button', { name: 'Subir vídeo' }).click()
  const orders = () =>
    onPhone(page, ({ asked }) => asked.flatMap(([name, order]) => (name === 'startUpload' ? [order] : [])))
  await expect.poll(orders).toHaveLength(1)
  const [order] = (await orders()) as UploadOrder[]

  await page.goto('about:blank')
  await send(order, sample)
  // The phone tells of it as soon as the app listens, before the session is open.
  sample.next({ path: '/user' }, { delay: 2000 })
  await page.goto('/')
  await page.evaluate((id) => {
    const phone = window.phoneShell as Phone
    phone.happen('ready')
    phone.happen('success', { id })
  }, order.id)
  await page.getByRole('link', { name: 'Portfólio' }).click()
  await expect(page.getByRole('button', { name: 'Assistir a Horta na escola' })).toBeVisible()
})
