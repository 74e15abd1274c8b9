/*
 * Covers grading and the approval of comments at the desk, where a list of activities stands
 * beside the open one. Each test signs in, works through the page and then checks the outcome from
 * another side: a second person's page, the sample's stored records, or the same grade reached by
 * another address. Lost answers, slow requests and double clicks are brought about on purpose,
 * since a typed grade must neither vanish nor count twice. Tests that change the sample's world do
 * so to put the open page out of date.
 */
import type { Page } from '@playwright/test'
import { idOf } from '../sample/resources/people'
import { act, comeBack, dialog, expect, open, test } from './test'

/** The row of an activity in the list beside it. */
const activity = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Conteúdo do curso' }).getByRole('button', { name })

const text = (page: Page) => page.getByLabel('Descreva a avaliação')

/** Whatever is open beside it gets this grade. */
async function grade(page: Page, said: string) {
  // Unlike a grade that is merely typed, this one is sent. The end of the slider gives the highest
  // value, and the wait for the field to go keeps the next step from meeting a form that is still
  // sending.
  await text(page).fill(said)
  await page.getByRole('slider').press('End')
  await act(page, 'Enviar Avaliação').click()
  await expect(text(page)).toBeHidden()
}

test('a moderator claims somebody, grades and corrects her, and ends that, all by keyboard', async ({
  page,
  browser,
  baseURL,
}) => {
  // Pressing puts the focus on the element first, so this shows that a button works by key, not
  // that tabbing reaches it.
  const press = (name: string | RegExp) => act(page, name).press('Enter')
  await open(page, 'gestora', '/#/courses')
  await page.getByRole('tab', { name: 'Moderador' }).press('Enter')
  await page
    .getByRole('article')
    .filter({ hasText: 'Avaliação formativa' })
    .getByRole('button', { name: /Ver participantes/ })
    .press('Enter')
  await press('Avaliar Aline Cardoso')
  await press('Confirmar')

  // One text for each activity, in their order. The second holds a '<' and a line break, which
  // have to come out as typed both here and on the learner's page.
  for (const said of ['Ótimo começo.', 'Claro < curto.\nFalta um exemplo.', 'A rubrica ajuda.']) {
    await press('Avaliar')
    // The keyboard types into whatever has the focus, so the field must have it before the next
    // line.
    await expect(text(page)).toBeFocused()
    await page.keyboard.type(said)
    await page.getByRole('slider').press('End')
    await press('Enviar Avaliação')
    await expect(page.getByText(said)).toBeVisible()
    // The form and its button are gone after sending, so the focus has to land somewhere useful,
    // here on the button for correcting.
    await expect(act(page, 'Editar avaliação')).toBeFocused()
    await press('Próximo')
  }
  await activity(page, 'Escreva a devolutiva').press('Enter')
  await press('Editar avaliação')
  await text(page).fill('Ótimo começo, Aline.')
  await press('Enviar Avaliação')
  await expect(page.getByText('A sua avaliação foi editada com sucesso')).toBeVisible()
  await activity(page, 'Fim da avaliação').press('Enter')
  await expect(page.getByText('Você concluiu a avaliação de todas as atividades')).toBeVisible()
  await expect(page.getByRole('banner')).toContainText('Aline Cardoso')
  await press('Finalizar avaliação')
  await expect(page.getByText('Você finalizou a correção desse curso')).toBeVisible()
  await press('Ir para participantes')
  // A locator searches anew at each use, so this one still serves after the reload.
  const row = page.getByRole('row', { name: /Aline Cardoso/ })
  await expect(row).toContainText('3 / 3')
  await page.reload()
  await expect(row.getByRole('button', { name: /Visualizar/ })).toBeVisible()

  // The same viewport gives the learner the same layout, where the list of activities is found as
  // well.
  const learner = await (await browser.newContext({ baseURL, viewport: page.viewportSize() })).newPage()
  await open(learner, 'aline.cardoso', '/#/courses/5')
  for (const [name, said] of [
    ['Escreva a devolutiva', 'Ótimo começo, Aline.'],
    ['Compare duas devolutivas', 'Claro < curto.\nFalta um exemplo.'],
    ['Rubrica da sua turma', 'A rubrica ajuda.'],
  ]) {
    await activity(learner, name).click()
    await expect(learner.getByText(said)).toBeVisible()
  }
})

