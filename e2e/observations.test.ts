import type { Page } from '@playwright/test'
import { join } from 'node:path'
import { draw } from './pictures'
import { dialog, expect, open, test } from './test'

const clip = (name: string) => join(import.meta.dirname, '../sample/media/clips', name)
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })
const title = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })

test('a mentor comments on the last lesson at the second try, finishes, and finds the note under its criteria', async ({
  page,
  sample,
}) => {
  await open(page, 'mentora', '/#/cycle/5')
  await expect(button(page, 'Concluir etapa')).toBeDisabled()
  await button(page, 'Horta da turma').click()
  await expect(page.getByText('Observação 3')).toBeVisible()
  sample.next({ path: /\/rubrics\/\d+$/ }, { status: 500 })
  await button(page, 'Adicionar comentário').click()
  await expect(page.getByText('Erro ao carregar dados do formulário de observação.')).toBeVisible()

  const form = dialog(page)
  const add = form.getByRole('button', { name: 'Adicionar', exact: true })
  const text = form.getByRole('textbox', { name: 'Comentário' })
  await text.fill('Cada grupo cuida de um canteiro.')
  await expect(add).toBeDisabled()
  await page.evaluate(() => (location.hash = '#/processes'))
  const question = page.getByRole('dialog', { name: 'O comentário ainda não foi salvo.' })
  await question.waitFor()
  await page.keyboard.press('Escape')
  await expect(question).toBeHidden()
  await form.getByRole('radio', { name: 'Positivo' }).click()
  await form.getByRole('button', { name: 'Adicionar Habilidades e Competências' }).click()
  await expect(form).toContainText('Formulário de observação: Clima e participação')
  await expect(form.getByRole('group', { name: 'Critérios' })).toBeFocused()
  for (const name of ['1. Respeito nas interações', '2. Erro como parte', '3. Escuta dos estudantes']) {
    await form.getByRole('checkbox', { name }).click()
  }
  await form.getByRole('button', { name: 'Voltar ao comentário' }).click()
  await expect(form.getByRole('button', { name: 'Adicionar Habilidades e Competências' })).toBeFocused()
  await form.getByRole('button', { name: 'Remover Erro como parte' }).click()

  sample.next({ method: 'POST', path: /comments/ }, { status: 500 })
  await add.click()
  await expect(page.getByText('Erro ao criar comentário.')).toBeVisible()
  await expect(text).toHaveText('Cada grupo cuida de um canteiro.')
  sample.next({ path: /uploads$/ }, { delay: 1000 })
  const choosing = page.waitForEvent('filechooser')
  await form.getByRole('button', { name: 'Imagem' }).click()
  await (await choosing).setFiles(await draw(page, 30, 20))
  await add.click()
  await expect(form).toBeHidden()
  await expect(title(page, '1 comentário')).toBeVisible()
  expect(sample.world.evidenceComments.where('kind', 'positive').at(-1)!.text).toContain('<img')

  await button(page, 'Concluir etapa').click()
  await button(page, 'Sim, concluir esta etapa').click()
  await expect(title(page, 'Feedback')).toBeVisible()
  for (const [criterion, count] of [
    ['Respeito nas interações', 1],
    ['Erro como parte da aprendizagem', 0],
    ['Escuta dos estudantes', 1],
  ] as const) {
    const header = button(page, criterion)
    const panel = page.locator('.morvish-expansion-panel').filter({ has: header }).last()
    const notes = panel.getByRole('button', { name: 'Anotações realizadas' })
    const note = panel.getByText('Cada grupo cuida de um canteiro.').filter({ visible: true })
    await header.click()
    await notes.click()
    await expect(note).toHaveCount(count)
    await header.click()
    // As it folds, all below it moves.
    await expect(notes).toBeHidden()
  }
})

