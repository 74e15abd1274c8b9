/*
 * Browser tests for the talk around a course's activities: comments, answers, drafts, applause,
 * counts, and activities that hold a learner until he has commented. They work as `professor`
 * through the locators below, which are looked up anew at each use and so follow the page as it
 * changes. Tests that take `sample` read or change records in `sample.world`, and use
 * `sample.next` to make a coming request fail, wait or lose its reply. Such a call has to stand
 * before the action that sends the request.
 */
import type { Page } from '@playwright/test'
import { act, comeBack, dialog, expect, open, test } from './test'

const menu = (page: Page) => page.getByRole('navigation', { name: 'Conteúdo do curso' })
/**
 * An answer is an article inside the article it answers, so a text in the answer matches both.
 * `last()` takes the inner one, which comes later in the document; if two separate comments hold
 * the text, it is the later of them.
 */
const comment = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text }).last()
/**
 * Nothing here says to which activity or comment the field belongs. The tests tell whose draft it
 * holds by its value and by the line naming who is being answered.
 */
const field = (page: Page) => page.getByRole('textbox', { name: 'Comentário' })
/**
 * A plain string matches part of the button's name, so a row is found even if its name holds more
 * than the title.
 */
const row = (page: Page, name: string) => menu(page).getByRole('button', { name })

/** The first activity of course 1, which `professor` has finished. */
async function openWelcome(page: Page) {
  await open(page, 'professor', '/#/courses/1')
  await row(page, 'O que as crianças já sabem').click()
  await row(page, 'Boas-vindas').click()
}

test('a learner comments on an activity, answers somebody and takes it back', async ({ page }) => {
  await openWelcome(page)
  // The starting point for the counts below: 33 and the learner's own comment make 34, and the
  // answer that is added and deleted again leaves 34.
  await expect(page.getByText('33 comentários')).toBeVisible()
  await act(page, 'Comentar').click()
  await expect(comment(page, 'Boa semana a todas e todos!')).toBeInViewport()
  // Typed on the keyboard without clicking the field, so it arrives only if opening the comments
  // has moved the focus there. The text carries tags and an address: the first must be shown as
  // they were typed, the second must become a link.
  await page.keyboard.type('Sobre as <b>boas-vindas</b>: https://escola.example/rimas')

  // What is typed stays with its activity.
  await act(page, 'Próximo').click()
  await expect(row(page, 'Uma leitura em roda')).toBeVisible()
  await act(page, 'Comentar').click()
  await expect(comment(page, 'Reparei que ela não responde')).toBeVisible()
  await expect(field(page)).toHaveValue('')
  await act(page, 'Anterior').click()
  await act(page, 'Comentar').click()
  // Nothing is typed again before Enter, so this sends something only if the draft came back, with
  // the focus, after the visit to the next activity.
  await page.keyboard.press('Enter')
  const own = comment(page, 'Sobre as <b>boas-vindas</b>')
  await expect(own).toBeInViewport()
  await expect(own.getByRole('link')).toHaveAttribute('href', 'https://escola.example/rimas')
  await expect(field(page)).toHaveValue('')
  await expect(page.getByText('34 comentários')).toBeVisible()

  const question = comment(page, 'Pergunta para todo mundo')
  await question.getByRole('button', { name: 'Responder' }).click()
  await expect(menu(page)).toContainText('Respondendo Aline Cardoso')
  await page.keyboard.type('Todas!')
  // `press` moves the focus to the button first. The check that follows therefore shows that the
  // focus is handed back to the field after sending.
  await act(menu(page), 'Enviar').press('Enter')
  await expect(field(page)).toBeFocused()
  // Looked for inside the question, so an answer that was put into the list as a comment of its
  // own would not be found.
  const answer = question.getByRole('article').filter({ hasText: 'Todas!' })
  await expect(answer).toBeInViewport()
  // Three answers that were there before and the new one.
  await expect(question.getByRole('article')).toHaveCount(4)
  await answer.getByRole('button', { name: 'Opções do comentário' }).click()
  await page.getByText('Excluir', { exact: true }).click()
  // The menu entry and the button that confirms have the same name, so this click is bound to the
  // dialog.
  await act(dialog(page), 'Excluir').click()
  await expect(answer).toHaveCount(0)
  await expect(page.getByText('34 comentários')).toBeVisible()
})

