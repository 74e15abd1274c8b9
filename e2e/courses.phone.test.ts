/*
 * Browser tests for the courses under the `/mobile/courses` address, where a course opens as a
 * dialog over the list. Much of what they check is history: activities and whatever lies over them
 * are steps that `goBack` undoes one at a time, and the address alone is enough to open a place
 * again. `sample` prepares replies, and afterwards shows which requests were made and what was
 * stored.
 */
import { pastePictures } from './pictures'
import { act, dialog, expect, open, test } from './test'

test('a step back leads from activity to activity, to the course, and to the list', async ({ page }) => {
  await open(page, 'professor', '/#/mobile/courses')
  await page.getByRole('button', { name: /Contação de histórias/ }).click()
  const course = dialog(page, 'Curso')
  const row = (name: string) => course.getByRole('button', { name })
  const story = course.getByRole('heading', { name: 'Uma história que ficou' })

  // This click shows a notice and opens no activity, so it must add no step to the history that is
  // walked back below.
  await row('A pausa certa').click()
  await expect(page.getByText('Este conteúdo ainda não está disponível')).toBeVisible()
  await row('Uma história que ficou').click()
  await expect(story).toBeVisible()
  await act(course, 'Próximo').click()
  await expect(course.getByText('2 / 5')).toBeVisible()
  await act(course, 'Voltar e comentar').click()
  // What lies over an activity goes first.
  await page.goBack()
  await expect(dialog(page, 'Comentário')).toHaveCount(0)
  await act(course, 'Comentar').click()
  await page.getByPlaceholder('Deixe seu comentário...').fill('Minha avó, na varanda.')
  await page.getByRole('button', { name: 'Enviar' }).click()
  await act(course, 'Próximo').click()
  const question = course.getByRole('radio', { name: /Preparar os fantoches/ })
  await expect(question).toBeVisible()
  await page.reload()
  await expect(question).toBeVisible()

  // The way here was story, second activity, story again through `Voltar e comentar`, then the
  // second activity, so going back meets them in reverse and ends at the course's rows. The second
  // activity first showed the demand for a comment; now that one is written, it shows its
  // question. The walk comes after a reload, which must not lose the steps.
  for (const sight of [story, question, story, row('A pausa certa')]) {
    await page.goBack()
    await expect(sight).toBeVisible()
  }
  await page.goBack()
  await expect(course).toBeHidden()
  await expect(page.getByPlaceholder('Nome do curso')).toBeVisible()
})

test('an address that names a closed activity opens its course, and begins nothing', async ({
  page,
  sample,
}) => {
  await open(page, 'professor', '/#/mobile/courses?courseId=2&activeCardId=26')
  await expect(dialog(page, 'Curso').getByRole('button', { name: 'Uma história que ficou' })).toBeVisible()
  // The pattern ends after the course, so the activity must have been dropped from the address.
  // Waiting for this also gives the page time to send the request that the next line expects not
  // to find.
  await expect(page).toHaveURL(/courseId=2$/)
  expect(sample.requests.filter(({ path }) => /record_view/.test(path))).toEqual([])
})

test('the end of a module has an address, too, and its answers are sent from there', async ({ page }) => {
  await open(page, 'professor', '/#/mobile/courses?courseId=4')
  const course = dialog(page, 'Curso')
  await course.getByRole('button', { name: 'Finalizar módulo' }).click()
  await expect(act(course, 'Enviar respostas')).toBeVisible()
  // The end of the module is no activity, so it needs a place of its own in the address to outlast
  // this.
  await page.reload()
  await course.getByRole('button', { name: /Por onde começar/ }).click()
  await expect(course.getByText('3 / 5')).toBeVisible()
  await act(course, 'Voltar para o fim do módulo').click()
  await act(course, 'Enviar respostas').click()
  // Looked for on the page and not in `course`, because the question is asked in a dialog of its
  // own.
  await act(page, 'Sim, enviar').click()
  await expect(
    course.getByText('A primeira atividade do módulo seguinte ainda não foi publicada'),
  ).toBeVisible()
  await act(course, 'Voltar ao resumo do curso').click()
  await expect(course.getByText('Módulo concluído')).toBeVisible()
  await act(course, 'Fechar').click()
  // Read from the list after the course is closed, so the figure has to be right there and not
  // just inside the course.
  await expect(page.getByRole('button', { name: /Educação inclusiva/ })).toContainText('75.0%')
})

test('a question that takes no more answers lets one pass after a reload, too; a wrong one can be tried again', async ({
  page,
}) => {
  await open(page, 'professor', '/#/mobile/courses?courseId=1&activeCardId=10')
  const course = dialog(page, 'Curso')
  // No option is chosen first: the button has to be usable as soon as the activity is opened by
  // its address. From activity 10, the next step then leads to "11 / 22".
  await act(course, 'Enviar resposta').click()
  await act(course, 'Próximo').click()
  await expect(course.getByText('11 / 22')).toBeVisible()
  // Three statements, each with its own "F". `exact` keeps the name from matching other options
  // that merely contain the letter.
  for (const index of [0, 1, 2])
    await course.getByRole('radio', { name: 'F', exact: true }).nth(index).click()
  await act(course, 'Enviar resposta').click()
  // The start of the text tells this sheet from the course, which is a dialog too. The dot stands
  // for whatever single character parts the words from the number.
  const sheet = page.getByRole('dialog').filter({ hasText: /^Você tem mais.2 tentativas/ })
  await expect(sheet).toBeVisible()
  await page.goBack()
  await expect(sheet).toHaveCount(0)
  await act(course, 'Refazer').click()
  // Trying again starts from an empty question, with none of the wrong choices left.
  await expect(course.getByRole('radio', { checked: true })).toHaveCount(0)
})

