// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { createApp, nextTick, ref } from 'vue'
import { followTranslation } from './translation'

/** As browsers do it. */
function translate(text: ChildNode) {
  const font = document.createElement('font')
  font.textContent = `translated: ${text.textContent}`
  text.replaceWith(font)
}

test('a text that changes on a translated page is seen, and can be translated anew', async () => {
  const state = ref('aberto')
  followTranslation()
  createApp({ render: () => [state.value, ' e mais'] }).mount(document.body)
  const shown = () => document.body.textContent
  const text = () => [...document.body.childNodes].find((node) => node.textContent === state.value)!
  for (const next of ['fechado', 'arquivado']) {
    translate(text())
    await nextTick()
    expect(shown()).toBe(`translated: ${state.value} e mais`)
    state.value = next
    await nextTick()
    await nextTick()
    expect(shown()).toBe(`${next} e mais`)
  }
})