test('an answer to an old comment shows, also when it was begun before others were looked at', async ({
  page,
}) => {
  await openWelcome(page)
  await act(page, 'Comentar').click()
  // One button for each comment listed, so its count is the number of comments loaded: 10 at
  // first, and 20 once the earlier ones have been fetched.
  const answers = act(menu(page), 'Responder')
  await expect(answers).toHaveCount(10)
  await act(menu(page), 'Ver comentários anteriores').click()
  await expect(answers).toHaveCount(20)
  await answers.first().click()
  await page.keyboard.type('Ainda em tempo!')
  await page.getByRole('tab', { name: 'Conteúdos' }).click()
  await page.getByRole('tab', { name: 'Comentários' }).click()
  // Changing tabs has brought the list back to ten, while the draft still points at a comment from
  // the earlier part. The sent answer must be shown although the comment it belongs to is no
  // longer among those ten.
  await expect(answers).toHaveCount(10)
  await field(page).press('Enter')
  await expect(comment(page, 'Ainda em tempo!')).toBeInViewport()
})

test('an answer that the server took as its page went is not offered again, whatever line there is then', async ({
  page,
  sample,
}) => {
  const { courseComments } = sample.world
  await openWelcome(page)
  await act(page, 'Comentar').click()
  await comment(page, 'Pergunta para todo mundo').getByRole('button', { name: 'Responder' }).click()
  await page.keyboard.type('Todas!')
  // The reply is held until the reloaded document is there, so the old page goes without learning
  // that its answer was taken. The wait for the event begins here, before the reload that causes
  // it.
  sample.next({ method: 'POST', path: /replies$/ }, { until: page.waitForEvent('domcontentloaded') })
  await act(menu(page), 'Enviar').click()
  // The reload must not come before the server has stored the answer; otherwise the request could
  // be cut off, and there would be nothing for the new page to discover.
  await expect.poll(() => courseComments.where('text', 'Todas!')).toHaveLength(1)
  // Stops one request and lets later ones through. The page's first look for what the learner has
  // already said therefore fails, and the second can succeed.
  await page.route(/author_id/, (route) => route.abort(), { times: 1 })
  const failing = page.waitForEvent('requestfailed', (request) => request.url().includes('author_id'))
  await page.reload()
  await row(page, 'O que as crianças já sabem').click()
  await row(page, 'Boas-vindas').click()
  await act(page, 'Comentar').click()
  await failing
  // As long as that look has failed, the text may never have arrived, so it is offered again.
  await expect(field(page)).toHaveValue('Todas!')
  await comment(page, 'Boa semana a todas e todos!').getByRole('button', { name: 'Responder' }).click()
  // Fired by hand to prompt the second look. The text must now go, although the field has
  // meanwhile been turned towards another comment, and that newer choice must stay.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(field(page)).toHaveValue('')
  await expect(menu(page)).toContainText('Respondendo Iara')
  // An empty field is not enough: a draft left in storage could come back with the next load.
  const isKept = () => page.evaluate(() => Object.keys(localStorage).some((key) => key.includes('/drafts/')))
  await expect.poll(isKept).toBe(false)
})

