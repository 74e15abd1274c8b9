import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import EmptyCreate from './index.vue'

test('its button is no click on the card that it stands in', async () => {
  const onCard = vi.fn()
  const onClickButton = vi.fn()
  const card = mount({
    components: { EmptyCreate },
    methods: { onCard, onClickButton },
    template:
      '<div @click="onCard"><empty-create button-title="Criar" @on-click-button="onClickButton" /></div>',
  })
  await card.get('button').trigger('click')
  expect(onClickButton).toHaveBeenCalledOnce()
  expect(onCard).not.toHaveBeenCalled()
})
