import { devices, type Page } from '@playwright/test'
import { act, comeBack, dialog, expect, open, test } from './test'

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
  baseURL,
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

  // A file goes with its dialog.
  await act(page, 'Editar Letra para imprimir').click()
  let answer = () => {}
  const until = new Promise<void>((resolve) => (answer = resolve))
  sample.next({ method: 'POST', path: /uploads/ }, { until })
  await choose(page, 'Anexar Arquivo', file('errado.pdf', 'application/pdf'), 'Upload de arquivo')
  await act(dialog(page, 'Adicionando atividade em Arquivo'), 'Fechar').click()
  await act(page, 'Descartar').click()
  answer()
  await page.waitForTimeout(2000)
  await expect(panel(page, 'Letra para imprimir')).toContainText('(incompleto)')

  // "Salvar" waits for the file.
  await act(page, 'Editar Letra para imprimir').click()
  sample.next({ method: 'POST', path: /uploads/ }, { delay: 1000 })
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
  await page.getByRole('radio', { name: 'Todos os usuários da organização' }).click()
  await act(page, 'Fechar').click()

  const phone = await browser.newPage({ ...devices['iPhone 13'], baseURL })
  await open(phone, 'professor', '/#/mobile/courses')
  await phone.getByRole('button', { name: /Música na escola/ }).click()
  await phone.getByRole('button', { name: /Palmas em dois tempos/ }).click()
  await act(phone, 'Próximo').click()
  await expect(phone.getByRole('heading', { name: 'Cantiga para chegar' })).toBeVisible()
})

test('what is taught stays as it is until its module is switched off', async ({ page, sample }) => {
  await edit(page, 'admin', 'Alfabetização na prática', 'O que as crianças já sabem')
  const change = ['Mover Boas-vindas', 'Editar Boas-vindas', 'Excluir Boas-vindas', 'Criar atividade']
  for (const name of change) await expect(act(page, name).first()).toBeDisabled()
  const published = page.getByRole('switch', { name: 'Publicar O que as crianças já sabem' })
  sample.next({ method: 'PUT', path: /course_mods/ }, { status: 500 })
  await published.click()
  await expect(page.getByText('Erro ao publicar o módulo')).toBeVisible()
  await expect(published).toBeChecked()
  await published.click()
  await expect(published).not.toBeChecked()

  await act(page, 'Mover Boas-vindas').press('ArrowDown')
  await act(page, 'Mover Jogo das rimas').press('ArrowUp')
  const order = ['Uma leitura em roda', 'Boas-vindas', 'Jogo das rimas', 'Escute e bata palmas']
  const titles = page.locator('.inner-handler')
  const readOrder = () =>
    titles.evaluateAll((all) => all.slice(0, 4).map((one) => one.getAttribute('aria-label')))
  await expect.poll(readOrder).toEqual(order.map((title) => `Mover ${title}`))

  // A refused date goes back.
  const date = page.getByRole('button', { name: 'Data de publicação de Grave uma leitura' })
  const pick = async () => {
    await date.click()
    await act(page, 'Ano que vem').click()
    await act(page, /^15 /).click()
    await act(page, 'OK').click()
    await expect(act(page, 'OK')).toHaveCount(0)
  }
  sample.next({ method: 'PATCH', path: /course_cards/ }, { status: 500 })
  await pick()
  await expect(page.getByText('Erro ao salvar data de publicação da atividade')).toBeVisible()
  await expect(date).not.toContainText('15/')
  await pick()
  await expect(date).toContainText('15/')

  await act(page, 'Editar As quatro hipóteses de escrita').click()
  await page.getByLabel('Descreva a atividade').fill('Para a parede da sala.')
  await act(page, 'Cancelar').click()
  await expect(page.getByText('As últimas alterações não foram salvas.')).toBeVisible()
  await page.keyboard.press('Escape')
  sample.next({ method: 'PATCH', path: /course_cards/ }, { status: 500 })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Não foi possível atualizar a atividade.')).toBeVisible()
  await save(page)

  const add = async () => {
    // The second click isn't meant for what comes below the pointer.
    await act(page, 'Criar atividade').first().dblclick()
    await act(page, 'Orientação').click()
  }
  sample.next({ method: 'POST', path: /course_cards/ }, { status: 500 })
  await add()
  await expect(page.getByText('Não foi possível salvar nova atividade.')).toBeVisible()
  await expect(act(page, 'Salvar')).toHaveCount(0)
  await add()
  await page.getByRole('textbox', { name: 'Título' }).fill('Para depois')
  await act(page, 'Cancelar').click()
  await expect(act(page, 'Salvar')).toHaveCount(0)
  await expect(titles).toHaveCount(8)
  await published.click()
  await expect(published).toBeChecked()

  await act(page, 'Ir para o curso').click()
  await expect(
    page.getByText('Para a parede da sala.').or(page.getByText('Uma leitura em roda')).first(),
  ).toBeVisible()
  await page.goBack()
  await expect(act(page, 'Editar Alfabetização na prática')).toBeVisible()
})

