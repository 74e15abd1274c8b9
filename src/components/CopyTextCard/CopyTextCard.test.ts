import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import CopyTextCard from './index.vue'

test.each([
  [true, 'success', 'Link do convite copiado com sucesso.'],
  [false, 'error', 'Erro ao copiar link do convite.'],
])(
  'when the clipboard takes the text: %j, one alert says so and the card closes',
  async (works, context, html) => {
    const writeText = vi.fn(async () => {
      if (!works) throw new Error('not allowed')
    })
    vi.stubGlobal('navigator', { clipboard: { writeText } })
    const alerts = vi.spyOn(rootStore, 'dispatch')
    const props = { title: 'Compartilhar', subtitle: '', textToCopy: 'https://horizonte.example' }
    const card = mount(CopyTextCard, { props })
    await card.findAll('button')[1].trigger('click')
    await flushPromises()
    expect(writeText).toHaveBeenCalledWith(props.textToCopy)
    expect(alerts.mock.calls).toEqual([['newAlert', { context, html }]])
    expect(card.emitted('closeDialog')).toHaveLength(1)
    alerts.mockRestore()
  },
)
