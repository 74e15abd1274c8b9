/*
 * Drives the list of training cycles and the wizard that creates, edits, starts, shares,
 * interrupts and deletes them, one story per test. A test acts through labels and roles on the
 * page, while the `sample` fixture gives it the server's side: `sample.world` holds the tables,
 * which a test reads or changes directly to play a colleague, and `sample.next` arranges how the
 * next matching request is answered. Such an answer has to be arranged before the action that
 * sends the request. Changes to the tables are timed just as carefully, between what the page has
 * read and what it saves.
 */
import { devices, type Page } from '@playwright/test'
import { act, dialog, expect, open, test } from './test'

/**
 * The text matches any part of a card and ignores case, so 'Horta' finds both 'Horta na escola'
 * and 'Horta na cidade'. Tests use this to show that a cycle is gone under either name.
 */
const card = (page: Page, name: string) => page.locator('.resource-info-card').filter({ hasText: name })
/**
 * Without `exact`, a name would also match boxes whose names merely contain it, and a click on
 * more than one match fails.
 */
const box = (page: Page, name: string) => page.getByRole('checkbox', { name, exact: true })

/**
 * A locator is looked up anew at every use, so this keeps working after a reload or when the
 * wizard is opened again. The loops in openTeams and in the dashboard tests use `name` for plain
 * strings instead.
 */
const name = (page: Page) => page.getByLabel('Nome do processo de formação')

/**
 * The default address shows the list. The address ending in all/create opens the wizard for a new
 * cycle at once, and an address built by `at` leads to another institution.
 */
async function openCycles(page: Page, login: string, address = '/#/processes') {
  await open(page, login, address)
}

/**
 * The team boxes are used only after these levels are open. A reload folds them again, so the
 * tests call this anew each time they reach the step on a fresh page.
 */
async function openTeams(page: Page) {
  for (const name of ['Ensino Fundamental', 'Anos iniciais', 'Alfabetização'])
    await act(page, `Abrir ${name}`).click()
}

test('who takes teams out of a running cycle is asked first, and can put them back', async ({ page }) => {
  await openCycles(page, 'admin')
  await act(page, 'Editar Laboratório de ciências').click()
  await act(page, 'Associe os mentorados').click()
  await openTeams(page)
  // Both teams take part already, so these clicks untick them. Nothing is asked yet: the question
  // comes when the wizard is told to go on to the mentors and has to save.
  await box(page, 'Turma da manhã').click()
  await box(page, 'Turma da tarde').click()
  await act(page, 'Associe os mentores').click()

  await expect(dialog(page)).toContainText('Processos serão interrompidos')
  // 'Remover' strikes the team from the list of what will be interrupted, which means that it
  // stays in the cycle. Of the two unticked teams only Turma da tarde is then taken out.
  await act(dialog(page), 'Remover Turma da manhã').click()
  // The pressed button disappears with its entry, so the focus has to move to the neighbour or
  // keyboard users would lose their place.
  await expect(act(dialog(page), 'Remover Turma da tarde')).toBeFocused()
  await act(page, 'Sim, desejo interromper').click()
  await expect(box(page, 'Mentoria')).toBeChecked()

  // The reload drops whatever the page remembered, so the three checks below show what was really
  // saved: one team put back, one taken out, and one that was never touched.
  await page.reload()
  await act(page, 'Editar Laboratório de ciências').click()
  await act(page, 'Associe os mentorados').click()
  await openTeams(page)
  await expect(box(page, 'Turma da manhã')).toBeChecked()
  await expect(box(page, 'Turma da tarde')).not.toBeChecked()
  await expect(box(page, 'Turma da noite')).toBeChecked()
})

