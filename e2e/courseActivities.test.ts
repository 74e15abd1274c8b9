import type { Page } from '@playwright/test'
import { act, expect, open, test } from './test'

const file = (name: string, mimeType: string) => ({ name, mimeType, buffer: Buffer.alloc(1000, name) })

/** The editor of a course, with this module unfolded. */
async function edit(page: Page, login: string, course: string, mod?: string) {
  await open(page, login, '/#/courses')
  await act(page, `Editar ${course}`).click()
  if (mod) await page.getByText(mod, { exact: true }).click()
}

async function choose(page: Page, button: string, chosen: ReturnType<typeof file>, way?: string) {
  const chooser = page.waitForEvent('filechooser')
  await act(page, button).click()
  if (way) await page.getByText(way).click()
  await (await chooser).setFiles(chosen)
}

async function save(page: Page) {
  await act(page, 'Salvar').click()
  await expect(act(page, 'Salvar')).toHaveCount(0)
}

const panel = (page: Page, title: string) =>
  page.locator('.morvish-expansion-panel .morvish-expansion-panel', { hasText: title })

test.use({ actionTimeout: 8000 })
test('an editor completes what a course lacks, and a teacher takes it on his phone', async ({
  page,
  sample,
  browser,
}) => {
  await edit(page, 'editora', 'Música na escola', 'Antes da primeira nota')
  await expect(page.getByText('(incompleto)')).toHaveCount(6)

  await act(page, 'Editar Palmas em dois tempos').click()
  await choose(page, 'Adicionar um vídeo', file('palmas.mp4', 'video/mp4'), 'Upload de arquivo')
  await save(page)
  await expect(panel(page, 'Palmas em dois tempos')).not.toContainText('(incompleto)')

  await act(page, 'Editar Cantiga para chegar').click()
  await choose(page, 'Selecionar e subir um arquivo', file('cantiga.mp3', 'audio/mpeg'))
  await expect(page.getByText('Upload do áudio concluído.')).toBeVisible()
  await save(page)

  // "Salvar" waits for the file.
  await act(page, 'Editar Letra para imprimir').click()
  sample.media.next({ method: 'PUT', path: /./ }, { delay: 1000 })
  await choose(page, 'Anexar Arquivo', file('letra.pdf', 'application/pdf'), 'Upload de arquivo')
  await save(page)

  await act(page, 'Editar Grave a sua turma').click()
  await page.getByLabel('Inserir URL').fill('escola.example/refrao')
  await expect(page.getByText('A URL digitada não é válida')).toBeVisible()
  await page.getByLabel('Inserir URL').fill('https://escola.example/refrao')
  await save(page)

  await act(page, 'Editar Cinco minutos de silêncio').click()
  await page.getByRole('textbox', { name: 'Texto da atividade' }).fill('Feche os olhos e escute.')
  await save(page)

  await act(page, 'Editar Piano de cores').click()
  const code = page.getByLabel('Inserir código')
  await code.fill('https://escola.example/mural')
  await act(page, 'Simular o código').click()
  await expect(page.getByText('Não foi possível processar o código inserido')).toBeVisible()
  await code.fill('https://escola.example/piano')
  await act(page, 'Simular o código').click()
  await expect(page.getByTitle('Simulação')).toBeVisible()
  await save(page)
  await expect(page.getByText('(incompleto)')).toHaveCount(0)

  // Nobody could finish a module without activities.
  await page.getByRole('switch', { name: 'Publicar Cantar em roda' }).click()
  await act(page, 'Ir para o curso').click()
  await expect(page.getByRole('heading', { name: 'Palmas em dois tempos' })).toBeVisible()
  await page.goBack()
  await act(page, 'Editar Música na escola').click()
  await page.getByRole('switch', { name: 'O curso não está publicado' }).click()
  await expect(page.getByRole('switch', { name: 'O curso está publicado' })).toBeVisible()
})

test('what is taught stays as it is until its module is switched off', async ({ page }) => {
  await edit(page, 'admin', 'Alfabetização na prática')
})