test('whoever ends the stage reads which comments were typed and never saved, and can go on with them', async ({
  page,
  sample,
}) => {
  const { evidenceComments } = sample.world
  const form = dialog(page)
  const text = form.getByRole('textbox', { name: 'Comentário' })
  await open(page, 'mentora', '/#/cycle/5')
  await button(page, 'Horta da turma').click()
  await button(page, 'Adicionar comentário').click()
  await form.getByRole('radio', { name: 'Positivo' }).click()
  await text.fill('Cada grupo cuida de um canteiro.')
  // This one arrives, though its page doesn't hear of it.
  sample.next({ method: 'POST', path: /comments/ }, { until: page.waitForEvent('domcontentloaded') })
  await form.getByRole('button', { name: 'Adicionar', exact: true }).click()
  await expect.poll(() => evidenceComments.all.at(-1)!.text).toContain('canteiro')
  await page.reload()
  await button(page, 'Horta da turma').click()
  await button(page, 'Editar o comentário').click()
  await text.fill('Cada grupo escolhe um canteiro.')
  await page.reload()
  await button(page, 'Adicionar comentário').click()
  await text.fill('Todos falaram.')
  await page.reload()

  const unsaved = form.getByRole('blockquote')
  await button(page, 'Concluir etapa').click()
  await expect(unsaved).toHaveText(['Todos falaram.', 'Cada grupo escolhe um canteiro.'])
  await button(page, 'Cancelar').click()
  await button(page, 'Adicionar comentário').click()
  await expect(text).toHaveText('Todos falaram.')
  await button(page, 'Cancelar').click()
  await button(page, 'Concluir etapa').click()
  await expect(unsaved).toHaveText(['Cada grupo escolhe um canteiro.'])
})

test('of three lessons one is never published and one is turned away: their teacher reads so, and finishes', async ({
  page,
  sample,
}) => {
  const { media, next, world } = sample
  const publish = (name: string) =>
    world.videos.update(world.videos.where('title', name)[0], { availableAt: new Date(0) })
  const panel = page.getByRole('dialog', { name: 'Envio de vídeos' })
  const row = (name: string) => panel.getByRole('listitem').filter({ hasText: name })
  const add = async (from: string) => {
    // The panel opens by itself, and leaves the button in reach.
    await button(page, 'Adicionar vídeo').click()
    await page.getByText(from).click()
  }
  /** The server is asked every ten seconds. */
  const comes = (check: () => Promise<void>) =>
    expect(async () => {
      await page.clock.fastForward(10_000)
      await check()
    }).toPass({ intervals: [50] })

  media.transcodingTime = 60 * 60 * 1000
  await page.clock.install()
  await open(page, 'professor', '/#/cycle/4')
  const chooser = page.waitForEvent('filechooser')
  await add('Upload de arquivo')
  const names = ['um.mp4', 'dois.mp4', 'tres.mp4']
  const files = names.map((name) => ({ name, mimeType: 'video/mp4', buffer: Buffer.alloc(1000, name) }))
  await (await chooser).setFiles(files)
  for (const name of names) await expect(row(name)).toContainText('Agora é só aguardar a publicação.')
  publish('um.mp4')
  await comes(() => expect(title(page, 'um.mp4')).toBeVisible({ timeout: 200 }))
  for (let refusal = 0; refusal < 4; refusal++) {
    next({ method: 'POST', path: /relationships\/videos$/ }, { status: 422 })
  }
  publish('dois.mp4')
  const notice = 'Está no seu portfólio, mas não foi adicionado à etapa.'
  await comes(() => expect(row('dois.mp4')).toContainText(notice, { timeout: 200 }))

  await page.reload()
  await expect(row('dois.mp4')).toContainText(notice)
  await expect(button(page, 'Concluir etapa')).toBeDisabled()
  await row('tres.mp4').getByRole('button').first().click()
  await row('tres.mp4').getByRole('button', { name: 'Excluir este vídeo' }).click()
  await expect(row('tres.mp4')).toHaveCount(0)
  await add('Selecionar do meu portfólio')
  const picker = page.getByRole('dialog', { name: 'Portfólio' })
  await picker.getByRole('checkbox', { name: 'dois.mp4' }).click()
  await picker.getByRole('button', { name: 'Adicionar' }).click()
  await expect(row('dois.mp4')).toHaveCount(0)
  await button(page, 'Concluir etapa').click()
  await button(page, 'Sim, concluir esta etapa').click()
  await expect(page.getByText('Etapa concluída com sucesso.')).toBeVisible()
})

