import type { Locator, Page } from '@playwright/test'
import { expect, open, signIn, test } from './test'

/** As far as the keyboard gets by itself. */
async function tabTo(page: Page, target: Locator) {
  await expect(target).toBeVisible()
  for (let steps = 0; steps < 60; steps++) {
    if (await target.evaluate((element) => element === document.activeElement)) return
    await page.keyboard.press('Tab')
  }
  throw new Error(`The keyboard doesn't reach ${target}.`)
}

/** Nothing lies beyond the edge but what can be scrolled to in a part of its own. */
const isWithin = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll('button, a, h1, h2')].every((element) => {
      const { left, right, width } = element.getBoundingClientRect()
      const scrolls = element.closest('.q-table__middle, .q-tabs__content, .editor-toolbar')
      return !width || scrolls || (left >= 0 && right <= innerWidth)
    }),
  )

test.describe('enlarged to 400 %', () => {
  test.use({ viewport: { width: 320, height: 256 } })

  test('a teacher finishes a self-reflection by keyboard', async ({ page }) => {
    await page.goto('/#/cycle/6')
    await signIn(page, 'professor')
    const stages = page.getByRole('navigation', { name: 'Etapas' })
    await tabTo(page, stages.getByRole('button', { name: 'Autorreflexão' }))
    await page.keyboard.press('Enter')
    await expect(stages.getByRole('button', { name: 'Feedback' })).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(stages.getByRole('button', { name: 'Feedback' })).toBeHidden()
    await page.keyboard.press('Enter')
    await expect(stages.getByRole('button', { name: 'Feedback' })).toBeVisible()

    const criteria = page.getByRole('main').getByRole('button', { name: /^\d/ })
    await expect(criteria).toHaveCount(4)
    await expect(page.getByText('Você não avaliou todos os critérios')).toBeVisible()
    for (const criterion of await criteria.all()) {
      await tabTo(page, criterion)
      await page.keyboard.press('Enter')
      await tabTo(page, page.getByRole('radiogroup', { name: 'Escala' }).last().locator('[tabindex="0"]'))
      await page.keyboard.press('ArrowRight')
      await page.keyboard.press('Space')
    }
    await expect(stages.getByRole('button', { name: 'Feedback' })).toBeHidden()
    await expect(page.getByText('Você não avaliou todos os critérios')).toBeHidden()
    expect(await isWithin(page)).toBe(true)
    await tabTo(page, page.getByRole('button', { name: 'Concluir etapa' }))
    await page.keyboard.press('Enter')
    await tabTo(page, page.getByRole('button', { name: 'Sim, concluir esta etapa' }))
    await page.keyboard.press('Enter')
    await expect(page.getByText('Etapa concluída com sucesso.')).toBeVisible()
  })

  test('a day can be chosen and saved', async ({ page }) => {
    await open(page, 'admin', '/#/reports/formations')
    await page.getByRole('combobox', { name: 'Fim' }).press('Enter')
    const calendar = page.getByRole('dialog', { name: 'Fim' })
    await calendar.getByRole('button', { name: /^10 / }).click()
    await expect(calendar.getByRole('button', { name: 'Salvar' })).toBeInViewport({ ratio: 1 })
  })

  test('a dialog shows the field that it asks for', async ({ page }) => {
    await open(page, 'admin', '/#/settings/users')
    await page.getByRole('button', { name: 'Criar novo usuário' }).press('Enter')
    const content = page.getByRole('dialog').locator('.content')
    await expect(content).toBeVisible()
    expect(await content.evaluate(({ clientHeight }) => clientHeight)).toBeGreaterThan(100)
  })
})

test.describe('as wide as a phone', () => {
  test.use({ viewport: { width: 390, height: 844 } })

  test('a video opens above what people say of it', async ({ page }) => {
    await open(page, 'professor', '/#/channels/sala-de-aula-viva?videoId=4')
    const player = page.getByRole('dialog')
    await expect(player.getByText('Vou mostrar este vídeo na reunião')).toBeAttached()
    await expect(player.locator('video')).toBeInViewport({ ratio: 1 })
    expect(await isWithin(page)).toBe(true)
  })

  test('an administrator finds somebody, and sees whom she changes', async ({ page }) => {
    await page.goto('/#/settings/users')
    await signIn(page, 'admin')
    await page.getByRole('button', { name: 'Pesquisar' }).click()
    await page.keyboard.type('aline')
    await expect(page.getByRole('row')).toHaveCount(2)
    expect(await isWithin(page)).toBe(true)
    const status = page.getByRole('cell', { name: 'Ativo' })
    await status.scrollIntoViewIfNeeded()
    await expect(page.getByText('Aline Cardoso')).toBeInViewport({ ratio: 1 })
    await page.getByRole('button', { name: 'Opções de Aline Cardoso' }).click()
    await page.getByText('Permissão de acesso').click()
    await page.getByLabel('Escolha uma permissão de acesso').click()
    await page.getByRole('option', { name: 'Editor de Conteúdo' }).click()
    await page.getByRole('button', { name: 'Salvar' }).click()
    await expect(page.getByText('Permissão do usuário alterada com sucesso.')).toBeVisible()
  })
})
