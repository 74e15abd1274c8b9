import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Input } from '@/elements'
import { requestsRunning } from '@/services/http'
import { sample, signIn } from '../../../testing/setup'
import DialogSelectMultipleResources from './index.vue'
import ResourceList from './ResourceList.vue'

async function open(props: object = {}) {
  const dialog = mount(DialogSelectMultipleResources, {
    props: {
      dialogStatus: true,
      title: 'Adicionar participantes',
      singularResourceName: 'participante',
      pluralResourceName: 'participantes',
      newButtonTitle: 'Novo participante',
      resourceApiType: 'users',
      resourceApiParams: { 'fields[users]': 'name,thumb_url,email', 'page[size]': 50 },
      filterSearch: 'filter[name,email][like]',
      attributeToShow: 'name',
      attributeImageAvatar: 'thumbUrl',
      ...props,
    },
  })
  const list = () => dialog.findComponent(ResourceList)
  const names = () =>
    list().exists() ? [...list().props('groups').values()].flat().map(({ name }) => name) : []
  const field = await vi.waitFor(() => dialog.getComponent(Input))
  return { list, names, search: (text: string) => field.setValue(text) }
}

const asked = () =>
  sample.requests.filter(({ path }) => path.endsWith('/users')).map(({ query }) => Object.fromEntries(query))
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === name)!

beforeEach(() => signIn('admin'))
afterEach(() => {
  document.body.innerHTML = ''
})

test('every page is asked for in the same way, without the people who are left out', async () => {
  const { list, names } = await open({ selectedUserIds: [3, 8] })
  await vi.waitFor(() => expect(names()).toHaveLength(20))
  list().vm.$emit('end')
  await vi.waitFor(() => expect(names()).toHaveLength(40))
  const query = {
    sort: 'name',
    'page[size]': '20',
    'fields[users]': 'name,thumb_url,email',
    'filter[id][nin]': '3,8',
  }
  expect(asked()).toEqual([query, { ...query, 'page[number]': '2' }])
})

test('thousands are left out as well, and each page is as full as the others', async () => {
  const selectedUserIds = Array.from({ length: 3000 }, (_, index) => index + 1)
  const { list, names, search } = await open({
    selectedUserIds,
    resourceApiType: 'crowd',
    resourceApiParams: {},
    filterSearch: 'filter[name][like]',
  })
  for (let listed = 0; listed < 2000; listed = names().length) {
    if (listed) list().vm.$emit('end')
    await vi.waitFor(() => expect(requestsRunning.value).toBe(0))
    await vi.waitFor(() => expect(names().length).toBeGreaterThanOrEqual(listed + 20))
  }
  expect(new Set(names()).size).toBe(2000)
  expect(list().props('hasMore')).toBe(false)

  // The first two thirds of those who are found are left out.
  await search('alencar alencar')
  await vi.waitFor(() => expect(names()).toHaveLength(20))
})

test('people without a name are found and listed by their e-mail', async () => {
  const { names, search } = await open()
  await search('tatiana.p')
  await search('tatiana.prado')
  await vi.waitFor(() => expect(names()).toEqual(['tatiana.prado@escola.example']))
  expect(asked().map((query) => query['filter[name,email][like]'])).toEqual([undefined, '%tatiana.prado%'])
})

test('a list that fails to load can be asked for again', async () => {
  sample.next({ path: /users$/ }, { status: 500 })
  const { names } = await open()
  await vi.waitFor(() => expect(document.body.textContent).toContain('Não foi possível carregar'))
  button('Tentar novamente').click()
  await vi.waitFor(() => expect(names()).toHaveLength(20))
})

test('what an older request finds is not added to the newer list', async () => {
  sample.next({ path: /users$/ }, { delay: 900 })
  const { names, search } = await open()
  await search('tavares')
  await vi.waitFor(() => expect(names()).toEqual(['Rafael Tavares']))
  await vi.waitFor(() => expect(requestsRunning.value).toBe(0))
  expect(names()).toEqual(['Rafael Tavares'])
})

test('who is ticked stays so through a search, and can be saved once somebody listed is ticked too', async () => {
  const { list, names, search } = await open()
  await vi.waitFor(() => expect(names()).toHaveLength(20))
  const [{ id }] = [...list().props('groups').values()].flat()
  list().vm.$emit('toggle', id)
  await search('tavares')
  await vi.waitFor(() => expect(names()).toEqual(['Rafael Tavares']))
  expect(document.body.textContent).toContain('1 participante selecionado')
  expect(button('Salvar').disabled).toBe(true)
  const [[found]] = list().props('groups').values()
  list().vm.$emit('toggle', found.id)
  await vi.waitFor(() => expect(button('Salvar').disabled).toBe(false))
  expect(document.body.textContent).toContain('2 participantes selecionados')
})

test('a search finds what was pasted with a blank, and ends with the selection', async () => {
  const { list, names, search } = await open()
  await search(' tavares ')
  await vi.waitFor(() => expect(names()).toEqual(['Rafael Tavares']))
  const [[found]] = list().props('groups').values()
  list().vm.$emit('toggle', found.id)
  const clear = await vi.waitFor(() => {
    const icon = document.querySelector<HTMLElement>('[aria-label="Limpar seleção"]')
    expect(icon).not.toBeNull()
    return icon!
  })
  clear.click()
  await vi.waitFor(() => expect(names()).toHaveLength(20))
  expect(document.querySelector('input')!.value).toBe('')
})

test('whoever is refused goes on with what they see: the search, and what it found', async () => {
  const { list, names, search } = await open()
  await search('tavares')
  await vi.waitFor(() => expect(names()).toEqual(['Rafael Tavares']))
  const [[found]] = list().props('groups').values()
  list().vm.$emit('toggle', found.id)
  await vi.waitFor(() => expect(button('Salvar').disabled).toBe(false))
  // The page keeps the dialog open, as it does after a refusal.
  button('Salvar').click()
  await vi.waitFor(() => expect(requestsRunning.value).toBe(0))
  expect([document.querySelector('input')!.value, names()]).toEqual(['tavares', ['Rafael Tavares']])
  expect(button('Salvar').disabled).toBe(false)
})
