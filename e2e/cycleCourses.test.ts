/*
 * Browser tests for the step of a training cycle in which its courses are chosen, either one list
 * for everybody or one for each result of a leveling questionnaire. The helpers lead there:
 * `beginCycle` fills in the first step, `chooseLeveling` picks the questionnaire, and `pick` or
 * `fillCourse` supplies courses. The cycle, the picker and the course editor are dialogs stacked
 * over one another, so the number of open dialogs tells how far a closing has gone. Replies that
 * are late or fail are set with `sample.next` before the action that asks for them.
 */
import type { Page } from '@playwright/test'
import { act, comeBack, dialog, dialogs, expect, open, test } from './test'

/**
 * The name may be a part of the region's name, which lets one call find the lists of all results
 * at once.
 */
const list = (page: Page, name: string) => page.getByRole('region', { name })
const courses = (page: Page, name: string) => list(page, name).getByRole('listitem')

/**
 * Ticks the titles in one go and saves once. It expects to start with the cycle as the only
 * dialog, and returns when the picker has closed and one is left. That does not mean the list
 * already shows the courses, so callers check it themselves.
 */
async function pick(page: Page, name: string, ...titles: string[]) {
  await act(list(page, name), 'Adicionar curso').click()
  for (const title of titles) await dialog(page).getByRole('option', { name: title }).click()
  await act(dialog(page), 'Salvar').click()
  await expect(dialogs(page)).toHaveCount(1)
}

/** Step 2 of a new cycle of leveling and courses. */
async function beginCycle(page: Page, name: string, option?: string) {
  await open(page, 'editora', '/#/processes/all')
  await act(page, 'Criar processo de formação').click()
  await page.getByLabel('Nome do processo de formação').fill(name)
  // A click turns a switch over, whichever way it stood, so this relies on how a new cycle begins.
  // Only leveling and courses are to remain, and those two get a duration below.
  const others = ['Observação de Sala de Aula', 'Autorreflexão', 'Avaliação Final', 'Projeto Final']
  for (const title of [...others, 'Processo sem mentor'])
    await page.getByRole('switch', { name: title, exact: true }).click()
  for (const title of ['Nivelamento', 'Cursos'])
    await page.getByRole('region', { name: title, exact: true }).getByLabel('Duração').fill('5')
  // Given only where courses depend on the result; without it, the cycle has one list for
  // everybody.
  if (option) await page.getByText(option).click()
  await act(page, 'Próximo passo').click()
}

async function chooseLeveling(page: Page, name: string) {
  await page.getByLabel('Selecione o questionário de nivelamento').click()
  await page.getByRole('option', { name }).click()
}

const courseName = (page: Page) => dialog(page).getByLabel('Nome do curso')

/** With one activity, and publishes it. */
async function fillCourse(page: Page) {
  await act(page, 'Criar novo módulo').click()
  await dialog(page).getByLabel('Título').fill('Planejar duas aulas')
  await act(dialog(page), 'Salvar').click()
  await act(page, '1 Planejar duas aulas').click()
  await act(page, 'Criar atividade').click()
  await act(page, 'Orientação').click()
  await dialog(page).getByLabel('Título').fill('Leia antes')
  await dialog(page)
    .getByRole('textbox', { name: 'Texto da atividade' })
    .fill('Tenha sempre um plano que funcione sem rede.')
  await act(dialog(page), 'Salvar').click()
  // The module goes first, then the course. The course's switch changes its name with its state,
  // so the check has to look for it under the new one.
  await page.getByRole('switch', { name: 'Publicar Planejar duas aulas' }).click()
  await page.getByRole('switch', { name: 'O curso não está publicado' }).click()
  await expect(page.getByRole('switch', { name: 'O curso está publicado' })).toBeChecked()
}

