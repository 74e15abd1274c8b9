import { devices, type Locator, type Page } from '@playwright/test'
import { act, dialog, dialogs, expect, open, skipTimeUntil, test } from './test'

/** Tabs on until this has the focus. */
async function reach(page: Page, control: Locator) {
  await control.first().waitFor()
  for (let step = 0; step < 60; step++) {
    if (await control.evaluateAll((found) => found.includes(document.activeElement as HTMLElement))) return
    await page.keyboard.press('Tab')
  }
  throw new Error(`The keyboard doesn't reach ${control}`)
}

async function press(page: Page, control: Locator, key = 'Enter') {
  await reach(page, control)
  await page.keyboard.press(key)
}

const row = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
const nameField = (page: Page) => dialog(page).getByLabel('Nome', { exact: true })
const address = (page: Page) => page.getByTitle('Alterar o slug do canal')
const save = (page: Page) => act(dialog(page), 'Salvar')
test('the first channel of a school is made and deleted by keyboard', async ({
  page,
  browser,
  sample,
  at,
}) => {
  await open(page, 'secretaria', at('ipe', '/#/channels'))
  await expect(page.getByRole('heading', { name: 'Crie seu primeiro canal' })).toBeVisible()
  await press(page, act(page, 'Criar canal'))
  await expect(nameField(page)).toBeFocused()
  await page.keyboard.type('Horta da Ipê')
  await press(page, dialog(page).getByLabel('Descrição'), 'Space')
  await page.keyboard.type('O que plantamos e o que colhemos.')
  await press(page, act(page, 'Galeria'))
  await press(page, act(dialog(page), 'Cancelar'))
  for (const choice of ['Somente eu', 'Público - Todos os usuários da organização'])
    await press(page, page.getByRole('radio', { name: choice }), 'Space')
  await expect(address(page)).toHaveText('ipe/channels/horta-da-ipe')

  // The server has made it all the same.
  sample.next({ method: 'POST', path: /channels$/ }, { lose: true })
  await press(page, save(page))
  await expect(page.getByText('Houve algum problema ao salvar os dados do canal.')).toBeVisible()
  await expect(nameField(page)).toHaveValue('Horta da Ipê')
  await expect(save(page)).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.getByText('Você adicionou o canal Horta da Ipê à sua conta')).toBeVisible()
  await expect(row(page, 'Horta da Ipê')).toContainText('O que plantamos e o que colhemos.')
  expect(sample.world.channels.where('name', 'Horta da Ipê')).toHaveLength(1)

  const phone = await (await browser.newContext({ ...devices['iPhone 13'] })).newPage()
  await open(phone, 'secretaria', at('ipe', '/#/channels'))
  await expect(phone.getByRole('link', { name: 'Horta da Ipê' })).toBeVisible()
  await phone.context().close()

  await press(page, act(page, 'Opções de Horta da Ipê'))
  await press(page, act(page, 'Excluir'))
  await expect(dialog(page)).toContainText('Horta da Ipê')
  await press(page, act(dialog(page), 'Excluir'))
  await expect(page.getByRole('heading', { name: 'Crie seu primeiro canal' })).toBeVisible()
  await expect(page.getByText('O canal Horta da Ipê foi excluído com sucesso.')).toBeVisible()
})