test('a step back waits for a picture that is on its way', async ({ page, sample }) => {
  await open(page, 'professor', '/#/mobile/courses?courseId=6')
  const course = dialog(page, 'Curso')
  await course.locator('[aria-current=step]').click()
  // Each place is awaited before the next click; a second click that came too early could still
  // fall on the activity before.
  for (const place of ['2 / 3', '3 / 3']) {
    await act(course, 'Próximo').click()
    await expect(course.getByText(place)).toBeVisible()
  }
  let arrive = () => {}
  // Holds the upload until `arrive` is called, so that the step back surely meets a picture under
  // way.
  sample.next(
    { method: 'POST', path: /uploads$/ },
    { until: new Promise<void>((resolve) => (arrive = resolve)) },
  )
  const text = course.getByRole('textbox', { name: 'Resposta' })
  await text.fill('A capa')
  await pastePictures(text, ['capa.png'])
  await expect(text.locator('img')).toHaveCount(1)
  await page.goBack()
  await expect(act(page, 'Sair sem a imagem')).toBeVisible()
  // Nobody presses the button to leave without the picture. Once the upload is done, the step back
  // that was held up is carried out by itself, and the answer is stored once, with its picture.
  arrive()
  await expect(page).toHaveURL(/courseId=6$/)
  await expect
    .poll(() => sample.world.courseAnswers.all.filter(({ text }) => text?.includes('capa.png')))
    .toHaveLength(1)
})

test('a moderator looks through a course, and nothing of it is begun', async ({ page, sample }) => {
  await open(page, 'gestora', '/#/mobile/courses')
  await page.getByRole('tab', { name: 'Moderador' }).click()
  await page
    .getByRole('main')
    .locator('.morvish-card', { hasText: 'Avaliação formativa' })
    .getByRole('button', { name: 'Pré-visualizar' })
    .click()
  const course = dialog(page)
  await course.getByRole('button', { name: 'Rubrica da sua turma' }).click()
  // The fifth of six is opened straight away, so the order that holds learners back does not bind
  // a moderator.
  await expect(course.getByText('5 / 6')).toBeVisible()
  await page.goBack()
  await course.getByRole('button', { name: 'Antes da nota' }).click()
  await expect(course.getByText('1 / 6')).toBeVisible()
  for (const place of ['2 / 6', '3 / 6', '4 / 6', '5 / 6', '6 / 6']) {
    await act(course, 'Próximo').click()
    await expect(course.getByText(place)).toBeVisible()
  }
  await act(course, 'Sair').click()
  await expect(course.getByRole('button', { name: 'Antes da nota' })).toBeVisible()
  await page.goBack()
  await expect(course).toBeHidden()
  await expect(page).toHaveURL(/mobile\/courses$/)
  // Requests that only read are left out. Anything else sent to a course or view path would mean
  // that the preview had left a trace.
  const writes = sample.requests.filter(({ method, path }) => method !== 'GET' && /cour|view/.test(path))
  expect(writes).toEqual([])
})

test('the list of courses says how far somebody is in each, and can be searched', async ({
  page,
  sample,
}) => {
  sample.next({ path: /courses$/ }, { status: 500 })
  await open(page, 'professor', '/#/mobile/courses')
  // Set after the first failure, since it is meant for the second try. The delay keeps the loading
  // sign up long enough to be seen.
  sample.next({ path: /courses$/ }, { delay: 1000 })
  await act(page, 'Tentar novamente').click()
  const main = page.getByRole('main')
  await expect(main.getByLabel('Carregando')).toBeVisible()
  // Takes the group headings and the course names together in document order, so one list checks
  // both the grouping and the order.
  const titles = main.locator('h2, .morvish-card strong')
  const all = [
    'Avaliação formativa',
    'Educação inclusiva',
    'Alfabetização na prática',
    'Aguardando início',
    'Convivência e conflitos',
    'Tecnologia em sala',
    'Ciências ao ar livre',
    'Mediação de leitura',
    'Contação de histórias',
    'Finalizados',
    'Matemática com jogos',
  ]
  await expect(titles).toHaveText(all)

  await page.getByRole('button', { name: 'Filtrar' }).click()
  await page.getByRole('checkbox', { name: 'Finalizados' }).click()
  await page.mouse.click(5, 5)
  // The last two entries are the heading "Finalizados" and its one course.
  await expect(titles).toHaveText(all.slice(-2))
  const search = page.getByPlaceholder('Nome do curso')
  // "Mediação de leitura" would fit, but it is not among the finished courses and the filter is
  // still on. Search and filter have to be met together, so nothing is left.
  await search.fill('LEITURA')
  await expect(page.getByText('Não há cursos para esse critério de busca ou filtro.')).toBeVisible()
  await search.fill('jogos')
  await expect(titles).toHaveText(all.slice(-2))
})

test('whoever has no course reads so', async ({ page, at }) => {
  await open(page, 'secretaria', at('ipe', '/#/mobile/courses'))
  await expect(page.getByText('Não há cursos disponíveis no momento.')).toBeVisible()
})
