import { expect, kitTest as test, paste } from './test'

test('a wide table keeps its words whole, and scrolls in itself', async ({ page }) => {
  await page.goto('/#/Editor')
  const heads = ['Conteúdo programático', 'Responsabilidade', 'Acompanhamento', 'Desenvolvimento']
  const cells = heads.map((head) => `<td width="150">${head}</td>`).join('')
  await paste(page, 'Resposta', `<table width="600"><tr>${cells}</tr></table>`)
  for (const name of ['Completo', 'O mesmo texto, mostrado']) {
    const part = page.getByRole('region', { name, exact: true })
    const word = part.getByRole('cell', { name: 'Responsabilidade' })
    const lines = word.evaluate((cell) => {
      const range = document.createRange()
      range.selectNodeContents(cell)
      return range.getClientRects().length
    })
    expect(await lines).toBe(1)
    const last = part.getByRole('cell', { name: 'Desenvolvimento' })
    await expect(last).not.toBeInViewport()
    await last.scrollIntoViewIfNeeded()
    await expect(last).toBeInViewport({ ratio: 1 })
    await expect(part.getByRole('heading')).toBeInViewport({ ratio: 1 })
  }
  await page.getByRole('group', { name: 'Tabela' }).first().press('ArrowLeft')
  await expect.poll(() => page.evaluate(() => document.activeElement!.scrollLeft)).toBeLessThan(100)
})