test('each result of a questionnaire leads to courses of its own', async ({ page, sample }) => {
  await beginCycle(page, 'Ler para escrever', 'Selecionar cursos por nota do nivelamento')
  await expect(page.getByText('É necessário criar ou selecionar um questionário')).toBeVisible()
  await chooseLeveling(page, 'Tecnologia na sala de aula')
  // One list for each of the questionnaire's three results; before a questionnaire is chosen,
  // there is just the request to choose one.
  await expect(list(page, 'para o resultado')).toHaveCount(3)

  // What is picked for one result stays out of the next one, whichever answer comes first.
  sample.next({ method: 'POST', path: /cycle_courses$/ }, { delay: 4000 })
  await pick(page, 'Primeiros passos', 'Gêneros textuais')
  await pick(page, 'Uso frequente', 'Alfabetização na prática', 'Avaliação formativa')
  // The reply for "Primeiros passos" is held for four seconds, so the one for "Uso frequente" can
  // overtake it. Neither may overwrite the other's list.
  await expect(courses(page, 'Uso frequente')).toHaveText(['Alfabetização na prática', 'Avaliação formativa'])
  await expect(courses(page, 'Primeiros passos')).toHaveText(['Gêneros textuais'])
  // Two of the three results have courses. One empty list is enough to hold up the next step.
  await expect(act(page, 'Próximo passo')).toBeDisabled()
  await act(list(page, 'Referência na escola'), 'Adicionar curso').press('Enter')
  await dialog(page).getByRole('option', { name: 'Contação de histórias' }).click()
  // An untouched course goes with its editor, and what was ticked stays.
  await act(page, 'Novo Curso').click()
  await expect(courseName(page)).toHaveValue('Novo curso')
  await act(dialog(page), 'Fechar').click()
  // The cycle and the picker. Nothing was changed in the new course, so its editor closes without
  // asking.
  await expect(dialogs(page)).toHaveCount(2)
  await act(page, 'Novo Curso').click()
  // Now there is something to lose: the course has a name but is unpublished, so closing asks
  // first, and `Cancelar` leads back into the same editor.
  await courseName(page).fill('Aulas sem internet')
  await act(dialog(page), 'Fechar').click()
  await expect(dialog(page)).toContainText('pois não foi publicado')
  await act(dialog(page), 'Cancelar').click()
  await fillCourse(page)
  await act(dialog(page), 'Fechar').click()
  // Closing the editor of a published course closes the picker too, and saves both the new course
  // and the one that was ticked before it.
  await expect(dialogs(page)).toHaveCount(1)
  const third = ['Aulas sem internet', 'Contação de histórias']
  await expect(courses(page, 'Referência na escola')).toHaveText(third)
  // The picker was opened by key from this button, so the focus returns to it.
  await expect(act(list(page, 'Referência na escola'), 'Adicionar curso')).toBeFocused()

  await act(page, 'Próximo passo').click()
  await expect(page.getByRole('region', { name: 'Associe os mentorados' })).toBeVisible()
  // From here on the choices can come only from the server, since the page has forgotten them.
  await page.reload()
  await act(page, 'Editar Ler para escrever').click()
  // Set once the cycle is open again, so that it meets the request of the second step. Without the
  // questionnaires the page can't show the lists; the second try has to bring back all three as
  // they were.
  sample.next({ path: /leveling_forms$/ }, { status: 500 })
  await act(page, 'Próximo passo').click()
  await expect(page.getByText('É necessário criar ou selecionar um questionário')).toBeVisible()
  await act(page, 'Tentar novamente').click()
  await expect(courses(page, 'Referência na escola')).toHaveText(third)
  await expect(courses(page, 'Uso frequente')).toHaveCount(2)
  await expect(courses(page, 'Primeiros passos')).toHaveText(['Gêneros textuais'])
  await act(page, 'Próximo passo').click()
  await page.getByRole('region', { name: 'Associe os mentorados' }).getByRole('checkbox').first().click()
  await act(page, 'Próximo passo').click()
  await expect(page.getByRole('region', { name: 'Associe os gestores' })).toBeVisible()
  await act(page, 'Ativar processo de formação').click()
  await act(page, 'Sim, finalizar').click()
  await expect(page.getByText('criado com sucesso')).toBeVisible()
})