test('a private channel is there for those who were invited, and for nobody else', async ({
  page,
  browser,
  baseURL,
  sample,
}) => {
  await open(page, 'editora', '/#/channels')
  await act(page, 'Criar canal').click()
  await nameField(page).fill('Sala dos professores')
  await dialog(page).getByLabel('Descrição').fill('Só entre nós.')
  await act(page, 'Cor').click()
  await act(dialog(page), 'Cancelar').click()

  const invite = async (choice: string, names: string[]) => {
    await page.getByText(choice, { exact: true }).click()
    for (const name of names) {
      await dialog(page)
        .getByLabel(/^Procurar/)
        .fill(name)
      await dialog(page).getByRole('option', { name }).click()
    }
    await save(page).click()
  }
  const chip = (name: string) => act(page, `Opções de ${name}`)
  await invite('Somente usuários convidados', ['Rafael Tavares', 'Aline Cardoso'])
  await invite('Privado - Somente usuários convidados', ['Adriana Lopes', 'Bruna Camargo', 'Camila Rezende'])
  await chip('Adriana Lopes').click()
  await page.getByText('Remover convidado').click()
  await act(dialog(page), 'Remover').click()
  await expect(chip('Adriana Lopes')).toHaveCount(0)
  await save(page).click()
  await expect(dialogs(page)).toHaveCount(0)
  const [{ slug, adminIds, inviteeIds }] = sample.world.channels.where('name', 'Sala dos professores')
  expect([adminIds.length, inviteeIds.length]).toEqual([2, 2])

  const visit = async (login: string, path: string) => {
    const visitor = await (await browser.newContext({ baseURL })).newPage()
    await open(visitor, login, path)
    return visitor
  }
  const invited = await visit('professor', '/#/channels')
  await expect(row(invited, 'Sala dos professores')).toBeVisible()
  const other = await visit('adriana.lopes', `/#/channels/${slug}`)
  await expect(row(other, 'Sala de aula viva')).toBeVisible()
  await expect(other).toHaveURL(/#\/channels$/)
  await expect(row(other, 'Sala dos professores')).toHaveCount(0)
})

test('a renamed channel gets the video that was on its way there', async ({ page, sample }) => {
  const { media, world } = sample
  media.transcodingTime = 60_000
  await page.clock.install()
  await open(page, 'editora', '/#/channels')
  await page.getByRole('link', { name: 'Ver canal Planejamento' }).click()
  await act(page, 'Adicionar vídeos').click()
  const chooser = page.waitForEvent('filechooser')
  await act(page, 'Upload de arquivo').click()
  await (await chooser).setFiles({ name: 'semana.mp4', mimeType: 'video/mp4', buffer: Buffer.alloc(1000) })
  await expect.poll(() => world.videos.where('title', 'semana.mp4')).toHaveLength(1)

  await act(page, 'Opções de Planejamento').click()
  await act(page, 'Editar Canal').click()
  await nameField(page).fill('Boas vindas')
  // Half a name has no address yet.
  await expect(save(page)).toBeDisabled()
  await skipTimeUntil(page, address(page).getByText('boas-vindas-2'))
  await address(page).click()
  const slug = dialog(page).getByLabel('Slug do canal')
  await slug.fill('boas-vindas')
  await skipTimeUntil(page, page.getByText('Este slug já está sendo usado por outro canal.'))
  await expect(save(page)).toBeDisabled()
  // The cursor stays where one types.
  await slug.press('Home')
  for (const key of 'As ') await slug.press(key)
  await expect(slug).toHaveValue('as-boas-vindas')
  await expect(save(page)).toBeEnabled()
  await slug.press('Enter')
  await save(page).click()
  await expect(page).toHaveURL(/as-boas-vindas$/)
  await expect(page.getByRole('heading', { name: 'Boas vindas' })).toBeVisible()
  await expect(page.getByText('Você editou o canal Boas vindas da sua conta')).toBeVisible()

  world.videos.update(world.videos.where('title', 'semana.mp4')[0], { availableAt: new Date() })
  await skipTimeUntil(page, page.getByText('Seu upload foi concluído com sucesso.'))
  await expect(page.getByRole('heading', { name: 'semana.mp4' })).toBeVisible()
  await page.goBack()
  await expect(page).toHaveURL(/#\/channels$/)
})

test('the list stays where it is while one of its last channels is changed', async ({ page, sample }) => {
  await open(page, 'editora', '/#/channels')
  const last = page.getByRole('region').last()
  await expect(async () => {
    await last.scrollIntoViewIfNeeded()
    await expect(last).toHaveAccessibleName('Tecnologia na escola', { timeout: 500 })
  }).toPass()
  await act(last, 'Opções de Tecnologia na escola').click()
  await act(page, 'Editar').click()
  await nameField(page).fill('Telas na escola')
  await save(page).click()
  await expect(dialogs(page)).toHaveCount(0)
  await expect(row(page, 'Telas na escola')).toBeInViewport()
  // They belong to the new address.
  await expect(row(page, 'Telas na escola').getByRole('article')).toHaveCount(2)
  const asked = sample.requests.map(({ path }) => path)
  expect(asked).toContainEqual(expect.stringMatching(/telas-na-escola.timeline$/))
  await page.getByRole('link', { name: 'Ver canal Telas na escola' }).click()
  await expect(page).toHaveURL(/telas-na-escola$/)
  await page.goBack()
  await expect(row(page, 'Telas na escola')).toBeInViewport()
})

test('neither a lost answer nor a colleague gets in the way of an editor', async ({ page, sample }) => {
  const { channels, users } = sample.world
  const [channel] = channels.where('slug', 'aulas-do-rafael')
  const [colleague] = users.where('email', 'mentora@escola.example')
  await open(page, 'professor', '/#/channels/aulas-do-rafael')
  const edit = async () => {
    await act(page, /^Opções de Aulas/).click()
    await act(page, 'Editar Canal').click()
  }
  await edit()
  // Nobody can be asked for an address.
  sample.next({ path: /create_slug/ }, { status: 500 })
  await nameField(page).fill('Aulas da rede')
  await expect(address(page)).toHaveText('horizonte/channels/aulas-da-rede')
  const [other] = channels.where('slug', 'oficina-de-arte')
  channels.update(other, { slug: 'aulas-da-rede' })
  await save(page).click()
  await expect(page.getByText('Este slug já está sendo usado por outro canal.')).toBeVisible()
  channels.update(other, { slug: 'oficina-de-arte' })
  await act(page, 'Opções de Aline Cardoso').click()
  await act(page, 'Remover administrador').click()
  await act(dialog(page), 'Remover').click()
  channels.update(channel, { description: 'De todos.', adminIds: [...channel.adminIds, colleague.id] })
  sample.next({ method: 'PUT', path: /channels/ }, { lose: true })
  await save(page).click()
  await expect(page.getByText('Houve algum problema ao salvar os dados do canal.')).toBeVisible()
  await save(page).click()
  await expect(page).toHaveURL(/aulas-da-rede$/)
  const [teacher] = users.where('email', 'professor@escola.example')
  expect(channels.get(channel.id)).toMatchObject({
    name: 'Aulas da rede',
    description: 'De todos.',
    adminIds: [teacher.id, colleague.id],
  })

  // Every way out asks, as long as there is something to lose.
  await edit()
  await nameField(page).fill('Aulas')
  await page.goBack()
  await expect(dialog(page)).toContainText('Deseja salvar as alterações?')
  await page.keyboard.press('Escape')
  await nameField(page).fill('Aulas de todos')
  await page.keyboard.press('Escape')
  await save(page).click()
  await expect(page).toHaveURL(/aulas-de-todos$/)
  await edit()
  await act(page, 'Mais opções').click()
  await act(page, 'Excluir este canal').click()
  await act(dialog(page), 'Excluir').click()
  await expect(page).toHaveURL(/#\/channels$/)
  await expect(dialogs(page)).toHaveCount(0)
})

test('who goes on to the next field while a dialog still slides in stays there', async ({ page }) => {
  await open(page, 'editora', '/#/channels')
  await act(page, 'Criar canal').click()
  // Faster than any hand: before the movement ends, which takes 300 ms.
  await page.waitForFunction(() => {
    const fields = ['Nome', 'Descrição'].map((name) =>
      document.querySelector<HTMLElement>(`[aria-label="${name}"]`),
    )
    for (const field of fields) field?.focus()
    return fields[1]
  })
  await page.waitForTimeout(1000)
  await expect(dialog(page).getByLabel('Descrição')).toBeFocused()
})
