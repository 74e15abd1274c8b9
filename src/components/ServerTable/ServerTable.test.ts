import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { apiClient } from '@/services/clients'
import { readResource } from '@/services/jsonApi'
import { listQuery, type ListQuery } from '@/services/listQuery'
import { rootStore } from '@/store'
import { send } from '@/store/send'
import { sample, signIn } from '../../../testing/setup'
import ServerTable from './index.vue'

const People = defineComponent({
  components: { ServerTable },
  data: () => ({ rows: [] as { name: string }[], total: 0, search: '' }),
  computed: {
    columns: () => [{ name: 'name', label: 'Nome', field: 'name', sortable: true }],
  },
  methods: {
    async load(paging: ListQuery) {
      const filter = { name: { like: `%${this.search}%` } }
      const result = await send(apiClient.get('users', listQuery({ ...paging, filter })))
      this.rows = readResource(result, 'users')!
      this.total = result.data.meta!.total_count!
    },
  },
  template: `
    <server-table
      sort="name" empty="Ninguém." :columns="columns" :rows="rows" :total="total" :load="load" :filter="{ search }"
    >
      <template #body-cell-name="{ row }"><td class="name">{{ row.name }}</td></template>
    </server-table>`,
})

beforeEach(() => signIn('admin'))

async function open() {
  const page = mount(People)
  const names = () => page.findAll('.name').map((cell) => cell.text())
  const shows = (range: string) => vi.waitFor(() => expect(page.text()).toContain(range))
  await shows('1 - 10 de 1')
  return { page, names, shows }
}

test('turns pages, sorts, and begins anew when the filter changes', async () => {
  const { page, names, shows } = await open()
  const first = names()
  await page.get('[aria-label="Próxima página"]').trigger('click')
  await shows('11 - 20 de')
  expect(names()).not.toContain(first[0])

  await page.get('th.sortable').trigger('click')
  await shows('1 - 10 de')
  expect(names()[0]).toBe('Zilda Fonseca')

  await page.get('[aria-label="Próxima página"]').trigger('click')
  await shows('11 - 20 de')
  await page.setData({ search: 'zilda' })
  await shows('1 - 1 de 1')
  await page.setData({ search: 'zzz' })
  await shows('Ninguém.')
})

test('keeps its rows when a page fails to come, asks for that page again, and drops them for another filter', async () => {
  const { page, names, shows } = await open()
  const first = names()
  sample.next({ path: /users$/ }, { status: 500 })
  await page.get('[aria-label="Próxima página"]').trigger('click')
  await shows('Não foi possível carregar')
  expect(names()).toEqual(first)
  expect(page.text()).toContain('1 - 10 de')
  await page.get('[role=alert] button').trigger('click')
  await shows('11 - 20 de')
  expect(page.find('[role=alert]').exists()).toBe(false)

  sample.next({ path: /users$/ }, { status: 500 })
  await page.setData({ search: 'zilda' })
  await shows('Não foi possível carregar')
  expect(names()).toEqual([])
  await page.get('[role=alert] button').trigger('click')
  await shows('1 - 1 de 1')
})

test.each([
  ['the line returns', () => rootStore.commit('setOnline', true)],
  ['somebody comes back', () => document.dispatchEvent(new Event('visibilitychange'))],
])('what had failed comes by itself when %s', async (_, happen) => {
  sample.next({ path: /users$/ }, { status: 500 })
  const page = mount(People)
  await vi.waitFor(() => expect(page.text()).toContain('Não foi possível carregar'))
  rootStore.commit('setOnline', false)
  await page.vm.$nextTick()
  happen()
  await vi.waitFor(() => expect(page.text()).toContain('1 - 10 de 1'))
  rootStore.commit('setOnline', true)
})

test('shows the last page when the one that is asked for is gone', async () => {
  const { page, names } = await open()
  await page
    .getComponent(ServerTable)
    .vm.run({ page: 99, rowsPerPage: 10, sortBy: 'name', descending: false })
  expect(names()).toContain('Zilda Fonseca')
})

test('shows nothing that was left in the store by an earlier visit', async () => {
  const columns = [{ name: 'name', label: 'Nome', field: 'name' }]
  const load = () => Promise.reject({ ok: false, status: 500 })
  const rows = [{ id: '1', name: 'Zilda Fonseca' }]
  const table = mount(ServerTable, { props: { columns, load, rows, total: 1, empty: 'Ninguém.' } })
  await vi.waitFor(() => expect(table.text()).toContain('Não foi possível carregar'))
  expect(table.text()).not.toContain('Zilda')
})
