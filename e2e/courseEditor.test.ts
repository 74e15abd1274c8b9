import type { Page } from '@playwright/test'
import { draw } from './pictures'
import { act, comeBack, dialog, dialogs, expect, menu, open, test } from './test'

const name = (page: Page) => page.getByLabel('Nome do curso', { exact: false }).last()

async function close(page: Page) {
  await act(page, 'Fechar').click()
  await expect(dialogs(page)).toHaveCount(0)
}

test('the first course of a school goes as long as nothing has come to it, and stays once it has a name', async ({
  page,
  sample,
}) => {
  await open(page, 'secretaria', '/#/courses')
  await act(page, 'Criar curso').click()
  await expect(name(page)).toHaveValue('Novo curso')
  await close(page)
  await expect(page.getByText('Crie seu primeiro curso')).toBeVisible()

  sample.next({ method: 'POST', path: /courses$/ }, { lose: true })
  await act(page, 'Criar curso').click()
  await expect(page.getByText('Erro ao criar curso')).toBeVisible()
  await expect(dialogs(page)).toHaveCount(0)
  // The server has made it all the same.
  await act(page, 'Excluir Novo curso').click()
  await act(dialog(page), 'Ok').click()
  await expect(page.getByText('Crie seu primeiro curso')).toBeVisible()

  await page.goto('/#/courses/create')
  await expect(name(page)).toHaveValue('Novo curso')
  await expect(page).toHaveURL(/#\/courses$/)
  await name(page).fill('Primeiros passos')
  await close(page)
  await page.reload()
  await act(page, 'Excluir Primeiros passos').click()
  await expect(dialog(page)).toContainText('Tudo o que os participantes fizeram nele também será apagado.')
  await act(dialog(page), 'Ok').click()
  await expect(page.getByText('Curso apagado com sucesso')).toBeVisible()
  await expect(page.getByText('Crie seu primeiro curso')).toBeVisible()
})

const box = (page: Page, name: string) => page.getByRole('checkbox', { name, exact: true })

async function edit(page: Page, course: string) {
  await act(page, `Editar ${course}`).click()
  await expect(name(page)).toHaveValue(course)
}

test('what was typed while a save was on its way or failed is there after a reload', async ({
  page,
  sample,
}) => {
  await open(page, 'admin', '/#/courses')
  await edit(page, 'Gêneros textuais')
  await act(page, 'Galeria').click()
  await page.getByLabel('Foguete').check()
  await act(dialog(page), 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)

  const authors = { Ana: 0, Bento: 1 }
  for (const [author, index] of Object.entries(authors)) {
    await act(page, /^Adicionar (mais )?autor/).click()
    await page.getByLabel('Nome', { exact: true }).nth(index).fill(author)
    await act(page, `Escolher a foto de ${author}`).click()
    await page.locator('#imageInput').setInputFiles(await draw(page, 400, 400))
    await act(dialog(page), 'Ok').click()
    await expect(dialogs(page)).toHaveCount(1)
  }

  let answer = () => {}
  const put = { method: 'PUT', path: /courses\/\d+$/ }
  sample.next(put, { until: new Promise<void>((resolve) => (answer = resolve)) })
  const sent = page.waitForRequest((request) => request.method() === 'PUT')
  await page.getByLabel('Nível').fill('Avan')
  await sent
  await page.getByLabel('Nível').fill('Avançado')
  await page.getByLabel('Link de vídeo').fill('youtu.be/aBcDeFgHiJk')
  sample.next(put, { status: 503 })
  answer()
  await act(page, 'Fechar').click()
  await act(dialog(page), 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(0)

  await page.reload()
  await edit(page, 'Gêneros textuais')
  await expect(act(page, 'Galeria')).toHaveAttribute('aria-pressed', 'true')
  await expect(page.getByLabel('Nível')).toHaveValue('Avançado')
  await expect(page.getByRole('link', { name: 'aBcDeFgHiJk' })).toBeVisible()
  for (const [author, index] of Object.entries(authors)) {
    await expect(page.getByLabel('Nome', { exact: true }).nth(index)).toHaveValue(author)
    await expect(act(page, `Escolher a foto de ${author}`).locator('img')).toBeVisible()
  }
})

test('what a colleague settles meanwhile stays, and nothing is typed into what was deleted', async ({
  page,
  sample,
}) => {
  const { courses } = sample.world
  const stored = () => courses.where('description', 'De outra pessoa')[0]
  await open(page, 'editora', '/#/courses')
  await edit(page, 'Gêneros textuais')
  const [course] = courses.where('name', 'Gêneros textuais')
  courses.update(course, { published: false, description: 'De outra pessoa' })
  await page.getByLabel('Nível').fill('Médio')
  await expect(page.getByLabel('Descrição')).toHaveValue('De outra pessoa')
  await expect.poll(stored).toMatchObject({ published: false, level: 'Médio' })

  // What was sent is nothing unsaved, whatever it holds.
  const description = page.getByLabel('Descrição')
  await description.fill('Contos <curtos & longos ')
  await expect.poll(() => courses.get(course.id).description).toBe('Contos <curtos & longos ')
  courses.update(courses.get(course.id), { description: 'De outra pessoa', published: true })

  // After a lost answer the course is read again.
  sample.next({ method: 'PUT', path: /course_mods/ }, { lose: true })
  const read = page.waitForResponse((response) => /courses\/\d+\?include/.test(response.url()))
  await page
    .getByRole('switch', { name: /^Publicar/ })
    .first()
    .click()
  await read
  await expect(description).toHaveValue('De outra pessoa')
  courses.update(courses.get(course.id), { published: false })

  // A page that goes at once has no time to read.
  await page.getByLabel('Nível').fill('Avançado')
  await page.reload()
  await expect.poll(stored).toMatchObject({ level: 'Avançado', published: false })

  await edit(page, 'Gêneros textuais')
  await act(page, 'Criar novo módulo').click()
  await page.getByLabel('Título').fill('Contos')
  courses.remove(stored())
  await act(page, 'Salvar').click()
  await expect(page.getByText('Gêneros textuais foi excluído por outra pessoa.')).toBeVisible()
  await expect(dialog(page)).toContainText('Contos')
  await act(page, 'Ok').click()
  await expect(dialogs(page)).toHaveCount(0)
  await expect(act(page, 'Editar Gêneros textuais')).toHaveCount(0)
})

test('invited groups find the course until all are removed', async ({ page, sample, browser, baseURL }) => {
  const expectCourse = async (login: string, isListed: boolean) => {
    const colleague = await (await browser.newContext({ baseURL })).newPage()
    await open(colleague, login, '/#/courses')
    await menu(colleague).getByRole('link', { name: 'Cursos' }).click()
    await expect(colleague.getByText('Tecnologia em sala').first()).toBeVisible()
    await expect(colleague.getByText('Convivência e conflitos')).toHaveCount(isListed ? 1 : 0)
  }
  await expectCourse('jessica.brito', false)

  await open(page, 'editora', '/#/courses')
  await edit(page, 'Convivência e conflitos')
  const invite = async (button: string, group: string) => {
    await act(page, button).click()
    await act(dialog(page), 'Pesquisar').click()
    await page.keyboard.type(group)
    await box(page, group).click()
    await act(dialog(page), 'Salvar').click()
  }
  sample.next({ method: 'PUT', path: /groups$/ }, { status: 503 })
  await invite('Convidar mais participantes', 'Turma da tarde')
  await expect(page.getByText('Não foi possível convidar')).toBeVisible()
  await expect(box(page, 'Turma da tarde')).toBeChecked()
  await page.getByPlaceholder('Nome do grupo ou equipe').fill('Turma da noite')
  await box(page, 'Turma da noite').click()
  sample.world.groups.remove(sample.world.groups.where('name', 'Turma da noite')[0])
  await act(dialog(page), 'Salvar').click()
  await expect(page.getByText('Turma da noite foi excluído por outra pessoa.')).toBeVisible()
  await expect(page.getByText('13 participantes convidados')).toBeVisible()
  await invite('Convidar mais moderadores', 'Coordenação')
  await expect(page.getByText('2 moderadores convidados')).toBeVisible()
  await expectCourse('jessica.brito', true)

  await act(page, 'Remover participantes').click()
  await act(page, 'Sim, remover').click()
  await expect(act(page, 'Convidar participantes')).toBeVisible()
  // Chosen already, it still leads to the groups.
  const isPrivate = page.getByRole('radio', { name: 'Somente usuários convidados' })
  await expect(isPrivate).toBeChecked()
  for (const choose of [() => isPrivate.click(), () => isPrivate.press('Space')]) {
    await choose()
    await act(dialog(page, 'Selecionar convidados'), 'Cancelar').click()
  }
  for (const login of ['jessica.brito', 'professor']) await expectCourse(login, false)
})

test('a refused availability goes back, and one looks through the course and returns to the list', async ({
  page,
  sample,
}) => {
  await open(page, 'editora', '/#/courses')
  await edit(page, 'Gêneros textuais')
  const availability = page.getByRole('switch', { name: /^O curso/ })
  const put = { method: 'PUT', path: /courses\/\d+$/ }
  sample.next(put, { status: 422 })
  await availability.click()
  await expect(page.getByText('Erro ao salvar curso')).toBeVisible()
  await expect(availability).toBeChecked()
  await page.getByLabel('Duração').fill('2 horas')
  await act(page, 'Ir para o curso').click()
  await expect(page).toHaveURL(/courses\/\d+$/)
  await page.getByRole('tab', { name: 'Visão Geral' }).click()
  await expect(page.getByText('2 horas')).toBeVisible()

  await page.goBack()
  await edit(page, 'Gêneros textuais')
  await expect(availability).toBeChecked()
  await availability.click()
  await close(page)
  await page.reload()
  await edit(page, 'Gêneros textuais')
  await expect(availability).not.toBeChecked()
})

test('what is typed into a module outlasts a false alarm, and can be copied once its course is gone', async ({
  page,
  sample,
}) => {
  const { courses } = sample.world
  await open(page, 'editora', '/#/courses')
  await edit(page, 'Gêneros textuais')
  await act(page, 'Criar novo módulo').click()
  await page.getByLabel('Título').fill('Contos')
  const [course] = courses.where('name', 'Gêneros textuais')
  // Something between the page and the server can't find it.
  const isLooked = page.waitForResponse(/\/courses$/)
  sample.next({ method: 'GET', path: new RegExp(`courses/${course.id}$`) }, { status: 404 })
  await comeBack(page)
  await isLooked
  await page.getByLabel('Descreva o módulo').fill('Do conto à crônica')

  courses.remove(course)
  await comeBack(page)
  await expect(page.getByText('Gêneros textuais foi excluído por outra pessoa.')).toBeVisible()
  await expect(dialog(page).locator('blockquote')).toHaveText(['Contos', 'Do conto à crônica'])
  await act(page, 'Ok').click()
  await expect(dialogs(page)).toHaveCount(0)
})
