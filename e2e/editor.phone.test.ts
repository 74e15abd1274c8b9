import { devices } from '@playwright/test'
import { draw } from './pictures'
import { expect, kitTest as test, paste } from './test'

for (const width of [390, 320]) {
  test(`one tap opens each tool, whole, on a screen of ${width} pixels`, async ({ page }) => {
    await page.setViewportSize({ width, height: 844 })
    await page.goto('/#/Editor')
    const toolbar = page.getByRole('region', { name: 'Completo' }).getByRole('toolbar')
    // What stands at the right edge of each.
    const edges = {
      Link: page.getByLabel('Endereço do link'),
      'Cor do texto': page.getByRole('button', { name: 'Roxo', exact: true }),
      'Cor de fundo': page.getByRole('button', { name: 'Roxo muito escuro' }),
      Emoji: page.getByRole('button', { name: 'piscadela' }),
      Vídeo: page.getByLabel('Endereço do vídeo'),
    }
    for (const [name, control] of Object.entries(edges)) {
      await toolbar.getByRole('button', { name, exact: true }).tap()
      await expect(page.locator('.q-menu')).toHaveCount(1)
      await expect(control).toBeInViewport({ ratio: 1 })
    }
  })
}

test('a wide table keeps its words whole, and scrolls in itself', async ({ page }) => {
  await page.goto('/#/Editor')
  const heads = ['Conteúdo programático', 'Responsabilidade', 'Acompanhamento', 'Desenvolvimento']
  const cells = heads.map((head) => `<td width="150">${head}</td>`).join('')
  const address = `https://escola.example/${'plano'.repeat(20)}`
  const link = `<tr><td colspan="4"><a href="${address}">${address}</a></td></tr>`
  await paste(page, 'Resposta', `<table width="600"><tr>${cells}</tr>${link}</table>`)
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
    await expect(last).not.toBeInViewport({ ratio: 1 })
    await last.scrollIntoViewIfNeeded()
    await expect(last).toBeInViewport({ ratio: 1 })
    await expect(part.getByRole('heading')).toBeInViewport({ ratio: 1 })
  }
  const table = page.getByRole('group', { name: 'Tabela' }).first()
  // An address is no word.
  expect((await table.getByRole('link').boundingBox())!.width).toBeLessThan(250)
  await table.press('ArrowLeft')
  await expect.poll(() => table.evaluate(({ scrollLeft }) => scrollLeft)).toBeLessThan(100)
})

test('one tap saves a text whose last word a picture has waited for', async ({ page, sample }) => {
  await page.goto('/#/Editor')
  const part = page.getByRole('region', { name: 'Completo', exact: true })
  await part.getByRole('textbox').tap()
  let arrive = () => {}
  sample.next({ path: /uploads$/ }, { until: new Promise<void>((resolve) => (arrive = resolve)) })
  const choosing = page.waitForEvent('filechooser')
  await part.getByRole('button', { name: 'Imagem' }).tap()
  await (await choosing).setFiles(await draw(page, 300, 200))
  await expect(part.getByText('Enviando a imagem…')).toBeVisible()
  const keyboard = await page.context().newCDPSession(page)
  await keyboard.send('Input.imeSetComposition', { text: 'lição', selectionStart: 5, selectionEnd: 5 })
  const answer = page.waitForResponse((response) => response.request().method() === 'PUT')
  arrive()
  await answer
  await part.getByRole('button', { name: 'Salvar' }).tap()
  await expect(part.getByRole('status', { name: 'Salvo' })).toHaveText(/<img .*lição/)
})

test.describe('on Android', () => {
  test.use({ userAgent: devices['Pixel 7'].userAgent })

  for (const [way, look] of [
    ['by the browser', 'class="ql-size-large"'],
    ['as one that is composed', 'style="color: rgb(230, 0, 0);"'],
  ])
    test(`a word with looks of its own, deleted ${way} and typed anew, leaves its line whole`, async ({
      page,
    }) => {
      await page.goto('/#/Editor')
      const text = page.getByRole('textbox', { name: 'Resposta' })
      await paste(page, 'Resposta', `<!--editor--><p>Leiam o <span ${look}>mapa</span></p>`)
      await expect(text).toHaveText('Leiam o mapa')
      const keyboard = await page.context().newCDPSession(page)
      const compose = (text: string, replaced = {}) =>
        keyboard.send('Input.imeSetComposition', {
          ...{ text, selectionStart: text.length, selectionEnd: text.length },
          ...replaced,
        })
      if (way === 'by the browser') {
        // The key that such keyboards send says nothing.
        const key = { windowsVirtualKeyCode: 229, commands: ['deleteBackward'] }
        for (let left = 'mapa'.length; left; left--)
          await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key })
      } else {
        await compose('map', { replacementStart: 8, replacementEnd: 12 })
        await compose('')
      }
      for (const part of ['l', 'liç', 'lição']) await compose(part)
      await keyboard.send('Input.insertText', { text: 'lição' })
      await page.keyboard.type('!')
      await page.getByRole('button', { name: 'Salvar' }).tap()
      await expect(page.getByRole('status', { name: 'Salvo' })).toHaveText('<p>Leiam o lição!</p>')
    })

  test('a letter that is taken back leaves the cursor in its item', async ({ page }) => {
    await page.goto('/#/Editor')
    const text = page.getByRole('textbox', { name: 'Resposta' })
    await paste(page, 'Resposta', '<!--editor--><ul><li>Ler</li></ul><p>Fim</p>')
    await text.getByRole('listitem').tap()
    await page.keyboard.press('End')
    await page.keyboard.press('Enter')
    const keyboard = await page.context().newCDPSession(page)
    for (const text of ['r', ''])
      await keyboard.send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 })
    await page.keyboard.type('Escrever')
    await expect(text.getByRole('listitem')).toHaveText(['Ler', 'Escrever'])
  })
})
