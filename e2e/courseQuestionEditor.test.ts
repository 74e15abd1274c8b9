import type { Page } from '@playwright/test'
import { act, dialog, dialogs, expect, kitTest as test } from './test'

const toggle = (page: Page, name: RegExp) => page.locator('.panel-toggle').filter({ hasText: name })
const feedback = (page: Page) => dialog(page).getByLabel('Feedback', { exact: true })

test('four answers that were changed stay with a failing server, and are all saved at the second try', async ({
  page,
  sample,
}) => {
  await page.goto('/#/CourseModules?courseId=1')
  await toggle(page, /Sons, sílabas e letras/).click()
  await toggle(page, /Uma criança escreve/).click()
  await act(page, 'Editar Alfabética').click()
  await expect(dialog(page).getByLabel('Resposta', { exact: true }).nth(2)).toBeFocused()
  for (const [index, field] of (await feedback(page).all()).entries())
    await field.fill(`Veja a lição ${index}.`)

  const change = { method: 'PATCH', path: /\/choices\/\d+$/ }
  sample.next(change, { status: 500 })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Não foi possível atualizar a atividade.')).toBeVisible()
  await expect(feedback(page)).toHaveCount(4)
  await expect(feedback(page).last()).toHaveValue('Veja a lição 3.')
  await act(page, 'Fechar').click()
  await expect(page.getByText('As últimas alterações não foram salvas.')).toBeVisible()
  await page.keyboard.press('Escape')

  const sent: string[] = []
  page.on('request', (request) => void (request.method() === 'PATCH' && sent.push(request.url())))
  await act(page, 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(0)
  expect(sent).toHaveLength(1)
  await page.reload()
  await toggle(page, /Sons, sílabas e letras/).click()
  await toggle(page, /Uma criança escreve/).click()
  for (const [index, name] of ['Pré-silábica', 'Silábica', 'Alfabética', 'Ainda nenhuma'].entries()) {
    await toggle(page, new RegExp(`${name}`)).click()
    await expect(page.getByText(`Veja a lição ${index}.`)).toBeVisible()
  }
})
