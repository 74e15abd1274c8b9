/*
 * Checks how dialogs handle focus, Escape, clicks outside, double clicks, pasted content, pictures
 * and calendars on top, the browser's Back and small windows. The tests run on pages that show one
 * component each, with a named region per example. `open` goes to such a page, opens the example's
 * dialog by keyboard and returns the button, so that a test can check where the focus ends up.
 * Where dialogs are stacked, the tests go from the top one down.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, kitTest as test, paste } from './test'

const dialog = (page: Page) => page.getByRole('dialog')

async function open(page: Page, entry: string, name: string) {
  await page.goto(`/#/${entry}`)
  const opener = page.getByRole('region', { name, exact: true }).getByRole('button').first()
  // Enter leaves the focus on the button, as a keyboard user would have it, so there is a place
  // for the focus to return to.
  await opener.press('Enter')
  await expect(dialog(page)).toBeVisible()
  return opener
}

test('a dialog keeps the focus, and gives it back when Escape closes it', async ({ page }) => {
  const opener = await open(page, 'DialogSaveCancel', 'Inválido')
  await expect(page.getByLabel('Título')).toBeFocused()
  // Title and 'Cancelar' are the only stops: two steps forward lead back to the title, and one
  // step back from there wraps round to 'Cancelar'.
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Cancelar' })).toBeFocused()
  await page.keyboard.press('Tab')
  await expect(page.getByLabel('Título')).toBeFocused()
  await page.keyboard.press('Shift+Tab')
  await expect(page.getByRole('button', { name: 'Cancelar' })).toBeFocused()

  // Even a focus set by script on something behind the dialog must not stay there.
  await opener.focus()
  await expect(opener).not.toBeFocused()
  await page.keyboard.press('Escape')
  await expect(dialog(page)).toBeHidden()
  await expect(opener).toBeFocused()
})

test('the second of two quick clicks neither answers a dialog nor presses what it uncovers', async ({
  page,
}) => {
  const opener = await open(page, 'DialogSaveCancel', 'Texto longo')
  const save = dialog(page).getByRole('button', { name: 'Salvar' })
  // A `clickCount` of 2 marks the press as the second of a double click, without a first one on
  // this button.
  const clickAgain = async (button: Locator) => {
    await button.hover()
    await page.mouse.down({ clickCount: 2 })
    await page.mouse.up({ clickCount: 2 })
  }
  // The late second click must leave the dialog open, so that the real click after it still finds
  // 'Salvar'. The same holds for the opener that closing uncovers.
  await clickAgain(save)
  await save.click()
  await clickAgain(opener)
  await opener.dblclick()
  await save.click()
  await expect(dialog(page)).toBeHidden()
})

/**
 * The two ways of leaving are independent: the large window ignores a click outside but closes on
 * Escape, while the form ignores both.
 */
const ways = [
  ['DialogSaveCancel', 'Texto longo', { outside: 'closes', escape: 'closes' }],
  ['DialogSaveCancel', 'Formulário', { outside: 'stays', escape: 'stays' }],
  ['DialogInfo', 'Cartão', { outside: 'closes', escape: 'closes' }],
  ['DialogAddEdit', 'Janela grande', { outside: 'stays', escape: 'closes' }],
] as const

for (const [entry, name, { outside, escape }] of ways) {
  test(`${entry}, "${name}", ${outside} after a click outside and ${escape} after Escape`, async ({
    page,
  }) => {
    await open(page, entry, name)
    await page.mouse.click(10, 10)
    await expect(dialog(page)).toHaveCount(outside === 'closes' ? 0 : 1)
    // If the click has closed the dialog, it is opened again, so that Escape is tested on an open
    // one.
    if (outside === 'closes') await open(page, entry, name)
    await page.keyboard.press('Escape')
    await expect(dialog(page)).toHaveCount(escape === 'closes' ? 0 : 1)
  })
}

test('a click outside loses nothing that was typed', async ({ page }) => {
  await open(page, 'DialogSaveCancel', 'Texto longo')
  await page.getByLabel('Título').fill('Frações')
  await page.mouse.click(10, 10)
  // On its way out nothing in it could be clicked.
  await page.getByLabel('Título').click()
  // Typed text holds the dialog open against a click outside, but not against Escape.
  await page.keyboard.press('Escape')
  await expect(dialog(page)).toHaveCount(0)
})

test('a click outside loses no table that was pasted, and closes what was only looked at', async ({
  page,
}) => {
  await open(page, 'PhotoZoomViewer', 'Sobre um diálogo')
  // Pasting presses no keys, so a dialog that watched only for typing would lose the table. The
  // click on 'Salvar' works only if it is still open.
  await paste(page, 'Resposta', '<table><tr><td>Frações</td></tr></table>')
  await page.mouse.click(10, 10)
  await dialog(page).getByRole('button', { name: 'Salvar' }).click()
  await open(page, 'PhotoZoomViewer', 'Sobre um diálogo')
  await expect(dialog(page).getByRole('cell')).toHaveText('Frações')
  await page.mouse.click(10, 10)
  await expect(dialog(page)).toHaveCount(0)

  await open(page, 'SelectImage', 'Escolher uma capa')
  // A ticked picture doesn't hold the dialog open the way typed or pasted content does.
  await page.getByRole('radio', { name: 'Ideia' }).check()
  await page.mouse.click(10, 10)
  await expect(dialog(page)).toHaveCount(0)
})

