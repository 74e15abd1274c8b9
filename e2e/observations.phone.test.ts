import type { Page } from '@playwright/test'
import { createUploadItem, type UploadQueueItem } from '../src/domain/uploads'
import { installPhone } from '../testing/phone'
import { expect, onPhone, open, paste, signIn, test } from './test'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })

test('a teacher adds lessons of the portfolio, removes one, and hands them over', async ({
  page,
  sample,
}) => {
  await open(page, 'professor', '/#/mobile/cycle/4/evidences')
  await button(page, 'Adicionar vídeo').click()
  await page.getByText('Escolher vídeo do portfólio').click()
  const picker = page.getByRole('dialog', { name: 'Portfólio' })
  for (const name of ['Frações com pizza', 'Leitura em roda']) {
    await picker.getByRole('checkbox', { name: `Selecionar ${name}` }).click()
  }
  await picker.getByRole('button', { name: 'na etapa.' }).click()
  await expect(picker).toBeHidden()

  const cards = page.getByRole('main').getByRole('article')
  await expect(cards).toHaveCount(2)
  await page.getByRole('checkbox', { name: 'Selecionar Frações com pizza' }).click()
  await button(page, 'Remover vídeos').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Remover vídeos' }).click()
  await expect(page.getByText('Vídeo removido com sucesso.')).toBeVisible()
  await expect(cards).toHaveCount(1)
  await expect(button(page, 'Remover vídeos')).toBeHidden()

  await button(page, 'Concluir esta etapa').click()
  await button(page, /^Concluir$/).click()
  await expect(page.getByText('Etapa concluída com sucesso.')).toBeVisible()
  const stage = sample.world.growthStages.where('processId', 4).find(({ type }) => type === 'evidences')
  expect(stage!.step).toBe('mentoring')
})

test('in the app of an iPhone a lesson that is never published is let go, and one that was turned away is added', async ({
  page,
  sample,
}) => {
  const { users, videos } = sample.world
  const relationship = { id: 1004, type: 'evidence', action: 'evidence/saveVideos' } as const
  const copy = (title: string, fields: Partial<UploadQueueItem>) => {
    const file = { name: 'video.mov', size: 10, type: 'quicktime', fullPath: `/${title}.mov` }
    const videoId = videos.where('title', title)[0].id
    const item = createUploadItem(file, { title, relationship, institutionId: 1 })
    return { ...item, uploadId: videoId, videoId, hasArrived: true, ...fields }
  }
  // An earlier visit has left them.
  const copies = JSON.stringify([
    copy('Aula de campo', { status: 'transcoding' }),
    copy('Leitura em roda', { status: 'finished', isTurnedAway: true }),
  ])
  const key = `morvish_transcoding_uploads/${users.where('email', 'professor@escola.example')[0].id}`
  await page.addInitScript(installPhone)
  await page.addInitScript(([key, copies]) => (localStorage[key] ??= copies), [key, copies])
  await page.goto('/#/mobile/cycle/4/evidences')
  await onPhone(page, (phone) => phone.happen('ready'))
  await signIn(page, 'professor')

  const card = (title: string) => page.getByRole('main').getByRole('article').filter({ hasText: title })
  await expect(card('Leitura em roda')).toContainText('mas não foi adicionado à etapa.')
  await button(page, 'Cancelar o envio de Aula de campo').click()
  await expect(card('Aula de campo')).toHaveCount(0)
  await button(page, 'Adicionar vídeo').click()
  await page.getByText('Escolher vídeo do portfólio').click()
  await page.getByRole('checkbox', { name: 'Selecionar Leitura em roda' }).click()
  await button(page, 'na etapa.').click()
  await expect(card('Leitura em roda')).toContainText('Nenhum comentário')
  await expect(button(page, 'Concluir esta etapa')).toBeVisible()
  await page.reload()
  await onPhone(page, (phone) => phone.happen('ready'))
  await expect(page.getByRole('main').getByRole('article')).toHaveCount(1)
})

