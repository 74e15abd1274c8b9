/*
 * Walks through the ways to a new account: by invitation, through a partner system, and by the
 * form of a public cycle. The invitation tests share one helper, while the others fill in the
 * longer public form and change users, cycles and groups in the sample world between two attempts.
 * Lost answers matter most here: the account exists although the page saw a failure, so a second
 * attempt must lead to the sign-in and not to a dead end.
 */
import type { Page } from '@playwright/test'
import { comeBack, expect, open, signIn, skipTimeUntil, test, userMenu } from './test'

/**
 * `reader` is the login of somebody already signed in. The page then names that account first, and
 * the form appears once the invitation is accepted.
 */
async function acceptInvitation(page: Page, link: string, reader?: string) {
  await page.goto(link)
  if (reader) {
    await expect(page.getByRole('alert')).toContainText(`${reader}@escola.example`)
    await page.getByRole('button', { name: 'Aceitar convite' }).click()
  }
  await page.getByLabel('Seu nome').fill('Tatiana Prado')
  await page.getByLabel('Senha de acesso').fill('segredo1')
  await page.getByLabel('Confirme sua senha').fill('segredo1')
  await page.getByRole('button', { name: 'CRIAR MEU PERFIL E COMEÇAR' }).click()
}

test('an invited person makes a profile and stands in the app; the link serves once', async ({
  page,
  sample,
}) => {
  await acceptInvitation(page, sample.links.invitation)
  await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()

  // Without the session, the used link has to stand on its own: it is refused, and the sign-in
  // form is offered.
  await page.context().clearCookies()
  await page.goto(sample.links.invitation)
  await expect(page.getByText('O token da URL inserida não é válido.')).toBeVisible()
  await expect(page.getByLabel('E-mail')).toBeVisible()
})

test('an invitation whose answer was lost leads its owner in, whoever was here before', async ({
  page,
  sample,
}) => {
  await open(page, 'professor')
  // The request reaches the server and its answer is lost. The account is made, so sending the
  // form again leads to the sign-in, where the chosen password works.
  sample.next({ path: '/auth/new_user_confirm' }, { lose: true })
  await acceptInvitation(page, sample.links.invitation, 'professor')
  await expect(page.getByText('Não foi possível completar o cadastro.')).toBeVisible()
  await page.getByRole('button', { name: 'CRIAR MEU PERFIL E COMEÇAR' }).click()
  await expect(page.getByText('Sua conta pode já ter sido criada')).toBeVisible()
  await signIn(page, 'tatiana.prado', 'segredo1')
  await expect(userMenu(page)).toHaveAccessibleName(/Tatiana Prado/)
})

test('where another system confirms the sign-in, an invited person waits for it', async ({
  page,
  sample,
}) => {
  await page.clock.install()
  await acceptInvitation(page, sample.links.partnerInvitation)
  await expect(page.getByText('Sincronizando dados...')).toBeVisible()
  // Moves the installed clock on until the app appears, so that the test need not sit through the
  // wait for the other system.
  await skipTimeUntil(page, page.getByRole('link', { name: 'Formação', exact: true }))
})

