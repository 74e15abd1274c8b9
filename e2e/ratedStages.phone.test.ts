import type { Browser, Page } from '@playwright/test'
import { expect, signIn, test } from './test'

async function open(page: Page, login: string, path: string) {
  await page.goto(`/#/mobile/cycle/${path}`)
  await signIn(page, login)
}

/** Another page of another device. */
async function openDesk(browser: Browser, baseURL: string | undefined, login: string, path: string) {
  const context = await browser.newContext({
    baseURL,
    userAgent: undefined,
    viewport: { width: 1440, height: 900 },
    isMobile: false,
    hasTouch: false,
  })
  const page = await context.newPage()
  await page.goto(`/#/cycle/${path}`)
  await signIn(page, login)
  return page
}

const card = (page: Page, criterion: string) => page.getByRole('article').filter({ hasText: criterion })
const part = (page: Page, criterion: string, name: string) =>
  card(page, criterion).getByRole('button', { name })
const textOn = (page: Page, subject: string) => page.getByRole('textbox', { name: subject })

test('a comment outlives a lost connection, and the teacher reads what the mentor has finished', async ({
  page,
  browser,
  baseURL,
}) => {
  await open(page, 'mentora', '8/feedbacks')
  const goals = card(page, 'Objetivos de aprendizagem')
  await part(page, 'Objetivos de aprendizagem', 'Comentário opcional').click()
  const text = textOn(page, 'Comentário sobre Objetivos de aprendizagem')
  await text.pressSequentially('O objetivo ')
  await page.context().setOffline(true)
  await expect(page.getByRole('button', { name: 'Você está offline' })).toBeVisible()
  await text.pressSequentially('estava claro.')
  await expect(goals.getByRole('radio', { name: 'Proficiente' })).toBeDisabled()
  await page.context().setOffline(false)
  await expect(goals).toContainText('Salvo em')
  await expect(text).toHaveText('O objetivo estava claro.')

  const desk = await openDesk(browser, baseURL, 'mentora', '8')
  await desk.getByRole('button', { name: 'Planejamento da aula' }).click()
  await desk.getByRole('button', { name: 'Objetivos de aprendizagem' }).click()
  await expect(textOn(desk, 'Comentário sobre Objetivos de aprendizagem')).toHaveText(
    'O objetivo estava claro.',
  )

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
  await open(teacher, 'adriana.lopes', '8/feedbacks')
  await teacher.getByRole('button', { name: 'Escola Horizonte' }).click()
  await part(teacher, 'Objetivos de aprendizagem', 'Comentário opcional').click()
  await expect(teacher.getByText('O objetivo estava claro.')).toBeVisible()
  await expect(teacher.getByText('Conversamos na quinta-feira.')).toBeVisible()
  await expect(teacher.getByRole('textbox')).toHaveCount(0)
  for (const level of await teacher.getByRole('radio').all()) await expect(level).toBeDisabled()
})