test('a cycle is open to whoever has its link until it is interrupted', async ({ page, browser, at }) => {
  await openCycles(page, 'admin')
  await act(page, 'Editar Escrita criativa').click()
  await act(page, 'Mais opções').click()
  await page.getByText('Tornar público').click()
  // The link is read from the field instead of being built here, so the visitor below opens
  // exactly what the page offers for sharing.
  const link = await page.getByRole('textbox', { name: 'Compartilhar' }).inputValue()
  expect(link).toContain(at('horizonte', '/invite-cycle?t='))
  await act(page, 'COPIAR').click()

  // A new context shares no cookies or storage with the admin's, so the visitor comes with the
  // link alone.
  const phone = await browser.newContext(devices['Pixel 7'])
  const visitor = await phone.newPage()
  await visitor.goto(link)
  await expect(visitor.getByLabel('Seu nome')).toBeVisible()

  await act(page, 'Interromper processo de formação').click()
  // The interruption stays locked until the sentence below has been ticked, so one stray click
  // cannot stop a running cycle.
  await expect(act(page, 'Interromper automatização')).toBeDisabled()
  await page.getByText('Sim, tenho certeza e desejo interromper.').click()
  await act(page, 'Interromper automatização').click()
  await expect(act(page, 'Ativar processo de formação')).toBeVisible()
  await expect(act(page, 'Compartilhar')).toHaveCount(0)
  // The visitor still has the old page open. Only a reload asks again with the same link, which
  // must have stopped working.
  await visitor.reload()
  await expect(visitor.getByText('não é mais público')).toBeVisible()
  await phone.close()

  await act(page, 'Fechar').click()
  // The two deletions are a pair: the first cycle is refused and its card stays, the second one
  // goes. Checking both cards at the end shows that the refusal didn't hit the wrong one.
  await act(page, 'Excluir Inclusão na prática').click()
  await expect(dialog(page)).toContainText('Este ciclo não pode ser excluído')
  await act(page, 'Ok').click()
  await act(page, 'Excluir Horta na escola').click()
  await act(page, 'Sim, excluir').click()
  await expect(card(page, 'Horta na escola')).toHaveCount(0)
  await expect(card(page, 'Inclusão na prática')).toBeVisible()
})

test('what the server refuses stays in the wizard, and what it withholds is not saved over', async ({
  page,
  sample,
}) => {
  await openCycles(page, 'admin')
  await act(page, 'Editar Horta na escola').click()
  await name(page).fill('Horta na cidade')
  await act(page, 'Fechar').click()
  // This fails a single PUT. The first 'Salvar ciclo' runs into it, and the second one, after
  // closing again, gets through with the same typed name.
  sample.next({ method: 'PUT', path: /cycles/ }, { status: 500 })
  await act(page, 'Salvar ciclo').click()
  await expect(page.getByText('Erro ao salvar processo de formação.')).toBeVisible()
  // The wizard must still hold the typed name after the failure, since it is the only place where
  // the change exists.
  await expect(name(page)).toHaveValue('Horta na cidade')
  await act(page, 'Fechar').click()
  await act(page, 'Salvar ciclo').click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(card(page, 'Horta na cidade')).toBeVisible()

  // The pattern ends in a number, so it hits the reading of one cycle and leaves the list alone.
  sample.next({ path: /cycles\/\d+$/ }, { status: 500 })
  await act(page, 'Editar Horta na cidade').click()
  await expect(page.getByText('Erro ao carregar dados do processo de formação.')).toBeVisible()
  // With nothing loaded, saving would write blank fields over the real cycle. Saving, going on and
  // the menu therefore stay out of reach until the second try has brought the data.
  await expect(act(page, 'Salvar')).toBeDisabled()
  await expect(act(page, 'Próximo passo')).toBeDisabled()
  await expect(act(page, 'Mais opções')).toHaveCount(0)
  await act(page, 'Tentar novamente').click()
  await expect(name(page)).toHaveValue('Horta na cidade')
  await act(page, 'Fechar').click()
  // Nothing was changed since the data arrived, so closing asks no question.
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a cycle that was started runs, and its stages are locked', async ({ page, sample }) => {
  await openCycles(page, 'editora')
  await act(page, 'Editar Horta na escola').click()
  await expect(name(page)).toHaveValue('Horta na escola')
  // This cycle hasn't been started, so the wizard leads through its steps in order. The click
  // after the loop reaches the last one, where the cycle can be started.
  for (const step of ['Defina as regras de funcionamento', 'Associe os mentorados', 'Associe os mentores']) {
    await act(page, 'Próximo passo').click()
    await expect(page.getByRole('region', { name: step })).toBeVisible()
  }
  await act(page, 'Próximo passo').click()
  sample.next({ method: 'PUT', path: /cycles\/\d+$/ }, { status: 500 })
  // The two texts are the outcomes of two tries: the first runs into the failing PUT, the second
  // succeeds. The button and its question must therefore work again after a failure.
  for (const text of ['Erro ao finalizar processo de formação.', 'criado com sucesso']) {
    await act(page, 'Ativar processo de formação').press('Enter')
    await act(page, 'Sim, finalizar').press('Enter')
    await expect(page.getByText(text)).toBeVisible()
  }
  // The question has gone: only the wizard and what it tells are there.
  await expect(page.getByRole('dialog')).toHaveCount(2)
  // Escape closes the message on top and leaves the wizard. 'Ativar' has been replaced by
  // 'Interromper' meanwhile, so the focus must go to the new button instead of one that is gone.
  await page.keyboard.press('Escape')
  await expect(act(page, 'Interromper processo de formação')).toBeFocused()

  await page.reload()
  await expect(card(page, 'Horta na escola')).toContainText('Processo de formação ativo')
  await act(page, 'Editar Horta na escola').click()
  // Once started, a cycle opens at its managers. The group steps can still be reached, but the
  // rules are no longer offered.
  await expect(page.getByRole('region', { name: 'Associe os gestores' })).toBeVisible()
  await expect(act(page, 'Associe os mentorados')).toBeVisible()
  await expect(act(page, 'Defina as regras de funcionamento')).toHaveCount(0)
})