test('a grade that the server has not taken stays typed, and looks given nowhere', async ({
  page,
  sample,
}) => {
  const userId = idOf(sample.world, 'aline.cardoso')
  // Used twice below, once for a failing answer and once for a lost one.
  const post = { method: 'POST', path: /course_card_evaluateds$/ }
  await open(page, 'gestora', `/#/courses/5/users/${userId}/evaluation`)
  await act(page, 'Avaliar').click()
  await text(page).fill('Muito bem.')
  await activity(page, 'Rubrica da sua turma').click()
  await act(dialog(page), 'Salvar').click()
  // Saving from the question is refused as long as no value is chosen: text alone isn't a grade.
  await expect(page.getByText('Escolha o valor da avaliação.')).toBeVisible()
  await page.getByRole('slider').press('End')
  sample.next(post, { status: 500 })
  await act(page, 'Enviar Avaliação').click()
  await expect(page.getByText('Erro ao criar avaliação')).toBeVisible()
  await expect(text(page)).toHaveValue('Muito bem.')
  // Had the grade been taken, there would be a button to edit it; its absence shows that nothing
  // pretends to be stored.
  await expect(act(page, 'Editar avaliação')).toHaveCount(0)
  await activity(page, 'Rubrica da sua turma').click()
  await expect(dialog(page)).toContainText('A sua avaliação ainda não foi salva.')
  await page.keyboard.press('Escape')
  await expect(text(page)).toHaveValue('Muito bem.')

  // Its answer is lost, and the second click of a double one leads nowhere.
  sample.next(post, { lose: true })
  await act(page, 'Enviar Avaliação').click()
  // The button can be used again once the loss has been noticed; clicking earlier would meet it
  // while it is still sending.
  await expect(act(page, 'Enviar Avaliação')).toBeEnabled()
  await act(page, 'Enviar Avaliação').dblclick()
  await expect(act(page, 'Editar avaliação')).toBeVisible()
  await expect(page.getByText('1 / 4')).toBeVisible()
  // The grade was sent again after the lost answer, yet a single record may exist for this person.
  expect(sample.world.courseCardEvaluateds.where('userId', userId)).toHaveLength(1)
})

// Makes two tests, one for each address under which the same form can be reached.
for (const way of ['activity', 'participant'])
  test(`a typed grade stays when its module is unpublished, by ${way}`, async ({ page, sample }) => {
    const { courseMods } = sample.world
    const person = `users/${idOf(sample.world, 'bruna.camargo')}/evaluation`
    await open(
      page,
      'gestora',
      `/#/courses/5/${way === 'activity' ? 'evaluation?evaluationType=activity' : person}`,
    )
    // The button is called just 'Avaliar' for one participant and names the person when grading by
    // activity, so the beginning of its name fits both.
    await act(page, /^Avaliar/)
      .first()
      .click()
    await text(page).fill('Ótimo começo.')
    for (const mod of courseMods.where('courseId', 5)) courseMods.update(mod, { published: false })
    await comeBack(page)
    await expect(page.getByText(/não está mais publicada.*continua aqui/)).toBeVisible()
    await expect(text(page)).toHaveValue('Ótimo começo.')
    await expect(act(page, 'Enviar Avaliação')).toBeDisabled()

    await act(page, 'Fechar Avaliação').click()
    await act(page, 'Descartar').click()
    await expect(page.getByText('Este curso não possui nenhum módulo publicado.')).toBeVisible()
  })

