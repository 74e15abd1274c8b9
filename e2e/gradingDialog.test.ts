/*
 * Plays one evaluation through from the first grade to its end, driven by key presses and the
 * browser's Back. Refused or late answers are set up with sample.next just before the step that
 * sends the request. Later steps rest on earlier ones: the grade whose answer comes late is looked
 * up again once the other activities are graded.
 */
import { act, dialog, dialogs, expect, kitTest as test } from './test'

test('a moderator grades activity after activity by keyboard, whatever the line does, and ends the evaluation', async ({
  page,
  sample,
}) => {
  await page.goto('/?user=gestora#/CourseEvaluation')
  await act(page, 'Aline Cardoso').press('Enter')
  const course = dialog(page, 'Avaliação formativa')
  const activity = dialog(page, 'Aline Cardoso')
  const text = activity.getByLabel('Avaliação', { exact: true })
  const value = activity.getByRole('slider')
  const send = act(activity, 'Avaliar')
  const next = act(activity, 'Próxima atividade')
  // The pattern fits the changing labels of a row, such as 'Visualizar avaliação' at the end. It
  // fits 'Finalizar avaliação' too, so the closing check for three texts also needs that button to
  // be gone.
  const rows = course.getByRole('button', { name: /avaliação|Avaliar/ })
  const grades = { method: 'POST', path: /course_card_evaluateds$/ }

  await rows.first().press('Enter')
  await value.press('End')
  await text.fill('ok')
  await expect(activity.getByText('A descrição deve ter ao menos 3 caracteres')).toBeVisible()
  await expect(send).toBeDisabled()

  // Escape and Back ask first, and close one dialog at a time.
  const question = dialog(page, 'A sua avaliação ainda não foi salva.')
  await text.press('Escape')
  await question.press('Escape')
  await page.goBack()
  await act(question, 'Descartar').press('Enter')
  await expect(activity).toBeHidden()
  await rows.first().press('Enter')
  await expect(text).toHaveValue('')

  // Refused, it stays. Left before its answer is there, it still belongs to its activity.
  await text.fill('Muito bem!')
  // One step from an untouched slider, since the earlier value was discarded: this is the 5%
  // expected at the end.
  await value.press('ArrowRight')
  sample.next(grades, { status: 500 })
  await send.press('Enter')
  await expect(page.getByText('Erro ao criar avaliação')).toBeVisible()
  let answer = () => {}
  // A promise runs its executor at once, so answer is already the resolver here, and the grade
  // stays unanswered until it is called.
  sample.next(grades, { until: new Promise<void>((resolve) => (answer = resolve)) })
  await send.press('Enter')
  await next.press('Enter')
  await act(question, 'Descartar').press('Enter')
  await expect(activity.getByText('Tema 1')).toBeVisible()
  answer()
  await expect(page.getByText('A sua avaliação foi criada com sucesso')).toBeVisible()
  await expect(text).toHaveValue('')

  for (const words of ['Bons exemplos.', 'Rubrica clara.']) {
    await text.fill(words)
    await value.press('End')
    await send.press('Enter')
    await expect(act(activity, 'Atualizar avaliação')).toBeDisabled()
    // Pressing a key on a locator focuses it first, so only this check shows that focus has moved
    // on from the disabled button.
    await expect(next).toBeFocused()
    await next.press('Enter')
  }
  // From the last one to the first.
  await expect(text).toHaveValue('Muito bem!')
  await expect(activity.getByText('5%')).toBeVisible()

  await page.goBack()
  await act(course, 'Finalizar avaliação').press('Enter')
  await act(dialog(page, 'Deseja confirmar?'), 'Confirmar').press('Enter')
  await expect(dialogs(page)).toHaveCount(0)
  await act(page, 'Aline Cardoso').press('Enter')
  await expect(course.getByText('A avaliação já foi finalizada')).toBeVisible()
  await expect(rows).toHaveText(Array(3).fill('Visualizar avaliação'))
})