test('what a colleague has started meanwhile is neither deleted nor set up anew', async ({
  page,
  sample,
}) => {
  await openCycles(page, 'admin')
  await act(page, 'Excluir Horta na escola').click()
  // The change is made while the question is already open, so the page asked on the strength of a
  // state that no longer holds when the answer is given.
  const [cycle] = sample.world.cycles.where('name', 'Horta na escola')
  sample.world.cycles.update(cycle, { initiated: true })
  await act(page, 'Sim, excluir').click()
  await expect(dialog(page)).toContainText('Este ciclo não pode ser excluído')
  await act(page, 'Ok').click()
  // The card shows the new state without a reload, so the refused deletion has also refreshed the
  // list.
  await expect(card(page, 'Horta na escola')).toContainText('Processo de formação ativo')
})

test('what a colleague has started in the meantime leads on to its groups', async ({ page, sample }) => {
  await openCycles(page, 'admin')
  await act(page, 'Editar Horta na escola').click()
  await name(page).fill('Horta na cidade')
  // The cycle is looked up by its old name, because the new one is only typed so far and not yet
  // in the table.
  const [cycle] = sample.world.cycles.where('name', 'Horta na escola')
  sample.world.cycles.update(cycle, { initiated: true })
  await act(page, 'Salvar').click()
  await expect(page.getByText('já foi iniciado por outra pessoa')).toBeVisible()
  await expect(page.getByRole('region', { name: 'Associe os gestores' })).toBeVisible()
  // No question comes up although a name was typed: that change can't be saved any more in a
  // started cycle, and so no longer counts as unsaved.
  await act(page, 'Fechar').click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a cycle that a colleague starts or interrupts meanwhile is treated as what it is by now', async ({
  page,
  sample,
}) => {
  const { cycles, groups, invitedGroups } = sample.world
  const [cycle] = cycles.where('name', 'Laboratório de ciências')
  await openCycles(page, 'admin')
  // The reload makes the page read the cycle as not started, so its wizard offers all steps.
  // Without it the page could go on with what it had read before.
  cycles.update(cycle, { initiated: false })
  await page.reload()
  await act(page, 'Editar Laboratório de ciências').click()
  // Two clicks, for step 1 and step 2, lead from the first step to the third, where the teams are.
  for (let step = 1; step < 3; step++) await act(page, 'Próximo passo').click()
  await openTeams(page)
  await box(page, 'Turma da manhã').click()
  // From here on the page is out of date twice over: the cycle runs again, and below a colleague
  // takes the evening group out. The page has one unsaved change of its own, the morning team.
  cycles.update(cycle, { initiated: true })
  const [evening] = groups.where('name', 'Turma da noite')
  const place = { cycleId: cycle.id, groupId: evening.id, role: 'mentored' as const }
  // The group's rows are replaced by a single one with `isIn: false`, so no older row can still
  // count it as taking part.
  for (const row of invitedGroups.where('groupId', evening.id)) invitedGroups.remove(row)
  invitedGroups.add({ ...place, isIn: false })
  await act(page, 'Salvar').click()
  await expect(dialog(page)).toContainText('Processos serão interrompidos')
  await act(page, 'Sim, desejo interromper').click()
  await expect(page.getByText('Grupos adicionados ao processo de formação.')).toBeVisible()
  // The evening group had been ticked when the page read it. That it is unticked now shows that
  // saving the morning team didn't put it back in.
  await expect(box(page, 'Turma da noite')).not.toBeChecked()
  await expect(box(page, 'Turma da tarde')).toBeChecked()

  await act(page, 'Mais opções').click()
  // The menu is already open when the cycle is interrupted, so the page still offers to make it
  // public. The table is checked as well, since a message alone wouldn't prove that nothing was
  // written.
  cycles.update(cycle, { initiated: false })
  await page.getByText('Tornar público').click()
  await expect(page.getByText('foi interrompido por outra pessoa')).toBeVisible()
  expect(cycles.get(cycle.id).public).toBe(false)
})