test('a visitor signs up for a public cycle, past taken addresses and a lost answer', async ({
  page,
  sample,
}) => {
  const send = page.getByRole('button', { name: 'CRIAR MEU PERFIL E COMEÇAR' })
  const signIn = page.getByRole('link', { name: 'Já possuo um usuário' })
  const cpf = page.getByLabel('Seu cpf')
  const email = page.getByLabel('Seu email')

  await page.goto(sample.links.publicCycle)
  await page.getByLabel('Seu nome').fill('Ana Souza')
  await email.fill('professor+2@escola.example')
  await cpf.pressSequentially('52998224725')
  await page.getByLabel('Senha de acesso').fill('segredo1')
  // All but the group is filled in, and that is enough to keep the button disabled.
  await expect(send).toBeDisabled()
  await page.getByLabel('Selecione um grupo').click()
  await expect(page.getByRole('option')).toHaveCount(3)
  await page.getByRole('option', { name: 'Turma da tarde' }).click()

  await send.click()
  await expect(page.getByText('Já existe usuário com o cpf: 52998224725.')).toBeVisible()
  // Emptied first, since typing key by key would add to the digits that are there.
  await cpf.fill('')
  await cpf.pressSequentially('12345678909')
  // The professor is given the very address typed into the form, so that the next attempt passes
  // the cpf and fails on the email.
  const [{ id }] = sample.world.users.where('email', 'professor@escola.example')
  sample.world.users.update({ id }, { email: 'professor+2@escola.example' })
  await send.click()
  await expect(page.getByText('Já existe usuário com o email: professor+2@escola.example.')).toBeVisible()

  await signIn.click()
  await expect(page.getByLabel('E-mail')).toHaveValue('professor+2@escola.example')
  await page.goBack()
  // Coming back from the sign-in page restores the form, except for the password, which is typed
  // again before each further attempt.
  await expect(cpf).toHaveValue('123.456.789-09')
  await email.fill('ana.souza@escola.example')
  await page.getByLabel('Senha de acesso').fill('segredo1')

  sample.next({ method: 'POST', path: /users$/ }, { lose: true })
  await send.click()
  await expect(page.getByText('Algo deu errado.')).toBeVisible()
  await signIn.click()
  await expect(page.getByLabel('E-mail')).toHaveValue('ana.souza@escola.example')
  await page.goBack()
  await page.getByLabel('Senha de acesso').fill('segredo1')
  // The lost request has already made the account, so this second one meets its own email and cpf.
  // The page takes that for a probable success and goes on to the sign-in with the address filled
  // in.
  await send.click()
  await expect(page.getByText('Sua conta pode já ter sido criada')).toBeVisible()
  await expect(page.getByLabel('E-mail')).toHaveValue('ana.souza@escola.example')
  await page.getByRole('button', { name: 'Continuar' }).click()
  await page.getByLabel('Senha', { exact: true }).fill('segredo1')
  await page.getByRole('button', { name: 'Entrar', exact: true }).click()
  await expect(page.getByRole('link', { name: 'Formação', exact: true })).toBeVisible()
})

test('a cycle that closes, opens and loses a team while somebody fills in its form', async ({
  page,
  sample,
}) => {
  const send = page.getByRole('button', { name: 'CRIAR MEU PERFIL E COMEÇAR' })
  const group = page.getByLabel('Selecione um grupo')
  const choose = async (name: string) => {
    await group.click()
    await page.getByRole('option', { name }).click()
  }
  const [{ id }] = sample.world.cycles.where('public', true)

  await page.goto(sample.links.publicCycle)
  await page.getByLabel('Seu nome').fill('Ana Souza')
  await page.getByLabel('Seu email').fill('ana.souza@escola.example')
  await page.getByLabel('Seu cpf').pressSequentially('12345678909')
  await page.getByLabel('Senha de acesso').fill('segredo1')
  await choose('Turma da tarde')

  // Closed after the form was filled in, so it is the sending that finds out. The message takes
  // the place of the form, without an alert on top.
  sample.world.cycles.update({ id }, { public: false })
  await send.click()
  await expect(page.getByText('Desculpe, este processo de formação não é mais público.')).toBeVisible()
  await expect(page.getByRole('textbox')).toHaveCount(0)
  await expect(page.getByRole('link', { name: 'Já possuo um usuário' })).toBeVisible()
  await expect(page.getByRole('alert')).toHaveCount(0)

  // Whoever comes back to the page finds the form as it was.
  sample.world.cycles.update({ id }, { public: true })
  await comeBack(page)
  await expect(page.getByLabel('Seu nome')).toHaveValue('Ana Souza')

  const [team] = sample.world.groups.where('name', 'Turma da tarde')
  // Just the link between cycle and team goes. The group itself stays in the world, so it is the
  // invitation that counts.
  for (const row of sample.world.invitedGroups.where('groupId', team.id))
    sample.world.invitedGroups.remove(row)
  await send.click()
  await expect(page.getByText('O grupo escolhido não existe mais. Escolha outro.')).toBeVisible()
  // The choice that is gone no longer counts as one, so another group has to be picked before
  // sending.
  await expect(send).toBeDisabled()
  await choose('Turma da manhã')
  await send.click()
  await expect(page).toHaveURL(/\/cycle\/\d+/)
})
