import { devices, type Locator, type Page } from '@playwright/test'
import { act, comeBack, dialog, expect, open, test } from './test'

const address = '/#/processes/evaluations'
const card = (page: Page, name: string | RegExp) =>
  page.locator('.resource-info-card').filter({ hasText: name })
const name = (page: Page | Locator) => page.getByLabel('Nome', { exact: true })

async function openForms(page: Page, login: string) {
  await open(page, login, address)
}

async function create(page: Page, kind: string) {
  await act(page, 'Criar novo formulário de observação').click()
  await page.getByText(kind, { exact: true }).click()
  await expect(name(page)).toBeFocused()
}

async function addItem(page: Page, button: string, text: string) {
  await act(page, button).last().click()
  await name(dialog(page)).fill(text)
}

async function addQuestion(page: Page, button: string, title: string, item: string, items: string[]) {
  await addItem(page, button, title)
  await act(dialog(page), 'Salvar').click()
  const field = page.getByLabel(item, { exact: true })
  for (const text of items) {
    await field.fill(text)
    await field.press('Enter')
    await expect(field).toHaveValue('')
  }
}

async function close(page: Page) {
  await act(page, 'Fechar').click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

test('an editor builds a form with all that belongs to it, and finds it again', async ({ page }) => {
  test.slow()
  await openForms(page, 'editora')
  await create(page, 'Por competências e critérios')
  await name(page).fill('Aula de ciências')

  await act(page, 'Adicionar nova escala').click()
  await name(dialog(page)).fill('Investigação')
  const levels = ['Observa', 'Pergunta', 'Experimenta']
  for (const [index, level] of levels.entries())
    await page.getByLabel(`Nome do nível ${index + 1}`).fill(level)
  await act(dialog(page), 'Salvar').click()
  await expect(page.getByText('(Investigação) possui 3 níveis')).toBeVisible()

  await addItem(page, 'Adicionar Competência', 'Curiosidade')
  await act(dialog(page), 'Salvar').click()
  for (const criterion of ['Perguntas da turma', 'Hipóteses', 'Registro']) {
    await addItem(page, 'Adicionar critério', criterion)
    await act(page, 'Adicionar exemplo').click()
    await page.keyboard.type(`Exemplo de ${criterion}`)
    await act(page, 'Adicionar rubrica').first().click()
    await page.keyboard.type(`Nível de ${criterion}`)
    await act(page, 'Salvar').click()
  }
  await addQuestion(page, 'Adicionar checklist', 'Materiais', 'Novo item', ['Lupas', 'Cadernos'])
  await addQuestion(page, 'Adicionar lista de seleção', 'Lugar', 'Novo item selecionável', ['Pátio'])
  // The editor sends what still waits for Enter.
  await page.getByLabel('Novo item', { exact: true }).fill('Potes')
  await page.getByLabel('Descrição').fill('Para aulas ao ar livre.')
  await close(page)

  await page.reload()
  await expect(page.locator('.resource-info-card').first()).toContainText('Para aulas ao ar livre.')
  await act(page, 'Editar Aula de ciências').click()
  await expect(page.getByText('(Investigação) possui 3 níveis')).toBeVisible()
  await expect(page.getByLabel('Título')).toHaveCount(2)
  await act(page, 'Mais opções').click()
  const opened = page.waitForEvent('popup')
  await page.getByText('Pré-visualizar').click()
  const preview = await opened
  await preview.getByText('Curiosidade').click()
  for (const [index, criterion] of ['Perguntas da turma', 'Hipóteses', 'Registro'].entries()) {
    await preview.getByText(criterion, { exact: true }).click()
    await expect(preview.getByText(`1.${index + 1}`)).toBeVisible()
    for (const text of ['Exemplo', 'Nível']) {
      await expect(preview.getByText(`${text} de ${criterion}`)).toBeVisible()
    }
  }
  for (const text of ['Materiais', 'Lupas', 'Cadernos', 'Potes', 'Lugar', 'Pátio']) {
    await expect(preview.getByText(text, { exact: true })).toBeVisible()
  }
})

test('on a slow line a form is made once, with all that was changed meanwhile', async ({ page, sample }) => {
  const write = { method: 'PUT', path: /rubrics/ }
  await openForms(page, 'editora')
  await create(page, 'Por competências e critérios')
  sample.next({ method: 'POST', path: /rubrics$/ }, { delay: 2000 })
  await addItem(page, 'Adicionar checklist', 'Antes')
  await act(dialog(page), 'Salvar').click()
  await expect(page.getByLabel('Título')).toHaveValue('Antes')

  sample.next(write, { delay: 2000 })
  await page.getByLabel('Selecione uma escala').click()
  await page.getByRole('option', { name: 'Frequência' }).click()
  await addItem(page, 'Adicionar Competência', 'Curiosidade')
  await act(dialog(page), 'Salvar').click()
  await addItem(page, 'Adicionar critério', 'Perguntas')
  await act(dialog(page), 'Salvar').click()
  await expect.poll(() => sample.requests.some(({ method }) => method === 'PUT')).toBe(true)
  for (const [former, text] of [
    ['Curiosidade', 'Investigação'],
    ['Perguntas', 'Hipóteses'],
  ]) {
    await act(page, `Opções de ${former}`).click()
    await page.getByText('Editar', { exact: true }).click()
    // The menu goes first.
    await expect(page.getByRole('dialog')).toHaveCount(2)
    await name(dialog(page)).fill(text)
    await act(dialog(page), 'Salvar').click()
    await expect(page.getByRole('dialog')).toHaveCount(1)
  }
  await name(page).first().fill('Aula de ciências')
  await close(page)

  const { competencies, criteria, evaluationScales, questions, rubrics } = sample.world
  const [rubric, ...others] = rubrics.where('name', 'Aula de ciências')
  expect([others, rubrics.where('name', null)]).toEqual([[], []])
  expect(questions.where('rubricId', rubric.id)).toMatchObject([{ text: 'Antes' }])
  const [competency, ...more] = competencies.where('rubricId', rubric.id)
  expect([competency.name, more]).toEqual(['Investigação', []])
  const [criterion, ...rest] = criteria.where('competencyId', competency.id)
  expect([criterion.name, rest]).toEqual(['Hipóteses', []])
  expect(evaluationScales.where('criterionId', criterion.id)).toHaveLength(5)
})

test('while the server fails the editor keeps what was changed', async ({ page }) => {
  await openForms(page, 'admin')
  await act(page, 'Editar Leitura em voz alta').click()
  await expect(name(page)).toHaveValue('Leitura em voz alta')
  await page.route(/rubrics/, (route) => route.fulfill({ status: 500 }))
  await name(page).fill('Roda de leitura')
  await expect(page.getByText('Erro ao editar formulário de observação.')).toBeVisible()
  await page.getByText('Depois da leitura').click()
  await act(page, 'Opções de Conversa sobre o texto').click()
  await page.getByText('Excluir critério').click()
  await act(page, 'Fechar').click()
  await expect(page.getByText('As últimas alterações não foram salvas.')).toBeVisible()
  await page.unrouteAll()
  await act(dialog(page), 'Salvar').click()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await page.reload()
  await act(page, 'Editar Roda de leitura').click()
  await page.getByText('Depois da leitura').click()
  await expect(page.getByText('A conversa amplia o que cada um entendeu.')).toBeVisible()
  await expect(page.getByText('Conversa sobre o texto')).toHaveCount(0)
})

test('whoever leaves the page without closing the editor loses nothing', async ({ page, sample }) => {
  await openForms(page, 'admin')
  await act(page, 'Editar Leitura em voz alta').click()
  sample.next({ method: 'PUT', path: /rubrics/ }, { delay: 3000 })
  await name(page).fill('Roda de leitura')
  await expect.poll(() => sample.requests.some(({ method }) => method === 'PUT')).toBe(true)
  await addItem(page, 'Adicionar Competência', 'Durante a leitura')
  await act(dialog(page), 'Salvar').click()
  await page.evaluate(() => void (location.hash = '#/processes/scales'))
  await page.getByRole('tab', { name: 'Formulário de Observação' }).click()
  await act(page, /Editar (Leitura em voz alta|Roda de leitura)/).click()
  await expect(page.getByText('Durante a leitura')).toBeVisible()
  await expect(page.getByText('Depois da leitura')).toBeVisible()
  expect(sample.world.competencies.where('name', 'Durante a leitura')).toHaveLength(1)
})

test('a form that cycles use is locked and stays, an unused one can go', async ({ page, sample }) => {
  await openForms(page, 'admin')
  await expect(card(page, 'Gestão da aula')).toContainText('2 ciclos associados')
  const restriction = page.getByText('existem 2 ciclos que estão associados a ele.')
  await act(page, 'Excluir Gestão da aula').click()
  await expect(restriction).toBeVisible()
  await act(page, 'OK').click()
  await act(page, 'Editar Gestão da aula').click()
  await expect(page.getByText('utilizado em 2 processos de formação')).toBeVisible()
  await expect(page.getByLabel('Somente leitura')).toHaveCount(5)
  await act(page, 'Mais opções').click()
  await page.getByText('Excluir formulário de observação').click()
  await expect(restriction).toBeVisible()
  await act(page, 'OK').click()
  await close(page)

  await act(page, 'Editar Visita de estudo').click()
  await expect(page.getByText('ainda não pode ser utilizado no Escola Horizonte')).toBeVisible()
  await name(page).fill('Museu')
  await act(page, 'Mais opções').click()
  await page.getByText('Excluir formulário de observação').click()
  sample.next({ method: 'DELETE', path: /rubrics/ }, { status: 500 })
  await act(page, 'Sim, excluir').click()
  await expect(page.getByText('Houve algum problema ao tentar excluir')).toBeVisible()
  sample.next({ method: 'DELETE', path: /rubrics/ }, { delay: 2000 })
  await act(page, 'Sim, excluir').click()
  await expect(page.getByText('foi excluído com sucesso.')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page.getByText('Erro ao editar')).toHaveCount(0)
  await page.reload()
  await expect(card(page, 'Leitura em voz alta')).toBeVisible()
  await expect(card(page, /Visita|Museu/)).toHaveCount(0)
})

test('what a colleague does with the open form is kept, and why a change is refused is told', async ({
  page,
  sample,
}) => {
  const { cycles, rubrics } = sample.world
  await openForms(page, 'editora')
  await act(page, 'Editar Leitura em voz alta').click()
  const [form] = rubrics.where('name', 'Leitura em voz alta')
  const description = page.getByLabel('Descrição')
  await expect(description).toHaveValue(/roda de leitura/)
  rubrics.update(form, { description: 'De um colega' })
  // Phones write a blank after each word.
  await name(page).fill('Roda ')
  await expect.poll(() => rubrics.get(form.id).name).toBe('Roda ')
  await expect(description).toHaveValue('De um colega')
  rubrics.update(form, { name: 'Roda de leitura' })
  await description.fill('Para o verão')
  await expect.poll(() => rubrics.get(form.id).description).toBe('Para o verão')
  expect(rubrics.get(form.id).name).toBe('Roda de leitura')
  await expect(name(page)).toHaveValue('Roda de leitura')

  cycles.update(cycles.all[0], { rubricId: form.id })
  await description.fill('Para o outono')
  await expect(page.getByText('já está sendo utilizado em um processo de formação')).toBeVisible()
  await expect(page.getByLabel(/Somente leitura/)).toHaveCount(5)
  await expect(description).toHaveValue('Para o outono')
  await act(page, 'Fechar').first().click()
  await act(page, 'Descartar').click()
  await expect(card(page, 'Roda de leitura')).toContainText('1 ciclo associado')

  // Here nobody knows yet that another one has been taken, and one deleted.
  cycles.update(cycles.all[0], { rubricId: rubrics.where('name', 'Visita de estudo')[0].id })
  await act(page, 'Excluir Visita de estudo').click()
  await act(page, 'Sim, excluir').click()
  await expect(page.getByText('existe 1 ciclo')).toBeVisible()
  await act(page, 'OK').click()
  rubrics.remove(form)
  await act(page, 'Editar Roda de leitura').click()
  await expect(page.getByText('Roda de leitura foi excluído por outra pessoa.')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a criterion takes what two people write of it, and keeps what was typed when its competency goes', async ({
  page,
  sample,
}) => {
  const { competencies, criteria } = sample.world
  const edit = async (criterion: string) => {
    await act(page, `Opções de ${criterion}`).click()
    await page.getByText('Editar', { exact: true }).click()
    await expect(page.getByRole('dialog')).toHaveCount(2)
  }
  await openForms(page, 'editora')
  await act(page, 'Editar Leitura em voz alta').click()
  await page.getByText('Depois da leitura').click()
  await edit('Conversa sobre o texto')
  const [criterion] = criteria.where('name', 'Conversa sobre o texto')
  criteria.update(criterion, { description: 'De um colega', examples: ['Outro'] })
  await name(dialog(page)).fill('Conversa')
  await act(dialog(page), 'Salvar').click()
  await expect.poll(() => criteria.get(criterion.id).name).toBe('Conversa')
  expect(criteria.get(criterion.id)).toMatchObject({ description: 'De um colega', examples: ['Outro'] })

  await edit('Conversa')
  competencies.remove(competencies.where('name', 'Depois da leitura')[0])
  await comeBack(page)
  await expect(page.getByText('Depois da leitura')).toHaveCount(0)
  await name(dialog(page)).fill('Conversa longa')
  await act(dialog(page), 'Salvar').click()
  await expect(page.getByText('A competência deste critério foi excluída por outra pessoa.')).toBeVisible()
  await expect(name(dialog(page))).toHaveValue('Conversa longa')
})

test('what was written into a form that a colleague deletes can be copied', async ({ page, sample }) => {
  const { rubrics } = sample.world
  await openForms(page, 'editora')
  await act(page, 'Editar Leitura em voz alta').click()
  await page.getByText('Depois da leitura').click()
  await act(page, 'Adicionar critério').click()
  await name(dialog(page)).fill('Escuta atenta')
  await act(page, 'Adicionar exemplo').click()
  await page.keyboard.type('<Aluno> olha para quem lê.')
  rubrics.remove(rubrics.where('name', 'Leitura em voz alta')[0])
  await comeBack(page)
  await expect(dialog(page)).toContainText('Escuta atenta')
  await expect(dialog(page)).toContainText('<Aluno> olha para quem lê.')
  await page.mouse.click(5, 5)
  await act(page, 'Ok').click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('what was being typed into a form is not shown to whoever signs in next', async ({ page, sample }) => {
  await openForms(page, 'editora')
  await act(page, 'Editar Leitura em voz alta').click()
  await page.getByText('Depois da leitura').click()
  await act(page, 'Adicionar critério').click()
  await name(dialog(page)).fill('Escuta atenta')
  sample.next({ path: /rubrics/ }, { status: 401 })
  await comeBack(page)
  await expect(page.getByText('Sua sessão terminou. Entre novamente.')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a new criterion describes the levels of the scale that a colleague has chosen meanwhile', async ({
  page,
  sample,
}) => {
  const { criteria, evaluationScales, rubrics, scales } = sample.world
  const [form] = rubrics.where('name', 'Avaliação para a aprendizagem')
  const [first, second] = ['Concordância', 'Prática em sala de aula'].map(
    (name) => scales.where('name', name)[0],
  )
  rubrics.update(form, { scaleId: first.id })
  await openForms(page, 'editora')
  await act(page, `Editar ${form.name}`).click()
  await page.getByText('Critérios claros', { exact: true }).click()
  await act(page, 'Adicionar critério').click()
  const levels = page.getByRole('dialog').locator('.level-item .name')
  await expect(levels).toContainText(first.levels.map(({ name }) => name))
  await name(dialog(page)).fill('Escuta atenta')
  await act(page, 'Adicionar rubrica').first().click()
  await page.keyboard.type('Ouve até o fim.')

  rubrics.update(form, { scaleId: second.id })
  await act(dialog(page), 'Salvar').click()
  await expect(page.getByText('Outra pessoa trocou a escala deste formulário.')).toBeVisible()
  await expect(levels).toContainText(second.levels.map(({ name }) => name))
  await act(dialog(page), 'Salvar').click()
  const stored = () => criteria.where('name', 'Escuta atenta')
  await expect.poll(stored).toHaveLength(1)
  expect(evaluationScales.where('criterionId', stored()[0].id)).toMatchObject(
    second.levels.map(({ name }, index) => ({
      levelName: name,
      descriptors: index ? [] : ['Ouve até o fim.'],
    })),
  )
})

test('a mentor reads a form, at the desk and on a phone', async ({ page, browser, baseURL, sample }) => {
  const phone = await browser.newContext({ ...devices['iPhone 13'], locale: 'pt-BR', baseURL })
  for (const screen of [page, await phone.newPage()]) {
    await open(screen, 'mentora', `${address}/4/preview`)
    await screen.getByText('Acolhida na chegada').click()
    await expect(screen.locator('.level-item .name')).toHaveText([/Não aplicável/, /4/, /3/, /2/, /1/])
    sample.next({ path: /rubrics\/2$/ }, { status: 500 })
    await screen.goto(`${address}/2/preview`)
    await expect(screen.getByText('Erro ao carregar dados do formulário de observação.')).toBeVisible()
    await screen.goto(`${address}/404/preview`)
    await expect(screen.getByText('Esta página não está mais disponível.')).toBeVisible()
  }
  await phone.close()
  await page.goto(address)
  await expect(page.getByText('Você não tem permissões para acessar essa página.')).toBeVisible()
})

test('where there is no form yet a headmistress makes the first one', async ({ page, sample, at }) => {
  sample.next({ path: /rubrics$/ }, { status: 500 })
  await open(page, 'diretora', at('aurora', address))
  await act(page, 'Tentar novamente').click()
  await expect(page.getByText('Crie seu primeiro formulário de observação')).toBeVisible()
  await create(page, 'Por critérios')
  await close(page)
  await create(page, 'Por critérios')
  await page.getByLabel('Descrição').fill('Para começar.')
  await close(page)
  await expect(card(page, 'Formulário sem nome')).toHaveCount(1)
})

test('a new form is empty, whatever was shown before or is still being read', async ({ page, sample }) => {
  const [{ id }] = sample.world.rubrics.where('name', 'Leitura em voz alta')
  const items = page.getByRole('button', { name: /^Opções de/ })
  await open(page, 'editora', `${address}/${id}/preview`)
  await expect(page.getByText('Leitura em voz alta')).toBeVisible()
  await page.evaluate((hash) => void (location.hash = hash), address.slice(1))
  await create(page, 'Por competências e critérios')
  await expect(items).toHaveCount(0)
  await close(page)

  sample.next({ path: /rubrics\/\d+$/ }, { delay: 1500 })
  await act(page, 'Editar Leitura em voz alta').click()
  await close(page)
  await create(page, 'Por competências e critérios')
  await page.waitForTimeout(2000)
  await expect(items).toHaveCount(0)
})