test('what colleagues change in the open cycle is kept, and what they delete is told', async ({
  page,
  sample,
}) => {
  const { cycles, groups, invitedGroups, rubrics } = sample.world
  const [cycle] = cycles.where('name', 'Horta na escola')
  await openCycles(page, 'admin')
  await act(page, 'Editar Horta na escola').click()
  await name(page).fill('Horta na cidade')
  // The colleague changes another field than the one being edited. Sending the whole form as it
  // was first read would undo this description.
  cycles.update(cycle, { description: 'De um colega' })
  await act(page, 'Próximo passo').click()
  await expect(page.getByRole('region', { name: 'Defina as regras' })).toBeVisible()
  // Going on saves first, so the table can be read as soon as the next step is visible.
  expect(cycles.get(cycle.id)).toMatchObject({ name: 'Horta na cidade', description: 'De um colega' })

  const choice = page.getByLabel('Escolha um formulário de observação')
  await choice.click()
  await page.getByRole('option', { name: 'Leitura em voz alta' }).click()
  // The form is removed after it has been picked, so only saving can find out that the choice is
  // void.
  rubrics.remove(rubrics.where('name', 'Leitura em voz alta')[0])
  await act(page, 'Salvar').click()
  await expect(page.getByText('Leitura em voz alta foi excluído por outra pessoa.')).toBeVisible()
  await choice.click()
  await page.getByRole('option', { name: 'Gestão da aula' }).click()
  await act(page, 'Próximo passo').click()

  await box(page, 'Mentoria').click()
  await box(page, 'Turma única').click()
  const [group] = groups.where('name', 'Turma única')
  groups.remove(group)
  // The group's invitations go with it, so no row is left that points to a missing group.
  invitedGroups.where('groupId', group.id).forEach((invited) => invitedGroups.remove(invited))
  await act(page, 'Salvar').click()
  await expect(page.getByText('Turma única foi excluído por outra pessoa.')).toBeVisible()
  // The vanished team no longer counts as a change and the rest has been saved, so there is
  // nothing left to save.
  await expect(act(page, 'Salvar')).toBeDisabled()
  await expect(box(page, 'Turma única')).toHaveCount(0)

  // Another change is needed here, because 'Salvar' is off and the missing cycle is noticed only
  // on saving.
  await box(page, 'Mentoria').click()
  cycles.remove(cycle)
  await act(page, 'Salvar').click()
  await expect(page.getByText('Horta na cidade foi excluído por outra pessoa.')).toBeVisible()
  // There is nothing left to edit, so the wizard closes by itself and doesn't ask about the
  // pending change.
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(card(page, 'Horta')).toHaveCount(0)
})

test('a cycle that is gone is not said to be there because the answer was lost', async ({ page, sample }) => {
  await openCycles(page, 'admin')
  await act(page, 'Excluir Horta na escola').dblclick()
  // With `lose` the server does its work but the answer never arrives. To the page this looks like
  // a failure, so it has to find out for itself that the cycle is gone.
  sample.next({ method: 'DELETE', path: /cycles/ }, { lose: true })
  await act(page, 'Sim, excluir').click()
  await expect(page.getByText('O processo de formação foi excluído com sucesso.')).toBeVisible()
  await expect(card(page, 'Horta na escola')).toHaveCount(0)
})

