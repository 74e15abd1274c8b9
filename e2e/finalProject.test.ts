import { devices, type Browser, type Page } from '@playwright/test'
import { draw } from './pictures'
import { act, comeBack, dialog, expect, open, test } from './test'

const answer = (page: Page) => page.getByRole('textbox', { name: 'Resposta' })

/** The same institution on a phone. */
async function openPhone(browser: Browser, baseURL: string | undefined, login: string, address: string) {
  const phone = await (await browser.newContext({ ...devices['Pixel 7'], baseURL })).newPage()
  await open(phone, login, address)
  return phone
}

test('a project is handed in at the desk and on the phone, and its manager reads the last word', async ({
  page,
  browser,
  baseURL,
  sample,
}) => {
  await open(page, 'professor', '/#/cycle/9')
  await expect(act(page, 'Concluir etapa')).toBeDisabled()
  await act(page, 'Anexar arquivo').click()
  await dialog(page).getByLabel('Título').fill('O livro da turma')
  await dialog(page)
    .locator('input[type=file]')
    .setInputFiles({
      name: 'livro final.pdf',
      mimeType: 'application/pdf',
      buffer: Buffer.from('Era uma vez'),
    })
  await expect(act(dialog(page), 'Mudar arquivo')).toBeVisible()
  sample.next({ method: 'POST', path: /attachments$/ }, { status: 500 })
  await act(dialog(page), 'Salvar').click()
  await expect(page.getByText('Erro ao adicionar anexo.')).toBeVisible()
  await expect(dialog(page).getByLabel('Título')).toHaveValue('O livro da turma')
  await act(dialog(page), 'Salvar').click()
  const file = page.getByRole('link', { name: 'Baixar arquivo O livro da turma' })
  await expect(file).toHaveAttribute('href', /livro%20final\.pdf$/)
  await expect(act(page, 'Concluir etapa')).toBeEnabled()

  const phone = await openPhone(browser, baseURL, 'professor', '/#/mobile/cycle/9/finalProjects')
  await answer(phone).fill('Agora elas revisam ')
  const photo = await draw(phone, 3000, 200, 'image/jpeg')
  for (const word of ['sem ', 'que eu peça.']) {
    sample.next({ path: /uploads$/ }, { delay: 1000 })
    const choosing = phone.waitForEvent('filechooser')
    await act(phone, 'Imagem').click()
    await (await choosing).setFiles(photo)
    await phone.keyboard.type(word)
  }
  await phone.getByRole('button', { name: 'Concluir esta etapa' }).click()
  await act(phone, 'Concluir').click()
  await expect(phone.getByText('Etapa concluída com sucesso.')).toBeVisible()

  await answer(page).fill('Isto chega tarde.')
  await act(page, 'Concluir etapa').click()
  await act(page, 'Sim, concluir esta etapa').click()
  await expect(page.getByText('Erro ao concluir etapa.')).toBeVisible()
  await expect(page.getByText('Agora elas revisam sem que eu peça.')).toBeVisible()
  await expect(page.getByText('Isto chega tarde.')).toBeVisible()
  await page.reload()
  await act(page, 'Excluir texto não enviado').click()
  await expect(page.getByText('Isto chega tarde.')).toHaveCount(0)
  await page.reload()
  await expect(page.getByText('Agora elas revisam sem que eu peça.')).toBeVisible()
  await expect(act(page, 'Excluir texto não enviado')).toHaveCount(0)

  const desk = await (await browser.newContext({ baseURL })).newPage()
  await open(desk, 'gestora', '/#/cycle/9')
  const read = desk.getByText('Agora elas revisam sem que eu peça.')
  await expect(read).toBeVisible()
  const photos = read.locator('img')
  await expect
    .poll(() => photos.evaluateAll((images: HTMLImageElement[]) => images.map((image) => image.naturalWidth)))
    .toEqual([2000, 2000])
})

