/*
 * Takes an empty school through its first cycle, from inviting four people to the figures of the
 * report. The helpers take a page, so the same steps serve the account that sets the school up and
 * the separate pages of teacher, mentor and manager. Mails kept by the sample tie these together:
 * people join by the link in theirs, and later ones tell them that something awaits them. The
 * order matters, since teams need users, the cycle needs teams, an observation form and a
 * published module, and each stage opens once the one before it is finished.
 */
import type { Browser, Page } from '@playwright/test'
import type { Sample } from '../sample/server'
import { act, dialog, dialogs, expect, menu, open, test } from './test'

/**
 * The order of the entries counts: the joined pages are unpacked as teacher, mentor and manager.
 * Bia is left out, so that she can join her team after the cycle has started.
 */
const rolesOf = { Professores: 'ana', Mentores: 'mara', Gestores: 'caio' }
/**
 * The four entries give the number in the message that invite waits for, so another person here
 * means another text there.
 */
const names: Record<string, string> = {
  ana: 'Ana Prado',
  bia: 'Bia Leal',
  mara: 'Mara Dias',
  caio: 'Caio Reis',
}
const addressOf = (person: string) => `${person}@ipe.example`

const save = (page: Page) => act(dialog(page), 'Salvar').click()
const close = (page: Page) => act(dialog(page), 'Fechar').click()
const next = (page: Page) => act(page, 'Próximo passo').click()
/**
 * The exact name matters because a plain one also matches as a part of a longer name, and filling
 * a field fails as soon as two match.
 */
const region = (page: Page, name: string) => page.getByRole('region', { name, exact: true })

async function invite(page: Page) {
  await act(page, 'Criar novo usuário').click()
  for (const person of Object.keys(names)) {
    await page.getByLabel('E-mails').fill(addressOf(person))
    // Filling replaces what the field holds, so each address has to be entered before the next one
    // is typed.
    await page.keyboard.press('Enter')
  }
  await page.getByLabel('Escolha uma permissão de acesso').click()
  await page.getByRole('option', { name: 'Participante' }).click()
  await act(page, 'Adicionar usuários').click()
  await expect(page.getByText('4 usuários foram adicionados em sua conta.')).toBeVisible()
}

/**
 * Serves a team that is just being created as well as one opened for editing, since both offer the
 * same button. The new row is awaited before closing, so that the dialog isn't shut while the save
 * is still under way.
 */
async function addToTeam(page: Page, person: string) {
  await act(page, 'Adicionar participantes').click()
  await dialog(page).getByText(addressOf(person)).click()
  await save(page)
  await expect(
    dialog(page)
      .getByRole('row')
      .filter({ hasText: addressOf(person) }),
  ).toBeVisible()
  await close(page)
  await expect(dialogs(page)).toHaveCount(0)
}

async function makeForm(page: Page) {
  // Form, scale and criterion have a field with the same label, so it is looked up anew for
  // whichever dialog is being filled.
  const name = () => dialog(page).getByLabel('Nome', { exact: true })
  await act(page, 'Criar novo formulário de observação').click()
  await page.getByText('Por critérios', { exact: true }).click()
  await name().fill('Observação de aula')
  await act(page, 'Adicionar nova escala').click()
  await name().fill('Prática')
  // The labels count from 1 and the index from 0: 'Inicial' goes into level 1 and 'Consolidado'
  // into level 3. The calls of rate pick levels by these names.
  for (const [index, level] of ['Inicial', 'Em construção', 'Consolidado'].entries())
    await page.getByLabel(`Nome do nível ${index + 1}`).fill(level)
  await save(page)
  await act(page, 'Adicionar critério').click()
  await name().fill('Escuta')
  await save(page)
  // One dialog left means that the criterion's own has gone and the form's remains, so the close
  // that follows meets the right one.
  await expect(dialogs(page)).toHaveCount(1)
  await close(page)
  await expect(dialogs(page)).toHaveCount(0)
}

