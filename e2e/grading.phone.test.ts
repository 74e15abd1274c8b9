/*
 * Plays grading and the approval of comments on a phone: by participant, by activity, and by a
 * mentor within a cycle. Much of it is about a grade that isn't sent yet, which has to outlive
 * going back, a failed request, a reload and changes made elsewhere until it is sent or discarded.
 * The tests make such changes directly in the sample's world, behind the open page, or let a
 * single request fail. What was stored is then read from the page or from that same world.
 */
import type { Locator, Page } from '@playwright/test'
import { act, comeBack, dialog, expect, open, test } from './test'

const row = (page: Page, name: string | RegExp) => dialog(page).getByRole('button', { name })

/**
 * Fills in a grade without sending it, so that the tests can interrupt it there. One press of the
 * arrow raises the untouched slider from 0 to 1, which is the '1%' and the percent of 1 that later
 * tests look for.
 */
async function grade(page: Page, text: string, button: Locator = act(page, 'Avaliar')) {
  await button.tap()
  await page.getByLabel('Descreva a avaliação').fill(text)
  await page.getByRole('slider').press('ArrowRight')
}

test('a moderator grades the last activity of somebody, and finishes', async ({ page, sample }) => {
  await open(page, 'gestora', '/#/mobile/courses/5/participants')
  await act(page, 'Pesquisar').tap()
  await page.getByPlaceholder('Pesquisar...').fill('bruna.camargo')
  await row(page, /^Bruna Camargo/).tap()
  await row(page, /^Compare duas devolutivas/).tap()
  await expect(dialog(page)).toContainText('Gostei da sinceridade')
  await act(page, 'Próximo').tap()
  await expect(dialog(page)).toContainText('3 / 4')
  await grade(page, 'Três níveis, e cada um com um exemplo.')

  // Nothing leads away from what isn't sent, and a failure takes none of it.
  await page.goBack()
  const question = dialog(page, 'A sua avaliação ainda não foi salva.')
  await expect(question).toBeVisible()
  // Going back a second time closes the question and leaves the form with its text open.
  await page.goBack()
  await expect(question).toHaveCount(0)
  // Method and path together keep other requests from using up the failure, which is meant for the
  // sending of the grade.
  sample.next({ method: 'POST', path: /course_card_evaluateds$/ }, { status: 500 })
  await act(page, 'Enviar Avaliação').tap()
  await expect(page.getByText('Erro ao criar avaliação')).toBeVisible()
  await expect(page.getByLabel('Descreva a avaliação')).toHaveValue(/^Três níveis/)
  // This region shows a grade that has been given, so it mustn't appear after a failure.
  await expect(page.getByRole('region', { name: 'Avaliação' })).toHaveCount(0)
  // The second click of a double one doesn't lead on.
  await act(page, 'Enviar Avaliação').dblclick()
  await expect(page.getByRole('region', { name: 'Avaliação' })).toContainText('Três níveis')
  await expect(dialog(page)).toContainText('3 / 4')

  // Behind it the list of participants is read again, whenever that may come.
  const requests = () => sample.requests.filter(({ path }) => !path.endsWith('/participants'))
  // The number is taken before the step back, so the slice holds just the requests that follow it.
  // The comparison also fixes their count: moving to the activity before costs a single read,
  // apart from the participants.
  const { length } = requests()
  await act(page, 'Anterior').tap()
  await expect(dialog(page)).toContainText('Gostei da sinceridade')
  await expect.poll(() => requests().slice(length)).toMatchObject([{ method: 'GET' }])
  // Three steps from the second of four activities: to the third, to the fourth, and past it to
  // the end.
  await act(page, 'Próximo').tap()
  await act(page, 'Próximo').tap()
  await act(page, 'Próximo').tap()
  await expect(dialog(page)).toContainText('Você avaliou todas as atividades de Bruna Camargo neste curso')
  await act(page, 'Finalizar avaliação').tap()
  await page.getByRole('tab', { name: 'Finalizados' }).tap()
  await row(page, /^Bruna Camargo/).tap()
  await row(page, /^Rubrica/).tap()
  await expect(page.getByRole('region', { name: 'Avaliação' })).toContainText('Três níveis')
  // Once the evaluation is finished, the grade can be read but no longer edited.
  await expect(act(page, 'Editar avaliação')).toHaveCount(0)
})

