import { expect, open, test } from './test'
import { criteria, levels, questions, stages } from './writingCycle'

test('on her phone a mentor walks through a cycle by the footer; what fails is there at the second try', async ({
  page,
  sample,
}) => {
  const [{ id }] = sample.world.cycles.where('name', 'Escrita criativa')
  await open(page, 'mentora', `/#/cycle/${id}/preview`)
  const list = page.getByRole('main')
  await expect(list.locator('strong')).toHaveText(stages)
  await list.getByRole('button', { name: 'Observação de sala de aula' }).click()
  const sheet = page.getByRole('dialog', { name: 'Olá Cecília' })
  await sheet.getByRole('button', { name: 'Ok' }).click()
  await expect(sheet).toBeHidden()

  const title = (name: string) => page.getByRole('heading', { level: 1, name })
  const again = page.getByRole('button', { name: 'Tentar novamente' })
  const next = page.getByRole('button', { name: 'Clique para ir para a próxima etapa' })
  sample.next({ path: /leveling_forms/ }, { status: 500 })
  await list.getByRole('link', { name: /^Nivelamento/ }).click()
  await expect(title('Nivelamento')).toBeVisible()
  await again.click()
  for (const question of questions) {
    await expect(page.getByText(question)).toBeVisible()
    if (question !== questions.at(-1))
      await page.getByRole('button', { name: 'Próxima', exact: true }).click()
  }
  await expect(page.getByRole('button', { name: 'Próxima', exact: true })).toBeDisabled()

  await next.click()
  await expect(page).toHaveURL(/preview\/courses$/)
  for (const name of ['Autorreflexão', 'Feedback']) {
    sample.next({ path: /rubrics/ }, { status: 500 })
    await next.click()
    await expect(title(name)).toBeVisible()
    await again.click()
    for (const criterion of criteria) {
      const scale = page.getByRole('radiogroup', { name: criterion })
      await expect(scale.getByRole('radio')).toHaveText(levels)
      await expect(scale.getByRole('radio', { disabled: false })).toHaveCount(0)
    }
  }
  await page.getByRole('button', { name: `Rubricas de ${criteria[0]}` }).click()
  const descriptors = page.getByRole('dialog', { name: 'Rubricas' })
  await expect(descriptors.getByText('1 descritor', { exact: true })).toHaveCount(levels.length)
  await descriptors.getByRole('button', { name: 'Fechar' }).click()

  await next.click()
  await expect(title('Avaliação Final')).toBeVisible()
  await expect(page.getByText(questions[0])).toBeVisible()
  await next.click()
  await expect(page.getByRole('heading', { name: 'Gabarito para correção' })).toBeVisible()
  await expect(next).toHaveCount(0)
  await page.getByRole('button', { name: 'Voltar às etapas' }).click()
  await expect(list.locator('strong')).toHaveText(stages)
})
