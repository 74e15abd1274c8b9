/*
 * Takes a form from its first refusal to a stored record, past its own checks and three different
 * refusals by the server.
 */
import { expect, kitTest as test } from './test'

test('a form says what it lacks, leads there, and keeps what the server refuses', async ({
  page,
  sample,
}) => {
  await page.goto('/#/FormPage')
  const name = page.getByLabel('Nome *')
  const email = page.getByLabel('E-mail da turma *')
  const seats = page.getByLabel('Vagas')
  const save = page.getByRole('button', { name: 'Salvar' })

  await name.focus()
  // Focus alone raises no complaint; the three messages come with the first attempt to save.
  await expect(page.getByRole('alert')).toHaveCount(0)
  await seats.fill('mil')
  await save.click()
  await expect(name).toBeFocused()
  await expect(page.getByRole('alert')).toHaveText([
    'Dê um nome à turma.',
    'Informe o e-mail da turma.',
    'Digite um número de 1 a 60.',
  ])

  await name.fill('1º ano A')
  await email.fill('turma@escola.example')
  await seats.fill('25')
  await save.click()
  await expect(page.getByRole('alert')).toHaveText(['Já está em uso.'])
  await expect(name).toBeFocused()
  await name.fill('1º ano C')
  await expect(page.getByRole('alert')).toHaveCount(0)

  // The error points at a field, yet the general message appears, while a taken name is reported
  // with focus on its field.
  const errors = [{ source: { pointer: '/data/attributes/open' } }]
  sample.next({ path: /classes$/ }, { status: 422, body: { errors } })
  await save.click()
  await expect(page.getByRole('alert')).toHaveText(['Não foi possível salvar a turma.'])

  sample.next({ path: /classes$/ }, { status: 500 })
  await save.click()
  await expect(page.getByText('Não foi possível salvar a turma. O servidor')).toBeVisible()
  await page.getByText('Aberta para inscrições').click()
  await save.click()
  await expect(page.getByText('A turma foi salva.')).toBeVisible()
  // Four saves have failed by now, and the record still holds what was typed before them, with the
  // seats as the number 25.
  const [saved] = sample.world.classes.where('name', '1º ano C')
  expect(saved).toMatchObject({ email: 'turma@escola.example', seats: 25, open: false })
})
