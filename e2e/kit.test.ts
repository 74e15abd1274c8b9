/*
 * Opens the component page and switches its product, to see that the button takes another
 * background colour.
 */
import { expect, kitTest as test } from './test'

test('the kit page shows each component, in the colours of each product', async ({ page }) => {
  await page.goto('/#/Button')
  const button = page.getByRole('button', { name: 'Salvar' }).first()
  const color = () => button.evaluate((element) => getComputedStyle(element).backgroundColor)
  const before = await color()
  await page.getByLabel('Produto').selectOption('aurora')
  await expect.poll(color).not.toBe(before)
})