test('a lesson that arrives while another process is open goes where it was sent', async ({
  page,
  sample,
}) => {
  sample.media.transcodingTime = 0
  await open(page, 'professor', '/#/cycle/4')
  await button(page, 'Adicionar vídeo').click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('Upload de arquivo').click()
  const path = /relationships\/videos$/
  sample.next({ method: 'POST', path }, { delay: 3000 })
  const attaching = page.waitForRequest(path)
  await (await chooser).setFiles(clip('short.mp4'))
  await attaching
  await page.goto('/#/cycle/7')
  await page.getByText('Observações de sala de aula').first().click()
  await expect(title(page, 'Sarau do 5º ano')).toBeVisible()
  await expect(page.getByText('Seu upload foi concluído com sucesso.')).toBeVisible()
  await expect(page.getByRole('group', { name: 'Observações' })).toBeHidden()
  await expect(title(page, 'Sarau do 5º ano')).toBeVisible()

  await page.goto('/#/cycle/4')
  await page.reload()
  await expect(title(page, 'short.mp4')).toBeVisible()
})

test('a teacher shares lessons of the portfolio and a plan, and says something of them', async ({
  page,
  sample,
}) => {
  await open(page, 'professor', '/#/cycle/4')
  await button(page, 'Adicionar vídeo').click()
  await page.getByText('Selecionar do meu portfólio').click()
  const form = dialog(page)
  for (const name of ['Frações com pizza', 'Leitura em roda']) {
    await form.getByRole('checkbox', { name }).click()
  }
  await form.getByRole('button', { name: 'Adicionar' }).click()
  await expect(form).toBeHidden()
  await button(page, 'Adicionar vídeo').click()
  await page.getByText('Selecionar do meu portfólio').click()
  await expect(form.getByRole('checkbox', { name: 'Ditado de rimas' })).toBeVisible()
  await expect(form.getByRole('checkbox', { name: 'Frações com pizza' })).toBeHidden()
  await form.getByRole('button', { name: 'Cancelar' }).click()
  await button(page, 'Frações com pizza').click()
  await expect(page.getByText('Observação 2')).toBeVisible()

  await button(page, 'Anexar arquivo').click()
  await form.getByLabel('Título').fill('Plano de aula')
  const chooser = page.waitForEvent('filechooser')
  await form.getByRole('button', { name: 'Adicionar arquivo' }).click()
  await (
    await chooser
  ).setFiles({ name: 'plano.pdf', mimeType: 'application/pdf', buffer: Buffer.from('plano') })
  sample.next({ method: 'POST', path: /attachments/ }, { status: 500 })
  await form.getByRole('button', { name: 'Salvar' }).click()
  await expect(page.getByText('Erro ao adicionar anexo.')).toBeVisible()
  await form.getByRole('button', { name: 'Salvar' }).click()
  await expect(form).toBeHidden()
  const address = await page.getByRole('link', { name: 'Baixar arquivo Plano de aula' }).getAttribute('href')
  expect(await page.evaluate(async (url) => (await fetch(url)).text(), address!)).toBe('plano')

  await button(page, 'Adicionar comentário').click()
  await expect(form.getByRole('radio')).toHaveText(['Normal', 'Privado'])
  await form.getByRole('radio', { name: 'Privado' }).click()
  await form.getByRole('textbox', { name: 'Comentário' }).fill('Faltou massa.')
  await form.getByRole('button', { name: 'Adicionar', exact: true }).click()
  await expect(form).toBeHidden()
  await button(page, 'Editar o comentário em 00:00').click()
  await form.getByRole('textbox', { name: 'Comentário' }).fill('Sobrou massa.')
  await form.getByRole('button', { name: 'Salvar' }).click()
  const comments = page.getByRole('region', { name: 'Comentários' })
  await expect(comments).toContainText('Sobrou massa.')
  await button(page, 'Excluir o comentário em 00:00').click()
  await expect(comments).not.toContainText('Sobrou massa.')

  await button(page, 'Remover Frações com pizza').dblclick({ delay: 100 })
  await expect(title(page, 'Leitura em roda')).toBeVisible()
  await expect(page.getByRole('group', { name: 'Observações' })).toBeHidden()
})

test('nothing of the stage is there before it has loaded', async ({ page, sample }) => {
  sample.next({ path: /evidences\/\d+\/videos/ }, { status: 500 })
  await open(page, 'professor', '/#/cycle/3')
  await expect(page.getByText('Erro ao carregar observações de sala de aula.')).toBeVisible()
  await expect(page.getByText('Compartilhe suas aulas')).toBeHidden()
  await expect(button(page, 'Concluir etapa')).toBeHidden()
  await button(page, 'Tentar novamente').click()
  await expect(title(page, 'Sarau do 5º ano')).toBeVisible()
  await expect(button(page, 'Concluir etapa')).toBeEnabled()
})