test('what a colleague writes into a new activity stays, and what is typed into one that is gone can be copied', async ({
  page,
  sample,
}) => {
  const { courseCards } = sample.world
  await edit(page, 'editora', 'Música na escola', 'Antes da primeira nota')
  const title = page.getByRole('textbox', { name: 'Título' })
  const add = async () => {
    await act(page, 'Criar atividade').first().click()
    await act(page, 'Orientação').click()
    await expect(title).toBeVisible()
    return courseCards.all.at(-1)!
  }
  for (const theirs of ['Da colega', 'Da outra colega']) {
    const card = courseCards.update(await add(), { title: theirs })
    if (theirs === 'Da outra colega') {
      await comeBack(page)
      await expect(title).toHaveValue(theirs)
    }
    await act(page, 'Cancelar').click()
    await expect(title).toHaveCount(0)
    await expect(panel(page, theirs)).toBeVisible()
    expect(courseCards.get(card.id).title).toBe(theirs)
  }

  const card = await add()
  await title.fill('Escute a rua')
  courseCards.remove(card)
  await comeBack(page)
  await expect(dialog(page)).toContainText('Escute a rua')
  await act(page, 'Ok').click()
  await expect(title).toHaveCount(0)
})

test('a new link says what keeps it from being saved', async ({ page }) => {
  await edit(page, 'editora', 'Música na escola', 'Antes da primeira nota')
  await act(page, 'Criar atividade').first().click()
  await act(page, 'Link').click()
  await page.getByRole('textbox', { name: 'Enunciado da atividade' }).fill('Visite o museu')
  await page.getByLabel('Inserir URL').fill('https://escola.example/museu')
  await expect(page.getByText('A descrição é obrigatória')).toBeHidden()
  await act(page, 'Salvar').click({ force: true })
  await expect(page.getByText('A descrição é obrigatória')).toBeVisible()
  await page.getByRole('textbox', { name: 'Descreva a atividade' }).fill('Escolha uma obra.')
  await save(page)
})

test('a video arrives in the course for which it was sent, whatever is open by then', async ({
  page,
  sample,
}) => {
  sample.media.transcodingTime = 3000
  await edit(page, 'editora', 'Música na escola', 'Antes da primeira nota')
  await act(page, 'Editar Palmas em dois tempos').click()
  await choose(page, 'Adicionar um vídeo', file('palmas.mp4', 'video/mp4'), 'Upload de arquivo')
  await save(page)
  await expect(panel(page, 'Palmas em dois tempos')).toContainText('Aguardando processamento do vídeo...')
  await act(page, 'Fechar').click()
  await act(page, 'Editar Alfabetização na prática').click()
  const [card] = sample.world.courseCards.where('title', 'Palmas em dois tempos')
  await expect.poll(() => sample.world.courseCards.get(card.id).videoId).toBeTruthy()
  await act(page, 'Fechar').click()
  await act(page, 'Editar Música na escola').click()
  await page.getByText('Antes da primeira nota', { exact: true }).click()
  await expect(panel(page, 'Palmas em dois tempos')).not.toContainText('(incompleto)')
})

