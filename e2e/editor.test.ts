import type { Page } from '@playwright/test'
import { expect, kitTest as test } from './test'

const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
const tool = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first()

async function pickPicture(page: Page, button = tool(page, 'Imagem')) {
  const buffer = await tool(page, 'Negrito').screenshot()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button.click()])
  await chooser.setFiles({ name: 'negrito.png', mimeType: 'image/png', buffer })
}

test('a formatted text with a picture, a link and an emoji is shown, and edited elsewhere', async ({
  page,
}) => {
  await page.goto('/#/Editor')
  await field(page, 'Resposta').click()
  await tool(page, 'Negrito').click()
  await page.keyboard.type('Leiam o mapa')
  await tool(page, 'Negrito').click()
  await page.keyboard.type(' com calma :heart: ')
  await tool(page, 'Emoji').click()
  await page.getByRole('button', { name: 'foguete' }).click()
  await tool(page, 'Link').click()
  await page.getByLabel('Endereço do link').fill('escola.example/mapa')
  await page.keyboard.press('Enter')
  await expect(field(page, 'Resposta').getByRole('link')).toBeVisible()
  await page.keyboard.press('Enter')
  await pickPicture(page)

  const shown = page.getByRole('region', { name: 'O mesmo texto, mostrado' })
  await expect(shown.locator('strong')).toHaveText('Leiam o mapa')
  await expect(shown).toContainText('com calma ❤️ 🚀')
  await expect(shown.getByRole('link')).toHaveAttribute('href', 'http://escola.example/mapa')
  const picture = shown.locator('img.ql-img')
  await expect(picture).toHaveAttribute('src', /^http[^?]+$/)
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0)

  const before = await picture.evaluate((image: HTMLImageElement) => image.width)
  await field(page, 'Resposta').locator('img').click()
  await page.getByRole('slider', { name: 'Largura da imagem' }).focus()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  await expect(picture).toHaveAttribute('width', String(before + 32))

  await field(page, 'Revisão').getByText('Leiam o mapa').click()
  await page.keyboard.press('Home')
  await page.keyboard.type('Turma B: ')
  const revised = page.getByRole('status', { name: 'Revisado' })
  await expect(revised).toContainText('<strong>Turma B: Leiam o mapa</strong> com calma ❤️ 🚀')
  await expect(revised).toContainText('<img class="ql-img" src="http')
})

test('the menu of a tool keeps the focus while it is open, and gives it to the text', async ({ page }) => {
  await page.goto('/#/Editor')
  await field(page, 'Resposta').click()
  await tool(page, 'Cor do texto').click()
  await expect(page.locator('.q-menu')).toBeFocused()
  for (const [key, color] of Object.entries({ Tab: 'Preto', 'Shift+Tab': 'Roxo muito escuro' })) {
    await page.keyboard.press(key)
    await expect(page.getByRole('button', { name: color, exact: true })).toBeFocused()
  }
  await tool(page, 'Cor do texto').click()
  await expect(field(page, 'Resposta')).toBeFocused()
})

test('an upload that breaks off costs nothing of what is written meanwhile, and can be tried again', async ({
  page,
}) => {
  await page.goto('/#/Editor')
  const text = field(page, 'Resposta')
  await text.click()
  await page.keyboard.type('antes depois')
  for (let left = 'depois'.length; left; left--) await page.keyboard.press('ArrowLeft')

  let breakOff = () => {}
  const isBroken = new Promise<void>((resolve) => (breakOff = resolve))
  await page.route('**', async (route) => {
    if (route.request().method() !== 'PUT') return route.fallback()
    await isBroken
    await route.abort()
  })
  await pickPicture(page)
  await expect(page.getByText('Enviando a imagem…')).toBeVisible()
  await page.keyboard.type('e ')
  const save = page.getByRole('button', { name: 'Salvar' })
  const saved = page.getByRole('status', { name: 'Salvo' })
  await save.click()
  breakOff()
  await expect(page.getByRole('alert')).toContainText('Não foi possível enviar a imagem.')
  await expect(text).toHaveText('antes e depois')
  await expect(saved).toBeEmpty()

  await page.unrouteAll()
  await text.press('End')
  await page.keyboard.type('!')
  await page.getByRole('button', { name: 'Tentar novamente' }).click()
  await expect(text.locator('img.ql-img')).toHaveAttribute('src', /^http/)
  await expect(page.getByRole('alert')).toBeHidden()
  await save.click()
  await expect(saved).toHaveText(/^<p>antes <img [^>]*>e depois!<\/p>$/)
})