test('a moderator grades twelve people on one activity, corrects one, and ends all that can end', async ({
  page,
}) => {
  // Holds each API request back for 150 ms, so that steps which don't wait for their answer show
  // up. A request may be gone by the time it is continued, and that mustn't fail the test.
  await page.route('**/api/**', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 150))
    await route.continue().catch(() => {})
  })
  await open(page, 'gestora', '/#/courses/5/evaluation?evaluationType=activity')
  // Articles without a button are left out, so the loop meets just those where something can be
  // done.
  const first = page
    .getByRole('main')
    .getByRole('article')
    .filter({ has: page.getByRole('button') })
  await act(page, 'Carregar mais').click()
  const graded = new Set<string>()
  for (let count = 0; count < 12; count++) {
    const button = first.getByRole('button', { name: /^Avaliar / }).first()
    // The name is read before the click, because the entry leaves the list once it is graded and
    // its label is needed afterwards.
    const name = (await button.getAttribute('aria-label'))!
    await button.click()
    await expect(page.locator('form')).toContainText(name.replace('Avaliar a resposta de ', ''))
    await grade(page, `Para ${name}`)
    // Waiting for the person to leave the list makes sure that the next round picks somebody else.
    await expect(act(page, name)).toHaveCount(0)
    graded.add(name)
  }
  // A set drops repeated names, so 12 after twelve rounds means that nobody came up twice.
  expect(graded.size).toBe(12)
  await page.getByRole('tab', { name: 'Avaliações concluídas' }).click()
  await act(page, /^Editar avaliação de/)
    .first()
    .click()
  await grade(page, 'Melhor assim.')
  await expect(page.getByText('Melhor assim.')).toBeVisible()

  await activity(page, 'Rubrica da sua turma').click()
  await act(page, 'Próximo').click()
  await act(page, 'Próximo').click()
  // Some evaluations still lack a grade, so the end can't simply be passed. Ending them together
  // then finishes those that are ready, Adriana's among them.
  await expect(dialog(page)).toContainText('Você precisa finalizar todas as avaliações')
  await act(page, 'Ok').click()
  await activity(page, 'Fim da avaliação').click()
  await expect(page.getByRole('main').getByText('Você precisa finalizar todas')).toBeVisible()
  await act(page, 'Finalizar todas avaliações').click()
  await act(page, 'Ok').click()
  await expect(page.getByRole('row', { name: /Adriana Lopes/ })).toContainText('finalizada')
  await act(page, 'Sair').click()
  await expect(page).toHaveURL(/courses\?tab=moderator$/)
})

test('a moderator decides on comments, one by one and then on the rest', async ({
  page,
  browser,
  baseURL,
}) => {
  await open(page, 'gestora', '/#/courses/6/comments')
  const comments = page
    .getByRole('main')
    .getByRole('article')
    .filter({ has: page.getByRole('time') })
  // Reading the texts below doesn't wait, so the first ten comments must have arrived.
  await expect(comments).toHaveCount(10)
  const [approved, refused, rest] = await comments.locator('p').allTextContents()
  await act(comments.first(), /^Aprovar/).click()
  // The first comment has to be gone before the next click, or that one could fall on the comment
  // just approved.
  await expect(page.getByText(approved)).toHaveCount(0)
  await act(comments.first(), /^Recusar/).click()
  // Ten are shown and twelve were waiting: one approved and one refused leave 10. Approving the
  // rest takes in those that weren't on the first page, too.
  await expect(page.getByText('10 comentários aguardando sua aprovação')).toBeVisible()
  await act(page, 'Aprovar tudo').click()
  await expect(page.getByText('Não há comentários disponíveis.')).toBeVisible()
  await act(page, 'Próximo').click()
  await expect(page.getByText('1 comentário aguardando sua aprovação')).toBeVisible()

  // What was decided is checked from a participant's side: approved comments are readable, the
  // refused one isn't.
  const reader = await (await browser.newContext({ baseURL, viewport: page.viewportSize() })).newPage()
  await open(reader, 'professor', '/#/courses/6')
  await reader.getByRole('tab', { name: 'Comentários' }).click()
  await expect(reader.getByText(approved)).toBeVisible()
  await expect(reader.getByText(rest)).toBeVisible()
  await expect(reader.getByText(refused)).toHaveCount(0)
})

