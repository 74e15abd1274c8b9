import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { settings } from '@/platform/settings'
import { frameSandbox } from '@/services/writtenAddresses'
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
    '<iframe src="javascript:alert(1)"></iframe><iframe src="https://www.youtube.com/embed/a-1?rel=0"></iframe>',
    `<iframe src="https://www.youtube.com/embed/a-1?rel=0" sandbox="${frameSandbox}"></iframe>`,
  ],
  ['<p style="height: 9000px;">x</p><img style="height: 20px;">', '<p>x</p><img style="height: 20px;">'],
  [
    '<table style="height: 9000px;"><tbody><tr><td height="9000">x</td></tr></tbody></table><hr style="height: 9000px;">',
    '<div class="rich-text-table" role="group" aria-label="Tabela"><table><tbody><tr><td>x</td></tr></tbody></table></div><hr>',
  ],
  [`<p>a</p>${'<p><br></p>'.repeat(99)}<p>b</p>`, `<p>a</p>${'<p><br></p>'.repeat(3)}<p>b</p>`],
  [null, ''],
  ['<svg onload="alert(1)"></svg><form action="/x"><input></form>', ''],
])('%s', async (html, expected) => {
  const page = mount(SafeHtml, { props: { html } })
  await vi.waitFor(() => expect(page.element.innerHTML).toBe(expected))
})

Object.assign(settings, { PLAYER_HOSTS: 'videos.rede.example,videos.escola.example' })

test.each([
  ['https://player.vimeo.com/video/9?h=a1', ''],
  ['https://drive.google.com/file/d/1a-B_c/preview', ''],
  ['https://videos.escola.example/9', ''],
  ['https://padlet.com/turma', 'Conteúdo de padlet.com'],
  // From there a link leads on to any page.
  ['https://www.youtube.com/redirect?q=https://evil.example/embed/a', 'Conteúdo de www.youtube.com'],
  ['https://www.youtube.com/embed/../redirect?q=https://evil.example', 'Conteúdo de www.youtube.com'],
  ['https://www.youtube.com@evil.example/embed/a', 'Conteúdo de evil.example'],
])('the frame of %s says "%s"', async (address, source) => {
  const page = mount(SafeHtml, { props: { html: `<p><iframe src="${address}"></iframe></p>` } })
  await vi.waitFor(() => expect(page.find('p iframe').attributes('src')).toBe(address))
  expect(page.text()).toBe(source)
})
