import { config, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CourseTask } from '@/domain/courseModes'
import { findCard, type Course, type CourseCard } from '@/domain/courses'
import { installPhone } from '../../../../testing/phone'
import { sample, signIn } from '../../../../testing/setup'

/** The way a player shows an activity of the first course. */
async function open(
  title: string,
  {
    task = 'learn',
    stageId,
    id = sample.world.courseCards.where('title', title)[0].id,
    ...changes
  }: Partial<CourseCard> & { task?: CourseTask; stageId?: string } = {},
) {
  const { rootStore } = await import('@/store')
  const { default: ActivityCard } = await import('./index.vue')
  const isLearning = task === 'learn'
  const coursePage = { mode: { task, courseId: 1 }, isLearning, isOwn: isLearning, stageId }
  const page = mount(
    {
      components: { ActivityCard },
      provide: { coursePage },
      computed: {
        card: (): CourseCard => ({ ...findCard(rootStore.getters['courses/get'], id)!, ...changes }),
      },
      template: '<activity-card :card="card" />',
    },
    { attachTo: document.body },
  )
  return { page, isFinished: () => findCard(rootStore.getters['courses/get'], id)!.finished }
}

/** Time flies meanwhile. */
const until = (check: () => void) =>
  vi.waitFor(() => {
    vi.advanceTimersByTime(1000)
    check()
  })

const asked = (name: string) => sample.requests.filter(({ path }) => path.includes(name))

beforeEach(async () => {
  await signIn('professor')
  const { rootStore } = await import('@/store')
  await rootStore.dispatch('courses/fetch', { courseId: 1 })
})
afterEach(() => void vi.useRealTimers())

test('what is only looked at is finished a moment later, also when the server fails at first, and never by a preview', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await open('O mural da turma', { task: 'preview' })
  sample.next({ path: /fetch_record_view/ }, { status: 503 })
  sample.next({ path: /finish_card/ }, { drop: true })
  const { page, isFinished } = await open('O mural da turma')
  page.unmount()
  await until(() => expect(isFinished()).toBe(true))
  expect([asked('fetch_record_view').length, asked('finish_card').length]).toEqual([2, 2])
})

test('what is to be played is finished at its end, unless there is nothing to play', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const audio = { cardType: 'audio', finished: false }
  const { page } = await open('O mural da turma', { ...audio, externalLink: 'https://a.example/b.mp3' })
  await vi.waitFor(() => expect(asked('fetch_record_view')).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked('finish_card')).toEqual([])
  await vi.waitFor(() => page.get('audio').trigger('ended'))
  await vi.waitFor(() => expect(asked('finish_card')).toHaveLength(1))

  const silent = await open('Planilha de observações', { ...audio, externalLink: '' })
  await vi.waitFor(() => expect(silent.page.text()).toContain('O áudio ainda não está disponível.'))
  await until(() => expect(silent.isFinished()).toBe(true))
})

const waiting = 'O feedback estará disponível aqui após a correção do'

test.each([
  [{ finished: true }, `${waiting} moderador.`],
  [{ finished: true, stageId: '7' }, `${waiting} mentor.`],
  [{ finished: false }, ''],
  [{ finished: true, task: 'preview' }, ''],
  [{ finished: true, $courseCardEvaluated: { percent: 80, text: 'a < b\nBom!' } }, 'a < b\nBom!'],
] as const)('an activity that somebody grades, %o, says "%s"', async (changes, text) => {
  const { page } = await open('Grave uma leitura', { $courseCardEvaluated: undefined, ...changes })
  const notice = page.find('.activity-grade p, [role=status]')
  expect(notice.exists() ? notice.text().replace('Aguardando feedback', '') : '').toBe(text)
})

const findForm = ({ $courseMods }: Course) =>
  $courseMods
    .flatMap(({ $courseCards }) => $courseCards)
    .find(({ $question, finished }) => $question?.kind === 'form' && !finished)!