test('words that are composed behind a picture on its way stay whole', async ({ page, sample }) => {
  await page.goto('/#/Editor')
  const text = field(page, 'Resposta')
  await text.click()
  let arrive = () => {}
  sample.next({ path: /uploads$/ }, { until: new Promise<void>((resolve) => (arrive = resolve)) })
  await pickPicture(page)
  const keyboard = await page.context().newCDPSession(page)
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  await compose('uma liç')
  const answer = page.waitForResponse((response) => response.request().method() === 'PUT')
  arrive()
  await answer
  await compose('uma lição')
  await keyboard.send('Input.insertText', { text: 'uma lição' })
  await compose(' nova')
  await keyboard.send('Input.insertText', { text: ' nova' })
  await expect(text.locator('img.ql-img')).toHaveAttribute('src', /^http/)
  await expect(text).toHaveText('uma lição nova')
})

test('the compact field holds its pictures itself', async ({ page }) => {
  await page.goto('/#/Editor')
  const compact = page.getByRole('region', { name: 'Compacto' })
  await compact.getByRole('textbox').click()
  await pickPicture(page, compact.getByRole('button', { name: 'Imagem' }))
  await expect(compact.locator('img.ql-img')).toHaveAttribute('src', /^data:image\/png;base64,/)
})

test('the cells of a stored table are edited in place', async ({ page }) => {
  await page.goto('/#/Editor')
  const text = field(page, 'Guardado')
  await text.getByText('9,5').click()
  await page.keyboard.press('End')
  await page.keyboard.press('Backspace')
  await page.keyboard.type('8')
  await expect(page.getByRole('status', { name: 'Alterado' })).toContainText(
    '<tr><th colspan="2">Notas</th></tr><tr><td>Ana</td><td>9,8</td></tr>',
  )
})

test('a text keeps its picture, its video and its table through each tool', async ({ page }) => {
  await page.route('https://escola.example/**', (route) => route.fulfill({ body: '' }))
  await page.goto('/#/Editor')
  const old = page.getByRole('region', { name: 'Texto guardado' })
  const text = field(page, 'Guardado')
  const changed = page.getByRole('status', { name: 'Alterado' })
  const button = (name: string) => old.getByRole('button', { name, exact: true })
  const insertVideo = async () => {
    await button('Vídeo').click()
    await page.getByLabel('Endereço do vídeo').fill('escola.example/aula')
    await page.keyboard.press('Enter')
  }
  await text.getByText('Fim').click()
  await pickPicture(page, button('Imagem'))
  await expect(changed).toContainText('<img')
  await insertVideo()
  await expect(changed).toContainText('<iframe')

  const menus: Record<string, () => Promise<void>> = {
    'Cor do texto': () => page.getByRole('button', { name: 'Azul', exact: true }).click(),
    // The menu before may still be closing.
    'Cor de fundo': () => page.getByRole('button', { name: 'Verde', exact: true }).last().click(),
    Emoji: () => page.getByRole('button', { name: 'foguete' }).click(),
    Link: async () => {
      await page.getByLabel('Endereço do link').fill('escola.example/mapa')
      await page.keyboard.press('Enter')
    },
  }
  const toolbar = old.getByRole('toolbar')
  const names = await toolbar
    .getByRole('button')
    .evaluateAll((buttons) => buttons.map((tool) => tool.getAttribute('aria-label')!))
  const uses: [string, () => Promise<unknown>][] = [
    ['Tamanho do texto', () => toolbar.getByLabel('Tamanho do texto').selectOption('Grande')],
    ['Título', () => toolbar.getByLabel('Título').selectOption('Título 3')],
    ...names.map((name): [string, () => Promise<unknown>] => [
      name,
      async () => {
        if (name === 'Imagem') return pickPicture(page, button(name))
        if (name === 'Vídeo') return insertVideo()
        await button(name).click()
        await menus[name]?.()
      },
    ]),
  ]
  for (const [name, use] of uses) {
    const before = await changed.innerText()
    await text.press('ControlOrMeta+a')
    await use()
    await expect(changed, name).not.toHaveText(before)
    for (const kept of [/<img [^>]*src="http/, /<iframe [^>]*escola\.example\/aula/, /<th colspan="2">Notas/])
      await expect(changed, name).toHaveText(kept)
  }
})

test('a page that the browser translates keeps what is written', async ({ page }) => {
  await page.goto('/#/Editor')
  await field(page, 'Resposta').click()
  await page.keyboard.type('Leiam o mapa')
  // As browsers do it.
  await page.evaluate(() => {
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    const texts: Text[] = []
    while (walker.nextNode()) texts.push(walker.currentNode as Text)
    for (const text of texts) {
      if (!text.data.trim() || text.parentElement!.closest('[translate=no], style, script')) continue
      const translated = document.createElement('font')
      translated.textContent = text.data
      text.replaceWith(translated)
    }
  })
  await expect(page.locator('h1 font, h2 font').first()).toBeVisible()
  await page.keyboard.type(' com calma')
  await expect(page.getByRole('region', { name: 'O mesmo texto, mostrado' })).toContainText(
    'Leiam o mapa com calma',
  )
})
