/*
 * Plays one learner, 'professor', taking courses in a browser: tries, written answers, pictures,
 * and failures in between. `sample.next` sets how a coming request that matches is answered, so it
 * has to stand before the action that sends that request. `sample.world` holds the server's
 * records, which the tests read, or change while the page is open, to see how the page copes.
 * `openQuestion` takes the later tests to the same written question.
 */
import type { Page } from '@playwright/test'
import { pastePictures } from './pictures'
import { act, dialog, expect, open, test } from './test'

const contents = (page: Page) => page.getByRole('navigation', { name: 'Conteúdo do curso' })

const answer = { method: 'POST', path: /\/answers$/ }
const send = { method: 'PUT', path: /finish_card$/ }

test('a question is tried again, and a failing server costs no attempt', async ({ page, sample }) => {
  await open(page, 'professor', '/#/courses/1')
  // Its course allowed more attempts before: the next one is open.
  await contents(page)
    .getByRole('button', { name: /Quais destas/ })
    .click()
  await expect(page.getByText('Acabaram suas tentativas')).toBeVisible()
  await act(page, /^Próximo/).click()
  await page.getByRole('radio', { name: /Silábica/ }).check()
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('Parabéns, você concluiu essa atividade!')).toBeVisible()
  await act(page, /^Próximo/).click()

  const trues = page.getByRole('radio', { name: 'V' })
  // The right answers are V, F, V, so V three times gets exactly one statement wrong: the single
  // 'Errada' expected below.
  for (const radio of await trues.all()) await radio.check()
  // Three tries are allowed. The 500 shows no marks and uses none of them, so after the second
  // sending 2 remain; had the failure counted, it would be 1.
  sample.next(send, { status: 500 })
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('Não foi possível enviar a resposta.')).toBeVisible()
  await expect(page.getByLabel('Errada')).toHaveCount(0)
  await act(page, 'Enviar resposta').click()
  await expect(page.getByLabel('Errada')).toHaveCount(1)
  await expect(page.getByText('Assim a turma esperaria meses para escrever.')).toBeVisible()
  await expect(trues.first()).toBeDisabled()
  await expect(page.getByText('Você tem mais 2 tentativas')).toBeVisible()

  await act(page, 'Refazer').click()
  await expect(page.getByRole('radio', { checked: true })).toHaveCount(0)
  await expect(trues.first()).toBeFocused()
  await expect(act(page, 'Enviar resposta')).toBeDisabled()
  for (const [statement, value] of Object.entries({ Conhecer: 'V', 'Só se': 'F', 'O erro': 'V' }))
    await page
      .getByRole('radiogroup', { name: new RegExp(statement) })
      .getByRole('radio', { name: value })
      .check()
  await act(page, 'Enviar resposta').click()
  await expect(page.getByLabel('Certa')).toHaveCount(3)
})

test('a pick that the server refuses goes back', async ({ page, sample }) => {
  await open(page, 'professor', '/#/courses/4')
  const question = contents(page).getByRole('button', { name: /Uma estudante com baixa visão/ })
  await question.click()
  // Either choice may be the stored one, so the test clicks whichever isn't checked. A click on
  // the checked radio would change nothing, and no PATCH would meet the 422.
  const [picked, other] = [page.getByRole('radio').nth(0), page.getByRole('radio').nth(1)]
  const isFirst = await picked.isChecked()
  sample.next({ method: 'PATCH', path: /\/answers\/\d+$/ }, { status: 422 })
  await (isFirst ? other : picked).click()
  await expect(page.getByText('Não foi possível salvar a resposta.')).toBeVisible()
  await expect(isFirst ? picked : other).toBeChecked()
})