test('what a mentor grades by activity stands in the stage, and takes nobody on', async ({
  page,
  sample,
}) => {
  const { courseEvaluations, cycleCourses } = sample.world
  const [{ cycleId }] = cycleCourses.all
  // Counted before grading and compared afterwards, since a grade given within a cycle mustn't
  // create an evaluation of the course.
  const evaluations = courseEvaluations.all.length
  await open(page, 'mentora', `/#/courses/9/evaluation?evaluationType=activity&cycleId=${cycleId}`)
  await act(page, 'Avaliar a resposta de Aline Cardoso').click()
  await grade(page, 'Um guia útil.')
  await act(page, 'Próximo').click()
  await act(page, 'Sair').click()
  await expect(page).toHaveURL(new RegExp(`cycle/${cycleId}/courses$`))
  // The same grade is looked up through the cycle itself, although it was given from the list by
  // activity.
  await page.goto('/#/cycle/72/course/9/evaluation')
  await expect(page.getByText('Um guia útil.')).toBeVisible()
  expect(courseEvaluations.all).toHaveLength(evaluations)

  await act(page, 'Editar avaliação').click()
  await text(page).fill('Um guia muito útil.')
  await act(page, 'Voltar à página anterior').click()
  // Leaving with an unsent correction asks first; saving there sends it and then completes the way
  // back.
  await act(dialog(page), 'Salvar').click()
  await expect(page).toHaveURL(/cycle\/72$/)
  await page.getByRole('button', { name: /Planejar uma sequência didática/ }).click()
  await expect(page.getByText('Um guia muito útil.')).toBeVisible()
})

test('a mentor ends the stage from the end of a course, and where she has to wait she reads it', async ({
  page,
}) => {
  await open(page, 'mentora', '/#/cycle/71/course/9/evaluation')
  await act(page, 'Próximo').click()
  // In this cycle the learner still has activities open, so the mentor can't end the stage; the
  // next one is ready for it.
  await expect(dialog(page)).toContainText('O mentorado não finalizou todas as atividades.')
  await act(page, 'Ok').click()

  await page.goto('/#/cycle/73')
  await page.getByRole('button', { name: /Planejar uma sequência didática/ }).click()
  // The second click of a double one finds another button there.
  await act(page, 'Próximo').dblclick()
  await expect(page.getByText('Você concluiu a avaliação de todas as atividades')).toBeVisible()
  await act(page, 'Finalizar etapa').click()
  await act(page, 'Sim, concluir esta etapa').click()
  await expect(page.getByText('Etapa concluída com sucesso.')).toBeVisible()
})

test('whoever only looks at a stage reads it to its end', async ({ page }) => {
  await open(page, 'gestora', '/#/cycle/71/course/9/evaluation')
  // She may read this stage but not grade it, so there is nothing to hold her up on the way to the
  // end.
  await expect(act(page, 'Avaliar')).toHaveCount(0)
  await act(page, 'Próximo').click()
  await expect(page.getByText('Você chegou ao final do curso')).toBeVisible()
  await act(page, 'Ir para etapa de cursos').click()
  await expect(page.getByRole('button', { name: /Gêneros textuais/ })).toBeVisible()
})

test('where an answer has come since, the end of an evaluation leads to it', async ({ page, sample }) => {
  const userId = idOf(sample.world, 'elisa.marques')
  const [evaluation] = sample.world.courseEvaluations.where('userId', userId)
  // Opens a finished evaluation again, so that the page offers to end it.
  sample.world.courseEvaluations.update(evaluation, { finishedAt: null })
  await open(page, 'gestora', `/#/courses/5/users/${userId}/evaluation`)
  await activity(page, 'Fim da avaliação').click()
  const [{ id }] = sample.world.courseCardEvaluateds.where('userId', userId)
  // The grade is taken away after the page has reached the end, so it still offers to finish. The
  // attempt is turned down and leads to the answer that now lacks its grade.
  sample.world.courseCardEvaluateds.remove({ id })
  await act(page, 'Finalizar avaliação').click()
  await expect(page.getByText('Você precisa finalizar todas as avaliações')).toBeVisible()
  await act(page, 'Avaliar').click()
  await expect(page.getByText('Resposta do participante')).toBeVisible()
})

test('whoever takes part in a course, and no longer moderates it, is led out of its comments', async ({
  page,
  sample,
}) => {
  const { courses, invitedGroups } = sample.world
  // Being public keeps the course open to her without the role, so what she loses below is the
  // moderation and not the course.
  courses.update({ id: 6 }, { public: true })
  await open(page, 'gestora', '/#/courses/6/comments')
  await expect(act(page, 'Aprovar tudo')).toBeVisible()
  // The role goes while the comments are on screen. The next decision is what reveals it, and she
  // is led to the courses with a message.
  for (const row of invitedGroups.where('courseId', 6)) if (row.role === 'grader') invitedGroups.remove(row)
  await act(page, 'Aprovar tudo').click()
  await expect(page.getByText('Esta página não está mais disponível.')).toBeVisible()
  await expect(page).toHaveURL(/courses$/)
})
