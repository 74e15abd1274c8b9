import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, nextTick } from 'vue'
import { listQuery, type ListQuery } from '@/services/listQuery'
import { rootStore } from '@/store'
import { fetchInto } from '@/store/fetchInto'
import { sample, signIn } from '../../../testing/setup'
import LoadedContent from './index.vue'

const fetchPeople = fetchInto({ setPeople() {} }, 'setPeople', 'users')

const People = defineComponent({
  components: { LoadedContent },
  data: () => ({ people: [] as { id: number; name: string }[], query: {} as ListQuery }),
  methods: {
    load() {
      const commit = (_: string, people: typeof this.people) => void (this.people = people)
      return fetchPeople({ commit }, listQuery({ page: { size: 3 }, ...this.query }))
    },
  },
  template: `
    <loaded-content ref="content" :load="load" :is-empty="!people.length">
      <li v-for="{ id, name } in people" :key="id">{{ name }}</li>
      <template #empty>Ninguém por aqui.</template>
    </loaded-content>`,
})

const open = (query: ListQuery = {}) => mount(People, { data: () => ({ query }) })

beforeEach(() => signIn('admin'))

test('a list shows that it loads, then its records', async () => {
  const page = open()
  expect(page.find('[aria-label=Carregando]').exists()).toBe(true)
  await vi.waitFor(() => expect(page.findAll('li')).toHaveLength(3))
})

test('an empty list says so', async () => {
  const page = open({ filter: { name: { eq: 'Ninguém' } } })
  await vi.waitFor(() => expect(page.text()).toBe('Ninguém por aqui.'))
})

test.each([
  ['failed', { status: 500 }],
  ['unreadable', { status: 200, body: 'Wi-Fi da escola' }],
])('a list whose answer is %s can be asked for again', async (_, answer) => {
  sample.next({ path: /users$/ }, answer)
  const page = open()
  await vi.waitFor(() => expect(page.text()).toContain('Não foi possível carregar'))
  await page.get('button').trigger('click')
  await vi.waitFor(() => expect(page.findAll('li')).toHaveLength(3))
})

test('what was opened without a line comes once there is one, though the first try fails', async () => {
  rootStore.commit('setOnline', false)
  sample.next({ path: /users$/ }, { status: 503 })
  const page = open()
  await vi.waitFor(() => expect(page.text()).toContain('Não foi possível carregar'))
  sample.next({ path: /users$/ }, { status: 503 })
  rootStore.commit('setOnline', true)
  const line = setInterval(() => window.dispatchEvent(new Event('online')), 50)
  await vi.waitFor(() => expect(page.findAll('li')).toHaveLength(3))
  clearInterval(line)
})

test('what fails with the former line, once the next one is there, comes by itself', async () => {
  sample.next({ path: /users$/ }, { status: 503, delay: 100 })
  const page = open()
  rootStore.commit('setOnline', false)
  await nextTick()
  rootStore.commit('setOnline', true)
  await vi.waitFor(() => expect(page.findAll('li')).toHaveLength(3))
})

test('a refresh keeps what is shown, waits for the line, and tells of a refusal', async () => {
  const page = open()
  await vi.waitFor(() => expect(page.findAll('li')).toHaveLength(3))
  await page.setData({ query: { page: { size: 2 } } })
  const content = page.getComponent(LoadedContent).vm

  sample.next({ path: /users$/ }, { status: 403 })
  const refused = content.refresh()
  await nextTick()
  expect(page.findAll('li')).toHaveLength(3)
  await refused
  expect(page.findAll('li')).toHaveLength(3)
  expect(rootStore.getters.getAlerts[0].html).toContain('Não foi possível carregar')

  await rootStore.dispatch('cleanAlerts')
  sample.next({ path: /users$/ }, { status: 500 })
  const refreshed = content.refresh()
  const line = setInterval(() => window.dispatchEvent(new Event('online')), 50)
  await refreshed
  clearInterval(line)
  expect(page.findAll('li')).toHaveLength(2)
  expect(rootStore.getters.getAlerts).toEqual([])
})

test('the newest request fills the list, whatever order the answers have', async () => {
  const page = open()
  await vi.waitFor(() => expect(page.findAll('li')).toHaveLength(3))
  sample.next({ path: /users$/ }, { delay: 100 })
  const slow = page.vm.load()
  await page.setData({ query: { page: { size: 2 } } })
  await page.vm.load()
  await slow
  expect(page.findAll('li')).toHaveLength(2)
})

test('what another filter asks for takes the place of a refresh that waits for the line', async () => {
  const page = open()
  await vi.waitFor(() => expect(page.findAll('li')).toHaveLength(3))
  const content = page.getComponent(LoadedContent).vm
  const count = sample.requests.length
  sample.next({ path: /users$/ }, { status: 500, delay: 50 })
  void content.refresh()
  await vi.waitFor(() => expect(sample.requests).toHaveLength(count + 1))
  await new Promise((resolve) => setTimeout(resolve, 150))

  sample.next({ path: /users$/ }, { delay: 200 })
  await page.setData({ query: { page: { size: 2 } } })
  const run = content.run()
  await vi.waitFor(() => expect(sample.requests).toHaveLength(count + 2))
  sample.next({ path: /users$/ }, { status: 500 })
  window.dispatchEvent(new Event('online'))
  await run
  expect(page.findAll('li')).toHaveLength(2)
})
