// @vitest-environment jsdom
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { createApp, Fragment, h, nextTick, shallowRef, type App } from 'vue'
import { followTranslation } from './translation'

type Content = (string | ReturnType<typeof h>)[]

const content = shallowRef<Content>([])
const shown = () => document.body.textContent
let app: App

/** As browsers do it: all texts at once, one element within another. */
async function translate() {
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  const found: Text[] = []
  while (texts.nextNode()) found.push(texts.currentNode as Text)
  for (const text of found) {
    if (!text.data.trim() || text.parentElement!.closest('font')) continue
    const [outer, inner] = [document.createElement('font'), document.createElement('font')]
    inner.textContent = text.data.toUpperCase()
    outer.append(inner)
    text.replaceWith(outer)
  }
  await nextTick()
}

async function write(next: Content) {
  content.value = next
  await nextTick()
  await nextTick()
}

beforeAll(followTranslation)
beforeEach(() => {
  app = createApp({ render: () => h('p', content.value) })
  app.mount(document.body)
  return () => app.unmount()
})

const icon = h('i', '+')

test.each<[string, Content, Content, string]>([
  ['changes', ['aberto', ' e mais'], ['fechado', ' e mais'], 'fechado E MAIS'],
  ['is emptied', ['aberto', ' e mais'], ['', ' e mais'], ' E MAIS'],
  ['gets something before it', ['seguir'], [icon, 'seguir'], '+SEGUIR'],
  ['gets something after it', ['seguir'], ['seguir', icon], 'SEGUIR+'],
  ['goes', [h('b', 'um'), ' dois'], [h('b', 'um')], 'UM'],
  ['gives way to something else', ['um', h('b', ' dois')], [icon, h('b', ' dois')], '+ DOIS'],
])('on a translated page a text %s', async (_, before, after, expected) => {
  await write(before)
  await translate()
  await write(after)
  expect(shown()).toBe(expected)
  await translate()
  expect(shown()).toBe(expected.toUpperCase())
  await write(before)
  await translate()
  await write(after)
  expect(shown()).toBe(expected)
})

test('whoever ends the translation has the texts back', async () => {
  await write([icon, 'aberto'])
  const text = document.querySelector('p')!.lastChild!
  await translate()
  document.querySelector('p > font')!.replaceWith(text)
  await nextTick()
  expect(shown()).toBe('+aberto')
  await write([icon, 'fechado'])
  expect(shown()).toBe('+fechado')
})

test('on a translated page a text changes after something beside it has gone', async () => {
  await write(['aberto', h(Fragment, [h('b', '!')])])
  await translate()
  await write(['aberto'])
  expect(shown()).toBe('ABERTO')
  await write(['fechado'])
  expect(shown()).toBe('fechado')
})
