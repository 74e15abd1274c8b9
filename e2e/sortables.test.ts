/*
 * Moves items on the kit page by their handles and reads the outcome in two places: the titles as
 * they stand and the order written in the first status element. The steps build on one another, so
 * an order left by one move is the start of the next.
 */
import type { Page } from '@playwright/test'
import { expect, kitTest as test } from './test'

const place = (page: Page) => page.getByRole('status').first()

async function drag(page: Page, from: string, to: string) {
  const middle = async (name: string) => {
    const box = (await page
      .getByRole('button', { name: `Mover ${name}` })
      .first()
      .boundingBox())!
    return [box.x + box.width / 2, box.y + box.height / 2] as const
  }
  // Measured before the button goes down, because items may shift once the drag begins. The
  // pointer then ends 8 pixels below the middle of the target.
  const end = await middle(to)
  await page.mouse.move(...(await middle(from)))
  await page.mouse.down()
  await page.mouse.move(end[0], end[1] + 8, { steps: 8 })
  await page.waitForTimeout(100)
  await page.mouse.up()
}

test('items move by mouse and by keyboard, each in its own list', async ({ page }) => {
  await page.goto('/#/Sortables')
  const titles = page.locator('.outer-handler ~ * > .title')

  await drag(page, 'Escrita', 'Oralidade')
  await expect(titles).toHaveText(['Leitura', 'Oralidade', 'Escrita'])
  await expect(place(page)).toContainText('1, 3, 2')

  await drag(page, 'Questão 11', 'Questão 13')
  await expect(place(page)).toContainText('12, 13, 11, 14')
  await expect(place(page)).toContainText('1, 3, 2')

  // A refused order stands as it did before, and the alert says why.
  await page.getByRole('button', { name: 'Mover Oralidade' }).press('ArrowUp')
  await expect(titles).toHaveText(['Oralidade', 'Leitura', 'Escrita'])
  await expect(page.getByText('Não foi possível reordenar os módulos.')).toBeVisible()
  await expect(titles).toHaveText(['Leitura', 'Oralidade', 'Escrita'])

  // Two moves, quicker than the server.
  const handle = page.getByRole('button', { name: 'Mover Questão 12' }).first()
  await handle.press('ArrowDown')
  await expect(handle).toBeFocused()
  // The key goes to whatever has the focus, so the handle must keep it after the first move. From
  // 12, 13, 11, 14 the first press gives 13, 12, 11, 14 and the second 13, 11, 12, 14.
  await page.keyboard.press('ArrowDown')
  await expect(place(page)).toContainText('13, 11, 12, 14')
})