test('groups that are saved are not called unsaved when the cycle cannot be read again', async ({
  page,
  sample,
}) => {
  await openCycles(page, 'admin')
  await act(page, 'Editar Laboratório de ciências').click()
  await act(page, 'Associe os mentorados').click()
  await openTeams(page)
  await box(page, 'Turma da manhã').click()
  await act(page, 'Salvar').click()
  // Nothing is left to ask about once the only group has been put back.
  await act(dialog(page), 'Remover Turma da manhã').click()
  await expect(page.getByText('Grupos adicionados ao processo de formação.')).toBeVisible()

  await box(page, 'Turma da manhã').click()
  await act(page, 'Salvar').click()
  await expect(act(page, 'Sim, desejo interromper')).toBeVisible()
  // This is arranged only once the question is open, so it hits the reading that follows the
  // saving and none of those before it.
  sample.next({ method: 'GET', path: /cycles\/\d+$/ }, { status: 500 })
  await act(page, 'Sim, desejo interromper').click()
  await expect(page.getByText('Erro ao carregar dados do processo de formação.')).toBeVisible()
  // An absence is met at once on a page where nothing has happened yet. It means something only
  // after the other message has appeared, as the line above makes sure.
  await expect(page.getByText('Erro adicionar grupos')).toHaveCount(0)
})

test('on a slow line a cycle is made once, and the next one begins empty', async ({ page, sample }) => {
  await openCycles(page, 'admin', '/#/processes/all/create')
  // The address loses its last part once the wizard is open, so it no longer stands for a request
  // to create a cycle.
  await expect(page).toHaveURL(/processes\/all$/)
  await name(page).fill('Contos e cantos')
  // The creation takes 1.5 seconds, which leaves time for the second click, Escape, closing and a
  // new wizard while it is still under way.
  sample.next({ method: 'POST', path: /cycles$/ }, { delay: 1500 })
  await act(page, 'Salvar').dblclick()
  await page.keyboard.press('Escape')
  await act(page, 'Fechar').click()
  await act(page, 'Criar processo de formação').click()
  await expect(name(page)).toHaveValue('')
  // The new wizard must stand for a cycle of its own, whatever becomes of the request that the
  // closed one sent.
  await expect(page.getByRole('heading', { name: 'Novo processo de formação' })).toBeVisible()
  await act(page, 'Fechar').click()

  await act(page, 'Filtrar').click()
  // The running 'Escrita criativa' drops out, while the new cycle, which was never started, stays
  // in the list.
  await page.getByRole('checkbox', { name: 'Inativos' }).click()
  await expect(card(page, 'Escrita criativa')).toHaveCount(0)
  await expect(card(page, 'Contos e cantos')).toHaveCount(1)
  // The list could hide a duplicate, so the rows are counted in the table too.
  expect(sample.world.cycles.where('name', 'Contos e cantos')).toHaveLength(1)
})

test('a cycle that was made without an answer is taken up by the next try, and a namesake is not', async ({
  page,
  sample,
}) => {
  const { cycles, cycleStages } = sample.world
  const namesakes = () => cycles.where('name', 'Contos e cantos')
  await openCycles(page, 'admin', '/#/processes/all/create')
  await name(page).fill('Contos e cantos')
  sample.next({ method: 'POST', path: /cycles$/ }, { lose: true })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Erro ao salvar processo de formação.')).toBeVisible()
  // The answer was lost but the row exists, and it is the only one with this name until the next
  // line adds a second.
  const [own] = namesakes()
  // An undefined id lets the table give the copy one of its own. Name and remaining fields are
  // equal, so the name alone can't tell the page which cycle is its own.
  const colleagues = cycles.add({ ...own, description: 'Da Ana', id: undefined })

  await page.getByLabel('Descrição').fill('Aos sábados')
  // So may the answer to the changes be lost.
  sample.next({ method: 'PUT', path: /cycles/ }, { lose: true })
  // The first pass changes the cycle but loses the answer, so it reports an error. The second pass
  // has to succeed without creating anything.
  for (const text of ['Erro ao salvar processo de formação.', 'Processo de formação salvo com sucesso.']) {
    await act(page, 'Salvar').click()
    await expect(page.getByText(text)).toBeVisible()
  }
  // Two rows are right: the own one with the new description and the colleague's untouched. A
  // third would mean a repeated creation, a changed 'Da Ana' the wrong cycle.
  expect(namesakes().map(({ id, description }) => [id, description])).toEqual([
    [own.id, 'Aos sábados'],
    [colleagues.id, 'Da Ana'],
  ])
  // Seven stages belong to one creation. More would show that a later try had added them again.
  expect(cycleStages.where('cycleId', own.id)).toHaveLength(7)
  await act(page, 'Fechar').click()
  await expect(card(page, 'Contos e cantos')).toHaveCount(2)
})

