/*
 * Takes the courses stage of a cycle through its states at the desk: under way, finished partly on
 * a phone, expired, seen by the mentor, and without courses. What decides between them lies in
 * `sample.world`, so tests that need another state change the records before they open the page.
 * The stage can be finished once each of its courses is done, and several tests turn on when that
 * button becomes available.
 */
import { devices } from '@playwright/test'
import { act, expect, open, test } from './test'

test('a participant takes one course at the desk and the other on the phone, and finishes the stage there', async ({
  page,
  browser,
  baseURL,
}) => {
  await open(page, 'professor', '/#/cycle/71')
  await expect(page.getByText('Esta etapa encerra em 5 dias')).toBeVisible()
  await expect(act(page, 'Concluir etapa')).toBeDisabled()
  await page.getByRole('link', { name: /Planejar uma sequência didática.*50\.0%.*Continuar/ }).click()
  await expect(page).toHaveURL(/courses\/9\?cycleId=71$/)
  await page
    .getByRole('radiogroup', { name: /Ela mostra/ })
    .getByLabel('V')
    .check()
  await page
    .getByRole('radiogroup', { name: /sem erros/ })
    .getByLabel('F')
    .check()
  await act(page, 'Enviar resposta').click()
  await act(page, 'Próximo').click()
  await page.getByRole('textbox', { name: 'Resposta' }).fill('Um convite para as famílias.')
  await act(page, 'Salvar').click()
  await act(page, 'Próximo').click()
  await act(page, 'Enviar respostas').click()
  await act(page, 'Sim, enviar').click()
  await act(page, 'Sair').click()
  await expect(
    page.getByRole('link', { name: /Planejar uma sequência didática.*100\.0%.*Rever/ }),
  ).toBeVisible()

  // A new context shares no cookies or storage with the desk, so the phone signs in by itself and
  // knows of the course done there through the server alone.
  const phone = await (await browser.newContext({ ...devices['Pixel 7'], baseURL })).newPage()
  await open(phone, 'professor', '/#/courses/10?cycleId=71')
  await phone.getByRole('button', { name: /Que texto escrever/ }).click()
  await phone.getByRole('radio', { name: /Um convite/ }).check()
  await act(phone, 'Enviar resposta').click()
  await act(phone, 'Próximo').click()
  await phone.getByRole('textbox', { name: 'Resposta' }).fill('A notícia.')
  await act(phone, 'Salvar').click()
  await act(phone, 'Próximo').click()
  await act(phone, 'Enviar respostas').click()
  await act(phone, 'Sim, enviar').click()
  await act(phone, 'Sair').click()
  // Course 9 was finished at the desk and course 10 here, so the button depends on both devices'
  // work having been counted together.
  await phone.getByRole('button', { name: 'Concluir esta etapa' }).click()
  await act(phone, 'Concluir').click()
  await expect(phone.getByText('Etapa concluída com sucesso.')).toBeVisible()

  // A course of his own goes on from where it was.
  await page.goto('/#/courses/1')
  // The two figures fit 21 activities: 8 of 21 is 38.1%, and one answer more, 9 of 21, is 42.9%.
  await expect(page.getByText('38.1%')).toBeVisible()
  await page.getByRole('radio').first().check()
  await act(page, 'Enviar resposta').click()
  await expect(page.getByText('42.9%')).toBeVisible()
})

test('once a process has stopped, its participant reads what he has done, and is asked for nothing more', async ({
  page,
  sample: { world },
}) => {
  // Comments are made mandatory on every card, so that a running process would ask for them and
  // their absence below means something. The spread copies the list, which keeps the loop apart
  // from what `update` does to it.
  for (const card of [...world.courseCards.all])
    world.courseCards.update(card, { hasComments: { mandatory: true } })
  world.growthProcesses.update(world.growthProcesses.get(71), { status: 'expired' })
  await open(page, 'professor', '/#/courses/9?cycleId=71')
  // Awaited before the check for 'é obrigatório': a count of 0 would also hold on a page that is
  // still empty.
  await expect(page.getByText('Este processo expirou.')).toBeVisible()
  await expect(page.getByText('é obrigatório')).toHaveCount(0)
  await act(page, 'Próximo').click()
  await expect(page.getByRole('button', { name: /^O que abre.*Concluída/ })).toBeVisible()
  await act(page, 'Próximo').click()
  await expect(page.getByRole('progressbar', { name: /de aproveitamento do módulo/ })).toBeVisible()
})

test('the mentor of a cycle looks through its courses, and comes back to them', async ({ page, sample }) => {
  const [{ cycleId }] = sample.world.cycleCourses.all
  // Without a method the path alone decides which request fails. The list of courses then has to
  // offer a retry.
  sample.next({ path: /cycle_courses$/ }, { status: 500 })
  await open(page, 'mentora', `/#/cycle/${cycleId}/preview`)
  await page.getByRole('button', { name: /^Cursos/ }).click()
  await act(page, 'Tentar novamente').click()
  await page.getByRole('button', { name: /Planejar uma sequência didática.*Visualizar/ }).click()
  await page.getByRole('button', { name: 'Escrever para alguém' }).click()
  await act(page, 'Próximo').click()
  await expect(page.getByText('2 / 4')).toBeVisible()
  await act(page, 'Voltar à página anterior').click()
  await expect(page.getByRole('button', { name: /Gêneros textuais/ })).toBeVisible()
  // Looking through a course and moving between its cards must send nothing that would count as
  // the mentor's own progress.
  const writes = sample.requests.filter(({ method, path }) => method !== 'GET' && /cour|view/.test(path))
  expect(writes).toEqual([])
})

test('a stage without courses can be finished', async ({ page, sample }) => {
  sample.world.cycleCourses.update(sample.world.cycleCourses.all[0], { courseIds: [] })
  await open(page, 'professor', '/#/cycle/71')
  await expect(page.getByText('Não há cursos disponíveis no momento.')).toBeVisible()
  await act(page, 'Concluir etapa').click()
  await act(page, 'Sim, concluir esta etapa').click()
  await expect(page.getByText('Etapa concluída com sucesso.')).toBeVisible()
})

test('whoever leaves a course while its end is on its way can finish the stage a moment later', async ({
  page,
  sample,
}) => {
  // With course 10 as the only one, finishing it is all the stage waits for.
  sample.world.cycleCourses.update(sample.world.cycleCourses.all[0], { courseIds: [10] })
  await open(page, 'professor', '/#/courses/10?cycleId=71')
  await page.getByRole('radio', { name: /Um convite/ }).check()
  await act(page, 'Enviar resposta').click()
  await act(page, 'Próximo').click()
  await page.getByRole('textbox', { name: 'Resposta' }).fill('A notícia.')
  await act(page, 'Salvar').click()
  await act(page, 'Próximo').click()
  // The `$` keeps this from catching the `finish_card` requests of single activities, so the delay
  // falls on the end of the module.
  sample.next({ path: /finish$/ }, { delay: 2000 })
  await act(page, 'Enviar respostas').click()
  await act(page, 'Sim, enviar').click()
  await act(page, 'Voltar à página anterior').click()
  // The learner is back on the stage before the two seconds are over. The check is repeated until
  // it holds, so the button may start out disabled but must become enabled without a reload.
  await expect(act(page, 'Concluir etapa')).toBeEnabled()
})
