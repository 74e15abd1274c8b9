import type { Locator, Page } from '@playwright/test'
import { pastePictures } from './pictures'
import { act, comeBack, dialog, dialogs, expect, open, test } from './test'

const text = (page: Page | Locator, name: string) => page.getByRole('textbox', { name, exact: true })
const toggle = (page: Page, name: string) => page.getByRole('switch', { name, exact: true })
const stage = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
const activity = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
const saved = (page: Page) => page.getByText('Processo de formação salvo com sucesso.')

async function openCycle(page: Page, login: string, button: string) {
  await open(page, login, '/#/processes/all')
  await act(page, button).click()
}

/** Into a cycle with which a colleague goes on meanwhile. */
async function writeStatement(page: Page) {
  await openCycle(page, 'admin', 'Editar Clube de leitura')
  await act(page, 'Próximo passo').click()
  const statement = text(page, 'Enunciado de Material do professor em texto')
  await statement.fill('O que a turma leu este ano?')
  return statement
}

async function attach(page: Page, button: string, title: string, fileName: string) {
  await act(page, button).click()
  await text(page, 'Título').fill(title)
  await expect(act(dialog(page), 'Salvar')).toBeDisabled()
  const choosing = page.waitForEvent('filechooser')
  await act(page, 'Adicionar arquivo').click()
  const file = { name: fileName, mimeType: 'text/plain', buffer: Buffer.from(title) }
  await (await choosing).setFiles(file)
  await act(dialog(page), 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
}

test('what is said of a final project outlasts a change of another stage', async ({ page }) => {
  await openCycle(page, 'admin', 'Editar Clube de leitura')
  await act(page, 'Próximo passo').click()
  const texts = {
    'Material do professor por arquivos anexados': ['Diário de leitura', 'Uma página para cada livro.'],
    'Material do professor em texto': ['Minhas leituras', 'O que a turma leu este ano?'],
  }
  for (const [title, [question, description]] of Object.entries(texts)) {
    await expect(act(page, 'Próximo passo')).toBeDisabled()
    await text(activity(page, title), 'Título da atividade para o professor').fill(question)
    await text(page, `Enunciado de ${title}`).fill(description)
  }
  await expect(act(page, 'Próximo passo')).toBeEnabled()
  await attach(page, 'Upload de arquivo: Material de apoio para o participante', 'Roteiro', 'roteiro.txt')
  await text(page, 'Gabarito para correção').fill('Há um comentário sobre cada livro.')
  await attach(page, 'Upload de arquivo: Gabarito para correção', 'Critérios', 'critérios.txt')
  await expect(act(page, 'Editar Critérios')).toBeFocused()

  await act(page, 'Crie seu processo de formação').click()
  await toggle(page, 'Observação de Sala de Aula').click()
  await stage(page, 'Observação de Sala de Aula').getByText('Exibir cor dos comentários').click()
  await stage(page, 'Observação de Sala de Aula').getByLabel('Duração').fill('9')
  await act(page, 'Salvar').click()
  await expect(saved(page).last()).toBeVisible()

  await page.reload()
  await act(page, 'Editar Clube de leitura').click()
  await expect(page.getByRole('checkbox', { name: 'Exibir cor dos comentários' })).toBeChecked()
  await act(page, 'Próximo passo').click()
  for (const [title, [question, description]] of Object.entries(texts)) {
    await expect(text(activity(page, title), 'Título da atividade para o professor')).toHaveValue(question)
    await expect(text(page, `Enunciado de ${title}`)).toHaveText(description)
  }
  await expect(text(page, 'Gabarito para correção')).toHaveText('Há um comentário sobre cada livro.')
  const link = page.getByRole('link', { name: 'Baixar arquivo Roteiro' })
  expect(await (await page.request.get((await link.getAttribute('href'))!)).text()).toBe('Roteiro')

  // The text of the correction key stays without its file.
  await act(page, 'Excluir Critérios').click()
  await act(page, 'Excluir').click()
  await expect(act(page, 'Excluir Critérios')).toHaveCount(0)
  await expect(text(page, 'Gabarito para correção')).toHaveText('Há um comentário sobre cada livro.')
  await expect(act(page, 'Excluir Roteiro')).toBeVisible()
})

test('a stage without courses holds an editor back, and what is unfinished replaces no choice', async ({
  page,
  sample,
}) => {
  await openCycle(page, 'editora', 'Criar processo de formação')
  await page.getByLabel('Nome do processo de formação').fill('Ler para escrever')
  for (const title of ['Observação de Sala de Aula', 'Autorreflexão', 'Avaliação Final', 'Projeto Final'])
    await toggle(page, title).click()
  for (const title of ['Nivelamento', 'Cursos', 'Feedback'])
    await stage(page, title).getByLabel('Duração').fill('5')
  await act(page, 'Próximo passo').click()

  await page.getByLabel('Selecione o questionário de nivelamento').click()
  await expect(page.getByRole('option')).toHaveText([
    'Práticas de alfabetização',
    'Tecnologia na sala de aula',
  ])
  await page.getByRole('option', { name: 'Tecnologia na sala de aula' }).click()
  await page.getByLabel('Escolha um formulário de observação').click()
  await page.getByRole('option', { name: 'Gestão da aula' }).click()
  // Its field takes the focus back as the list closes.
  await expect(page.getByRole('option')).toHaveCount(0)
  await expect(page.getByRole('region', { name: 'Selecione os cursos' })).toBeVisible()
  await expect(act(page, 'Próximo passo')).toBeDisabled()

  // On a slow line its window waits for it: nothing can be begun that it would open over.
  let answer = () => {}
  const until = new Promise<void>((resolve) => (answer = resolve))
  sample.next({ method: 'POST', path: /leveling_forms$/ }, { until })
  await act(page, 'Criar novo questionário').press('Enter')
  await expect(dialogs(page)).toHaveCount(2)
  await page.keyboard.press('Escape')
  answer()
  await page.getByLabel('Nome do questionário de nivelamento').fill('Primeiras leituras')
  await act(dialog(page), 'Fechar').click()
  await act(page, 'Salvar nivelamento').click()
  await expect(dialogs(page)).toHaveCount(1)
  await expect(act(page, 'Criar novo questionário')).toBeFocused()
  await act(page, 'Criar novo formulário de observação').click()
  await page.getByText('Por critérios', { exact: true }).click()
  await text(dialog(page), 'Nome').fill('Roda de leitura')
  await act(dialog(page), 'Fechar').click()
  await expect(dialogs(page)).toHaveCount(1)

  await act(page, 'Crie seu processo de formação').click()
  await toggle(page, 'Cursos').click()
  await act(page, 'Próximo passo').click()
  await expect(page.getByLabel('Selecione o questionário de nivelamento')).toHaveValue(
    'Tecnologia na sala de aula',
  )
  await expect(page.getByLabel('Escolha um formulário de observação')).toHaveValue('Gestão da aula')
  // The second of two quick clicks that led here leads no further.
  await act(page, 'Próximo passo').hover()
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  await act(page, 'Próximo passo').click()
  await expect(page.getByRole('region', { name: 'Associe os mentorados' })).toBeVisible()
})

test('a step is left and closed only when all of it is saved', async ({ page, sample }) => {
  await openCycle(page, 'admin', 'Editar Clube de leitura')
  await act(page, 'Próximo passo').click()
  const key = text(page, 'Gabarito para correção')
  await key.fill('Há um comentário sobre cada livro.')
  sample.next({ method: 'POST', path: /uploads$/ }, { status: 500, delay: 1000 })
  await pastePictures(key, ['livro.png'])
  await act(page, 'Crie seu processo de formação').click()
  await expect(page.getByText('Não foi possível enviar a imagem.')).toHaveCount(2)
  await expect(saved(page)).toHaveCount(0)
  await expect(act(page, 'Tentar novamente')).toBeVisible()

  // By keyboard, the way back leads past the text.
  await key.focus()
  await page.keyboard.press('Shift+Tab')
  await expect(key).not.toBeFocused()
  expect(
    await key.evaluate((field) => field.compareDocumentPosition(document.activeElement!) & 2),
  ).toBeTruthy()

  await act(page, 'Desistir').click()
  sample.next({ method: 'POST', path: /uploads$/ }, { delay: 500 })
  await pastePictures(key, ['capa.png', 'autora.png'])
  await act(page, 'Salvar').click()
  await expect(saved(page)).toBeVisible()
  const updates = sample.requests.filter(({ method, path }) => method === 'PUT' && /cycles\/\d+$/.test(path))
  expect(JSON.stringify(updates.at(-1)!.body).match(/<img/g)).toHaveLength(2)
  // The server may have taken a part of what it refused.
  sample.next({ method: 'PUT', path: /cycles\/\d+$/ }, { status: 500 })
  await key.press('End')
  await key.pressSequentially('!')
  await act(page, 'Salvar').click()
  await expect(page.getByText('Erro ao salvar processo de formação.')).toBeVisible()
  await key.press('Backspace')
  await act(page, 'Fechar').click()
  await expect(dialogs(page)).toHaveCount(2)
})

test('what was written for a final project that a colleague switches off stays to be copied', async ({
  page,
  sample,
}) => {
  const { cycles, cycleStages } = sample.world
  await openCycle(page, 'admin', 'Editar Clube de leitura')
  await act(page, 'Próximo passo').click()
  const statement = text(page, 'Enunciado de Material do professor em texto')
  await statement.fill('O que a turma leu este ano?')
  const [{ id }] = cycles.where('name', 'Clube de leitura')
  const project = cycleStages.where('cycleId', id).find(({ kind }) => kind === 'FinalProject')!
  cycleStages.update(project, { active: false, duration: null, configuration: {} })
  await act(page, 'Salvar').click()
  await expect(page.getByText('O que você escreveu não foi salvo.')).toBeVisible()
  await expect(saved(page)).toHaveCount(0)
  await expect(statement).toHaveText('O que a turma leu este ano?')
  await act(page, 'Descartar').click()
  await expect(statement).toHaveCount(0)
  await expect(act(page, 'Próximo passo')).toBeEnabled()
})

test('what is chosen after one comes back to a step is saved', async ({ page }) => {
  await openCycle(page, 'admin', 'Editar Horta na escola')
  await act(page, 'Próximo passo').click()
  const choice = page.getByLabel('Escolha um formulário de observação')
  await expect(choice).toHaveValue('Clima e participação')
  const reading = page.waitForResponse(/cycles\/\d+\?/)
  await comeBack(page)
  await (await reading).finished()
  await choice.click()
  await page.getByRole('option', { name: 'Gestão da aula' }).click()
  await act(page, 'Salvar').click()
  await expect(saved(page)).toBeVisible()
  await page.reload()
  await act(page, 'Editar Horta na escola').click()
  await act(page, 'Próximo passo').click()
  await expect(choice).toHaveValue('Gestão da aula')
})

test('what was written for a final project when a colleague starts the cycle stays to be copied', async ({
  page,
  sample,
}) => {
  const { cycles } = sample.world
  const statement = await writeStatement(page)
  cycles.update(cycles.where('name', 'Clube de leitura')[0], { initiated: true })
  await act(page, 'Salvar').click()
  await expect(page.getByText('Suas últimas alterações não foram salvas.')).toBeVisible()
  await expect(page.getByText('o que você escreveu aqui não foi salvo')).toBeVisible()
  await expect(statement).toHaveText('O que a turma leu este ano?')
  await act(page, 'Descartar').click()
  await expect(page.getByRole('region', { name: 'Associe os gestores' })).toBeVisible()
})

test('what was written for a final project when a colleague deletes the cycle can be copied', async ({
  page,
  sample,
}) => {
  const { cycles } = sample.world
  await writeStatement(page)
  await text(page, 'Gabarito para correção').fill('Há um comentário sobre cada livro.')
  await page.evaluate(() => (location.hash = '#/courses'))
  await expect(dialog(page)).toContainText('Este ciclo ainda não foi salvo.')
  cycles.remove(cycles.where('name', 'Clube de leitura')[0])
  await comeBack(page)
  await expect(dialog(page)).toContainText('O que a turma leu este ano?')
  await expect(dialog(page)).toContainText('Há um comentário sobre cada livro.')
  await act(page, 'Ok').click()
  await expect(dialogs(page)).toHaveCount(0)
  // The link that was asked about leads nowhere any more.
  await act(page, 'Editar Horta na escola').click()
  await act(page, 'Próximo passo').click()
  await expect(page.getByRole('region', { name: 'Defina as regras' })).toBeVisible()
})

test('whoever deletes a cycle reads nothing of what they had typed into it', async ({ page }) => {
  await writeStatement(page)
  await act(page, 'Mais opções').click()
  await page.getByText('Excluir ciclo').click()
  await act(dialog(page), 'Sim, excluir').click()
  await expect(page.getByText('O processo de formação foi excluído com sucesso.')).toBeVisible()
  await expect(dialogs(page)).toHaveCount(0)
})

test('an interrupted cycle in which people have begun keeps its stages and what they use', async ({
  page,
  sample,
}) => {
  const { cycles } = sample.world
  cycles.update(cycles.where('name', 'Escrita criativa')[0], { initiated: false })
  await openCycle(page, 'admin', 'Editar Escrita criativa')
  const refusal = page.getByText('Há participantes que já começaram este processo.')
  const close = () => act(page, 'Fechar o aviso').click()
  await toggle(page, 'Autorreflexão').click()
  await act(page, 'Próximo passo').click()
  await expect(refusal).toBeVisible()
  await expect(toggle(page, 'Autorreflexão')).not.toBeChecked()
  await close()
  await toggle(page, 'Autorreflexão').click()
  await act(page, 'Próximo passo').click()

  const choice = page.getByLabel('Escolha um formulário de observação')
  await choice.click()
  await page.getByRole('option', { name: 'Gestão da aula' }).click()
  await act(page, 'Salvar').click()
  await expect(refusal).toBeVisible()
  await expect(choice).toHaveValue('Gestão da aula')
  await close()
  await act(page, 'Remover Gêneros textuais').click()
  await expect(refusal).toBeVisible()
  await expect(act(page, 'Remover Gêneros textuais')).toBeVisible()

  await act(page, 'Fechar').click()
  await act(page, 'Descartar e sair').click()
  await act(page, 'Excluir Escrita criativa').click()
  await expect(dialog(page)).toContainText('Tudo o que os participantes fizeram nele também será apagado.')
})
