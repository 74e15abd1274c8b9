import { devices, type Browser, type Page } from '@playwright/test'
import { act, comeBack, expect, open, signIn, test } from './test'

const question = (page: Page) => page.locator('.leveling-card-question')

async function answer(page: Page, pick = 0) {
  await page.getByRole('radio').nth(pick).check()
  await act(page, 'Enviar resposta').click()
  // While it is being sent, the button is called "Enviar resposta Carregando".
  await expect(page.getByRole('button', { name: 'Enviar resposta' })).toBeHidden()
}

/** From a question on: each is answered, the last one stays. */
async function answerRest(page: Page) {
  const last = page.getByText('Esta é a última questão.')
  await answer(page)
  while (!(await last.isVisible())) {
    await act(page, 'Próxima').click()
    await answer(page)
  }
}

async function openPhone(browser: Browser, baseURL?: string) {
  const context = await browser.newContext({ ...devices['iPhone 13'], locale: 'pt-BR', baseURL })
  return context.newPage()
}

test('whoever joins a cycle answers half of its leveling, and the rest on a phone', async ({
  page,
  browser,
  baseURL,
  sample,
}) => {
  await page.goto(sample.links.publicCycle)
  await page.getByLabel('Seu nome').fill('Zélia Prado')
  await page.getByLabel('Seu email').fill('zelia.prado@escola.example')
  await page.getByLabel('Seu cpf').pressSequentially('12345678909')
  await page.getByLabel('Senha de acesso').fill('segredo1')
  await page.getByLabel('Selecione um grupo').click()
  await page.getByRole('option', { name: 'Turma da tarde' }).click()
  await act(page, 'CRIAR MEU PERFIL E COMEÇAR').click()
  await act(page, 'Entendi, iniciar o processo de formação').click()

  await expect(act(page, 'Enviar resposta')).toBeDisabled()
  sample.next({ path: /answers$/ }, { lose: true })
  await page.getByRole('radio').first().check()
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('Erro ao Enviar resposta.')).toBeVisible()
  await answer(page)
  await expect(page.getByText('Feedback da resposta: É a hipótese silábica.')).toBeVisible()
  sample.next({ path: /questions\/\d+$/ }, { status: 500 })
  await act(page, 'Próxima').click()
  await expect(page.getByText('Não foi possível carregar a questão.')).toBeVisible()
  await expect(question(page)).toContainText('Uma criança escreve')
  await act(page, 'Próxima').click()
  await answer(page)
  await act(page, 'Próxima').click()
  await answer(page)
  const address = page.url()

  const phone = await openPhone(browser, baseURL)
  await phone.goto(address)
  await signIn(phone, 'zelia.prado', 'segredo1')
  await phone.getByRole('link', { name: 'Nivelamento' }).click()
  await expect(question(phone)).toContainText('Como você registra')
  await answerRest(phone)
  const finish = act(phone, 'Concluir etapa de nivelamento')
  sample.next({ path: /finish_stage$/ }, { status: 500 })
  await finish.click()
  await act(phone, 'Concluir').click()
  await expect(phone.getByText('Erro ao concluir etapa.')).toBeVisible()
  await finish.click()
  await act(phone, 'Concluir').click()
  await expect(phone.getByText('Etapa concluída com sucesso.')).toBeVisible()
  await expect(phone).toHaveURL(/evidences$/)

  await phone.goBack()
  const level = phone.getByText('Você está no nível: Percurso avançado')
  await expect(level).toBeVisible()
  await phone.reload()
  await expect(level).toBeVisible()
  await act(phone, 'Visualizar respostas').click()
  await expect(question(phone)).toContainText('Uma criança escreve')
  await phone.context().close()
})

test('a mentor takes a teacher, and reads each answer once the leveling is over', async ({
  page,
  browser,
  baseURL,
  sample,
}) => {
  await open(page, 'mentora', '/#/cycle/2')
  await page.getByText('Associar-me a essa formação').click()
  await act(page, 'Sim, associar-me').click()
  await expect(page.getByText('Associar-me a essa formação')).toBeHidden()
  await expect(page.getByRole('radio').first()).toBeDisabled()
  await expect(act(page, 'Enviar resposta')).toBeHidden()

  const phone = await openPhone(browser, baseURL)
  await open(phone, 'professor', '/#/mobile/cycle/2/levelings')
  await answerRest(phone)
  await act(phone, 'Concluir etapa de nivelamento').click()
  await act(phone, 'Concluir').click()
  await expect(phone).toHaveURL(/evidences$/)
  await phone.context().close()

  sample.next({ path: /leveling_result$/ }, { status: 500 })
  await page.reload()
  await page.getByRole('button', { name: 'Nivelamento' }).click()
  await expect(page.getByText('Não foi possível carregar o resultado.')).toBeVisible()
  await act(page, 'Tentar novamente').click()
  await expect(page.getByText('Aproveitamento: 100%')).toBeVisible()
  await page.getByRole('button', { name: 'Que atividade ajuda' }).click()
  await expect(question(page)).toContainText('Que atividade ajuda')
  await expect(page.getByRole('radio').first()).toBeChecked()
  await act(page, 'Visualizar resultado').click()
  await expect(page.getByText('Aproveitamento: 100%')).toBeVisible()
})

test('the desk comes back to the question that it left, and follows what a phone has finished', async ({
  page,
  browser,
  baseURL,
}) => {
  await open(page, 'professor', '/#/cycle/1')
  await answer(page)
  await act(page, 'Próxima').click()
  await answer(page)
  await act(page, 'Próxima').click()
  await expect(question(page)).toContainText('Como você prepara')
  await page.getByRole('button', { name: 'Nivelamento' }).click()
  await expect(page.getByText('Você está no nível: Percurso inicial')).toBeVisible()
  await page.getByRole('button', { name: 'Avaliação Final' }).click()
  await expect(question(page)).toContainText('Como você prepara')

  const phone = await openPhone(browser, baseURL)
  await open(phone, 'professor', '/#/mobile/cycle/1/finalEvaluations')
  await answerRest(phone)
  await act(phone, 'Concluir etapa de avaliação final').click()
  await act(phone, 'Concluir').click()
  await expect(phone.getByText('Etapa concluída com sucesso.')).toBeVisible()
  await phone.context().close()

  await page.getByRole('radio').first().check()
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('Você está no nível: Percurso avançado')).toBeVisible()
})

test('whoever comes back and goes on to the next question at once stays there', async ({ page, sample }) => {
  await open(page, 'professor', '/#/cycle/2')
  await answer(page)
  const first = await question(page).innerText()
  sample.next({ path: /questions\/\d+$/ }, { delay: 800 })
  const reading = page.waitForResponse(/processes\/2\?/)
  await comeBack(page)
  await act(page, 'Próxima').click()
  await reading
  await expect(question(page)).toBeVisible()
  await expect(question(page)).not.toHaveText(first)
})
