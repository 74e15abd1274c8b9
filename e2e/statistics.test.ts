/*
 * Narrows the statistics from all institutions to one and then to a teacher, and goes back.
 * `figures` takes the text of the rows after each choice, and comparing these texts shows which
 * figures a choice changes. Failures queued along the way must leave the rest of the page usable.
 */
import type { Page } from '@playwright/test'
import { expect, open, test, userMenu } from './test'

/** Every tile, and the figures of every chart, once all are there. */
async function figures(page: Page) {
  // `allTextContents` reads at once without waiting, so the four charts have to be there first.
  await expect(page.locator('.statistics-row canvas')).toHaveCount(4)
  return page.locator('.statistics-row').allTextContents()
}

async function choose(page: Page, field: string, option: string) {
  await page.getByRole('combobox', { name: field, exact: true }).click()
  await page.getByRole('option', { name: option }).click()
}

test('whoever looks after all institutions goes into one and comes back to the same figures', async ({
  page,
  sample,
}) => {
  await open(page, 'super', '/#/nest')
  const rows = page.locator('.statistics-row')
  const all = await figures(page)

  // Scrolled a little, so that a jump of the page on changing the filter would show in the
  // position compared below.
  await page.locator('.page-content').evaluate((content) => content.scrollTo(0, 100))
  const place = await page.getByRole('radiogroup').boundingBox()
  await page.getByRole('radio', { name: 'Instituições de testes' }).click()
  const tests = await figures(page)
  expect(tests).not.toEqual(all)
  expect(await page.getByRole('radiogroup').boundingBox()).toEqual(place)

  sample.next({ path: /institutions\/\d+\/users$/ }, { status: 500 })
  await choose(page, 'Instituições', 'Morvish')
  await expect(page.getByText('Não foi possível carregar os professores e mentores.')).toBeVisible()
  const inMorvish = await figures(page)
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await choose(page, 'Professores', 'Fábio Serrano')
  const ofTeacher = await figures(page)
  // Choosing a teacher leaves the first row as it was for the institution and changes the second.
  expect(ofTeacher[0]).toBe(inMorvish[0])
  expect(ofTeacher[1]).not.toBe(inMorvish[1])

  sample.next({ path: /statistics\/processes$/ }, { status: 500 })
  await page.getByRole('radio', { name: 'Todas instituições' }).click()
  await expect(page.getByText('Não foi possível carregar os dados dos ciclos.')).toBeVisible()
  // Without the figures of the cycles one row is left, and trying again has to bring back exactly
  // the texts from the start.
  await expect(rows).toHaveCount(1)
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  expect(await figures(page)).toEqual(all)

  // No institution isn't all of them.
  sample.next({ path: /^\/institutions$/ }, { body: { data: [] } })
  await page.getByRole('radio', { name: 'Instituições cliente' }).click()
  await expect(rows.first()).toContainText(/Total de usuários\s*0/)
  await expect(userMenu(page)).toBeVisible()
})
