/*
 * Tests the panel that follows video uploads, from the user's side: renaming, removing, resuming
 * and cancelling, partly by keyboard alone. The helpers find the panel, its button and its rows by
 * accessible name, and put in-memory files into the browser's file chooser. What the server does
 * is steered through `sample.media`, whose transcoding time and delayed answers decide in which
 * state an upload is met, so they are set before the files are sent.
 */
import type { Page } from '@playwright/test'
import type { Sample } from '../sample/server'
import { expect, open, skipTimeUntil, test } from './test'

const panelOf = (page: Page) => page.getByRole('dialog', { name: 'Envio de vídeos' })
const button = (page: Page) => page.getByRole('button', { name: 'Envio de vídeos' })
const row = (page: Page, title: string) => panelOf(page).getByRole('listitem').filter({ hasText: title })

/**
 * The content is 100,000 zero bytes whatever the name, so a second call with the same name gives
 * an equal file. The test that resumes an upload after a reload counts on that.
 */
const files = (...names: string[]) =>
  names.map((name) => ({ name, mimeType: 'video/mp4', buffer: Buffer.alloc(100_000) }))

async function openPortfolio(page: Page, login: string) {
  await open(page, login, '/#/user/gallery')
}

async function send(page: Page, ...names: string[]) {
  // The wait has to begin before the click: a chooser that opened earlier would be missed, and the
  // test would hang.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: /^(Adicionar|Enviar) vídeo$/ }).click()
  await (await chooser).setFiles(files(...names))
}

/** They are under way, and get no answer. */
async function sendSlowly(page: Page, sample: Sample, ...names: string[]) {
  // One delayed answer is queued for each file, and before any is sent, since an upload that found
  // none waiting would simply finish.
  names.forEach(() => sample.media.next({ method: 'PUT', path: /^\/storage/ }, { delay: 60_000 }))
  await send(page, ...names)
  const sent = () => sample.media.requests.filter(({ method }) => method === 'PUT').length
  // This counts every PUT the sample has got so far, so the helper fits only where nothing was
  // sent before it in the same test.
  await expect.poll(sent).toBe(names.length)
}

test('a lesson gets its name in the panel while the server works on it', async ({ page, sample }) => {
  sample.media.transcodingTime = 60_000
  // The page's timers can be taken over only before the app starts to use them, hence ahead of
  // opening the page.
  await page.clock.install()
  await openPortfolio(page, 'editora')
  await send(page, 'VID_0412.mp4')
  const lesson = row(page, 'VID_0412.mp4')
  await expect(lesson).toContainText('Upload concluído. Agora é só aguardar a publicação.')
  await lesson.getByRole('button', { name: /^VID/ }).click()
  await lesson.getByLabel('Título').fill('Horta da escola')
  await page.getByRole('link', { name: 'Formação' }).click()
  await expect(panelOf(page)).toBeHidden()
  await page.goBack()
  await button(page).click()
  // The new title was typed but not yet saved. The row still shows the file's name, so `lesson`
  // finds it, and the draft has outlived both the change of page and the closed panel.
  await expect(lesson.getByLabel('Título')).toHaveValue('Horta da escola')
  await lesson.getByLabel('Descrição').fill('Com o 2º ano')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Os detalhes do vídeo foram alterados com sucesso.')).toBeVisible()
  // Once saved, the title takes the place of the file's name. `lesson` searches by the old text,
  // so the row is looked up anew.
  await expect(row(page, 'Horta da escola')).toBeVisible()

  const { videos } = sample.world
  // The video sent last is the last one in the list. Giving it a date makes it available at once,
  // instead of after the minute of transcoding set above; the page then learns of it as its clock
  // is moved on.
  videos.update(videos.all.at(-1)!, { availableAt: new Date() })
  await skipTimeUntil(page, page.getByRole('main').getByText('Horta da escola'))
  await panelOf(page).getByRole('button', { name: 'Opções do envio' }).click()
  await page.getByText('Limpar finalizados').click()
  await expect(panelOf(page)).toContainText('Nenhum vídeo em upload')
  await expect(panelOf(page).getByRole('listitem')).toHaveCount(0)
})

test('a video that was sent stays in the portfolio when its upload is removed, and the user reads that', async ({
  page,
  sample,
}) => {
  sample.media.transcodingTime = 60_000
  await openPortfolio(page, 'editora')
  await send(page, 'aula.mp4')
  // The anchor matters: a button such as 'Retomar o envio de aula.mp4' holds the file's name as
  // well, but doesn't begin with it.
  await row(page, 'aula.mp4').getByRole('button', { name: /^aula/ }).click()
  await page.getByRole('button', { name: 'Excluir este vídeo' }).click()
  await expect(page.getByText('O vídeo já foi enviado e continua no seu portfólio.')).toBeVisible()
  await expect(row(page, 'aula.mp4')).toHaveCount(0)
})

test('after the page was closed an upload goes on with the same file, and another one is dropped', async ({
  page,
  sample,
}) => {
  sample.media.transcodingTime = 0
  await openPortfolio(page, 'editora')
  await sendSlowly(page, sample, 'aula.mp4', 'engano.mp4')
  await page.reload()
  // It opens by itself, and the page stays in use.
  const [lesson, mistake] = [row(page, 'aula.mp4'), row(page, 'engano.mp4')]
  await expect(lesson).toContainText('Envio interrompido')
  await page.getByRole('tab', { name: 'Perfil' }).click()

  await mistake.getByRole('button', { name: /^engano/ }).click()
  await mistake.getByRole('button', { name: 'Excluir este vídeo' }).click()
  await expect(mistake).toHaveCount(0)
  // The button that had the focus went away with its row. The panel takes the focus over, so that
  // somebody at the keyboard doesn't lose their place.
  await expect(panelOf(page)).toBeFocused()

  const chooser = page.waitForEvent('filechooser')
  await lesson.getByRole('button', { name: 'Retomar o envio de aula.mp4' }).click()
  await (await chooser).setFiles(files('aula.mp4'))
  await expect(page.getByText('Seu upload foi concluído com sucesso.')).toBeVisible()
  await expect(panelOf(page)).toContainText('Upload de 1 arquivo')

  await page.reload()
  await expect(button(page)).toBeVisible()
  // An interrupted upload comes back after a reload, as seen above; a finished one doesn't.
  await expect(panelOf(page).getByRole('listitem')).toHaveCount(0)
})

test('all uploads are cancelled by keyboard', async ({ page, sample }) => {
  await openPortfolio(page, 'professor')
  await sendSlowly(page, sample, 'um.mp4', 'dois.mp4')
  await panelOf(page).getByRole('button', { name: 'Fechar o painel' }).click()
  await expect(panelOf(page)).toBeHidden()

  await button(page).focus()
  await page.keyboard.press('Enter')
  await expect(panelOf(page)).toBeFocused()
  // From the panel itself, one Tab leads to the button that opens the menu, and within the menu
  // one more leads to the entry that cancels. An additional control ahead of either would break
  // this sequence.
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(page.locator('.q-menu')).toBeFocused()
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(panelOf(page)).toContainText('Nenhum vídeo em upload')
  await page.keyboard.press('Escape')
  await expect(panelOf(page)).toBeHidden()
  // Closing by Escape hands the focus back to the button from which the panel was opened.
  await expect(button(page)).toBeFocused()
})
