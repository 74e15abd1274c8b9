import { mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import SearchInputFabButton from '@/components/SearchInputFabButton/index.vue'
import SearchInput from './index.vue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const attachTo = document.body
const isOpen = (search: VueWrapper) => search.find('.search-active').exists()

async function leave(search: VueWrapper) {
  search.get('input').element.blur()
  vi.advanceTimersByTime(1)
  await nextTick()
}

test('letters typed one after the other are one search', async () => {
  const search = mount(SearchInputFabButton)
  await search.get('button').trigger('click')
  for (const text of ['a', 'an', 'ana']) {
    vi.advanceTimersByTime(500)
    await search.get('input').setValue(text)
  }
  vi.advanceTimersByTime(599)
  expect(search.emitted('update:modelValue')).toEqual([['']])
  vi.advanceTimersByTime(1)
  expect(search.emitted('update:modelValue')).toEqual([[''], ['ana']])
})

test('the round button begins a new search, whatever was still being typed', async () => {
  const search = mount(SearchInputFabButton, { attachTo })
  await search.get('button').trigger('click')
  await search.get('input').setValue('abc')
  await search.get('button').trigger('click')
  vi.runAllTimers()
  expect(search.emitted('update:modelValue')).toEqual([[''], ['']])
  expect(search.get('input').element).toBe(document.activeElement)
  expect(search.get('input').element.value).toBe('')

  await leave(search)
  expect(isOpen(search)).toBe(false)
  expect(search.emitted('hideInputSearch')).toHaveLength(1)
})

test('a search emptied and left at once is reported before it folds away', async () => {
  const heard: string[] = []
  const search = mount(SearchInputFabButton, {
    attachTo,
    props: {
      'onUpdate:modelValue': (text: string) => heard.push(`"${text}"`),
      onHideInputSearch: () => heard.push('hidden'),
    },
  })
  await search.get('button').trigger('click')
  await search.get('input').setValue('ana')
  vi.advanceTimersByTime(600)
  await search.get('input').setValue('')
  await leave(search)
  expect(heard).toEqual(['""', '"ana"', '""', 'hidden'])
})

test('a text from the page is shown without an event', async () => {
  const search = mount(SearchInputFabButton, { props: { search: 'ana' } })
  await search.get('input').setValue('anab')
  await search.setProps({ search: 'bruno' })
  vi.runAllTimers()
  expect(search.get('input').element.value).toBe('bruno')
  expect(search.emitted('update:modelValue')).toBeUndefined()
})

test.each([
  { startOpen: false, text: '', opened: false },
  { startOpen: false, text: 'ana', opened: true },
  { startOpen: true, text: '', opened: true },
])('$startOpen as startOpen with "$text" in it, a search that is left is open: $opened', async (row) => {
  const search = mount(SearchInput, { attachTo, props: { startOpen: row.startOpen } })
  if (row.startOpen) search.get('input').element.focus()
  else await search.get('button').trigger('click')
  expect(isOpen(search)).toBe(true)
  await search.get('input').setValue(row.text)
  await leave(search)
  expect(isOpen(search)).toBe(row.opened)
})

test('Escape empties a search before it closes the dialog around it', async () => {
  const heard = vi.fn()
  const search = mount(SearchInputFabButton, { attachTo, attrs: { onKeyup: heard } })
  await search.get('button').trigger('click')
  const field = search.get('input')
  await field.setValue('ana')
  await field.trigger('keydown', { key: 'Escape' })
  // As the browser does.
  await field.setValue('')
  await field.trigger('keyup', { key: 'Escape' })
  expect(heard).not.toHaveBeenCalled()
  await field.trigger('keydown', { key: 'Escape' })
  await field.trigger('keyup', { key: 'Escape' })
  expect(heard).toHaveBeenCalledOnce()
})
