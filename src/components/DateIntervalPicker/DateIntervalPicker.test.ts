import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import DateIntervalPicker from './index.vue'

const open = () => {
  const picker = mount(DateIntervalPicker, {
    props: { startWithDate: '2019-06-10', endWithDate: '2019-06-20' },
    attachTo: document.body,
  })
  const [start, end] = picker.findAll('input')
  return { picker, start, end, shown: () => [start, end].map(({ element }) => element.value) }
}

/** The calendar in view is the last one: one that closes stays for a moment. */
const buttons = () => [...[...document.querySelectorAll('.q-menu')].at(-1)!.querySelectorAll('button')]
const find = (text: string) => buttons().find(({ textContent }) => textContent === text)
const press = async (text: string) => {
  await vi.waitFor(() => expect(find(text)).toBeTruthy())
  find(text)!.click()
  await nextTick()
}

afterEach(() => {
  document.body.innerHTML = ''
})

test('a day counts once it is saved', async () => {
  const { picker, start, shown } = open()
  await start.trigger('click')
  await press('12')
  expect(shown()).toEqual(['12/06/2019', '20/06/2019'])
  expect(picker.emitted()).not.toHaveProperty('startDateChanged')
  // Twice, as a double click does.
  const save = find('Salvar')!
  save.click()
  save.click()
  expect(picker.emitted('startDateChanged')).toEqual([['2019-06-12']])

  await start.trigger('click')
  await press('13')
  await press('Cancelar')
  expect(shown()[0]).toBe('12/06/2019')
})

test.each([
  [null, ''],
  ['2019-06-05', '05/06/2019'],
])('what the page gives afterwards, %s, takes the place of the saved day', async (startWithDate, day) => {
  const { picker, start, shown } = open()
  await start.trigger('click')
  await press('12')
  await press('Salvar')
  await picker.setProps({ startWithDate })
  await start.trigger('click')
  await press('Cancelar')
  expect(shown()[0]).toBe(day)
})

test('opening the other day takes back what was not saved', async () => {
  const { picker, start, end, shown } = open()
  await start.trigger('click')
  await press('12')
  await end.trigger('click')
  expect(shown()).toEqual(['10/06/2019', '20/06/2019'])
  await press('Salvar')
  expect(picker.emitted()).toMatchObject({ endDateChanged: [['2019-06-20']] })
  expect(picker.emitted()).not.toHaveProperty('startDateChanged')
})

test('Escape closes the calendar alone; what lies below hears of the next one', async () => {
  const heard = vi.fn()
  window.addEventListener('keyup', heard)
  const { start, shown } = open()
  await start.trigger('click')
  await press('12')
  for (const times of [0, 1]) {
    // The focus can be anywhere.
    document.body.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', bubbles: true }))
    await nextTick()
    expect([shown()[0], heard.mock.calls.length]).toEqual(['10/06/2019', times])
  }
  window.removeEventListener('keyup', heard)
})

test.each([
  ['start', 'before the last one', '1', '19'],
  ['end', 'after the first one', '11', '30'],
] as const)('the %s day lies %s', async (side, _, first, last) => {
  await open()[side].trigger('click')
  await vi.waitFor(() => expect(find(first)).toBeTruthy())
  const days = buttons().filter(({ textContent }) => /^\d{1,2}$/.test(textContent))
  expect([days[0], days.at(-1)].map((day) => day!.textContent)).toEqual([first, last])
})
