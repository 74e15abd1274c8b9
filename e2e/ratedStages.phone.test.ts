import type { Page } from '@playwright/test'
import { comeBack, expect, open, takeAlong, test } from './test'

const card = (page: Page, criterion: string) => page.getByRole('article').filter({ hasText: criterion })
const part = (page: Page, criterion: string, name: string) =>
  card(page, criterion).getByRole('button', { name })
const textOn = (page: Page, subject: string) => page.getByRole('textbox', { name: subject })

test('a comment outlives a lost connection, and the teacher reads what the mentor has finished', async ({
  page,
  browser,
  baseURL,
}) => {
  await open(page, 'mentora', '/#/mobile/cycle/8/feedbacks')
  const goals = card(page, 'Objetivos de aprendizagem')
  await part(page, 'Objetivos de aprendizagem', 'Comentário opcional').click()
  const text = textOn(page, 'Comentário sobre Objetivos de aprendizagem')
  await text.pressSequentially('O objetivo ')
  await page.context().setOffline(true)
  await expect(page.getByRole('button', { name: 'Você está offline' })).toBeVisible()
  await expect(page.getByText('Conecte-se à internet para continuar o processo')).toBeVisible()
  await text.pressSequentially('estava claro.')
  await expect(goals.getByRole('radio', { name: 'Proficiente' })).toBeDisabled()
  await page.context().setOffline(false)
  await expect(goals).toContainText('Salvo em')
  await expect(text).toHaveText('O objetivo estava claro.')

  const finish = page.getByRole('button', { name: 'Concluir esta etapa' })
  for (const competency of ['Planejamento da aula', 'Condução da turma', 'Acompanhamento da aprendizagem']) {
    await page.getByRole('button', { name: competency }).click()
    await expect(finish).toBeHidden()
    for (const level of await page.getByRole('radio', { name: 'Proficiente' }).all()) await level.click()
  }
  await textOn(page, 'Análise Geral').fill('Conversamos na quinta-feira.')
  await finish.click()
  await page.getByRole('button', { name: 'Concluir', exact: true }).click()
  await expect(page.getByText('Etapa concluída com sucesso.')).toBeVisible()

  const teacher = await browser.newPage({ baseURL })
  await open(teacher, 'adriana.lopes', '/#/mobile/cycle/8/feedbacks')
  await part(teacher, 'Objetivos de aprendizagem', 'Comentário opcional').click()
  await expect(teacher.getByText('O objetivo estava claro.')).toBeVisible()
  await expect(teacher.getByText('Conversamos na quinta-feira.')).toBeVisible()
  await expect(teacher.getByRole('textbox')).toHaveCount(0)
  for (const level of await teacher.getByRole('radio').all()) await expect(level).toBeDisabled()
})