test('a module of questions is answered by keyboard alone', async ({ page, sample }) => {
  await open(page, 'professor', '/#/courses/1')
  const press = async (name: string | RegExp, role: 'button' | 'radio' | 'checkbox' = 'button') => {
    // Focus and a key instead of a click, so a control that the keyboard can't work fails the
    // test. `exact` keeps 'Enviar resposta' from matching 'Enviar respostas' too; on a regular
    // expression it has no effect.
    await page.getByRole(role, { name, exact: true }).focus()
    await page.keyboard.press('Space')
  }
  const next = () => press(/^Próximo/)
  const finish = async () => {
    await press('Enviar resposta')
    // Waiting for the button to go keeps `next` from leaving before the answer is taken.
    await expect(act(page, 'Enviar resposta')).toBeHidden()
  }
  await press(/Silábica/, 'radio')
  await finish()
  await next()
  for (const [index, value] of ['V', 'F', 'V'].entries()) {
    await page.getByRole('radio', { name: value }).nth(index).focus()
    await page.keyboard.press('Space')
  }
  await finish()
  await next()
  await press(/Palavras do dia a dia/, 'checkbox')
  await press(/Tempo para comparar/, 'checkbox')
  await finish()
  await next()
  await press(/Todos os dias/, 'radio')
  await finish()
  await next()
  // The number is the theme's place in the dialog. Focus starts on the first radio, so theme 1
  // takes Enter alone and theme 2 one ArrowDown before it.
  const themes = { 'casa e cola': 1, 'bola e bico': 1, 'pão e mão': 2, 'janela e panela': 2 }
  for (const [item, theme] of Object.entries(themes)) {
    await page.getByRole('listitem').filter({ hasText: item }).getByRole('button').focus()
    await page.keyboard.press('Enter')
    await expect(dialog(page).getByRole('radio').first()).toBeFocused()
    if (theme === 2) await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    await expect(dialog(page)).toHaveCount(0)
  }
  await finish()
  await next()

  // Neither a failure nor the next activity takes what was written.
  sample.next(answer, { status: 503 })
  const text = page.getByRole('textbox', { name: 'Resposta' })
  await text.focus()
  await page.keyboard.type('Hoje é domingo')
  await press(/^Anterior/)
  await expect(page.getByText('Temas', { exact: true })).toBeVisible()
  await next()
  await expect(text).toHaveText('Hoje é domingo')
  await finish()
  await expect(page.getByText('Aguardando feedback')).toBeVisible()
  await next()
  // `all()` takes what is there at that moment, without waiting, so the four boxes are awaited
  // first.
  await expect(page.getByRole('textbox')).toHaveCount(4)
  for (const field of await page.getByRole('textbox').all()) {
    await field.focus()
    await page.keyboard.type('Rimas')
  }
  await finish()

  await next()
  await press('Enviar respostas')
  await press('Sim, enviar')
  await expect(page.getByText('Você concluiu o módulo')).toBeVisible()
  // The module is finished, yet the figure is below 100% because it is counted over the whole
  // course: 16 of 21 is 76.2%.
  await expect(contents(page).getByText('76.2%')).toBeVisible()
  const [user] = sample.world.users.where('email', 'professor@escola.example')
  const texts = sample.world.courseAnswers.where('userId', user.id).map(({ text }) => text)
  // The text was sent again after the 503, and must still be stored only once.
  expect(texts.filter((text) => text?.includes('domingo'))).toHaveLength(1)
})

test('a try counts once, though its answer is lost, or the learner leaves and comes back meanwhile', async ({
  page,
  sample,
}) => {
  await open(page, 'professor', '/#/courses/1')
  await page.getByRole('radio', { name: /Silábica/ }).check()
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('Parabéns, você concluiu essa atividade!')).toBeVisible()
  await act(page, /^Próximo/).click()
  for (const radio of await page.getByRole('radio', { name: 'V' }).all()) await radio.check()
  // With the reply lost, the page can't know whether the try was counted. Sending it again must
  // not use up another: 2 of 3 remain, not 1.
  sample.next(send, { lose: true })
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('Não foi possível enviar a resposta.')).toBeVisible()
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('Você tem mais 2 tentativas')).toBeVisible()

  await act(page, 'Refazer').click()
  for (const radio of await page.getByRole('radio', { name: 'V' }).all()) await radio.check()
  // A promise runs its function at once, so `answer` is already the real `resolve` when the
  // request is held. Calling it below lets the reply through. In this test it hides the matcher of
  // the same name.
  let answer = () => {}
  sample.next(send, { until: new Promise<void>((resolve) => (answer = resolve)) })
  await act(page, 'Enviar resposta').click()
  await act(page, /^Anterior/).click()
  await act(page, /^Próximo/).click()
  // The choices are still locked on return, so the try under way can't be sent twice. Once it is
  // through, two of three are used and 1 is left.
  await expect(page.getByRole('radio').first()).toBeDisabled()
  answer()
  await expect(page.getByText('Você tem mais 1 tentativa')).toBeVisible()
})

/**
 * Goes to the last of three activities, the written question. The counter is awaited after each
 * click, so that the second click starts from '2 / 3'.
 */
async function openQuestion(page: Page) {
  await open(page, 'professor', '/#/courses/6')
  for (const place of ['2 / 3', '3 / 3']) {
    await act(page, /^Próximo/).click()
    await expect(page.getByText(place)).toBeVisible()
  }
}