/** From within the wizard. Without a published module nobody could learn with it. */
async function makeCourse(page: Page) {
  await act(page, 'Adicionar curso').click()
  await act(page, 'Novo Curso').click()
  await dialog(page).getByLabel('Nome do curso').fill('Rodas de conversa')
  await act(page, 'Criar novo módulo').click()
  await dialog(page).getByLabel('Título').fill('Planejar')
  await save(page)
  await act(page, '1 Planejar').click()
  await act(page, 'Criar atividade').click()
  await act(page, 'Questão').click()
  await act(page, 'Aberta').click()
  await page.getByRole('textbox', { name: 'Enunciado da pergunta' }).fill('Como você abre uma roda?')
  await save(page)
  // The switch is named after its state, so once it is clicked it must be found by its other name.
  await page.getByRole('switch', { name: 'O curso não está publicado' }).click()
  await expect(page.getByRole('switch', { name: 'O curso está publicado' })).toBeChecked()
  await close(page)
  // A published course whose modules are all unpublished can't be left without this warning.
  // Cancelling it returns to the course, where the module is published before closing again.
  await expect(dialog(page)).toContainText('nenhum dos seus módulos foi publicado')
  await act(dialog(page), 'Cancelar').click()
  await page.getByRole('switch', { name: 'Publicar Planejar' }).click()
  await close(page)
  await expect(page.getByRole('listitem').filter({ hasText: 'Rodas de conversa' })).toBeVisible()
}

async function startCycle(page: Page) {
  await act(page, 'Criar processo de formação').click()
  await page.getByLabel('Nome do processo de formação').fill('Primeiro ano')
  for (const stage of ['Nivelamento', 'Observação de Sala de Aula', 'Avaliação Final'])
    await page.getByRole('switch', { name: stage, exact: true }).click()
  // These four stages get a duration, and they are the ones the test walks through later: courses,
  // self-reflection, feedback and final project.
  for (const stage of ['Cursos', 'Autorreflexão', 'Feedback', 'Projeto Final'])
    await region(page, stage).getByLabel('Duração').fill('7')
  await page.getByText('Textos', { exact: true }).click()
  await next(page)
  await makeCourse(page)
  await page.getByLabel('Escolha um formulário de observação').click()
  // This is the name that makeForm gave, so the form has to exist before the wizard is opened.
  await page.getByRole('option', { name: 'Observação de aula' }).click()
  await page.getByLabel('Título da atividade para o professor').fill('Relato do ano')
  await page.getByRole('textbox', { name: 'Enunciado' }).fill('Conte o que mudou.')
  await next(page)
  for (const [step, team] of [
    ['Associe os mentorados', 'Professores'],
    ['Associe os mentores', 'Mentores'],
    ['Associe os gestores', 'Gestores'],
  ]) {
    await region(page, step).getByRole('checkbox', { name: team }).click()
    // The last pass ends the wizard, so its button differs: 'Professores' and 'Mentores' lead on,
    // 'Gestores' activates the cycle.
    await act(page, team === 'Gestores' ? 'Ativar processo de formação' : 'Próximo passo').click()
  }
  await act(page, 'Sim, finalizar').click()
  await expect(page.getByText('criado com sucesso')).toBeVisible()
  await act(page, 'OK').click()
}

/**
 * Takes the newest mail, so the same call yields the invitation at first and a later notice
 * afterwards. It looks once and doesn't wait, so whatever causes the mail must have been seen to
 * finish. Without a mail the result is undefined, and reading its link or subject throws.
 */
const mailTo = ({ mails }: Sample, person: string) =>
  mails.filter(({ to }) => to === addressOf(person)).at(-1)!

/** By the mail that invites them. */
async function join(browser: Browser, sample: Sample, person: string) {
  // A context of its own keeps each person's session apart, so several stay signed in side by
  // side.
  const page = await (await browser.newContext({ locale: 'pt-BR' })).newPage()
  page.setDefaultTimeout(15_000)
  await page.goto(mailTo(sample, person).link)
  await page.getByLabel('Seu nome').fill(names[person])
  await page.getByLabel('Senha de acesso').fill('segredo1')
  await page.getByLabel('Confirme sua senha').fill('segredo1')
  await act(page, 'CRIAR MEU PERFIL E COMEÇAR').click()
  // This holds because people join before the cycle is started. The teacher's page stays open from
  // here on, which the test relies on to see how it learns of the new cycle.
  await expect(page.getByText('Não existem processos de formação disponíveis')).toBeVisible()
  return page
}

async function finishStage(page: Page) {
  await act(page, 'Concluir etapa').click()
  await act(page, 'Sim, concluir esta etapa').click()
  await expect(page.getByText('Etapa concluída com sucesso.')).toBeVisible()
}

async function rate(page: Page, level: string) {
  await act(page, /Escuta/).click()
  await page.getByRole('radio', { name: level }).click()
  await finishStage(page)
}

/**
 * Finds people by the name they typed in join, whereas the team dialog finds them by address.
 */
const row = (page: Page, person: string) => page.getByRole('row').filter({ hasText: names[person] })

