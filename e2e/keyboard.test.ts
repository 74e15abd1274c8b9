/*
 * Checks that the app can be worked without a mouse: the whole road from sign-in to sign-out, a
 * name for each visible control, a visible focus ring, and a focus that moves into the page just
 * opened. `reach` stands for a person pressing Tab, and fails when a control can't be reached that
 * way.
 */
import type { Page } from '@playwright/test'
import { expect, open, test } from './test'

/** Tabs on until the control with this name has the focus. */
async function reach(page: Page, name: RegExp) {
  // The bound turns a focus trap or an unreachable control into an error with a name, where an
  // open loop would run into the timeout.
  for (let step = 0; step < 30; step++) {
    const focused = page.locator(':focus')
    // With nothing focused, `ariaSnapshot` would wait for an element, so the count is asked first
    // and an empty text stands in.
    const text = (await focused.count()) ? await focused.first().ariaSnapshot() : ''
    if (name.test(text)) return
    await page.keyboard.press('Tab')
  }
  throw new Error(`The keyboard doesn't reach ${name}`)
}

test('the road from sign-in to sign-out needs no mouse', async ({ page }) => {
  await page.goto('/')
  await page.getByLabel('E-mail').waitFor()
  await reach(page, /E-mail/)
  await page.keyboard.type('professor@escola.example')
  await page.keyboard.press('Enter')
  await page.getByLabel('Senha', { exact: true }).waitFor()
  await reach(page, /Senha/)
  await page.keyboard.type('aprender123')
  await page.keyboard.press('Enter')

  await page.getByRole('link', { name: 'Cursos' }).waitFor()
  await reach(page, /Cursos/)
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/#\/courses$/)

  await reach(page, /Notificações/)
  await page.keyboard.press('Enter')
  await page.getByText('Marcar todas como lidas').waitFor()
  const behind = page.getByRole('link', { name: 'Cursos' })
  // The panel is open, so the link behind it must not keep the focus, even when a script puts it
  // there.
  await behind.focus()
  await expect(behind).not.toBeFocused()
  await page.keyboard.press('Escape')
  await expect(page.getByText('Marcar todas como lidas')).toBeHidden()

  await reach(page, /perfil de/)
  await page.keyboard.press('Enter')
  await reach(page, /Sair/)
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/#\/login$/)
})

test('every control has a name', async ({ page }) => {
  // Returns the start of the markup of each nameless control, so that a failing comparison with []
  // shows which ones they are. Hidden controls and those under aria-hidden are left out.
  const nameless = () =>
    page.locator('a, button, input:not([hidden]), [role=button], [tabindex="0"]').evaluateAll((controls) =>
      controls
        .filter((control) => control.checkVisibility() && !control.closest('[aria-hidden=true]'))
        .filter((control) => {
          const label =
            control.getAttribute('aria-label') ?? (control as HTMLInputElement).labels?.[0]?.textContent
          const picture = control.querySelector('img[alt]:not([alt=""]), [aria-label]')
          // Any one of these will do: a label, text of its own, a picture or part with a name, or
          // a title.
          return !label?.trim() && !control.textContent?.trim() && !picture && !control.getAttribute('title')
        })
        .map((control) => control.outerHTML.slice(0, 200)),
    )
  await page.goto('/')
  await page.getByLabel('E-mail').fill('professor@escola.example')
  // Asked again at each stage, as the email step, the password step and the open user menu show
  // different controls.
  expect(await nameless()).toEqual([])
  await page.keyboard.press('Enter')
  await page.getByLabel('Senha', { exact: true }).fill('aprender123')
  expect(await nameless()).toEqual([])
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: /perfil de/ }).click()
  await page.getByText('Sair').waitFor()
  expect(await nameless()).toEqual([])
})

test('whoever works by keyboard sees where they are', async ({ page }) => {
  await open(page, 'admin', '/#/processes/all')
  await page.getByRole('button', { name: 'Criar processo de formação' }).waitFor()
  await page.getByRole('tab').first().focus()
  // The tab, what stands above the list, and the first of its icons.
  for (const name of ['Processos de Formação', 'Criar processo', 'Pesquisar', 'Filtrar', 'Editar']) {
    const focused = page.locator(':focus')
    await expect(focused).toHaveAccessibleName(new RegExp(`^${name}`))
    // A key press that neither moves the focus nor operates the control, before its style is read.
    await page.keyboard.press('Shift')
    const ring = await focused.evaluate((control) => {
      const { boxShadow, outlineStyle } = getComputedStyle(control)
      // Either a solid outline or a shadow without offset and blur, spread by 2 or 4 pixels,
      // passes as a ring.
      return outlineStyle === 'solid' || / 0px 0px 0px [24]px/.test(boxShadow)
    })
    expect(ring, name).toBe(true)
    await page.keyboard.press('Tab')
  }
})

// After login and address come the names to press, one after the other: for the first row Acessar,
// then Continuar on what that opened.
for (const [login, address, ...names] of [
  ['professor', '/#/processes/mentored', 'Acessar', 'Continuar'],
  ['professor', '/#/courses', /Avaliação formativa/],
  ['gestora', '/#/reports/general', 'Detalhar formações'],
] as const) {
  test(`what opens from ${address} takes the focus`, async ({ page }) => {
    await open(page, login, address)
    for (const name of names)
      await page.getByRole('link', { name }).or(page.getByRole('button', { name })).first().press('Enter')
    // The focus belongs in the new content, or the next Tab would start from a control that is
    // gone.
    await expect(page.getByRole('main')).toBeFocused()
  })
}