test('a teacher begins the reflection anew on a phone, and finishes it at the desk', async ({
  page,
  browser,
  baseURL,
}) => {
  await open(page, 'professor', '/#/mobile/cycle/6/selfReflections')
  const chosen = page.getByRole('radio', { checked: true })
  const [text, note, tick] = [
    textOn(page, 'Análise Geral'),
    textOn(page, 'Comentário sobre Tempo para brincar'),
    page.getByRole('checkbox', { name: 'Livros ao alcance das crianças' }),
  ]
  await card(page, 'Tempo para brincar').getByRole('radio', { name: 'Quase sempre' }).click()
  await part(page, 'Tempo para brincar', 'Comentário opcional').click()
  await note.fill('Falta espaço.')
  await text.fill('Um mês intenso.')
  await tick.click()
  await expect(page.getByText('Salvo em')).toHaveCount(2)

  // Not yet saved when everything goes.
  await note.fill('Falta espaço no pátio.')
  await page.getByRole('button', { name: 'Refazer Autorreflexão' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Refazer' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  for (const reload of [false, true]) {
    if (reload) {
      await page.reload()
      await part(page, 'Tempo para brincar', 'Comentário opcional').click()
    }
    await expect(note).toHaveText('')
    await expect(text).toHaveText('')
    await expect(tick).not.toBeChecked()
    await expect(chosen).toHaveCount(0)
  }

  const levels = page.getByRole('radio', { name: 'Quase sempre' })
  for (const level of await levels.all()) await level.click()
  await expect(page.getByRole('button', { name: 'Concluir esta etapa' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Detalhar' })).toBeEnabled()

  const desktop = {
    userAgent: undefined,
    viewport: { width: 1440, height: 900 },
    isMobile: false,
    hasTouch: false,
  }
  const desk = await browser.newPage({ baseURL, ...desktop })
  await open(desk, 'professor', '/#/cycle/6')
  await desk.getByRole('button', { name: 'Concluir etapa' }).click()
  await desk.getByRole('button', { name: 'Sim, concluir esta etapa' }).click()
  await expect(desk.getByText('Etapa concluída com sucesso.')).toBeVisible()
  await page.reload()
  await expect(levels.first()).toBeDisabled()
  await page.getByRole('button', { name: 'Esta etapa está concluída' }).click()
  await expect(page.getByText('Aguarde o mentor finalizar seu feedback.')).toBeVisible()
})

test('without a connection a form that was never loaded waits for it', async ({ page }) => {
  await open(page, 'mentora', '/#/mobile/cycle/8/feedbacks')
  const form = page.getByRole('article').first()
  await expect(form).toBeVisible()
  await page.getByRole('button', { name: 'Voltar ao processo' }).click()
  await page.context().setOffline(true)
  await page.getByRole('link', { name: /^Feedback/ }).click()
  await expect(page.getByText('você precisa baixar o processo de formação antes')).toBeVisible()
  await page.context().setOffline(false)
  await expect(form).toBeVisible()
})

test('a competency opens at its beginning, and a note below a criterion plays its moment', async ({
  page,
}) => {
  await open(page, 'professor', '/#/mobile/cycle/1/feedbacks')
  await page.getByRole('button', { name: 'Próxima', exact: true }).last().click()
  const competency = page.getByRole('button', { name: 'Competência 2' })
  await expect(competency).toBeFocused()
  await expect(competency).toBeInViewport()
  await page.getByRole('button', { name: 'Competência 1' }).click()
  await part(page, 'Objetivos de aprendizagem', 'Anotações realizadas').click()
  await page.getByRole('button', { name: 'Tocar o vídeo em 00:06' }).click()
  const video = page.getByRole('dialog').locator('video')
  await expect
    .poll(() => video.evaluate((element: HTMLVideoElement) => element.currentTime))
    .toBeGreaterThan(5)
})

test('the last of 80 criteria is there for keys and for fingers, also while the others are drawn', async ({
  page,
  sample: { world },
}) => {
  const [{ rubricId }] = world.cycles.where('name', 'Observação em rede')
  for (const [index, { id: competencyId }] of world.competencies.where('rubricId', rubricId!).entries()) {
    const known = world.criteria.where('competencyId', competencyId)
    const levels = world.evaluationScales.where('criterionId', known[0].id)
    for (let number = known.length + 1; number <= [28, 27, 25][index]; number++) {
      const name = `Prática ${number}`
      const { id: criterionId } = world.criteria.add({ ...known[0], id: undefined, number, name })
      for (const level of levels) world.evaluationScales.add({ ...level, id: undefined, criterionId })
    }
  }
  await open(page, 'mentora', '/#/mobile/cycle/8/feedbacks')
  await expect(card(page, 'Prática 28')).toBeAttached()

  // From here on nothing is drawn without being asked for.
  await page.evaluate(() => {
    const draw = window.requestAnimationFrame
    const waiting: FrameRequestCallback[] = []
    window.requestAnimationFrame = (callback) => waiting.push(callback)
    addEventListener('goOn', () => {
      window.requestAnimationFrame = draw
      waiting.forEach(draw)
    })
  })
  await page.getByRole('button', { name: 'Competência 3' }).click()
  const last = card(page, 'Prática 25')
  const levels = last.getByRole('radio')
  await expect(levels).toHaveCount(0)
  await page.getByRole('button', { name: 'Anterior', exact: true }).last().focus()
  await page.keyboard.press('Shift+Tab')
  await expect(last.getByRole('button', { name: 'Comentário opcional' })).toBeFocused()
  for (let i = 0; i < 3; i++) await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('Space')
  await expect(last.getByRole('radio', { name: 'Proficiente' })).toBeChecked()

  await page.getByRole('button', { name: 'Competência 1' }).click()
  const end = card(page, 'Prática 28')
  await end.scrollIntoViewIfNeeded()
  await expect(end.getByRole('radio')).toHaveCount(0)
  const place = (await end.boundingBox())!
  await page.evaluate(() => dispatchEvent(new Event('goOn')))
  await end.getByRole('radio', { name: 'Proficiente' }).tap()
  await expect(end.getByRole('radio', { name: 'Proficiente' })).toBeChecked()
  expect(Math.abs((await end.boundingBox())!.y - place.y)).toBeLessThan(5)
})

test('a teacher who was told to wait finds the feedback once it is there', async ({ page, sample }) => {
  await open(page, 'adriana.lopes', '/#/mobile/cycle/8/feedbacks')
  const wait = page.getByText('Aguarde o mentor finalizar seu feedback.')
  await expect(wait).toBeVisible()
  const [stage] = sample.world.growthStages.where('processId', 8)
  const finish = (step: 'rating' | 'finished') =>
    sample.world.growthStages.update(stage, { step, finishedAt: step === 'finished' ? new Date() : null })

  // The message was tapped: the app comes to the front.
  finish('finished')
  await comeBack(page)
  await expect(card(page, 'Objetivos de aprendizagem')).toBeVisible()

  finish('rating')
  await page.reload()
  await expect(wait).toBeVisible()
  finish('finished')
  await page.getByRole('button', { name: 'Voltar ao processo' }).click()
  await expect(page.getByText('Etapa concluída')).toBeVisible()
  await page.getByRole('link', { name: /^Feedback/ }).click()
  await expect(card(page, 'Objetivos de aprendizagem')).toBeVisible()
})

test('a word is written to its end while the line goes and comes back', async ({ page, sample }) => {
  await open(page, 'mentora', '/#/mobile/cycles')
  await page.getByRole('button', { name: /^Observação em rede/ }).click()
  await takeAlong(page, 'Adriana Lopes')
  await page.getByRole('link', { name: /Adriana Lopes/ }).click()
  await page.getByRole('link', { name: /^Feedback/ }).click()

  const text = textOn(page, 'Análise Geral')
  await text.pressSequentially('Conver')
  await page.context().setOffline(true)
  await expect(page.getByText('Suas alterações serão salvas localmente')).toBeVisible()
  await page.keyboard.type('samos na quin')
  await expect(page.getByText('Salvo localmente em')).toBeVisible()
  sample.next({ path: /comment/ }, { delay: 1000 })
  await page.context().setOffline(false)
  await expect(page.getByText('Sincronizando alterações')).toBeVisible()
  await page.keyboard.type('ta-feira.')
  await expect(page.getByText(/^Salvo em/)).toBeVisible()
  await expect(text).toHaveText('Conversamos na quinta-feira.')
  const [stage] = sample.world.growthStages.where('processId', 8)
  const [comment] = sample.world.criterionComments.where('stageId', stage.id)
  expect(comment.text).toContain('Conversamos na quinta-feira.')
})