test('what is typed outlasts a reload, and its activity an editor', async ({ page, sample }) => {
  await openQuestion(page)
  const text = page.getByRole('textbox', { name: 'Resposta' })
  await text.fill('Quem mora nesta casa?')
  await page.reload()
  await contents(page)
    .getByRole('button', { name: /Que pergunta/ })
    .click()
  await expect(text).toHaveText('Quem mora nesta casa?')

  // `slice(-1)` gives the last card of the module, the question that is open. It is removed from
  // the records alone: the page still shows it and sends an answer to a card that is gone.
  const [card] = sample.world.courseCards
    .where('courseModId', sample.world.courseMods.where('courseId', 6)[0].id)
    .slice(-1)
  sample.world.courseCards.remove(card)
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('Você concluiu o módulo')).toBeVisible()
})

test('a rest saves what is being typed, and its writer keeps it when the activity is deleted', async ({
  page,
  sample,
}) => {
  // Installed before the page loads, so that the page's timers run on this clock and `fastForward`
  // can skip the five seconds.
  await page.clock.install()
  await openQuestion(page)
  const text = page.getByRole('textbox', { name: 'Resposta' })
  await text.fill('Quem mora aqui?')
  await act(page, 'Salvar').focus()
  await page.clock.fastForward(5000)
  await expect(page.getByText('Resposta salva')).toBeFocused()
  const { courseAnswers, courseCards } = sample.world
  // Searches the records anew on each call. It still finds the answer after more is typed, since
  // the first part of the text stays the same.
  const find = () => courseAnswers.all.find(({ text }) => text?.includes('Quem mora aqui?'))
  await expect.poll(find).toBeDefined()
  await text.pressSequentially(' E ali?')
  courseCards.remove(courseCards.get(find()!.courseCardId))
  await page.evaluate(() => document.dispatchEvent(new Event('askanew')))
  await expect(dialog(page, 'Não enviado')).toContainText('E ali?')
})

test('a text that was refused for a moment can be read and copied in its activity', async ({
  page,
  sample,
}) => {
  await openQuestion(page)
  const text = page.getByRole('textbox', { name: 'Resposta' })
  await text.fill('Quem passou por aqui?')
  // The 404 meets a reading of the course, not the sending of the text. It holds for one request,
  // so the activity is there again when the text is kept.
  sample.next({ method: 'GET', path: /courses\/6$/ }, { status: 404 })
  await act(page, 'Salvar').click()
  await act(dialog(page, 'Não enviado'), 'Manter neste aparelho').click()
  const left = page.getByRole('main').locator('section').filter({ hasText: 'Quem passou por aqui?' })
  await expect(left).toBeVisible()
  await act(page, 'Excluir texto não enviado').click()
  await expect(left).toHaveCount(0)
})

test('what is being typed outlasts a session that ends meanwhile', async ({ page, sample }) => {
  await openQuestion(page)
  await page.getByRole('textbox', { name: 'Resposta' }).fill('Quem dormiu aqui?')
  const { sessions, courseAnswers } = sample.world
  sessions.all.forEach((session) => sessions.remove(session))
  await page.evaluate(() => document.dispatchEvent(new Event('askanew')))
  await expect(page.getByText('Sua sessão terminou. Entre novamente.', { exact: true })).toBeVisible()
  await open(page, 'professor')
  await page.reload()
  // The text is sent after the new sign-in without a click, at a moment the test can't know, hence
  // the poll. Exactly one answer means that the reload didn't double it.
  await expect
    .poll(() => courseAnswers.all.filter(({ text }) => text?.includes('Quem dormiu aqui?')))
    .toHaveLength(1)
})

test('no answer is sent without a picture that has failed, unless that is given up', async ({
  page,
  sample,
}) => {
  await openQuestion(page)
  const text = page.getByRole('textbox', { name: 'Resposta' })
  await text.fill('A capa')
  sample.next({ method: 'POST', path: /uploads$/ }, { status: 500 })
  await pastePictures(text, ['capa.png'])
  const notice = page.getByText('Não foi possível enviar a imagem.')
  // The failed upload gives the first notice. Sending with the picture still failed gives a second
  // one instead of an answer; after 'Desistir' the same button sends the text.
  await expect(notice).toHaveCount(1)
  await act(page, 'Enviar resposta').click()
  await expect(notice).toHaveCount(2)
  await act(page, 'Desistir').click()
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('Aguardando feedback')).toBeVisible()
})
