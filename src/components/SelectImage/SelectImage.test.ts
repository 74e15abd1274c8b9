import { mount } from '@vue/test-utils'
import { afterEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import { getCoverPicture } from '@/services/covers'
import { gallery } from './gallery'
import SelectImage from './index.vue'

const arte = '/statics/channel/gallery-imagem-arte.png'
const ideia = '/statics/channel/gallery-illustration-07.png'

const radio = (path: string) => document.querySelector<HTMLInputElement>(`input[value="${path}"]`)!
const press = async (text: string) => {
  const controls = [...document.querySelectorAll<HTMLElement>('button, [role=tab]')]
  controls.find((control) => control.textContent!.trim() === text)!.click()
  await nextTick()
}

afterEach(() => {
  document.body.innerHTML = ''
})

test('a cover chosen on one tab is saved from the other', async () => {
  const dialog = mount(SelectImage, { props: { dialogStatus: true } })
  await nextTick()
  await press('Imagens')
  radio(arte).click()
  await press('Ilustrações')
  await press('Salvar')
  expect(dialog.emitted()).toMatchObject({ itemSelected: [[arte]], closeDialog: [[]] })
  expect(Object.keys(dialog.emitted())).toEqual(['itemSelected', 'closeDialog'])
})

test('the cover of the page stays without a choice, and is chosen once it changes', async () => {
  const dialog = mount(SelectImage, { props: { dialogStatus: true, currentImage: arte } })
  await nextTick()
  await press('Salvar')
  await dialog.setProps({ currentImage: ideia })
  expect(radio(ideia).checked).toBe(true)
  await press('Salvar')
  expect(dialog.emitted('itemSelected')).toEqual([[arte], [ideia]])
})

test('every cover has a picture of its own, found by the end of its path alone', () => {
  const paths = [...gallery.illustrations, ...gallery.images].map(({ path }) => path)
  expect(new Set(paths.map(getCoverPicture)).size).toBe(24)
  expect(getCoverPicture('gallery-imagem-arte.png')).toBe(getCoverPicture(arte))
  expect(getCoverPicture('/statics/channel/channel-welcome.png')).toBeTruthy()
})

test.each(['/statics/channel/other.png', '#2B8FBA', '', null])('%j names no picture', (path) => {
  expect(getCoverPicture(path)).toBeUndefined()
})
