/*
 * Tests the portfolio picker in the browser, from the search to the videos' arrival in the stage.
 * The server refuses the first attempt, after which the picker has to stay open with its
 * selection, so that a second click is enough.
 */
import { expect, kitTest as test } from './test'

test('two videos of the portfolio are put into a stage, at the second try', async ({ page, sample }) => {
  await page.goto('/#/VideoPickers')
  const stage = page.getByRole('region', { name: 'em uma etapa' })
  const picker = page.getByRole('dialog', { name: 'Portfólio' })
  const add = picker.getByRole('button', { name: 'Adicionar' })
  await stage.getByRole('button').click()
  await expect(add).toBeDisabled()

  await picker.getByLabel('Procurar vídeo').fill('celular')
  await picker.getByRole('checkbox', { name: 'Como gravar a sua aula' }).click()
  await expect(picker.getByRole('article')).toHaveCount(1)
  // Emptying the search brings back the other videos. The count of two below shows that the first
  // choice has outlived the filtering.
  await picker.getByLabel('Procurar vídeo').fill('')
  const second = picker.getByRole('checkbox', { name: 'Jogos de lógica' })
  await second.click()
  await expect(picker.getByRole('status')).toHaveText('2 vídeos selecionados')

  sample.next({ method: 'POST', path: /relationships\/videos$/ }, { status: 422 })
  await add.click()
  await expect(page.getByText('Erro ao adicionar vídeos.')).toBeVisible()
  await expect(second).toBeChecked()
  await add.click()
  await expect(picker).toBeHidden()
  await expect(stage).toContainText('Como gravar a sua aula, Jogos de lógica')

  await stage.getByRole('button').click()
  // After a successful save the picker starts afresh, with nothing left over from the last
  // selection.
  await expect(second).not.toBeChecked()
})