test('a school without anything sets up its first cycle, goes through it, and reads what was done', async ({
  page,
  browser,
  sample,
  at,
}) => {
  // Triples the time allowed for the whole test; the timeout below bounds the single actions on
  // this page.
  test.slow()
  page.setDefaultTimeout(15_000)
  await open(page, 'secretaria', at('ipe', '/#/settings/users'))
  await invite(page)
  await page.goto(at('ipe', '/#/settings/groups'))
  await act(page, 'Organizar minha conta').click()
  for (const [team, person] of Object.entries(rolesOf)) {
    await act(page, 'Adicionar equipe em Escola Ipê').click()
    await page.getByLabel('Nome da equipe').fill(team)
    await addToTeam(page, person)
  }
  // The three join at the same time, yet the results keep the order of rolesOf, so 'ana' ends up
  // as teacher whichever page is done first.
  const [teacher, mentor, manager] = await Promise.all(
    Object.values(rolesOf).map((person) => join(browser, sample, person)),
  )
  await page.goto(at('ipe', '/#/processes/evaluations'))
  await makeForm(page)
  await page.goto(at('ipe', '/#/processes/all'))
  await startCycle(page)

  // Whoever waits for it presses the entry of the open page, and whoever joins later gets it, too.
  await menu(teacher).getByRole('link', { name: 'Formação' }).click()
  await teacher.getByText('Acessar').click()
  await page.goto(at('ipe', '/#/settings/groups'))
  await act(page, 'Editar Professores').click()
  await addToTeam(page, 'bia')
  // Bia was put into the team after the start, so this mail shows that the running cycle reached
  // her as well.
  expect(mailTo(sample, 'bia').subject).toBe('Seu processo de formação está disponível')

  await act(teacher, /Entendi/).click()
  await teacher.getByText('Rodas de conversa').click()
  await teacher.getByRole('textbox').first().fill('Sentamos no chão.')
  await act(teacher, 'Enviar resposta').click()
  await act(teacher, 'Próximo').click()
  await act(teacher, 'Sair').click()
  await finishStage(teacher)
  await expect(teacher.getByText('Aguarde seu mentor avaliar a etapa anterior.')).toBeVisible()

  await menu(mentor).getByRole('link', { name: 'Formação' }).click()
  await expect(mentor.getByText('1 mentorado aguardando')).toBeVisible()
  await act(mentor, /Ver mentorados/).click()
  await expect(row(mentor, 'ana')).toContainText('Aguardando mentor')
  await row(mentor, 'ana').getByText('Visualizar').click()
  // The mentor first takes the teacher on and then grades her; ending the course stage is what
  // opens the self-reflection.
  await act(mentor, /Associar-me/).click()
  await act(mentor, 'Sim, associar-me').click()
  await mentor.getByText('Rodas de conversa').click()
  await act(mentor, 'Avaliar').click()
  await mentor.getByLabel('Descreva a avaliação').fill('Boa abertura.')
  await mentor.getByRole('slider').press('End')
  await act(mentor, 'Enviar Avaliação').click()
  await act(mentor, 'Próximo').click()
  await act(mentor, 'Finalizar etapa').click()
  await act(mentor, 'Sim, concluir esta etapa').click()
  await expect(mentor.getByText('o professor está realizando a autorreflexão')).toBeVisible()

  // The teacher's page still shows that she has to wait, so it is loaded again to reach the stage
  // the mentor has opened. The same goes for the mentor after her self-reflection.
  await teacher.reload()
  await rate(teacher, 'Inicial')
  await mentor.reload()
  await rate(mentor, 'Consolidado')
  // By now the newest mail to her is no longer the invitation, and its link takes her towards the
  // final project.
  await teacher.goto(mailTo(sample, 'ana').link)
  await act(teacher, 'Ir para a próxima etapa').click()
  await teacher.getByRole('textbox', { name: 'Resposta' }).fill('A turma fala mais.')
  await act(teacher, 'Salvar').click()
  await finishStage(teacher)

  await menu(manager).getByRole('link', { name: 'Formação' }).click()
  await act(manager, /1 projeto final/).click()
  await row(manager, 'ana').getByText('Visualizar').click()
  await manager.getByLabel('Avaliação', { exact: true }).fill('Ótimo relato.')
  await manager.getByRole('slider').press('End')
  await act(manager, 'Avaliar').click()
  await finishStage(manager)
  expect(mailTo(sample, 'ana').subject).toBe('Seu projeto final foi avaliado')

  await page.goto(at('ipe', '/#/reports/formations'))
  // Label and figure share a parent, hence the step up. The 2 are Ana, who has finished, and Bia,
  // who hasn't begun, which gives the 1 and 1 below.
  await expect(page.getByText('Total de formações').locator('..')).toContainText('2')
  await expect(page.getByText('Finalizadas').locator('..')).toContainText('1')
  await expect(page.getByText('Não iniciadas').locator('..')).toContainText('1')
})