test('whoever has finished a course sees its result, and leaves once he has commented', async ({
  page,
  sample,
}) => {
  const { courseCards, courseMods, courses } = sample.world
  const [{ id: courseId }] = courses.where('name', 'Matemática com jogos')
  const [{ id: modId }] = courseMods.where('courseId', courseId).slice(-1)
  const [last] = courseCards.where('courseModId', modId).slice(-1)
  // Done before the page is opened, so that the finished course meets a last activity that demands
  // a comment which this learner has yet to write.
  courseCards.update(last, { hasComments: { mandatory: true, evaluable: false } })
  await open(page, 'professor', `/#/courses/${courseId}`)
  await expect(page.getByText('Você concluiu o módulo')).toBeVisible()
  await expect(act(page, /^Sair/)).toBeDisabled()
  await act(page, 'Voltar e comentar').click()
  await page.keyboard.type('Jogamos hoje.')
  await page.keyboard.press('Enter')
  await expect(comment(page, 'Jogamos hoje.')).toBeVisible()
  await act(page, /^Próximo/).click()
  await act(page, /^Sair/).click()
  await expect(page).toHaveURL(/courses$/)
})

test('whoever has to comment on an activity first is led back to what was begun', async ({ page }) => {
  await open(page, 'professor', '/#/courses/2')
  await expect(page.getByText('Nessa atividade é obrigatório conter ao menos um comentário.')).toBeVisible()
  const done = page.getByRole('img', { name: 'Concluído', exact: true })
  await expect(done).toHaveCount(0)
  await act(page, 'Comentar').click()
  // The space at the end matters. The rest is typed later without touching the field, and the
  // sentence comes out right only if the draft is kept to its last character and the cursor stands
  // behind it.
  await page.keyboard.type('Minha tia, ')
  // The activity ends by itself meanwhile.
  await expect(act(page, 'Próximo')).toBeEnabled()
  // The activity's end enables the button but must not take the focus from somebody who is
  // writing.
  await expect(field(page)).toBeFocused()
  await act(page, 'Próximo').click()
  await act(page, 'Voltar e comentar').click()
  await expect(field(page)).toHaveValue('Minha tia, ')
  await expect(field(page)).toBeFocused()
  await page.keyboard.type('depois do almoço.')
  await page.keyboard.press('Enter')
  await expect(comment(page, 'Minha tia, depois do almoço.')).toBeVisible()
  await expect(done).toBeVisible()
  await act(page, 'Próximo').click()
  await expect(page.getByRole('heading', { name: 'O que fazer primeiro' })).toBeVisible()

  await act(page, 'Comentar').click()
  await page.keyboard.type('Conhecer a sequência.')
  await page.keyboard.press('Enter')
  // Without `exact`, a count such as "31 comentários" would match as well, since it contains the
  // same words.
  await expect(page.getByText('1 comentário', { exact: true })).toBeVisible()
  await expect(field(page)).toBeFocused()
})

test('what the learner has said on another device lets him pass here', async ({ page, sample }) => {
  const { courseCards, courseComments, users } = sample.world
  await open(page, 'professor', '/#/courses/2')
  await act(page, 'Próximo').click()
  await expect(act(page, 'Voltar e comentar')).toBeVisible()
  const [{ id: courseCardId }] = courseCards.where('title', 'Uma história que ficou')
  const [{ id: authorId }] = users.where('email', 'professor@escola.example')
  // Written straight into the server's records, so the page has no part in it. It learns of the
  // comment after `comeBack`, and must then go on to the next activity without a click.
  courseComments.add({ courseCardId, parentId: null, authorId, text: 'Do celular', createdAt: new Date() })
  await comeBack(page)
  await expect(page.getByRole('heading', { name: 'O que fazer primeiro' })).toBeVisible()
})

test('comments, applause and counts that fail say so or stay away, and come at the second try', async ({
  page,
  sample,
}) => {
  sample.next({ path: /stats$/ }, { status: 500 })
  await openWelcome(page)
  await expect(act(page, 'Aplaudir')).toBeVisible()
  // A count that could not be loaded must not be given as none. The button is awaited first
  // because an absence would also be found on a page that is still empty.
  await expect(page.getByText(/Nenhum/)).toHaveCount(0)

  sample.next({ path: /comments$/ }, { status: 500 })
  await menu(page).getByRole('tab', { name: 'Comentários' }).click()
  await expect(menu(page).getByRole('alert')).toContainText('Não foi possível carregar os comentários.')
  await act(menu(page), 'Tentar novamente').click()
  await expect(comment(page, 'Boa semana')).toBeVisible()
  await act(menu(page), 'Ver comentários anteriores').click()
  await expect(comment(page, 'Gostei da imagem')).toBeAttached()
})

