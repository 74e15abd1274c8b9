import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import ProfileIconList from './index.vue'

test.each([
  [7, 'abcde+2'],
  [5, 'abcde'],
  [0, ''],
])('a group of %i people shows as "%s"', (count, shown) => {
  const users = [...'abcdefg'].slice(0, count).map((initial) => ({ name: `${initial}na`, thumbUrl: null }))
  expect(
    mount(ProfileIconList, { props: { users, maxLength: 5 } })
      .text()
      .replace(/\s/g, ''),
  ).toBe(shown)
})

test.each([
  [null, ''],
  [[{ name: null, thumbUrl: null }, { name: 'Ana' }], 'A'],
])('%j from the server shows as "%s"', (users, shown) => {
  expect(mount(ProfileIconList, { props: { users, maxLength: 5 } }).text()).toBe(shown)
})

test('its button lists everybody by name', async () => {
  const users = ['Ana', 'Bia', 'Caio'].map((name) => ({ name, thumbUrl: null }))
  await mount(ProfileIconList, { props: { users, maxLength: 1 }, attachTo: document.body })
    .get('button')
    .trigger('click')
  for (const { name } of users)
    expect(document.querySelector('.user-thumbnails-menu')!.textContent).toContain(name)
})