test('a grade is asked for when the process is left, and shows in the end', async ({
  page,
  browser,
  baseURL,
}) => {
  await open(page, 'gestora', '/#/cycle/10')
  await expect(act(page, 'Concluir etapa')).toHaveCount(0)
  await page.getByLabel('Avaliação', { exact: true }).fill('Cada criança aparece no livro.')
  const slider = page.getByRole('slider')
  await slider.press('End')
  await slider.press('ArrowLeft')
  // The text waits while another stage is on screen.
  await page.getByRole('button', { name: /^Feedback/ }).click()
  await act(page, 'Voltar à página anterior').click()
  await expect(dialog(page)).toContainText('A sua avaliação ainda não foi salva.')
  await act(dialog(page), 'Salvar').click()
  await expect(page).toHaveURL(/processes/)

  const participant = await openPhone(browser, baseURL, 'aline.cardoso', '/#/mobile/cycle/10/finalProjects')
  await expect(participant.getByText('O livro da turma').first()).toBeVisible()
  await expect(participant.getByText('Valor da avaliação')).toHaveCount(0)

  const phone = await openPhone(browser, baseURL, 'gestora', '/#/mobile/cycle/10/finalProjects')
  await phone.getByRole('button', { name: 'Concluir esta etapa' }).click()
  await act(phone, 'Concluir').click()
  await expect(phone.getByText('Etapa concluída com sucesso.')).toBeVisible()

  await participant.reload()
  await expect(participant.getByText('Cada criança aparece no livro.')).toBeVisible()
  await expect(participant.getByText('99%')).toBeVisible()
})

test('what was written on the phone stays when its author goes on at the desk', async ({
  page,
  browser,
  baseURL,
  sample,
}) => {
  const { world } = sample
  const stageOf = (processId: number) => world.growthStages.where('processId', processId).at(-1)!.id
  await open(page, 'professor', '/#/cycle/9')
  await expect(answer(page)).toContainText('No começo')
  const phone = await openPhone(browser, baseURL, 'professor', '/#/mobile/cycle/9/finalProjects')
  await answer(phone).fill('Tudo de novo, no ônibus.')
  await act(phone, 'Editar resposta').click()
  await expect(phone.getByText('Resposta editada com sucesso')).toBeVisible()
  await comeBack(page)
  await expect(answer(page)).toHaveText('Tudo de novo, no ônibus.')
  await answer(page).press('Control+End')
  await page.keyboard.type(' Com calma.')
  await act(page, 'Editar resposta').click()
  await expect(page.getByText('Resposta editada com sucesso')).toBeVisible()
  const [written] = world.projectAnswers.where('stageId', stageOf(9))
  expect(written.text).toContain('ônibus. Com calma.')

  // What isn't saved yet stays, and so does what came meanwhile.
  await answer(page).press('Control+End')
  await page.keyboard.type(' E mais.')
  world.projectAnswers.update(written, { text: '<p>Do telefone.</p>' })
  await comeBack(page)
  await expect(answer(page)).toHaveText(/Com calma\. E mais\.\s*Do telefone\./)

  // Nothing tells the desk of a short look at the phone. A lost answer brings nothing back twice.
  world.projectAnswers.update(written, { text: '<p>De novo.</p>' })
  sample.next({ method: 'PUT', path: /questions\/rate$/ }, { lose: true })
  await act(page, 'Editar resposta').click()
  await expect(page.getByText('Erro ao editar resposta.')).toBeVisible()
  await answer(page).press('Control+End')
  await page.keyboard.type(' Fim.')
  await act(page, 'Editar resposta').click()
  await expect
    .poll(() => world.projectAnswers.get(written.id).text.replace(/<[^>]*>/g, ' '))
    .toMatch(/Com calma\. E mais\.\s*Do telefone\.\s*De novo\. Fim\.\s*$/)

  const { id: managerId } = world.users.where('email', 'gestora@escola.example')[0]
  world.projectRates.add({ stageId: stageOf(10), managerId, text: 'Bom.', value: 50 })
  const desk = await (await browser.newContext({ baseURL })).newPage()
  await open(desk, 'gestora', '/#/cycle/10')
  const grade = desk.getByLabel('Avaliação', { exact: true })
  await expect(grade).toHaveValue('Bom.')
  const [rate] = world.projectRates.where('stageId', stageOf(10))
  world.projectRates.update(rate, { text: 'Bom.\nRelido.', value: 95 })
  // Nothing has told the desk that she was away.
  await grade.fill('Muito bom.')
  await act(desk, 'Editar avaliação').click()
  await expect(desk.getByText('Outra avaliação foi salva enquanto isso: 95%')).toBeVisible()
  expect(world.projectRates.where('stageId', stageOf(10))).toMatchObject([
    { text: 'Bom.\nRelido.', value: 95 },
  ])
  await act(desk, 'Editar avaliação').click()
  await expect(desk.getByText('Avaliação editada com sucesso.')).toBeVisible()
  expect(world.projectRates.where('stageId', stageOf(10))).toMatchObject([{ text: 'Muito bom.', value: 50 }])
})

