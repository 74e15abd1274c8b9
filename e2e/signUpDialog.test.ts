/*
 * Takes people through the sign-up dialog: the form of the community or of a partner, then the
 * code from the mail, then the app. `fillForm` and `choose` fill in the form and leave sending it
 * to the test, which can first queue a failure with `sample.next`. The checks then compare what
 * the page shows with the mails, requests and records of the sample server. Most of the tests
 * start on the host of the community; the last one starts on another institution's.
 */
import type { Page } from '@playwright/test'
import { expect, signIn, test } from './test'

/**
 * Matches whatever dialogs are open at the moment of use. An action on it fails while there are
 * two, so a notice has to be closed before the form is used again.
 */
const dialogOf = (page: Page) => page.getByRole('dialog')

async function choose(page: Page, label: string, option: string) {
  await dialogOf(page).getByLabel(label).click()
  // The option is looked up in the whole page, so the list needn't lie inside the dialog. `exact`
  // keeps a longer option that contains the same words from matching.
  await page.getByRole('option', { name: option, exact: true }).click()
}

async function fillForm(page: Page, email: string) {
  const dialog = dialogOf(page)
  await dialog.getByLabel('Nome').fill('Joana Prado')
  await dialog.getByLabel('E-mail').fill(email)
  await dialog.getByLabel('Senha', { exact: true }).fill('segredo1')
  await dialog.getByLabel('Confirme sua senha').fill('segredo1')
  await dialog.getByLabel('Instituição de Ensino').fill('Escola Capibaribe')
  await choose(page, 'Seu vinculo com a escola', 'Professor')
  await choose(page, 'Leciono para', 'Ensino Médio')
}

