import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { frameSandbox } from '@/services/sanitize'
import SafeHtml from './index.vue'

test.each([
  ['<strong>Olá</strong> <img src="/a.png" onerror="alert(1)">', '<strong>Olá</strong> <img src="/a.png">'],
  [
    '<script>alert(1)</' + 'script><p class="ql-align-center">Texto</p>',
    '<p class="ql-align-center">Texto</p>',
  ],
  ['<a href="javascript:alert(1)">x</a>', '<a>x</a>'],
  ['<p style="color: red; position: fixed; inset: 0">x</p>', '<p style="color: red;">x</p>'],
  [
    '<a href="https://a.example" target="_blank">x</a>',
    '<a href="https://a.example" target="_blank" rel="noopener noreferrer">x</a>',
  ],
  ['<a href="#/courses/7">x</a>', '<a href="#/courses/7" rel="noopener noreferrer">x</a>'],
  [
    '<iframe src="javascript:alert(1)"></iframe><iframe src="https://v.example/1"></iframe>',
    `<iframe src="https://v.example/1" sandbox="${frameSandbox}"></iframe>`,
  ],
  [null, ''],
  ['<svg onload="alert(1)"></svg><form action="/x"><input></form>', ''],
])('%s', async (html, expected) => {
  const page = mount(SafeHtml, { props: { html } })
  await vi.waitFor(() => expect(page.element.innerHTML).toBe(expected))
})
