import { useVuelidate } from '@vuelidate/core'
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'

const host = (template: string, data: object) => mount({ template, data: () => data })

test('links stand in a text, whatever it becomes', async () => {
  const page = host('<p v-linkified>{{ text }}<b>!</b> {{ rest }}</p>', {
    text: 'Veja https://a.example/x?y=1. E www.b.com.br',
    rest: `<i> ${location.origin}/logout`,
  })
  const links = () => page.findAll('a').map((link) => link.attributes('href'))
  await vi.waitFor(() => expect(links()).toEqual(['https://a.example/x?y=1', 'http://www.b.com.br']))
  expect(page.text()).toContain('Veja https://a.example/x?y=1. E www.b.com.br! <i>')
  await page.setData({ text: 'Agora https://c.example' })
  await vi.waitFor(() => expect(links()).toEqual(['https://c.example']))
  expect(page.text()).toContain('Agora https://c.example! <i>')
})

test.each([
  ['copies the text', async () => {}, ['https://a.example', 'copied']],
  ['tells of a refusal', () => Promise.reject(new Error('refused')), ['https://a.example', 'refused']],
])('a click %s', async (_, writeText, expected) => {
  const told: string[] = []
  vi.stubGlobal('navigator', {
    clipboard: { writeText: (text: string) => (told.push(text), writeText()) },
  })
  const page = host(
    '<button v-clipboard:copy="text" v-clipboard:success="tell" v-clipboard:error="tell" />',
    { text: 'old', tell: (error?: Error) => told.push(error?.message ?? 'copied') },
  )
  await page.setData({ text: 'https://a.example' })
  await page.trigger('click')
  await vi.waitFor(() => expect(told).toEqual(expected))
  vi.unstubAllGlobals()
})

test('a component keeps the rules of its mixin, and its own win', () => {
  const isLong = (text: string) => text.length > 3
  const refuse = () => false
  const Form = defineComponent({
    mixins: [{ validations: { name: { refuse }, email: { isLong } } }],
    setup: () => ({ v$: useVuelidate() }),
    data: () => ({ name: 'Ana', email: 'a@b', isStrict: true }),
    validations() {
      return { name: this.isStrict ? {} : { refuse } }
    },
    render: () => null,
  })
  const { v$ } = mount(Form).vm
  expect([v$.name.$invalid, v$.email.$invalid]).toEqual([false, true])
})