test.describe('in the open community', () => {
  test.use({ settings: { INSTITUTION_DOMAIN: 'dalquin' } })

  test.beforeEach(({ page, at }) => page.goto(at('dalquin')))

  test('a teacher signs up, types the code of the mail, and is in', async ({ page, sample }) => {
    const dialog = dialogOf(page)
    await page.getByRole('button', { name: 'Criar conta' }).click()
    await fillForm(page, 'joana.prado@escola.example')

    sample.next({ method: 'POST', path: /self_signed_users/ }, { status: 503 })
    await dialog.getByRole('button', { name: 'Cadastrar' }).click()
    await expect(page.getByText('O servidor não conseguiu responder.')).toBeVisible()
    await page.getByRole('button', { name: 'Ok' }).click()
    // The same form goes out a second time without being filled in again, so the refusal must not
    // have cleared it.
    await dialog.getByRole('button', { name: 'Cadastrar' }).click()

    const code = dialog.getByLabel('Digite o código')
    // The notice goes first.
    await expect(dialog).toHaveCount(1)
    await expect(dialog).toContainText('joana.prado@escola.example')
    // No button is pressed afterwards: filling in six digits is enough to send them. The code in
    // the mail starts with 0, as the pattern below demands, so 999999 can't be right by chance.
    await code.fill('999999')
    await expect(page.getByText('Este código não é válido.')).toBeVisible()
    await page.getByRole('button', { name: 'Ok' }).click()
    await expect(code).toHaveValue('999999')

    const [sent] = /^0\d{5}/.exec(sample.mails[0].subject)!
    // Here the right code goes out but its answer is lost. Trying again has to end in the
    // activated account, even if the first try had already confirmed it.
    sample.next({ method: 'POST', path: /numeric_user_confirm/ }, { lose: true })
    await code.fill(sent)
    await page.getByRole('button', { name: 'Tentar novamente' }).click()
    await expect(page.getByText('Sua conta foi ativada!')).toBeVisible()
    await page.getByRole('button', { name: 'Ok' }).click()
    await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
    // The confirmation has to outlast the page: after loading anew, the app opens without the code
    // dialog.
    await page.reload()
    await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
    await expect(dialog).toBeHidden()
  })

  test('where the answer is lost, the next try leads to the account that was made', async ({
    page,
    sample,
  }) => {
    const dialog = dialogOf(page)
    const email = 'maria.eduarda.nascimento@escola.example'
    await page.getByRole('button', { name: 'Criar conta' }).click()
    // The address has 39 characters and fits the limit of 40. With `.com` added it has 43, so the
    // alert appears and the button is locked until the shorter one is filled in.
    await fillForm(page, `${email}.com`)
    await expect(dialog.getByRole('alert')).toHaveText('No máximo 40 caracteres')
    await expect(dialog.getByRole('button', { name: 'Cadastrar' })).toBeDisabled()
    await dialog.getByLabel('E-mail').fill(email)

    sample.next({ method: 'POST', path: /self_signed_users/ }, { lose: true })
    await dialog.getByRole('button', { name: 'Cadastrar' }).click()
    await page.getByRole('button', { name: 'Ok' }).click()
    // The second try meets the account that the first one made. Instead of a plain refusal, the
    // dialog closes and the sign-in page already holds the address.
    await dialog.getByRole('button', { name: 'Cadastrar' }).click()
    await expect(page.getByText('Sua conta pode já ter sido criada')).toBeVisible()
    await expect(dialog).toHaveCount(0)
    await expect(page.getByLabel('E-mail')).toHaveValue(email)
    await page.getByRole('button', { name: 'Continuar' }).click()
    await page.getByLabel('Senha', { exact: true }).fill('segredo1')
    await page.getByRole('button', { name: 'Entrar', exact: true }).click()
    await expect(page.getByText('Código de verificação')).toBeVisible()

    // A dialog stood over the sign-in page before.
    await page.goBack()
    await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
    // Changing the hash leaves the page loaded. Whatever the form still kept in memory would
    // therefore show in the last check, which wants the e-mail field empty.
    await page.evaluate(() => void (location.hash = '#/logout'))
    await page.getByRole('button', { name: 'Entrar com outra conta' }).click()
    await page.getByRole('button', { name: 'Criar conta' }).click()
    await expect(dialog.getByLabel('E-mail')).toHaveValue('')
  })

  test('a step back from the code leads to no sign-in page, and a code that was right is never asked for again', async ({
    page,
    context,
    sample,
    at,
  }) => {
    const title = page.getByText('Código de verificação')
    const inside = page.getByRole('link', { name: 'Formação', exact: true })
    await signIn(page, 'pendente')
    await expect(title).toBeVisible()
    await page.goBack()
    await expect(title).toBeHidden()
    await expect(inside).toBeVisible()

    // Stepping back put the dialog away without confirming anything, so loading the page again
    // brings it up.
    await page.reload()
    await page.getByRole('button', { name: 'Deseja reenviar o código?' }).click()
    await page.getByRole('button', { name: 'Ok' }).click()
    await expect(title).toBeVisible()

    // The mail is read in another tab, which asks for the code as well.
    const other = await context.newPage()
    await other.goto(at('dalquin'))
    await other.getByLabel('Digite o código').fill(/^\d{6}/.exec(sample.mails[0].subject)![0])
    await other.getByRole('button', { name: 'Ok' }).click()
    // The first tab has to drop its dialog by itself: nothing is clicked or reloaded there after
    // the code was accepted in the other.
    await expect(title).toBeHidden()

    const [{ id }] = sample.world.users.where('email', 'pendente@escola.example')
    // The new password is set in the second tab while the first one stays open. Moving on in the
    // first must then neither lead out of the app nor bring the code back.
    const { token } = sample.world.confirmations.add({ userId: id, kind: 'recovery', token: 'nova-senha' })
    await other.goto(at('dalquin', `/recovery/${token}`))
    await other.getByRole('button', { name: 'Alterar senha' }).click()
    await other.getByLabel('Digite sua nova senha').fill('segredo9')
    await other.getByLabel('Confirme sua senha').fill('segredo9')
    await other.getByRole('button', { name: 'Alterar minha senha' }).click()
    await expect(other.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
    await page.bringToFront()
    await page.getByRole('link', { name: 'Cursos' }).click()
    await expect(page).toHaveURL(/courses/)
    await expect(title).toBeHidden()
  })

  test('a partner that has withdrawn its form leaves that of the community', async ({ page, sample }) => {
    const dialog = dialogOf(page)
    const [form] = sample.world.forms.where('partner', 'rede-saber')
    // The form is removed before the visit, so the link leads to a partner whose form is gone.
    sample.world.forms.remove(form)
    await page.goto(sample.links.partnerForm)
    await expect(dialog).toContainText('Este formulário não existe mais.')
    await page.goBack()
    await expect(dialog).toBeHidden()
    await page.getByRole('button', { name: 'Criar conta' }).click()
    await expect(dialog.getByLabel('Leciono para')).toBeVisible()
  })

  test('whose time is up gets no further than the code', async ({ page, sample }) => {
    const title = page.getByText('Código de verificação')
    await signIn(page, 'expirada')
    await expect(title).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(title).toBeVisible()
    // After Escape, the partner's link is tried as another way round the code. It has to end at
    // the same dialog, without the button for skipping.
    await page.goto(sample.links.partnerForm)
    await page.getByRole('button', { name: 'Entrar', exact: true }).click()
    await expect(title).toBeVisible()
    await expect(page.getByRole('button', { name: 'Pular' })).toBeHidden()
    await page.getByRole('button', { name: 'Finalizar sessão' }).click()
    await expect(page.getByRole('button', { name: 'Entrar', exact: true })).toBeVisible()
    await expect(title).toBeHidden()
  })

  test('a partner asks its own questions', async ({ page, sample }) => {
    const dialog = dialogOf(page)
    // Unlike `choose`, this types into the field key by key and picks from what the search finds.
    const find = async (label: string, text: string, option: string) => {
      await dialog.getByLabel(label).click()
      await dialog.getByLabel(label).pressSequentially(text)
      await page.getByRole('option', { name: option, exact: true }).click()
    }
    await page.goto(sample.links.partnerForm)
    await expect(dialog.getByLabel('Nome completo')).toBeFocused()
    await dialog.getByLabel('Nome completo').fill('Ivo Salles')
    await dialog.getByLabel('E-mail').fill('ivo.salles@escola.example')
    await dialog.getByLabel('Celular').fill('+55 81 98765-4321')
    // The mask takes the first two digits as the area code. From 5581987654321 it makes (55),
    // 81987 and 654321, so the country code lands in the wrong place. Typed without it,
    // 81987654321 becomes (81) 98765-4321, the form expected in the request below.
    await expect(dialog.getByLabel('Celular')).toHaveValue('(55) 81987-654321')
    await dialog.getByLabel('Celular').fill('')
    await dialog.getByLabel('Celular').pressSequentially('81987654321')
    await choose(page, 'Estado', 'Pernambuco')
    await find('Município', 'rio', 'Rio Formoso')
    await choose(page, 'Estado', 'Rio de Janeiro')
    // A city belongs to its state, so another state empties the field. The same search for "rio"
    // then has to offer a city of the new state.
    await expect(dialog.getByLabel('Município')).toHaveValue('')
    await find('Município', 'rio', 'Rio de Janeiro')
    await find('Escola', 'gua', 'Colégio Guaratiba')

    // A later search that is given up takes nothing away.
    await dialog.getByLabel('Escola').fill('largo')
    // The result must be on show before Tab leaves the field, or no search would have been given
    // up.
    await expect(page.getByRole('option', { name: 'Escola Largo do Machado' })).toBeVisible()
    await page.keyboard.press('Tab')
    await expect(dialog.getByLabel('Escola')).toHaveValue('Colégio Guaratiba')

    await dialog.getByLabel('Componente curricular').fill('Física')
    // The subject was filled in on purpose before this answer hides its field. The request must
    // carry `null` for it, not the text typed earlier.
    await dialog.getByRole('radio', { name: 'Não' }).click()
    await expect(dialog.getByLabel('Componente curricular')).toBeHidden()
    await dialog.getByLabel('Senha', { exact: true }).fill('segredo1')
    await dialog.getByLabel('Confirme sua senha').fill('segredo1')
    await dialog.getByRole('button', { name: 'Cadastrar' }).click()
    await expect(page.getByText('Código de verificação')).toBeVisible()

    // `find` looks once and doesn't wait. The code dialog above shows that the form has been
    // answered, so its request is on record.
    const { body } = sample.requests.find(({ path }) => /forms\/\d+\/users/.test(path))!
    const [school] = sample.world.schools.where('name', 'Colégio Guaratiba')
    // Compares the listed fields and lets others pass. The school goes out as its code, although
    // the form shows its name.
    expect(body).toMatchObject({
      data: {
        attributes: {
          phone: '(81) 98765-4321',
          city: 'Rio de Janeiro',
          school_code: school.inepCode,
          teaches: 'no',
          subject: null,
        },
      },
    })
  })
})

test('who has an account elsewhere is led to the sign-in of the community, and back', async ({ page }) => {
  const dialog = dialogOf(page)
  await page.goto('/')
  await page.getByRole('button', { name: 'Participe da comunidade' }).click()
  await dialog.getByRole('button', { name: 'Criar conta' }).click()
  await fillForm(page, 'professor@escola.example')
  await dialog.getByRole('button', { name: 'Voltar' }).click()
  // The form is left and opened again, then sent without further typing, so it has to keep its
  // answers across the step back.
  await dialog.getByRole('button', { name: 'Criar conta' }).click()
  await dialog.getByRole('button', { name: 'Cadastrar' }).click()
  await page.getByRole('button', { name: 'Fazer login no Dalquin' }).click()
  await expect(page.getByText('Para acessar Dalquin')).toBeVisible()
  await page.getByRole('button', { name: 'Voltar' }).click()
  await expect(page.getByText('Para acessar Morvish')).toBeVisible()
})
