/*
 * Drives the user list of the settings in a real browser, from inviting and selecting people to
 * blocking, deleting and changing roles. The tests act on the page by its Portuguese labels, while
 * `sample` stands behind it as the server: `sample.next` bends the answer to one matching request,
 * and `sample.world` is the data itself, changed directly to play what happens elsewhere in the
 * meantime. Such changes come after the list has loaded, so that the page still shows the old
 * state when it acts. Totals are counted from `PEOPLE`.
 */
import type { Page } from '@playwright/test'
import { act, dialog, expect, open, test, userMenu } from './test'

/**
 * How many people the list holds before a test changes anything. Expected totals are offsets from
 * it, such as 109 + 3 = 112 after three invitations, so it has to change together with the sample
 * data.
 */
const PEOPLE = 109

async function openPeople(page: Page) {
  await open(page, 'admin', '/#/settings/users')
  // Ten rows are a full first page. Waiting for them here lets callers change the server's data
  // afterwards without the page having seen it.
  await expect(rows(page)).toHaveCount(10)
}

const rows = (page: Page) => page.locator('tbody tr')
/**
 * `hasText` finds a part of the row's text in any case, so a name serves as well as the beginning
 * of an address.
 */
const row = (page: Page, text: string) => rows(page).filter({ hasText: text })
/**
 * This clicks instead of using `check()`, so a second call for the same name takes the person out
 * of the selection again. The deletion test relies on that.
 */
const select = (page: Page, name: string) =>
  page.getByRole('checkbox', { name: `Selecionar ${name}` }).click()
/**
 * `allTextContents` reads at once and doesn't retry. Wait for a message or for the rows first, or
 * the chips may still be those from before.
 */
const statuses = (page: Page) => page.locator('tbody .status-chip').allTextContents()

/**
 * Works on whoever is selected at the moment. The match has to be exact, because an inexact
 * 'Bloquear' would also find 'Desbloquear'.
 */
async function chooseForSelection(page: Page, option: string) {
  await page.getByRole('button', { name: 'Opções da seleção' }).click()
  await page.locator('.q-menu').getByText(option, { exact: true }).click()
}

/**
 * `fill` replaces an earlier search, so this can be called repeatedly. It doesn't wait for the
 * filtered rows; what the caller expects next has to do that.
 */
async function search(page: Page, text: string) {
  await page.getByRole('button', { name: 'Pesquisar' }).click()
  await page.getByPlaceholder('Nome ou email').fill(text)
}

test('pasted addresses are invited, and none is typed twice where the server fails', async ({
  page,
  sample,
  context,
}) => {
  // The page's script writes to the clipboard below, which the browser may refuse without this
  // permission.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await openPeople(page)
  await page.getByRole('button', { name: 'Criar novo usuário' }).click()
  // One address has capitals, which are expected in lower case at the end, and the third belongs
  // to somebody already registered.
  const addresses = ['Ana.Nova@escola.example', 'bia.nova@escola.example', 'editora@escola.example']
  // An unfinished address is in the field when the others are pasted. It must stay there as typed,
  // while the pasted ones become entries of their own.
  await page.getByLabel('E-mails').fill('caio.nova@')
  await page.evaluate((text) => navigator.clipboard.writeText(text), addresses.join('\n'))
  await page.getByLabel('E-mails').press('ControlOrMeta+V')
  await expect(page.getByText('Este e-mail é inválido')).toBeVisible()
  await expect(page.getByLabel('E-mails')).toHaveValue('caio.nova@')

  const add = page.getByRole('button', { name: 'Adicionar usuários' })
  await expect(page.getByText('Este e-mail já está cadastrado')).toBeVisible()
  // The registered address blocks the whole list until its entry is removed. Only then does the
  // click get as far as asking for a role.
  await expect(add).toBeDisabled()
  await page.getByRole('button', { name: 'Remover editora@escola.example' }).click()
  await add.click()
  await expect(page.getByText('É preciso definir uma permissão de acesso.')).toBeVisible()
  await page.getByLabel('Escolha uma permissão de acesso').click()
  await page.getByRole('option', { name: 'Editor de Conteúdo' }).click()

  // Fails one request. The second click sends the same entries without anything being typed or
  // chosen again.
  sample.next({ method: 'POST', path: /users$/ }, { status: 500 })
  await add.click()
  await expect(page.getByText('Não foi possível adicionar os usuários.')).toBeVisible()
  await add.click()
  // Three were pasted and one removed, which leaves two. The unfinished address isn't counted and
  // keeps the dialog open.
  await expect(page.getByText('2 usuários foram adicionados em sua conta.')).toBeVisible()
  await expect(page.getByLabel('E-mails')).toHaveValue('caio.nova@')
  await page.getByLabel('E-mails').fill('caio.nova@escola.example')
  await add.click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Two from the pasted list and one typed make 109 + 3 = 112.
  await expect(page.getByText(`1 - 10 de ${PEOPLE + 3}`)).toBeVisible()

  await page.reload()
  await search(page, '.nova@')
  // Given an array, `toHaveText` demands exactly these three rows in this order. The cells' texts
  // follow each other without a space, and a regular expression is matched against the raw text,
  // hence the `\s*`.
  await expect(rows(page)).toHaveText(
    ['ana', 'bia', 'caio'].map(
      (name) => new RegExp(`--${name}.nova@escola.exampleEditor de Conteúdo\\s*Pendente`),
    ),
  )
})