test('a grade that can no longer be corrected says so, and keeps what was typed', async ({
  page,
  sample,
}) => {
  const { users, courseEvaluations } = sample.world
  const [{ id }] = users.where('email', 'adriana.lopes@escola.example')
  await open(page, 'gestora', `/#/mobile/courses/5/participants/${id}/activities`)
  await row(page, /^Rubrica/).tap()
  await grade(page, 'Terminada no outro aparelho.', act(page, 'Editar avaliação'))
  // Stands for the same moderator finishing on another device. The open form knows nothing of it
  // until it sends.
  for (const evaluation of courseEvaluations.where('userId', id))
    courseEvaluations.update(evaluation, { finishedAt: new Date() })
  await act(page, 'Enviar Avaliação').tap()
  await expect(page.getByText(/A avaliação já foi finalizada.*continua aqui/)).toBeVisible()
  await expect(act(page, 'Editar avaliação')).toHaveCount(0)
  await expect(page.getByLabel('Descreva a avaliação')).toHaveValue('Terminada no outro aparelho.')

  await page.reload()
  // The refused text outlasts the reload as something unsent, and stays there until it is deleted
  // by hand.
  await expect(page.getByText('Não enviado: Terminada no outro aparelho.')).toBeVisible()
  await act(page, 'Excluir texto não enviado').tap()
  await expect(page.getByText('Terminada no outro aparelho.')).toHaveCount(0)
})

test('a grade that was being written is there again with its form, until it is discarded', async ({
  page,
  sample,
}) => {
  const [{ id }] = sample.world.users.where('email', 'bruna.camargo@escola.example')
  await open(page, 'gestora', `/#/mobile/courses/5/participants/${id}/activities`)
  await row(page, /^Rubrica/).tap()
  await grade(page, 'Ótimo começo.')
  // Both parts of the grade must survive this, the text as well as the 1% on the slider.
  await page.reload()
  await act(page, 'Avaliar').tap()
  await expect(page.getByLabel('Descreva a avaliação')).toHaveValue('Ótimo começo.')
  await expect(page.getByText('1%', { exact: true })).toBeVisible()
  await act(page, 'Fechar Avaliação').tap()
  await act(page, 'Descartar').tap({ position: { x: 40, y: 8 } })
  await act(page, 'Avaliar').tap()
  // An empty field shows that discarding removes the kept draft and doesn't merely close the form.
  await expect(page.getByLabel('Descreva a avaliação')).toHaveValue('')
})

test('a typed grade stays when its module is unpublished', async ({ page, sample }) => {
  const { courseMods, users } = sample.world
  const [{ id }] = users.where('email', 'bruna.camargo@escola.example')
  await open(page, 'gestora', `/#/mobile/courses/5/participants/${id}/activities`)
  await row(page, /^Rubrica/).tap()
  await grade(page, 'Ótimo começo.')
  // Each module of the course is unpublished while the form is open; the page takes notice at
  // comeBack. Text typed until then stays readable, though it can't be sent any more.
  for (const mod of courseMods.where('courseId', 5)) courseMods.update(mod, { published: false })
  await comeBack(page)
  await expect(page.getByText(/não está mais publicada.*continua aqui/)).toBeVisible()
  await expect(page.getByLabel('Descreva a avaliação')).toHaveValue('Ótimo começo.')
  await expect(act(page, 'Enviar Avaliação')).toBeDisabled()

  await act(page, 'Fechar Avaliação').tap()
  // It has come up below the finger: the second tap of a double one wouldn't count, so this one goes beside it.
  await act(page, 'Descartar').tap({ position: { x: 40, y: 8 } })
  await expect(page).toHaveURL(/activities(\?.*)?$/)
})

test('a link from the desk opens the same participant, whose open activities hold up the end', async ({
  page,
  sample,
}) => {
  const [{ id }] = sample.world.users.where('email', 'professor@escola.example')
  // This is the address used at the desk; on the phone it must lead to the same person.
  await open(page, 'gestora', `/#/courses/5/users/${id}/evaluation`)
  await expect(dialog(page).getByRole('heading', { name: 'Rafael Tavares' })).toBeVisible()
  await row(page, /^Rubrica/).tap()
  const notice = page.getByText('Rafael Tavares ainda não concluiu essa atividade.')
  await expect(notice).toBeVisible()
  // The open activity has to survive a reload, so it can't live in the page's memory alone.
  await page.reload()
  await expect(notice).toBeVisible()
  await act(page, 'Próximo').tap()
  await act(page, 'Próximo').tap()
  await expect(dialog(page)).toContainText('Existem atividades que não foram feitas pelo participante')
  await act(page, 'Voltar para participantes').tap()
  await expect(page).toHaveURL(/courses\/5\/participants$/)
  // What isn't in the list leads back to it.
  await page.goto(`/#/mobile/courses/5/participants/${id}/activities/1/evaluation`)
  await expect(row(page, /^Rubrica/)).toBeVisible()
  await expect(page).toHaveURL(/activities$/)
})