test('a text that is being typed when its activity is finished elsewhere stays to be copied, without praise', async () => {
  const { rootStore } = await import('@/store')
  const { recordViews } = sample.world
  const { id } = findForm(rootStore.getters['courses/get'])
  const { page } = await open('', { id })
  await vi.waitFor(() => page.get('textarea'))
  await page.get('textarea').setValue('Ainda escrevendo')
  const userId = rootStore.getters.getUser.id!
  for (const view of recordViews.where('courseCardId', id)) recordViews.remove(view)
  recordViews.add({ courseCardId: id, userId, finishedAt: new Date(), percent: 0, recurrency: 1 })
  await rootStore.dispatch('courses/refresh')
  await vi.waitFor(() => expect(page.text()).toMatch(/Não enviado:.*Ainda escrevendo/))
  expect(rootStore.getters.getAlerts.map(({ html }) => html).join()).not.toContain('Parabéns')
})

test('whoever sends an answer while its module is corrected reads that it is safe', async () => {
  const { rootStore } = await import('@/store')
  const { courseMods } = sample.world
  const { page } = await open('', { id: findForm(rootStore.getters['courses/get']).id })
  await vi.waitFor(() => expect(asked('fetch_record_view')).toHaveLength(1))
  for (const mod of courseMods.where('courseId', 1)) courseMods.update(mod, { published: false })
  const { default: ActivityCard } = await import('./index.vue')
  await page.getComponent(ActivityCard).vm.send()
  const alerts = () => rootStore.getters.getAlerts.map(({ html }) => html).join()
  await vi.waitFor(() => expect(alerts()).toContain('Sua resposta está salva e volta com ela.'))
})

const download = 'Baixar arquivo'

test.each([
  ['https://a.example/notas.XLSX?versao=1.0', 'iframe', download],
  ['Está em https://a.example/plano.pdf', 'iframe', ''],
  ['https://a.example/cartaz.png', 'img', ''],
  ['https://a.example/fichas.zip', undefined, download],
  ['https://localhost/fichas', undefined, download],
  ['', undefined, 'O arquivo ainda não está disponível.'],
])('of the file %s there is: %s, "%s"', async (externalLink, preview, text) => {
  const { page } = await open('Fichas de palavras', { externalLink, description: null })
  await vi.waitFor(() => expect(page.text()).toBe(`Fichas de palavras${text}`))
  expect(page.findAll('iframe, img').map(({ element }) => element.localName)).toEqual(
    preview ? [preview] : [],
  )
})

test('on a phone links open within the app, documents in their viewer, and what is done elsewhere outside', async () => {
  vi.resetModules()
  const phone = installPhone()
  phone.happen('ready')
  const { rootStore, loadAreaModules } = await import('@/store')
  await loadAreaModules()
  const { Quasar } = await import('quasar')
  config.global.plugins = [Quasar, rootStore]
  const { default: ActivityCard } = await import('./index.vue')
  const text = ['https://a.example/sobre', 'https://a.example/plano.docx?a=1&b=2#3', '#/courses']
    .map((address) => `<a href="${address}">${address}</a>`)
    .join('')
  const card = {
    id: 1,
    cardType: 'external_activity',
    title: 'Links',
    text,
    externalLink: 'https://a.example/envio',
  }
  const coursePage = { mode: { task: 'preview' }, isLearning: false }
  const page = mount(ActivityCard, {
    props: { card: card as CourseCard },
    global: { provide: { coursePage } },
    attachTo: document.body,
  })
  await vi.waitFor(() => expect(page.findAll('a')).toHaveLength(4))
  for (const link of page.findAll('a')) await link.trigger('click')
  expect(phone.asked.map(([name, address]) => [name, address])).toEqual([
    ['openBrowser', 'https://a.example/sobre'],
    [
      'openBrowser',
      `${sample.url}/gview?url=https%3A%2F%2Fa.example%2Fplano.docx%3Fa%3D1%26b%3D2%233&embedded=true`,
    ],
    ['openSystemBrowser', 'https://a.example/envio'],
  ])
})
