import type { Page } from '@playwright/test'
import { act, expect, open, test } from './test'

const row = (page: Page, text: string) => page.locator('tbody tr').filter({ hasText: text })
const videos = (page: Page) => page.locator('tbody tr').filter({ hasText: 'Detalhar' })

test('a channel opens to its videos by keyboard, page by page, and another one takes its place', async ({
  page,
  sample,
}) => {
  await open(page, 'admin', '/#/reports/channels')
  await expect(page.locator('section .number').first()).toHaveText('12')
  await act(page, 'Próxima página').click()
  const toggle = act(page, 'Vídeos de Sala de aula viva')
  sample.next({ path: /\/videos$/ }, { status: 500 })
  await toggle.press('Enter')
  await expect(page.getByText('Não foi possível carregar os vídeos.')).toBeVisible()
  await act(page, 'Tentar novamente').click()
  await expect(videos(page)).toHaveCount(10)
  await act(page, 'Carregar mais').press('Enter')
  await expect(videos(page)).toHaveCount(12)
  await expect(act(page, 'Carregar mais')).toHaveCount(0)
  await expect(toggle).toHaveAttribute('aria-expanded', 'true')

  // What comes late for one that was closed shows nowhere.
  await act(page, 'Página anterior').click()
  sample.next({ path: /\/videos$/ }, { delay: 800 })
  await row(page, 'Aulas do Rafael').click()
  await row(page, 'Oficina de arte').click()
  await expect(page.getByText('Nenhum vídeo encontrado')).toBeVisible()
  await row(page, 'Música e movimento').click()
  await expect(videos(page)).toHaveText([/Percussão corporal/])
  await page.waitForTimeout(1000)
  await expect(videos(page)).toHaveCount(1)
})
