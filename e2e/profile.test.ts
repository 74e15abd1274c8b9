import { draw } from './pictures'
import { expect, open, signIn, test, userMenu } from './test'

test('a teacher changes name, picture and password, and signs in with the new one', async ({
  page,
  sample,
}) => {
  await open(page, 'professor')
  await userMenu(page).click()
  await page.getByRole('link', { name: 'Minha conta' }).click()
  await expect(page.getByRole('tab')).toHaveText(['Perfil', 'Portfólio', 'Favoritos', 'Notificações'])

  const save = page.getByRole('button', { name: 'Salvar' })
  await expect(save).toHaveCount(0)
  await page.getByLabel('Nome').fill('Rafael Tavares Neto')
  sample.next({ method: 'PUT', path: '/user' }, { status: 500 })
  await save.click()
  await expect(page.getByText('Algum problema na alteração do nome.')).toBeVisible()
  sample.next({ method: 'PUT', path: '/user' }, { delay: 500 })
  await save.click()
  await page.getByLabel('Nome').fill('Rafael Tavares Neto Filho')
  await expect(page.getByRole('heading', { name: 'Rafael Tavares Neto' })).toBeVisible()
  await expect(page.getByLabel('Nome')).toHaveValue('Rafael Tavares Neto Filho')
  await page.getByLabel('Nome').fill('Rafael Tavares Neto')
  await expect(save).toHaveCount(0)

  await page.getByRole('button', { name: 'Trocar a foto do perfil' }).click()
  await page.locator('#imageInput').setInputFiles(await draw(page, 400, 400))
  sample.next({ method: 'PUT', path: '/user' }, { status: 500 })
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByText('Não foi possível trocar a foto do perfil.')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  const picture = userMenu(page).getByRole('img')
  await expect(picture).toHaveAttribute('src', /\/files\//)

  const change = page.getByRole('button', { name: 'Alterar senha' })
  const [password, again] = ['Nova senha', 'Repetir nova senha'].map((label) =>
    page.getByLabel(label, { exact: true }),
  )
  await password!.fill('12345')
  await expect(page.getByText('Senha deve conter ao menos 6 caracteres')).toBeVisible()
  await password!.fill('nova-senha')
  await again!.fill('nova')
  await expect(page.getByText('Senhas devem ser iguais')).toBeVisible()
  await expect(change).toBeDisabled()
  await again!.fill('nova-senha')
  await change.click()
  await expect(page.getByText('Sua senha de acesso foi alterada com sucesso.')).toBeVisible()
  await page.getByLabel('Fechar o aviso').click()
  await expect(again!).toHaveValue('')
  await expect(page.getByText('Senhas devem ser iguais')).toHaveCount(0)

  await userMenu(page).click()
  await page.getByText('Sair').click()
  await page.getByRole('button', { name: 'Entrar com outra conta' }).click()
  await signIn(page, 'professor', 'nova-senha')
  await userMenu(page).click()
  await page.getByRole('link', { name: 'Minha conta' }).click()
  await expect(page.getByLabel('Nome')).toHaveValue('Rafael Tavares Neto')

  await page.getByRole('button', { name: 'Remover a foto do perfil' }).click()
  await expect(page.getByText('Imagem de perfil removida com sucesso.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Remover a foto do perfil' })).toBeDisabled()
  await expect(page.getByRole('button', { name: 'Trocar a foto do perfil' })).toBeFocused()
})

test('an imported account changes neither name nor password', async ({ page }) => {
  await open(page, 'importada', '/#/user/profile')
  await expect(page.getByLabel('Nome')).toBeDisabled()
  await expect(page.getByText('Alterar senha de acesso')).toHaveCount(0)
})

test('a name that was typed is saved or given up before another tab opens, or the session ends', async ({
  page,
}) => {
  await page.goto('/#/user/profile')
  await signIn(page, 'professor')
  const name = page.getByLabel('Nome')
  const question = page.getByRole('dialog', { name: 'As últimas alterações não foram salvas.' })
  await name.fill('Rafael Neto')
  await page.getByRole('tab', { name: 'Portfólio' }).click()
  await question.getByRole('button', { name: 'Salvar' }).click()
  await expect(page).toHaveURL(/gallery/)
  await page.getByRole('tab', { name: 'Perfil' }).click()
  await expect(name).toHaveValue('Rafael Neto')

  await name.fill('Rafael')
  await userMenu(page).click()
  await page.getByText('Sair').click()
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(name).toHaveValue('Rafael')
  await userMenu(page).click()
  await page.getByText('Sair').click()
  await question.getByRole('button', { name: 'Descartar' }).click()
  await expect(page.getByText('Olá, Rafael Neto')).toBeVisible()
  await expect(page.getByText('não foram salvas')).toHaveCount(0)
})