test('the next try waits for a creation that the server is still at', async ({ page, sample }) => {
  await openCycles(page, 'admin', '/#/processes/all/create')
  await name(page).fill('Contos e cantos')
  const lists = () => sample.requests.filter(({ method, path }) => method === 'GET' && /cycles$/.test(path))
  // This holds back the page's first creation request, and `times: 1` lets the next ones pass as
  // usual.
  await page.route(
    /cycles\?include=stages/,
    async (route) => {
      // The count is taken before the request is aborted, because the page may react to the
      // failure at once, and that reading has to count as a new one.
      const before = lists().length
      const request = route.request()
      await route.abort()
      // The creation reaches the server only after the page has asked for the list again. A page
      // that looks just once would find nothing and create a second cycle.
      await expect.poll(() => lists().length).toBeGreaterThan(before)
      const { url, ...options } = { url: request.url(), method: 'POST', headers: await request.allHeaders() }
      // This fetch runs in the test and not in the page, so the route doesn't catch it. Only the
      // host part of the address is exchanged; path, query, headers and body stay those of the
      // page.
      await fetch(url.replace(/\/\/[^/]*/, `//127.0.0.1:${sample.port}`), {
        ...options,
        body: request.postData(),
      })
    },
    { times: 1 },
  )
  await act(page, 'Salvar').click()
  await expect(page.getByText('Erro ao salvar processo de formação.')).toBeVisible()
  await act(page, 'Salvar').click()
  await expect(page.getByText('Processo de formação salvo com sucesso.')).toBeVisible()
  expect(sample.world.cycles.where('name', 'Contos e cantos')).toHaveLength(1)
})

