/*
 * Tests the portfolio picker as it runs inside the phone app, from choosing videos to adding them
 * to a stage. On top of that the app wakes up in the middle of the choice, and the first attempt
 * to save is refused; the two chosen videos have to survive both.
 */
import { installPhone } from '../testing/phone'
import { expect, kitTest as test } from './test'

test('two videos of the portfolio are put into a stage, at the second try', async ({ page, sample }) => {
  // The phone's shell has to exist before the app's own scripts run, so it is installed ahead of
  // the first page load.
  await page.addInitScript(installPhone)
  await page.goto('/#/VideoPickers')
  const stage = page.getByRole('region', { name: 'em uma etapa' })
  const picker = page.getByRole('dialog', { name: 'Portfólio' })
  const choice = (title: string) => picker.getByRole('checkbox', { name: `Selecionar ${title}` })
  const add = picker.getByRole('button', { name: 'na etapa.' })
  await stage.getByRole('button').click()
  await choice('Jogos de lógica').click()
  await expect(add).toHaveText('1 vídeo selecionado Adicionar vídeo na etapa.')
  await choice('Jogos de lógica').click()
  await expect(add).toBeHidden()

  await choice('Jogos de lógica').click()
  await choice('Como gravar a sua aula').click()
  // The phone's uploader was at work while the app slept.
  const [lesson] = sample.world.videos.where('title', 'Jogos de lógica')
  // A copy of an existing video serves as the new one; its `id` is cleared so that it doesn't pass
  // for the original.
  sample.world.videos.add({ ...lesson, id: undefined, title: 'Horta', createdAt: new Date() })
  await page.evaluate(() => (window.phoneShell as ReturnType<typeof installPhone>).happen('resume'))
  await expect(choice('Horta')).toBeVisible()

  sample.next({ method: 'POST', path: /relationships\/videos$/ }, { status: 422 })
  await add.click()
  await expect(page.getByText('Erro ao adicionar vídeos.')).toBeVisible()
  // The refused request has cost nothing: both videos are still selected, and the same button
  // sends them again.
  await expect(add).toHaveText('2 vídeos selecionados Adicionar vídeos na etapa.')
  await add.click()
  await expect(picker).toBeHidden()
  await expect(stage).toContainText('Jogos de lógica, Como gravar a sua aula')
})