test('a picture over a dialog has the keyboard to itself, and leaves the dialog as it was', async ({
  page,
}) => {
  const faults: Error[] = []
  // The listener is added before the page is opened, so that errors from loading count too.
  page.on('pageerror', (fault) => faults.push(fault))
  await open(page, 'PhotoZoomViewer', 'Sobre um diálogo')
  const text = page.getByRole('textbox', { name: 'Resposta' })
  await text.fill('A água evapora')
  const opener = dialog(page).getByRole('button', { name: 'Ciclo da água' })
  await opener.press('Enter')

  const viewer = page.getByRole('dialog', { name: 'Imagem' })
  const width = async () => (await viewer.getByRole('img').boundingBox())!.width
  await expect(viewer).toBeVisible()
  const before = await width()
  // The viewer has three buttons, and five steps go once round and on to 'Ampliar', which Enter
  // then presses.
  for (const name of ['Diminuir', 'Ampliar', 'Fechar', 'Diminuir', 'Ampliar']) {
    await page.keyboard.press('Tab')
    await expect(viewer.getByRole('button', { name })).toBeFocused()
  }
  await page.keyboard.press('Enter')
  await expect.poll(width).toBeGreaterThan(1.5 * before)
  // The letter must not reach the text field underneath; its content is compared after the viewer
  // has closed.
  await page.keyboard.type('x')

  await page.keyboard.press('Escape')
  await expect(viewer).toHaveCount(0)
  await expect(opener).toBeFocused()
  await expect(text).toHaveText('A água evapora')
  expect(faults).toEqual([])
})

test('an editor stays until its page hides it, under the question that the page asks', async ({ page }) => {
  const opener = await open(page, 'DialogAddEdit', 'Pergunta antes de fechar')
  const question = page.getByRole('dialog', { name: 'Salvar as alterações?' })
  const editor = page.getByRole('dialog', { name: 'Editando nivelamento' })

  // The first Escape only brings up the question, and the second takes back the question alone.
  // The editor goes only when the page has its answer.
  await page.keyboard.press('Escape')
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(question).toBeHidden()
  await expect(editor).toBeVisible()

  await editor.getByRole('button', { name: 'Fechar' }).click()
  await question.getByRole('button', { name: 'Descartar' }).click()
  await expect(dialog(page)).toHaveCount(0)
  await expect(opener).toBeFocused()
})

test('Escape closes the calendar before its dialog, though another field has the focus', async ({ page }) => {
  await open(page, 'ColorsAndDates', 'Período em um diálogo')
  const form = page.getByRole('dialog', { name: 'Novo período' })
  const calendar = page.getByRole('dialog', { name: 'Início' })
  await form.getByLabel('Início').click()
  await expect(calendar).toBeVisible()
  // The focus leaves the calendar while it stays open. Escape must go by what lies on top and not
  // by where the focus is.
  await form.getByLabel('Nome').focus()
  await page.keyboard.press('Escape')
  await expect(calendar).toBeHidden()
  await expect(form).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(form).toBeHidden()
})

test('what opens while a step back closes a dialog leaves the history as it is', async ({ page }) => {
  await page.goto('/#/Button')
  await open(page, 'ColorsAndDates', 'Escolher uma cor')
  const period = page.getByRole('region', { name: 'Período em um diálogo' }).getByRole('button')
  // The listener presses the button in the very moment of the step back, so one dialog opens while
  // the other closes. `once` keeps the later steps back from opening it again.
  await period.evaluate((button: HTMLElement) =>
    addEventListener('popstate', () => button.click(), { once: true }),
  )
  await page.goBack()
  await expect(dialog(page)).toHaveCount(1)
  await expect(page).toHaveURL(/ColorsAndDates/)
  // The new dialog has to have one history entry of its own: this step closes it, and the next one
  // leaves the page.
  await page.goBack()
  await expect(dialog(page)).toHaveCount(0)
  await page.goBack()
  await expect(page).toHaveURL(/Button/)
})

test('a form is as high as the window allows', async ({ page }) => {
  await open(page, 'DialogSaveCancel', 'Formulário')
  const card = page.locator('.dialog-save-cancel .info-card')
  // Up to 319 the form fills the window. From 320 it leaves 48 free, so 320 gives 272 and 459
  // gives 411. From 460 it leaves 200, so 460 gives 260 and 800 gives 600.
  const heights = { 319: 319, 320: 272, 459: 411, 460: 260, 800: 600 }
  for (const [window, expected] of Object.entries(heights)) {
    await page.setViewportSize({ width: 1000, height: Number(window) })
    // The height is polled because the layout may follow the new window size with a delay.
    await expect.poll(async () => (await card.boundingBox())?.height).toBe(expected)
  }
})