test('by activity, whoever is chosen gets the grade', async ({ page, sample }) => {
  await open(page, 'gestora', '/#/mobile/courses/5/activities?evaluationType=activity')
  await row(page, /^Compare duas devolutivas/).tap()
  const waiting = page.getByRole('tab', { name: 'Aguardando avaliação' })
  await expect(waiting).toContainText('15 usuários')
  await grade(page, 'Conte o que veio depois.', act(page, 'Avaliar a resposta de Aline Cardoso'))
  // Aline's grade is still unsent when somebody else is chosen. Saving at that point must store it
  // for her and not for the one just tapped, which the record under her id confirms, and one
  // person fewer waits: 14 after 15.
  await page
    .getByRole('button', { name: /^Avaliar a resposta de/ })
    .nth(1)
    .tap()
  await act(page, 'Salvar').tap()
  await expect(waiting).toContainText('14 usuários')
  const [{ id }] = sample.world.users.where('email', 'aline.cardoso@escola.example')
  expect(sample.world.courseCardEvaluateds.where('userId', id)).toMatchObject([{ percent: 1 }])
  await act(page, 'Fechar Avaliação').tap()
  await page.getByRole('tab', { name: 'Avaliações concluídas' }).tap()
  await expect(page.getByText('Conte o que veio depois.')).toBeVisible()
})

test('comments are decided activity by activity', async ({ page }) => {
  await open(page, 'gestora', '/#/mobile/courses/6/comments')
  await row(page, /^Uma página, três perguntas/).tap()
  await act(page, 'Aprovar tudo').tap()
  await act(page, 'Próximo').tap()
  // Moving on after approving everything leads to an activity that has comments of its own
  // waiting.
  await expect(page.getByRole('tab', { name: 'Aguardando aprovação' })).toContainText('1 aguardando')
  await page
    .getByRole('button', { name: /^Recusar/ })
    .first()
    .tap()
  await act(page, 'Próximo').tap()
  // There is no activity after this one, so the way on ends here and the list is reached by its
  // own button.
  await expect(act(page, 'Próximo')).toBeDisabled()
  await act(page, 'Voltar às atividades').tap()
  await expect(dialog(page).getByRole('heading', { name: 'Mediação de leitura' })).toBeVisible()
})

test('a mentor goes from course to course, and ends the stage; a manager only reads', async ({
  page,
  browser,
  baseURL,
  sample,
}) => {
  const address = '/#/mobile/cycle/72/courses-evaluation'
  await open(page, 'mentora', address)
  await page.getByRole('button', { name: /^Planejar uma sequência/ }).tap()
  await row(page, /^Descreva a primeira aula/).tap()
  await act(page, 'Próximo').tap()
  // Moving on past an ungraded answer asks first, and cancelling stays with that answer, so it can
  // be graded next.
  await expect(dialog(page)).toContainText('Existem atividades que você ainda não avaliou')
  await act(page, 'Cancelar').tap()
  await act(page, 'Avaliar').tap()
  await page.getByLabel('Descreva a avaliação').fill('Uma boa primeira aula.')
  await expect(act(page, 'Enviar Avaliação')).toBeDisabled()
  await expect(page.getByText('Escolha o valor da avaliação')).toBeVisible()
  // Nobody gives the 0 by leaving the value alone; whoever means it taps it.
  await page.locator('.q-slider__thumb').tap()
  // A 0 that was chosen counts as a value, and the grade can be sent with it.
  await expect(page.getByText('0%', { exact: true })).toBeVisible()
  await act(page, 'Enviar Avaliação').tap()
  await act(page, 'Próximo').tap()
  await act(page, 'Próximo curso').tap()
  // The way on leads straight into an activity of the next course, without passing through the
  // list of courses.
  await expect(page).toHaveURL(/courses-evaluation\/10\/activities\/\d+/)
  await expect(act(page, 'Ir para cursos')).toBeVisible()
  await grade(page, 'Bilhetes funcionam!')
  await act(page, 'Enviar Avaliação').tap()
  await act(page, 'Finalizar').tap()
  // Ending the stage fails once. The dialog has to be opened again for the second attempt, which
  // goes through.
  sample.next({ method: 'PUT', path: /finish_stage/ }, { status: 500 })
  await act(page, 'Finalizar etapa').tap()
  await expect(page.getByText('Não foi possível finalizar a etapa.')).toBeVisible()
  await act(page, 'Finalizar').tap()
  await act(page, 'Finalizar etapa').tap()
  await expect(page.getByText('Esta etapa está concluída')).toBeVisible()

  // The manager gets a context of her own, so the mentor's session isn't replaced by hers.
  const manager = await (await browser.newContext({ baseURL })).newPage()
  await open(manager, 'gestora', address)
  await manager.getByRole('button', { name: /^Planejar uma sequência/ }).click()
  await row(manager, /^Da primeira à última versão/).click()
  await row(manager, /^Descreva a primeira aula/).click()
  await expect(manager.getByRole('region', { name: 'Avaliação' })).toContainText('Uma boa primeira aula.')
  await expect(act(manager, 'Editar avaliação')).toHaveCount(0)
})