test('another address asks for what is unsaved, and so does a reload', async ({ page }) => {
  await openCycles(page, 'admin')
  await act(page, 'Editar Horta na escola').click()
  await name(page).fill('Horta na cidade')
  const question = page.getByText('Este ciclo ainda não foi salvo.')
  // Setting the hash changes the address without loading the page anew, as typing it would. The
  // function runs in the browser, so the value has to be handed over as an argument.
  const type = (hash: string) => page.evaluate((hash) => void (location.hash = hash), hash)

  await type('#/courses')
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(question).toHaveCount(0)
  // Escape means staying: the address goes back to the list that the wizard belongs to, and the
  // typed name is kept.
  await expect(page).toHaveURL(/processes\/all$/)
  await expect(name(page)).toHaveValue('Horta na cidade')

  let isWarned = false
  // The listener has to be there before the reload starts. Dismissing a beforeunload warning keeps
  // the page, so the typed name can still be checked afterwards.
  page.once('dialog', async (warning) => {
    isWarned = warning.type() === 'beforeunload'
    await warning.dismiss()
  })
  // The timeout lets `evaluate` return before the reload begins; otherwise it would be caught up
  // in the warning that it triggers.
  await page.evaluate(() => void setTimeout(() => location.reload()))
  await expect.poll(() => isWarned).toBe(true)
  await expect(name(page)).toHaveValue('Horta na cidade')

  await type('#/settings/users')
  // After saving, the page goes on to the address that was asked for, and the step back shows the
  // list with the new name.
  await act(page, 'Salvar ciclo').click()
  await expect(act(page, 'Criar novo usuário')).toBeVisible()
  await page.goBack()
  await expect(card(page, 'Horta na cidade')).toBeVisible()

  // Home leads on to another address, which doesn't ask again.
  await act(page, 'Editar Horta na cidade').click()
  await name(page).fill('Horta')
  await type('#/')
  await act(page, 'Descartar e sair').click()
  await expect(page).toHaveURL(/courses$/)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('groups that could not be loaded are not saved', async ({ page, sample }) => {
  await openCycles(page, 'admin')
  await act(page, 'Editar Laboratório de ciências').click()
  sample.next({ path: /mentored\/groups/ }, { status: 500 })
  await act(page, 'Associe os mentorados').click()
  await expect(page.getByText('Não foi possível carregar os grupos.')).toBeVisible()
  // Groups that didn't arrive must not pass for groups that were all taken out, so saving stays
  // off.
  await expect(act(page, 'Salvar')).toBeDisabled()
  await act(page, 'Tentar novamente').click()
  await openTeams(page)
  // Loading alone is no change. Saving becomes possible only with the tick below.
  await expect(act(page, 'Salvar')).toBeDisabled()
  await box(page, 'Turma de apoio').click()
  // `press` puts the focus on the button, which is switched off after saving and can't keep it.
  // Hence the check of the region at the end.
  await act(page, 'Salvar').press('Enter')
  await expect(page.getByText('Grupos adicionados ao processo de formação.')).toBeVisible()
  await expect(act(page, 'Salvar')).toBeDisabled()
  // The keyboard goes on where it was.
  await expect(page.getByRole('region', { name: 'Associe os mentorados' })).toBeFocused()
})

test('the first cycle of an institution has its stages, and is seen there alone', async ({
  page,
  browser,
  at,
}) => {
  await openCycles(page, 'diretora', at('aurora', '/#/processes'))
  await expect(page.getByText('Crie seu primeiro ciclo de formação')).toBeVisible()
  await act(page, 'Criar processo de formação').click()
  await expect(page.getByLabel('Duração da etapa em dias')).toHaveCount(6)
  // A new cycle has no levelling stage switched on, and the final evaluation depends on it, so a
  // hint says what to do first.
  await expect(page.getByRole('region', { name: 'Avaliação Final' })).toContainText(
    'Para habilitar esta etapa é necessário ativar a etapa de Nivelamento',
  )
  await name(page).fill('Primeiros passos')
  await act(page, 'Salvar').click()
  await act(page, 'Fechar').click()
  await expect(card(page, 'Primeiros passos')).toBeVisible()

  // The new cycle must show up for someone else in the same institution, which makes 1, and not in
  // the other institution, which makes 0.
  for (const [login, alias, count] of [
    ['rede', 'aurora', 1],
    ['admin', 'horizonte', 0],
  ] as const) {
    const other = await browser.newContext({ viewport: { width: 1440, height: 900 } })
    const colleague = await other.newPage()
    await openCycles(colleague, login, at(alias, '/#/processes'))
    // Without waiting for a first card, the count of 0 would already be met while the list is
    // still loading.
    await expect(card(colleague, '').first()).toBeVisible()
    await expect(card(colleague, 'Primeiros passos')).toHaveCount(count)
    await other.close()
  }
})

test('many cycles come with one request, and are drawn as one gets to them', async ({ page, sample }) => {
  const { cycles } = sample.world
  const [cycle] = cycles.where('name', 'Horta na escola')
  // The ids from 1000 to 1099 add a hundred cycles before the page is opened, so they are part of
  // the first answer.
  for (let id = 1000; id < 1100; id++) cycles.add({ ...cycle, id, name: `Ciclo ${id}` })
  await openCycles(page, 'admin')
  await expect(card(page, '')).toHaveCount(24)
  // Each pass scrolls to the last card drawn so far, which makes more of them appear. The short
  // timeout ends a pass quickly, so that the next one can scroll further.
  await expect(async () => {
    await card(page, '').last().scrollIntoViewIfNeeded()
    await expect(card(page, 'Ciclo 1090')).toBeVisible({ timeout: 100 })
  }).toPass()
  await act(page, 'Pesquisar').click()
  // The capitals show that the search ignores case. It also finds a cycle whether or not its card
  // has been drawn.
  await page.getByPlaceholder('Nome do processo').fill('CICLO 1034')
  await expect(card(page, '')).toHaveCount(1)
  // One request for the whole test proves that scrolling and searching work on the list that is
  // already there.
  expect(sample.requests.filter(({ path }) => /cycles/.test(path))).toHaveLength(1)
})

test('who still mentors in a cycle that does without can be taken out, and then that step goes', async ({
  page,
}) => {
  const region = (name: string) => page.getByRole('region', { name })
  await openCycles(page, 'admin')
  await act(page, 'Editar Horta na escola').click()
  // The cycle now does without mentors, but one group still has that role. The step has to stay,
  // or nobody could take the group out.
  await page.getByRole('switch', { name: 'Processo sem mentor' }).click()
  // Three clicks lead from the first step to the fourth, the mentors.
  for (let step = 1; step < 4; step++) await act(page, 'Próximo passo').click()
  await expect(region('Associe os mentores')).toBeVisible()
  await box(page, 'Mentoria').click()
  await act(page, 'Próximo passo').click()
  await expect(region('Associe os gestores')).toBeVisible()
  // The text must be gone altogether, from the list of steps too. It is checked after the next
  // step is visible, when the removal has been saved.
  await expect(page.getByText('Associe os mentores')).toHaveCount(0)
})