test('a video of the portfolio takes the place of an address', async ({ page, sample }) => {
  await edit(page, 'admin', 'Música na escola', 'Antes da primeira nota')
  await act(page, 'Editar Palmas em dois tempos').click()
  const choose = async (way: string) => {
    await act(page, 'Adicionar um vídeo').click()
    await page.getByText(way).click()
  }
  await choose('URL do Youtube ou link direto')
  await page.getByLabel('Inserir URL do vídeo').fill('https://escola.example/palmas')
  await choose('Selecionar do meu portfólio')
  await page.getByRole('radio', { name: 'Selecionar Como gravar a sua aula' }).click()
  await act(page, 'Adicionar').click()
  await act(page, 'Alterar vídeo').click()
  await expect(page.getByText('Upload de arquivo')).toBeVisible()
  await expect(page.getByText('URL do Youtube ou link direto')).toBeHidden()
  await page.keyboard.press('Escape')
  await act(page, 'Assistir a Como gravar a sua aula').click()
  await act(dialog(page), 'Fechar').click()
  await save(page)
  const [card] = sample.world.courseCards.where('title', 'Palmas em dois tempos')
  expect([card.videoId, card.externalLink]).toEqual([expect.any(Number), null])
})

test('an activity that a colleague has deleted leaves the editor, and its dialog with it', async ({
  page,
  sample,
}) => {
  await edit(page, 'editora', 'Música na escola', 'Antes da primeira nota')
  await act(page, 'Editar Letra para imprimir').click()
  await page.getByRole('textbox', { name: 'Título' }).fill('Letra da cantiga')
  await act(dialog(page), 'Fechar').click()
  await act(page, 'Descartar').click()
  await expect(page.getByRole('dialog')).toHaveCount(1)

  await act(page, 'Editar Letra para imprimir').click()
  await page.getByRole('textbox', { name: 'Título' }).fill('Letra da cantiga')
  const [card] = sample.world.courseCards.where('title', 'Letra para imprimir')
  sample.world.courseCards.remove(card)
  await act(page, 'Salvar').click()
  await expect(page.getByText('Este item foi excluído por outra pessoa.')).toBeVisible()
  await expect(act(page, 'Salvar')).toHaveCount(0)
  await expect(panel(page, 'Letra para imprimir')).toHaveCount(0)
  await act(page, 'Ok').click()

  // Its module goes.
  const { courses, courseMods } = sample.world
  await act(page, 'Editar Cantiga para chegar').click()
  await page.getByRole('textbox', { name: 'Título' }).fill('Roda de canto')
  courseMods.remove(courseMods.get(card.courseModId))
  await comeBack(page)
  await expect(dialog(page)).toContainText('Roda de canto')
  await act(page, 'Ok').click()

  // The whole course goes.
  await page.getByText('Perguntas por terminar', { exact: true }).click()
  await act(page, 'Editar Canto coral no pátio').click()
  await page.getByRole('textbox', { name: 'Título' }).fill('Coro no pátio')
  courses.remove(courses.where('name', 'Música na escola')[0])
  await comeBack(page)
  await expect(dialog(page)).toContainText('Coro no pátio')
  await act(page, 'Ok').click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('learners of a published course meet no module that is unfinished', async ({ page, sample }) => {
  const { courses } = sample.world
  courses.update(courses.where('name', 'Música na escola')[0], { published: true })
  await edit(page, 'editora', 'Música na escola')
  await expect(page.getByRole('switch', { name: 'Publicar Perguntas por terminar' })).toBeDisabled()
  await expect(page.getByRole('switch', { name: 'Publicar Antes da primeira nota' })).toBeEnabled()
})