test('courses for everybody come and go one by one', async ({ page, sample }) => {
  await beginCycle(page, 'Brincar e aprender')
  await chooseLeveling(page, 'Tecnologia na sala de aula')
  const all = 'Selecione os cursos que farão parte deste processo'
  await expect(courses(page, all)).toHaveCount(0)
  // A colleague has begun the list meanwhile.
  const { cycleCourses, cycles, courses: allCourses } = sample.world
  const [{ id: cycleId }] = cycles.where('name', 'Brincar e aprender')
  const [{ id }] = allCourses.where('name', 'Contação de histórias')
  // Written into the server's records behind the page's back, so the page still takes its list for
  // empty. Its first attempt to add then fails and brings in the colleague's course, and the
  // second adds to that instead of replacing it.
  cycleCourses.add({ cycleId, levelingFormRuleId: null, courseIds: [id] })
  await pick(page, all, 'Alfabetização na prática')
  await expect(page.getByText('Erro ao adicionar cursos ao processo de formação.')).toBeVisible()
  await expect(courses(page, all)).toHaveText(['Contação de histórias'])
  await pick(page, all, 'Alfabetização na prática')
  await expect(courses(page, all)).toHaveText(['Alfabetização na prática', 'Contação de histórias'])
  sample.next({ method: 'DELETE', path: /relationships\/courses$/ }, { status: 500 })
  // The first removal was refused, so the course must still be there to be removed again.
  await act(page, 'Remover Alfabetização na prática').press('Enter')
  await expect(page.getByText('Erro ao remover cursos ao processo de formação.')).toBeVisible()
  await act(page, 'Remover Alfabetização na prática').press('Enter')
  // The button that was pressed goes with its course, so the focus moves to the one that remains.
  await expect(act(page, 'Remover Contação de histórias')).toBeFocused()
  await expect(page.getByText('Curso removido do processo de formação.')).toBeVisible()
  await expect(act(page, 'Próximo passo')).toBeEnabled()

  sample.next({ path: /cycle_courses$/ }, { status: 500 })
  // Goes back to the first step, so that the next one has to load the courses again and meets the
  // failure set above.
  await act(page, 'Crie seu processo de formação').click()
  await act(page, 'Próximo passo').click()
  await expect(page.getByText('Erro ao carregar listagem de cursos.')).toBeVisible()
  // A list that couldn't be loaded is not known to hold a course, so the way on stays closed.
  await expect(act(page, 'Próximo passo')).toBeDisabled()
  await act(page, 'Tentar novamente').click()
  await expect(courses(page, all)).toHaveText(['Contação de histórias'])
  await act(page, 'Remover Contação de histórias').press('Enter')
  await expect(act(page, 'Próximo passo')).toBeDisabled()
  // With the last course gone there is no button to remove another, so the focus goes to the one
  // that adds.
  await expect(act(list(page, all), 'Adicionar curso')).toBeFocused()
  // Where its texts were given up, a new course isn't gone back to.
  await act(list(page, all), 'Adicionar curso').press('Enter')
  await act(page, 'Novo Curso').click()
  // Makes saving the new name fail, so that closing the editor leads to the choice of discarding
  // it.
  sample.next({ method: 'PUT', path: /courses\/\d+$/ }, { status: 500 })
  await courseName(page).fill('Aulas sem internet')
  await act(dialog(page), 'Fechar').click()
  await act(page, 'Descartar').click()
  // The cycle and the picker are left. The picker offers a new course again and does not return to
  // the one whose texts were discarded.
  await expect(dialogs(page)).toHaveCount(2)
  await expect(act(page, 'Novo Curso')).toBeVisible()
})

test('a new course is in the cycle before one goes to look at it', async ({ page, sample }) => {
  await beginCycle(page, 'Brincar e aprender')
  await chooseLeveling(page, 'Tecnologia na sala de aula')
  const all = 'Selecione os cursos que farão parte deste processo'
  await act(list(page, all), 'Adicionar curso').click()
  await act(page, 'Novo Curso').click()
  await courseName(page).fill('Aulas sem internet')
  await fillCourse(page)
  // Going to the course first puts it into the cycle. If that fails, the learner of the error must
  // still be in the editor, so the same button can be pressed a second time.
  sample.next({ method: 'POST', path: /cycle_courses$/ }, { status: 500 })
  await act(page, 'Ir para o curso').click()
  await expect(page.getByText('Erro ao adicionar cursos ao processo de formação.')).toBeVisible()
  await act(page, 'Ir para o curso').click()
  await act(page, 'Salvar ciclo').click()
  const [{ id }] = sample.world.courses.where('name', 'Aulas sem internet')
  await expect(page).toHaveURL(new RegExp(`courses/${id}$`))
  const [{ id: cycleId }] = sample.world.cycles.where('name', 'Brincar e aprender')
  // Exactly one record with exactly this course: the failed attempt must not leave a second one
  // behind.
  expect(sample.world.cycleCourses.where('cycleId', cycleId)).toMatchObject([{ courseIds: [id] }])
})

test('a course that is being written outlasts the cycle for which it was begun', async ({ page, sample }) => {
  await beginCycle(page, 'Brincar e aprender')
  await chooseLeveling(page, 'Tecnologia na sala de aula')
  await act(list(page, 'Selecione os cursos que farão parte deste processo'), 'Adicionar curso').click()
  await act(page, 'Novo Curso').click()
  await act(page, 'Criar novo módulo').click()
  await dialog(page).getByLabel('Título').fill('Planejar duas aulas')
  const { courseMods, cycles } = sample.world
  // Deleted while a module's title is typed but not saved. The course is a record of its own, so
  // the loss of the cycle must neither close its editor nor keep the module from being stored.
  cycles.remove(cycles.where('name', 'Brincar e aprender')[0])
  await comeBack(page)
  await expect(page.getByText('Erro ao carregar listagem de cursos.')).toBeVisible()
  await act(dialog(page), 'Salvar').click()
  await expect.poll(() => courseMods.where('name', 'Planejar duas aulas')).toHaveLength(1)

  // Several open dialogs have a button of this name; the last one belongs to the dialog on top.
  await act(page, 'Fechar').last().click()
  await act(page, 'Sim, quero sair').click()
  // With the editor closed nothing is being written any more, so now the page may say that the
  // cycle is gone and close what is left of it.
  await comeBack(page)
  await expect(page.getByText('Brincar e aprender foi excluído por outra pessoa.')).toBeVisible()
  await expect(dialogs(page)).toHaveCount(0)
})
