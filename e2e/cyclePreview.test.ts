import { expect, open, test } from './test'
import { criteria, levels, questions, stages } from './writingCycle'

test('a mentor looks through a cycle; what fails to load is there at the second try', async ({
  page,
  sample,
}) => {
  await open(page, 'mentora', '/#/processes/mentor')
  sample.next({ path: /leveling_forms/ }, { status: 500 })
  await page
    .getByRole('article')
    .filter({ hasText: 'Escrita criativa' })
    .getByRole('button', { name: 'Pré-visualizar' })
    .click()
  const list = page.getByRole('navigation', { name: 'Etapas' })
  await expect(list.locator('strong')).toHaveText(stages)
  const stage = (name: string) => page.getByRole('region', { name })

  const leveling = stage('Nivelamento')
  await leveling.getByRole('button', { name: 'Tentar novamente' }).click()
  for (const question of questions) {
    await expect(leveling.getByText(question)).toBeVisible()
    await expect(leveling.getByRole('radio').and(page.locator(':enabled'))).toHaveCount(0)
    if (question !== questions.at(-1)) await leveling.getByRole('button', { name: 'Próxima' }).click()
  }
  await expect(leveling.getByRole('button', { name: 'Próxima' })).toBeDisabled()

  await list.getByRole('button', { name: 'Observação de sala de aula' }).click()
  await expect(page.getByText('Essa etapa está disponível apenas para execução.')).toBeVisible()

  for (const name of ['Autorreflexão', 'Feedback']) {
    await list.getByRole('button', { name }).click()
    for (const criterion of criteria) {
      await stage(name).getByText(criterion, { exact: true }).click()
      const scale = stage(name).getByRole('radiogroup').nth(criteria.indexOf(criterion))
      await expect(scale.getByRole('radio')).toHaveText(levels)
    }
  }

  // The same questions, from the first one on.
  await list.getByRole('button', { name: 'Avaliação Final' }).click()
  await expect(stage('Avaliação Final').getByText(questions[0])).toBeVisible()
  await list.getByRole('button', { name: 'Projeto Final' }).click()
  const project = stage('Projeto Final')
  await expect(project.getByRole('heading', { name: 'Gabarito para correção' })).toBeVisible()
  await expect(project.getByRole('button', { name: 'Anexar arquivo' })).toHaveCount(0)

  await page.getByRole('button', { name: 'Voltar à página anterior' }).click()
  await expect(page).toHaveURL(/processes\/mentor$/)
})

test('whoever comes back from a course goes on among the courses; another cycle begins anew', async ({
  page,
  sample,
}) => {
  const idOf = (name: string) => sample.world.cycles.where('name', name)[0].id
  await open(page, 'admin', `/#/cycle/${idOf('Escrita criativa')}/preview?stage=courses`)
  const list = page.getByRole('navigation', { name: 'Etapas' })
  const current = list.locator('[aria-current] strong')
  await expect(current).toHaveText('Cursos')
  await expect(page).toHaveURL(/preview$/)

  sample.next({ path: /cycles\/\d+$/ }, { status: 500 })
  await page.goto(`/#/cycle/${idOf('Observação em rede')}/preview`)
  const again = page.getByRole('button', { name: 'Tentar novamente' })
  await expect(again).toBeVisible()
  await expect(page.getByText('Escrita criativa')).toHaveCount(0)
  await again.click()
  await expect(list.locator('strong')).toHaveText(['Feedback'])
  await expect(page.getByRole('region', { name: 'Feedback' }).getByText('Checklists')).toBeVisible()

  await page.getByRole('button', { name: 'Voltar à página anterior' }).click()
  await expect(page).toHaveURL(/processes\/all$/)
})
