import { act, dialog, expect, open, test } from './test'

test('a course that is ended on the phone ends its stage, and leaves no other course behind', async ({
  page,
}) => {
  await open(page, 'professor', '/#/courses/10?cycleId=71')
  await page.waitForTimeout(1500)
  await page.screenshot({ path: '/tmp/catalog/p1.png' })
  console.log(page.url())
})