test('what a manager was writing of a project stays in sight when its process is interrupted', async ({
  page,
  sample: { world },
}) => {
  await open(page, 'gestora', '/#/cycle/10/finalProjects')
  await page.getByRole('textbox', { name: 'Avaliação' }).fill('Um livro bem cuidado.')
  world.growthProcesses.update(world.growthProcesses.get(10), { status: 'interrupted' })
  await comeBack(page)
  await expect(page.getByText('Não enviado: Um livro bem cuidado.')).toBeVisible()
  await page.reload()
  await expect(page.getByText('Não enviado: Um livro bem cuidado.')).toBeVisible()
  world.growthProcesses.update(world.growthProcesses.get(10), { status: 'initiated' })
  await page.reload()
  await expect(page.getByRole('textbox', { name: 'Avaliação' })).toHaveValue('Um livro bem cuidado.')
})

test('an answer outlasts its page, and two pages of a browser keep out of each other’s', async ({
  page,
  context,
}) => {
  const address = '/#/cycle/9/finalProjects'
  const openAgain = async () => {
    const next = await context.newPage()
    await next.goto(address)
    return next
  }
  /** As phones do: the page hears nothing of it. */
  const drop = (one: Page) => one.close({ runBeforeUnload: false })
  await open(page, 'professor', address)
  await answer(page).fill('Escrito no ônibus.')
  await context.setOffline(true)
  await act(page, 'Editar resposta').click()
  await expect(page.getByText('Erro ao editar resposta.')).toBeVisible()
  const kept = () => page.evaluate(() => Object.values(localStorage).join())
  await expect.poll(kept).toContain('Escrito no ônibus.')
  await drop(page)
  await context.setOffline(false)

  const second = await openAgain()
  await expect(answer(second)).toHaveText('Escrito no ônibus.')
  const third = await openAgain()
  await expect(answer(third)).toContainText('No começo')
  // The one behind it takes nothing of a page that reloads.
  const hide = (isHidden: boolean) =>
    third.evaluate((value) => {
      Object.defineProperty(document, 'hidden', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, isHidden)
  await hide(true)
  await second.reload()
  await expect(answer(second)).toHaveText('Escrito no ônibus.')
  await hide(false)
  await answer(third).fill('Noutra aba.')
  await act(third, 'Voltar à página anterior').click()
  await act(dialog(third), 'Descartar').click()
  await expect(answer(third)).toHaveCount(0)
  await drop(third)
  await drop(second)

  const last = await openAgain()
  await expect(answer(last)).toHaveText('Escrito no ônibus.')
  await act(last, 'Editar resposta').click()
  await expect(last.getByText('Resposta editada com sucesso')).toBeVisible()
  expect(await last.evaluate(() => Object.keys(localStorage).filter((key) => /drafts/.test(key)))).toEqual([])
})
