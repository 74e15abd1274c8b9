import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import ImageUploader from './index.vue'

test.each([
  ['a picture', { currentImage: '/a.png' }, ['Remover a imagem', 'Escolher uma imagem']],
  ['no picture', { currentImage: '' }, ['Escolher uma imagem']],
  ['a picture only to be seen', { currentImage: '/a.png', disabled: true }, []],
])('%s offers what can be done with it', (_, props, actions) => {
  const tile = mount(ImageUploader, { props: { resultWidth: 200, resultHeight: 200, ...props } })
  expect(tile.findAll('button').map((button) => button.attributes('aria-label'))).toEqual(actions)
})