test('a teacher reads what the mentor said, without colours, and plays its moment', async ({ page }) => {
  let loadPlayer = () => {}
  const isPressed = new Promise<void>((resolve) => (loadPlayer = resolve))
  await page.route(/library-[^/]*\.js/, (route) => isPressed.then(() => route.continue()))
  await open(page, 'professor', '/#/mobile/cycle/7/evidences')
  await button(page, 'Assistir a Sarau do 5º ano').click()
  const player = page.getByRole('dialog')
  const comments = player.getByRole('article')
  await expect(comments).toHaveCount(4)
  await expect(player.locator('article.neutral')).toHaveCount(4)
  await expect(player).not.toContainText('Combinar a próxima visita.')
  // The comments can be there before the player is.
  await button(page, 'Tocar o vídeo no tempo 00:35').click()
  loadPlayer()
  const second = () => player.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime)
  await expect.poll(second).toBeGreaterThan(34)
})

test('a mentor loses no comment to a failure, and takes one back', async ({ page, sample }) => {
  await open(page, 'mentora', '/#/mobile/cycle/5/evidences')
  await expect(button(page, 'Concluir esta etapa')).toBeHidden()
  await button(page, 'Assistir a Horta da turma').click()
  // It is there while the lesson plays, and the controls are gone.
  await expect(page.locator('.vjs-user-inactive.vjs-playing')).toBeVisible()
  await expect(button(page, 'Adicionar comentário')).toHaveCSS('opacity', '1')
  sample.next({ path: /\/rubrics\/\d+$/ }, { status: 500 })
  await button(page, 'Adicionar comentário').click()
  const form = page.getByRole('dialog', { name: 'Comentário' })
  const text = form.getByRole('textbox', { name: 'Comentário' })
  await text.fill('Cada grupo cuida de um canteiro.')
  await paste(
    page,
    'Comentário',
    `<table width="600"><tr>${'<td>Responsabilidade</td>'.repeat(4)}</tr></table>`,
  )
  await page.goBack()
  await expect(page.getByRole('dialog', { name: 'O comentário ainda não foi salvo.' })).toBeVisible()
  await page.goBack()
  // Neither does a tapped message take it away.
  await page.evaluate(() => (location.hash = '#/mobile/profile'))
  await page.getByRole('dialog', { name: 'O comentário ainda não foi salvo.' }).waitFor()
  await page.goBack()
  await expect(form.getByText('Escolha a classificação do comentário.')).toBeVisible()
  await form.getByLabel('Classificação').click()
  await page.getByRole('option', { name: 'Melhoria' }).click()
  await form.getByLabel('Critérios impactados').click()
  await page.getByRole('option', { name: 'Escuta dos estudantes' }).click()
  await page.keyboard.press('Escape')

  sample.next({ method: 'POST', path: /comments/ }, { status: 500 })
  await button(page, 'Salvar comentário').click()
  await expect(page.getByText('Erro ao criar comentário.')).toBeVisible()
  // The page can go before another try.
  const minute = await form.getByText(/no minuto/).textContent()
  await page.reload()
  await button(page, 'Assistir a Horta da turma').click()
  await button(page, 'Adicionar comentário').click()
  await expect(form).toContainText(minute!)
  await expect(text).toContainText('Cada grupo cuida de um canteiro.')
  // It can also go once the server has it.
  const { evidenceComments } = sample.world
  const count = evidenceComments.all.length
  sample.next({ method: 'POST', path: /comments/ }, { until: page.waitForEvent('domcontentloaded') })
  await button(page, 'Salvar comentário').click()
  await expect.poll(() => evidenceComments.all.length).toBe(count + 1)
  await page.reload()
  await button(page, 'Assistir a Horta da turma').click()
  await button(page, 'Adicionar comentário').click()
  await expect(text).toHaveText('')
  await button(page, 'Fechar').last().click()
  await expect(form).toBeHidden()
  const comment = page.getByRole('article').filter({ hasText: 'Cada grupo cuida de um canteiro.' })
  await expect(comment).toContainText('Escuta dos estudantes')

  const remove = button(page, /^Excluir o comentário/)
  await expect(remove).toBeInViewport({ ratio: 1 })
  await remove.click()
  await page
    .getByRole('dialog', { name: 'Confirmação de exclusão' })
    .getByRole('button', { name: 'Excluir' })
    .click()
  await expect(comment).toBeHidden()
})