test('whoever takes part in an active cycle is taken out of a selection, and the others are deleted', async ({
  page,
}) => {
  await openPeople(page)
  await select(page, 'Adriana Lopes')
  await select(page, 'Aline Cardoso')
  await select(page, 'Bruna Camargo')
  // The second click on Adriana takes her out again. Aline and Bruna remain, and Zilda makes
  // three, though the search hides the other two by then.
  await select(page, 'Adriana Lopes')
  await search(page, 'fonseca')
  await select(page, 'Zilda Fonseca')
  await expect(page.getByText('3 usuários selecionados')).toBeVisible()

  await chooseForSelection(page, 'Excluir')
  await page.getByRole('button', { name: 'Sim, excluir' }).click()
  // One person in an active cycle stops the deletion for all three: the total below is still the
  // full 109.
  await expect(page.getByText('participam de algum ciclo ativo: Aline Cardoso.')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.getByPlaceholder('Nome ou email').fill('')
  await expect(page.getByText(`1 - 10 de ${PEOPLE}`)).toBeVisible()

  // Aline is still selected after the refusal, so this click takes her out. Bruna and Zilda are
  // left, and 109 - 2 = 107 people remain.
  await select(page, 'Aline Cardoso')
  await chooseForSelection(page, 'Excluir')
  await page.getByRole('button', { name: 'Sim, excluir' }).click()
  await expect(page.getByText('Usuários excluídos com sucesso.')).toBeVisible()
  await expect(page.getByText(`1 - 10 de ${PEOPLE - 2}`)).toBeVisible()
  await expect(row(page, 'Bruna Camargo')).toHaveCount(0)
  await expect(row(page, 'Aline Cardoso')).toHaveCount(1)
})

test('whoever is gone meanwhile is named and leaves the selection, and the others are deleted', async ({
  page,
  sample,
}) => {
  await openPeople(page)
  const remove = page.getByRole('button', { name: 'Sim, excluir' })
  // The server carries out the deletion, but its answer gets lost. Bruna is then reported as no
  // longer belonging to the institution, and the total has gone down by one all the same.
  sample.next({ method: 'DELETE', path: /destroy$/ }, { lose: true })
  await page.getByRole('button', { name: 'Opções de Bruna Camargo' }).click()
  await page.locator('.q-menu').getByText('Excluir').click()
  await remove.click()
  await expect(page.getByText('não fazem mais parte da instituição: Bruna Camargo.')).toBeVisible()
  await expect(page.getByText(`1 - 10 de ${PEOPLE - 1}`)).toBeVisible()

  await select(page, 'Adriana Lopes')
  await select(page, '3º Ano B')
  // Adriana loses her roles behind the page's back, after she was selected. Her user record stays;
  // it is the roles that tie her to the institution.
  const { users, roles } = sample.world
  const [gone] = users.where('email', 'adriana.lopes@escola.example')
  roles.where('userId', gone!.id).forEach((role) => roles.remove(role))
  await chooseForSelection(page, 'Excluir')
  await remove.click()
  await expect(page.getByText('não fazem mais parte da instituição: Adriana Lopes.')).toBeVisible()
  // Adriana has dropped out of the selection by herself, and the other one is neither deleted nor
  // deselected. The next deletion therefore needs no new click on a checkbox.
  await expect(page.getByText('1 usuário selecionado')).toBeVisible()
  await expect(row(page, '3º Ano B')).toHaveCount(1)
  await chooseForSelection(page, 'Excluir')
  await remove.click()
  await expect(page.getByText('Usuários excluídos com sucesso.')).toBeVisible()
  // Bruna, Adriana and '3º Ano B' are gone: 109 - 3 = 106.
  await expect(page.getByText(`1 - 10 de ${PEOPLE - 3}`)).toBeVisible()
})

test('what comes too late for somebody says why, and the row follows', async ({ page, sample }) => {
  const { users, roles } = sample.world
  // Uses the menu of a single row, where `chooseForSelection` uses the one for all selected. The
  // button carries the name, or the address as long as somebody has no name.
  const choose = async (name: string, option: string) => {
    await page.getByRole('button', { name: `Opções de ${name}` }).click()
    await page.locator('.q-menu').getByText(option, { exact: true }).click()
  }
  await openPeople(page)
  const [gone] = users.where('name', 'Adriana Lopes')
  // Done after the list has loaded, so the page still offers to block her.
  roles.where('userId', gone!.id).forEach((role) => roles.remove(role))
  await choose('Adriana Lopes', 'Bloquear')
  await expect(page.getByText('não fazem mais parte da instituição: Adriana Lopes.')).toBeVisible()
  await expect(row(page, 'Adriana Lopes')).toHaveCount(0)

  await search(page, 'tatiana.prado')
  // Found by the address, which stays when the person gets a name below. The same locator can
  // therefore follow the row from 'Pendente' to 'Ativo'.
  const invited = row(page, 'tatiana.prado')
  await expect(invited).toContainText('Pendente')
  const [accepted] = users.where('email', 'tatiana.prado@escola.example')
  // The invitation is accepted on the server while the page still shows it as pending, so the menu
  // button below still goes by the address.
  users.update(accepted!, { name: 'Tatiana Prado', password: 'aprender123', confirmedAt: new Date() })
  await choose('tatiana.prado@escola.example', 'Copiar link do convite')
  await expect(page.getByText('Tatiana Prado já aceitou o convite.')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(invited).toContainText('Ativo')

  await search(page, 'vitor.hugo')
  const [elsewhere] = users.where('email', 'vitor.hugo@escola.example')
  // A role at a second institution is what rules out copying the link, so the dialog offers the
  // mail instead.
  roles.add({ userId: elsewhere!.id, institutionId: 6, name: 'viewer', active: true })
  await choose('vitor.hugo@escola.example', 'Copiar link do convite')
  await expect(dialog(page)).toContainText('só pode ser enviado por e-mail')
  // This time the acceptance comes while the dialog is open, so it is the resending that arrives
  // too late.
  users.update(elsewhere!, { name: 'Vitor Hugo', password: 'aprender123', confirmedAt: new Date() })
  await act(dialog(page), 'Reenviar convite').click()
  await expect(page.getByText('Vitor Hugo já aceitou o convite.')).toBeVisible()
  await expect(row(page, 'vitor.hugo')).toContainText('Ativo')
})

test('who was blocked though the answer was lost can be unblocked', async ({ page, sample }) => {
  await openPeople(page)
  await select(page, 'Adriana Lopes')
  // The block takes effect although the page gets no answer to it. The row has to show the true
  // state, or 'Desbloquear' would make no sense for her.
  sample.next({ method: 'PUT', path: /users/ }, { lose: true })
  await chooseForSelection(page, 'Bloquear')
  await expect(row(page, 'Adriana Lopes')).toContainText('Bloqueado')
  // She is still selected from before, so the menu can be used again at once.
  await chooseForSelection(page, 'Desbloquear')
  await expect(row(page, 'Adriana Lopes')).toContainText('Ativo')
})

test('a dialog takes the focus from the menu that led to it, and gives it back to the button', async ({
  page,
}) => {
  await openPeople(page)
  const button = page.getByRole('button', { name: 'Opções de Adriana Lopes' })
  await button.press('Enter')
  // The keys below go to whatever has the focus, so the menu must have it before Tab is pressed.
  await expect(page.locator('.q-menu')).toBeFocused()
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog').locator(':focus')).toHaveCount(1)
  await page.keyboard.press('Escape')
  // The menu item that opened the dialog is gone by now, so the focus has to return to the button
  // that opened the menu.
  await expect(button).toBeFocused()
})

test('a page of people is blocked as far as the server takes it, and unblocked again', async ({
  page,
  sample,
}) => {
  await openPeople(page)
  // Invited people stand among the others.
  const { world } = sample
  const [invited] = world.users.where('email', 'bruna.camargo@escola.example')
  // Without a confirmation and a password Bruna counts as invited, which puts a pending person on
  // the first page.
  world.users.update(invited!, { confirmedAt: null, password: null })
  const [failing] = world.users.where('email', 'aline.cardoso@escola.example')
  await page.reload()
  await expect(row(page, 'bruna.camargo')).toContainText('Pendente')

  await page.getByRole('checkbox', { name: /todas|todos/i }).click()
  // People are blocked by a request each, and the `$` after the id keeps this refusal to Aline's.
  sample.next({ method: 'PUT', path: new RegExp(`/users/${failing!.id}$`) }, { status: 422 })
  await chooseForSelection(page, 'Bloquear')
  await expect(page.getByText('Alguns usuários não foram bloqueados.')).toBeVisible()
  // Ten rows, counted from 0: the refused request leaves Aline at index 3 active, and Bruna at
  // index 9 is still pending. The other eight are blocked.
  const expected = Array.from({ length: 10 }, () => 'Bloqueado')
  expected[3] = 'Ativo'
  expected[9] = 'Pendente'
  expect(await statuses(page)).toEqual(expected)

  await chooseForSelection(page, 'Desbloquear')
  await expect(page.getByText('Usuários desbloqueados com sucesso.')).toBeVisible()
  // Blocked and active both become active, and pending stays: nine times 'Ativo' and once
  // 'Pendente'. Somebody who was never blocked doesn't spoil the success.
  const active = expected.map((status) => (status === 'Pendente' ? status : 'Ativo'))
  expect(await statuses(page)).toEqual(active)
  await page.reload()
  // `statuses` doesn't wait, so the reloaded rows have to be there before it reads them.
  await expect(rows(page)).toHaveCount(10)
  expect(await statuses(page)).toEqual(active)
})

test('a role is changed, the own account offers nothing, and a filter begins anew', async ({
  page,
  sample,
}) => {
  await openPeople(page)
  await page.getByRole('button', { name: 'Opções de Adriana Lopes' }).click()
  await page.getByText('Permissão de acesso').click()
  await page.getByLabel('Escolha uma permissão de acesso').click()
  await page.getByRole('option', { name: 'Administrador' }).click()
  sample.next({ path: /assign_role$/ }, { status: 500 })
  const save = page.getByRole('button', { name: 'Salvar' })
  // After the failure the dialog stays open with the chosen role, so a second click is enough.
  await save.click()
  await expect(page.getByText('Algo deu errado ao alterar a permissão do usuário.')).toBeVisible()
  await save.click()
  await expect(row(page, 'Adriana Lopes')).toContainText('Administrador')
  await expect(save).toBeHidden()

  // A colleague may have given her another one: nothing is sent that wasn't chosen here.
  const roles = () => sample.requests.filter(({ path }) => path.endsWith('assign_role')).length
  const sent = roles()
  await page.getByRole('button', { name: 'Opções de Adriana Lopes' }).click()
  await page.getByText('Permissão de acesso').click()
  await save.click()
  await expect(save).toBeHidden()
  expect(roles()).toBe(sent)

  // Starts from the second page, to show that filtering leads back to the first.
  await page.getByRole('button', { name: 'Próxima página' }).click()
  await expect(page.getByText('11 - 20')).toBeVisible()
  await page.getByRole('button', { name: 'Filtrar' }).click()
  for (const role of ['Editor de Conteúdo', 'Participante'])
    await page.getByRole('checkbox', { name: role }).click()
  // Matches a single digit, as in '1 - 9 de 9', but not '1 - 10 de'. It waits until the filter has
  // left fewer than ten people.
  await expect(page.getByText(/^1 - \d de/)).toBeVisible()
  await page.keyboard.press('Escape')
  // The disabled checkbox also proves that the row is there; the missing button alone would be
  // true of an absent row too.
  await expect(page.getByRole('checkbox', { name: 'Selecionar Helena Albuquerque' })).toBeDisabled()
  await expect(page.getByRole('button', { name: 'Opções de Helena Albuquerque' })).toHaveCount(0)
})

test('the late link of one invitation never shows for the next', async ({ page, sample }) => {
  await openPeople(page)
  const idOf = (login: string) => sample.world.users.where('email', `${login}@escola.example`)[0]!.id
  // Hides the imported `open` within this test. `openPeople` still uses the imported one.
  const open = async (login: string) => {
    await search(page, login)
    await page.getByRole('button', { name: `Opções de ${login}` }).click()
    await page.getByText('Copiar link do convite').click()
    await expect(page.getByRole('dialog')).toBeVisible()
  }
  // The promise runs its callback at once, so `answer` is the real `resolve` before anything calls
  // it. The empty function is there for the type checker.
  let answer = () => {}
  const until = new Promise<void>((resolve) => (answer = resolve))
  sample.next({ path: /confirmation_link$/ }, { until })
  // Waiting begins before the request is made, and the id in the path tells the first invitation's
  // answer from the second's.
  const late = page.waitForResponse((response) => response.url().includes(`/${idOf('tatiana.prado')}/`))
  await open('tatiana.prado')
  // Closes the first dialog while its link is still held back by `until`.
  await page.keyboard.press('Escape')
  await open('lucia.amaral')
  const link = page.getByLabel('Link do convite').getByRole('textbox')
  await expect(link).toHaveValue(/invite/)
  // Read after the field has a link, and compared again once the late answer has come in.
  const shown = await link.inputValue()
  answer()
  await late
  await expect(link).toHaveValue(shown)
  const [invitation] = sample.world.confirmations.where('userId', idOf('lucia.amaral'))
  // The token belongs to the second person's invitation, so the link was right from the start and
  // not merely unchanged.
  expect(shown).toContain(invitation!.token)
})

test('whom another institution has invited gets the invitation by mail alone, and gets in at both', async ({
  page,
  sample,
  at,
}) => {
  const email = 'tatiana.prado@escola.example'
  // Signs in at another institution than the other tests. The address is already invited at the
  // first one, and is invited here a second time.
  await open(page, 'secretaria', at('ipe', '/#/settings/users'))
  await page.getByRole('button', { name: 'Criar novo usuário' }).click()
  await page.getByLabel('E-mails').fill(email)
  await page.getByLabel('Escolha uma permissão de acesso').click()
  await page.getByRole('option', { name: 'Participante' }).click()
  await page.getByRole('button', { name: 'Adicionar usuários' }).click()
  await expect(row(page, email)).toContainText('Pendente')

  await page.getByRole('button', { name: `Opções de ${email}` }).click()
  await page.getByText('Copiar link do convite').click()
  await expect(dialog(page)).toContainText('Este convite só pode ser enviado por e-mail.')
  await act(dialog(page), 'Reenviar convite').click()
  await expect(page.getByText('E-mail enviado com sucesso.')).toBeVisible()
  // One mail comes from the invitation and one from sending it again.
  expect(sample.mails.map(({ to }) => to)).toEqual([email, email])

  // Signs the secretary out, so that the link is opened by somebody without a session.
  await page.context().clearCookies()
  await page.goto(sample.mails[1].link)
  await page.getByLabel('Seu nome').fill('Tatiana Prado')
  await page.getByLabel('Senha de acesso').fill('segredo1')
  await page.getByLabel('Confirme sua senha').fill('segredo1')
  await act(page, 'CRIAR MEU PERFIL E COMEÇAR').click()
  await userMenu(page).click()
  // Accepting one invitation has to open both institutions. `last()` picks a single element where
  // a name appears more than once.
  for (const name of ['Escola Horizonte', 'Escola Ipê'])
    await expect(page.getByText(name).last()).toBeVisible()
})