test('counts follow what the server has, whatever answer is lost or comes late', async ({ page, sample }) => {
  await openWelcome(page)
  await expect(page.getByText('31 aplausos | 2 aplausos são seus')).toBeVisible()
  // The server takes this applause but its reply is lost. The page reports an error, yet after the
  // second click the count goes from 31 to 33 and the learner's own from 2 to 4.
  sample.next({ method: 'POST', path: /applauses$/ }, { lose: true })
  await act(page, 'Aplaudir').click()
  await expect(page.getByText('Não foi possível aplaudir a atividade.')).toBeVisible()
  await act(page, 'Aplaudir').click()
  await expect(page.getByText('33 aplausos | 4 aplausos são seus')).toBeVisible()

  await act(page, 'Comentar').click()
  // A count asked for after the first comment fails two seconds late, when the second may already
  // be sent. The late failure must not spoil the newer count: 33 and two more make 35.
  sample.next({ path: /stats$/ }, { status: 500, delay: 2000 })
  const late = page.waitForResponse((response) => response.status() === 500)
  for (const text of ['Anotado!', 'Combinado!']) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
    await expect(comment(page, text)).toBeVisible()
  }
  await late
  await expect(page.getByText('35 comentários')).toBeVisible()

  // What arrives once its writer has left the course isn't offered to him again.
  let answer = () => {}
  const send = { method: 'POST', path: /comments$/ }
  // The promise runs its function at once, so `answer` is the real release from here on and the
  // reply waits until it is called.
  sample.next(send, { until: new Promise<void>((resolve) => (answer = resolve)) })
  const arrival = page.waitForResponse((response) => response.request().method() === 'POST')
  await page.keyboard.type('Até já!')
  await page.keyboard.press('Enter')
  // Only the part after the hash changes, so the document stays loaded and the request stays open.
  // The menu must be gone before the reply is released, or the learner would not yet have left.
  await page.goto('/#/courses')
  await expect(menu(page)).toHaveCount(0)
  answer()
  await arrival
  await openWelcome(page)
  await act(page, 'Comentar').click()
  await expect(comment(page, 'Até já!')).toBeVisible()
  await expect(field(page)).toHaveValue('')
})

test.describe('in a narrow window', () => {
  test.use({ viewport: { width: 320, height: 640 } })

  test('the menu makes room for the activity that was chosen in it', async ({ page }) => {
    await open(page, 'professor', '/#/courses/2')
    const toggle = act(page, 'Ver conteúdo')
    await toggle.click()
    await row(page, 'Uma história que ficou').click()
    // Choosing an activity closes the menu that held the focus, so the focus has to land on the
    // button that opens it again.
    await expect(toggle).toBeFocused()
    await act(page, 'Comentar').click()
    await expect(field(page)).toBeFocused()
    await act(page, 'Ocultar conteúdo').click()
    await expect(field(page)).toBeHidden()

    await toggle.click()
    await act(page, 'Próximo').click()
    await expect(act(page, 'Voltar e comentar')).toBeVisible()
    // Passing on closes the menu as well, as otherwise it would cover the demand for a comment in
    // so narrow a window.
    await expect(menu(page).getByRole('tab')).toHaveCount(0)
    await act(page, 'Voltar e comentar').click()
    await expect(field(page)).toBeFocused()
    await menu(page).getByRole('tab', { name: 'Conteúdos' }).click()
    await row(page, 'A pausa certa').click()
    await expect(page.getByText('Este conteúdo ainda não está disponível')).toBeVisible()
    // A closed activity gives the window nothing to show, so the menu stays open for another
    // choice.
    await expect(row(page, 'A pausa certa')).toBeVisible()
  })
})
