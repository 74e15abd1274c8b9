/*
 * Walks through the activity editor and leaves a trail of screenshots in /tmp/eq, with the
 * browser's errors passed on to the terminal. Its checks only wait for buttons to be visible; the
 * pictures are compared with nothing.
 */
import { act, dialog, expect, kitTest as test } from './test'

test('look', async ({ page }) => {
  page.on('console', (m) => m.type() === 'error' && console.log(m.text()))
  page.on('pageerror', (e) => console.log(String(e)))
  await page.setViewportSize({ width: 1440, height: 900 })
  await page.goto('/#/CourseModules?courseId=7')
  await expect(act(page, 'Criar novo módulo')).toBeVisible()
  await page.screenshot({ path: '/tmp/eq/0.png' })
  await page.locator('.panel-toggle').first().click()
  await act(page, 'Criar atividade').first().click()
  await page.waitForTimeout(500)
  await page.screenshot({ path: '/tmp/eq/1.png' })
  // 0.png and 1.png are taken above. Every kind of question takes two numbers, so five kinds fill
  // 2.png to 11.png.
  let n = 2
  for (const name of ['Múltipla escolha', 'V ou F', 'Nivelamento', 'Relacionar alternativas', 'Checklist']) {
    await page.getByRole('button', { name: 'Questão' }).click(); await page.getByText(name, { exact: true }).last().click()
    await expect(act(page, 'Salvar')).toBeVisible()
    await page.waitForTimeout(1200)
    await page.screenshot({ path: `/tmp/eq/${n++}.png` })
    await dialog(page).locator('.choice-card').last().scrollIntoViewIfNeeded()
    await page.screenshot({ path: `/tmp/eq/${n++}.png` })
    await act(page, 'Cancelar').click()
    await page.waitForTimeout(600)
    // A round starts at 'Questão', so the editor is opened again after each 'Cancelar'.
    await act(page, 'Criar atividade').first().click()
  }
})
