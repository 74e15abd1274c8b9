import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import CopyTextCard from './index.vue'

const textToCopy = 'https://horizonte.example'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['takes', { context: 'success', html: 'Link do convite copiado com sucesso.' }, [textToCopy]],
  ['refuses', { context: 'error', html: 'Erro ao copiar link do convite.' }, []],
])(
  'when the clipboard %s the text, one alert says so and the card closes',
  async (answer, alert, expected) => {
    const copied: string[] = []
    const writeText = async (text: string) => {
      if (answer === 'refuses') throw new Error('not allowed')
      copied.push(text)
    }
    vi.stubGlobal('navigator', { clipboard: { writeText } })
    rootStore.commit('setAlerts', [])
    const card = mount(CopyTextCard, { props: { title: 'Compartilhar', subtitle: '', textToCopy } })
    await card.findAll('button')[1].trigger('click')
    await flushPromises()
    expect(copied).toEqual(expected)
    expect(rootStore.getters.getAlerts).toMatchObject([alert])
    expect(card.emitted('closeDialog')).toHaveLength(1)
  },
)
