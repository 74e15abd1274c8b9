import { File as NodeFile } from 'node:buffer'
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { saveGroup } from '@/helpers/autosave'
import { requestsRunning } from '@/services/http'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'
import Editor from './index.vue'

// Those of the simulated page can't be sent.
globalThis.File = NodeFile as unknown as typeof File
// Nothing is laid out here.
Range.prototype.getBoundingClientRect = () => document.body.getBoundingClientRect()
Element.prototype.animate = () => ({ cancel() {} }) as Animation

/** The editor in a page that hands back what it hears. */
function open(value = '') {
  const editor = mount(Editor, {
    attachTo: document.body,
    props: { value, onChangeText: (html: string) => void editor.setProps({ value: html }) },
  })
  const quill = editor.vm.quill!
  return { editor, quill, type: (text: string, index = 0) => quill.insertText(index, text, 'user') }
}

function paste(field: HTMLElement, html: string, files: File[] = []) {
  const clip = new Event('paste', { cancelable: true, bubbles: true })
  const getData = (type: string) => (type === 'text/html' ? html : type === 'text/plain' ? 'c' : '')
  field.dispatchEvent(Object.assign(clip, { clipboardData: { getData, files } }))
}

/** Where a picture asks for its place in the storage. */
const slots = { path: /uploads$/ }
const photo = (name = 'a.png', type = 'image/png') => new File(['a'], name, { type })

test.each([
  ['a  b ', '<p>a  b </p>'],
  ['a & b', '<p>a &amp; b</p>'],
  ['um\n\ndois', '<p>um</p><p><br></p><p>dois</p>'],
  ['  ', ''],
])('typed text "%s" is stored as %s', (text, html) => {
  const { editor, type } = open()
  type(text)
  expect(editor.emitted('changeText') ?? [['']]).toEqual([[html]])
})

test('a text goes on behind the table that ended it', () => {
  const table = '<table><tbody><tr><td>a</td></tr></tbody></table>'
  const { editor, type, quill } = open(table)
  type('b', quill.getLength() - 1)
  expect(editor.emitted('changeText')).toEqual([[`${table}<p>b</p>`]])
})

const texts = '<h2><strong>a</strong></h2><p><span style="color: rgb(230, 0, 0);">b</span></p>'
const others = {
  img: '<p><img class="ql-img" src="https://a.example/1.png" width="200">c</p>',
  iframe:
    '<iframe class="ql-video" frameborder="0" allowfullscreen="true" src="https://v.example/1"></iframe>',
  table: '<table><tbody><tr><td>d</td></tr></tbody></table>',
}
const tools =
  'Negrito,Itálico,Sublinhado,Citação,Código,Lista numerada,Lista com marcadores,Limpar formatação'

test.each(tools.split(','))('"%s" leaves pictures, videos and tables in the text', async (label) => {
  const { editor, quill } = open(`${texts}${Object.values(others).join('')}<p>fim</p>`)
  await nextTick()
  quill.setSelection(0, quill.getLength())
  await editor.get(`[aria-label="${label}"]`).trigger('click')
  await vi.waitFor(() => expect(editor.emitted('changeText')).toBeTruthy())
  const html = String(editor.emitted('changeText')!.at(-1))
  for (const tag of Object.keys(others)) expect(html.split(`<${tag}`)).toHaveLength(2)
  expect(html).toContain('width="200"')
  if (label === 'Limpar formatação') expect(html).toMatch(/^<p>a<\/p><p>b<\/p>/)
  if (label === 'Código') expect(html).toMatch(/^<pre>a\nb<\/pre>/)
})

test.each([
  ['1.', '<ol><li>a</li></ol>'],
  ['-', '<ul><li>a</li></ul>'],
  ['2.', '<p>2. a</p>'],
  ['[]', '<p>[] a</p>'],
])('"%s" and a blank begin %s', (typed, html) => {
  const { editor, quill, type } = open()
  type(typed)
  quill.setSelection(typed.length)
  const event = new KeyboardEvent('keydown', { key: ' ', cancelable: true, bubbles: true })
  quill.root.dispatchEvent(event)
  if (!event.defaultPrevented) type(' ', typed.length)
  type('a', quill.getLength() - 1)
  expect(editor.emitted('changeText')!.at(-1)).toEqual([html])
})

test.each([
  ['Limpar formatação', 1, 1, '<p>a<img class="ql-img" src="/1.png" width="200">b</p><pre>c</pre>'],
  ['Limpar formatação', 2, 0, '<p>a<img class="ql-img" src="/1.png" width="200">b</p><pre>c</pre>'],
  ['Código', 0, 5, '<p>a<img class="ql-img" src="/1.png" width="200">b</p><pre>c</pre>'],
])('"%s" from %i on, over %i, leaves a picture as it is', async (label, index, length, html) => {
  const { editor, quill } = open(html)
  await nextTick()
  quill.setSelection(index, length)
  await editor.get(`[aria-label="${label}"]`).trigger('click')
  await nextTick()
  await nextTick()
  expect(editor.props('value')).toBe(html)
})

test.each([
  ['<p>b</p><p>a</p>', false],
  ['<blockquote>b</blockquote><blockquote>a</blockquote>', false],
  ['<p>b</p><ul><li>a</li></ul>', false],
  ['<ul><li>b<ul><li>a</li></ul></li></ul>', false],
  ['<ul><li>b</li><li>a</li></ul>', true],
])('the tab key before "a" in %s stays in the text: %s', (html, stays) => {
  const { editor, quill } = open(html)
  quill.setSelection(2)
  const event = new KeyboardEvent('keydown', { key: 'Tab', cancelable: true, bubbles: true })
  quill.root.dispatchEvent(event)
  expect(event.defaultPrevented).toBe(stays)
  expect(Boolean(editor.emitted('changeText'))).toBe(stays)
})

test('a picture that comes into code makes its line plain text', () => {
  const { editor, quill } = open('<pre>a\nb</pre><p><img class="ql-img" src="/1.png">c</p>')
  quill.deleteText(3, 1, 'user')
  quill.insertEmbed(1, 'image', '/2.png', 'user')
  expect(editor.emitted('changeText')!.at(-1)).toEqual([
    '<p>a<img class="ql-img" src="/2.png"></p><p>b<img class="ql-img" src="/1.png">c</p>',
  ])
})

test.each([
  ['<!--editor--><p>c<img class="ql-img" src="/1.png"></p>', '<p>abc<img class="ql-img" src="/1.png"></p>'],
  ['<p>c<img src="https://a.example/1.png"></p>', '<pre>abc</pre>'],
])('%s comes into code', (html, result) => {
  const { editor, quill } = open('<pre>ab</pre>')
  quill.setSelection(2)
  paste(quill.root, html)
  expect(editor.emitted('changeText')!.at(-1)).toEqual([result])
})

test('a tool that waits for the next letter leaves no mark in the text', () => {
  const { editor, quill } = open('<p>ab</p>')
  quill.setSelection(1)
  quill.format('bold', true, 'user')
  quill.format('blockquote', true, 'user')
  expect(String(editor.emitted('changeText')!.at(-1))).not.toContain('ql-cursor')
})

test('a page hears of the end of each upload, though the editor goes meanwhile', async () => {
  const heard: string[] = []
  const editor = mount(Editor, {
    attachTo: document.body,
    props: {
      onUploadingImage: () => void heard.push('begins'),
      onImageUploaded: () => void heard.push('ends'),
      onChangeText: () => void heard.push('changes'),
    },
  })
  const drop = (...pictures: File[]) => editor.vm.quill!.uploader.upload({ index: 0, length: 0 }, pictures)
  drop(photo())
  drop(photo())
  await vi.waitFor(() => expect(heard).toEqual(['begins', 'ends', 'begins', 'ends']))
  sample.next(slots, { delay: 500 })
  drop(photo(), photo())
  await vi.waitFor(() => expect(heard).toHaveLength(5))
  editor.unmount()
  await vi.waitFor(() => expect(requestsRunning.value).toBe(0))
  await nextTick()
  expect(heard.slice(4)).toEqual(['begins', 'ends'])
})

test('a text that was emptied is empty', () => {
  const { editor, quill } = open('<p>Olá</p>')
  quill.deleteText(0, 3, 'user')
  expect(editor.emitted('changeText')).toEqual([['']])
})

const kept = [
  '<p>a  b</p><p><br></p><p> c</p>',
  '<p><strong>a</strong> <em>b</em> <u>c</u> <s>d</s> <code>e</code> f<sub>2</sub></p>',
  '<p><span style="color: rgb(230, 0, 0);">a</span><span class="ql-size-large">b</span></p>',
  '<h1>a</h1><h4 class="ql-align-center">b</h4><blockquote>c</blockquote><p class="ql-indent-1">d</p>',
  '<ol><li>a<ul><li>b<ul><li>c</li></ul></li><li>d</li></ul></li><li>e</li></ol><ul><li>f</li></ul>',
  '<ul><ul><li>a</li></ul><li>b</li></ul>',
  '<pre>a\n  b  c\n\nd</pre><p>e</p><pre>f</pre>',
  '<p><a href="http://a.example/?b=1&amp;c" rel="noopener noreferrer" target="_blank">a</a></p>',
  '<p><img class="ql-img" src="https://a.example/1.png" width="200">a</p>',
  '<p>a</p><iframe class="ql-video" frameborder="0" allowfullscreen="true" src="https://v.example/1"></iframe><p>b</p>',
  '<table><tbody><tr><th colspan="2">a  b</th></tr><tr><td>c</td><td><p>d</p><p>e</p></td></tr></tbody></table><p>f</p>',
  '<p>a</p><hr><p>b</p>',
]

test.each(kept)('%s is still there after a change elsewhere', (html) => {
  const { editor, type, quill } = open(`${html}<p>fim</p>`)
  expect(editor.emitted('changeText')).toBeUndefined()
  type('!', quill.getLength() - 1)
  expect(editor.emitted('changeText')).toEqual([[`${html}<p>fim!</p>`]])
})

test.each([
  // Lists as they were written once
  ['<ol><li>a</li><li class="ql-indent-1">b</li></ol>', '<ol><li>a<ol><li>b</li></ol></li></ol>'],
  ['<pre class="ql-syntax" spellcheck="false">a\nb</pre>', '<pre>a\nb</pre>'],
  ['<p>\n  a\n  b&nbsp;c\n</p>', '<p>a b c</p>'],
  ['<p><span class="ql-emojiblot">\ufeff<span>❤</span>\ufeff</span> a</p>', '<p>❤ a</p>'],
  ['<div>a</div>b', '<p>a</p><p>b</p>'],
  [
    '<p>a<img src="https://a.example/1.png"></p>',
    '<p>a<img class="ql-img" src="https://a.example/1.png"></p>',
  ],
  ['<p onclick="a()">a<script>b</' + 'script></p>', '<p>a</p>'],
])('%s becomes %s once the text is changed', (older, html) => {
  const { editor, type, quill } = open(`${older}<p>fim</p>`)
  type('!', quill.getLength() - 1)
  expect(editor.emitted('changeText')).toEqual([[`${html}<p>fim!</p>`]])
})

test('what the page hands back leaves the cursor where it is, and a new text takes the place of the old', async () => {
  const { editor, quill, type } = open('<p>abc</p>')
  quill.setSelection(2, 0, 'silent')
  type('x')
  await nextTick()
  expect(quill.getSelection()?.index).toBe(3)
  await editor.setProps({ value: '<p>Outro</p>' })
  expect(quill.getText()).toBe('Outro\n')
  expect(editor.emitted('changeText')).toHaveLength(1)
  quill.history.undo()
  expect(quill.getText()).toBe('Outro\n')
})

test('pasted markup keeps its structure, not its looks', () => {
  const { editor, quill } = open()
  const html = `<style>p { color: red }</style><h2 class="fullscreen" style="color: red; font-size: 40px">a</h2>
    <p style="background: #fff"><b>b</b> <a href="javascript:alert(1)">c</a><img src="file:///c.png" onerror="x()"></p>`
  quill.clipboard.onPaste({ index: 0, length: 0 }, { html, text: 'a' })
  expect(editor.emitted('changeText')?.at(-1)).toEqual([
    '<h2>a</h2><p><strong>b</strong> <a href="about:blank" rel="noopener noreferrer" target="_blank">c</a></p>',
  ])
})

/** Its host sends the text as soon as nothing is missing in it. */
async function openWithHost() {
  await signIn('professor')
  const saves = saveGroup()
  const editor = mount(Editor, { attachTo: document.body, global: { provide: { saves } } })
  const add = (...files: File[]) => editor.vm.quill!.uploader.upload({ index: 0, length: 0 }, files)
  const send = async () => {
    await saves.flush()
    return String(editor.emitted('changeText')?.at(-1))
  }
  return { editor, saves, add, send }
}

test('whoever sends a text waits for its pictures, and hears of those that failed until that is settled', async () => {
  const { editor, saves, add, send } = await openWithHost()
  const isReloadAsked = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
  add(photo(), photo())
  editor.vm.quill!.insertText(1, 'a', 'user')
  expect(isReloadAsked()).toBe(true)
  expect(await send()).toMatch(/^<p><img[^>]* src="http[^>]*>a<img[^>]*><\/p>$/)
  expect(isReloadAsked()).toBe(false)

  sample.next(slots, { status: 500 })
  add(photo('b.png'))
  await expect(send()).rejects.toThrow('Não foi possível enviar a imagem.')
  add(photo())
  await expect(send()).rejects.toThrow()
  const press = (label: string) =>
    editor
      .findAll('[role=alert] button')
      .find((button) => button.text() === label)!
      .trigger('click')
  await press('Tentar novamente')
  expect(await send()).toContain('b.png')

  sample.next(slots, { status: 500 })
  add(photo())
  await vi.waitFor(() => expect([saves.isWaiting(), saves.isUnsaved()]).toEqual([false, true]))
  await nextTick()
  await press('Desistir')
  expect((await send()).match(/<img/g)).toHaveLength(4)
})

test('a picture that fails while another page is on screen is still to be settled', async () => {
  await signIn('professor')
  const saves = saveGroup()
  const template = '<keep-alive><editor v-if="isShown" /></keep-alive>'
  const page = mount(
    { components: { Editor }, data: () => ({ isShown: true }), template },
    { attachTo: document.body, global: { provide: { saves } } },
  )
  sample.next(slots, { status: 500 })
  page.findComponent(Editor).vm.quill!.uploader.upload({ index: 0, length: 0 }, [photo()])
  await page.setData({ isShown: false })
  await saves.settle()
  expect(saves.isUnsaved()).toBe(true)
})

test('pictures have failed when their host hands in another text meanwhile, and can stand at its end', async () => {
  const { editor, add, send } = await openWithHost()
  sample.next(slots, { delay: 500 })
  add(photo('a.png'), photo('b.png'))
  await vi.waitFor(() => expect(editor.emitted('uploadingImage')).toBeTruthy())
  await editor.setProps({ value: '<p>b</p>' })
  await expect(send()).rejects.toThrow('Não foi possível enviar a imagem.')
  await vi.waitFor(() => expect(editor.emitted('imageUploaded')).toEqual([[false]]))
  await editor.get('[role=alert] button').trigger('click')
  expect(await send()).toMatch(/^<p>b<img[^>]*a\.png"><img[^>]*b\.png"><\/p>$/)
})

test('nobody waits for a picture that was taken out, and a step back brings it again', async () => {
  const { editor, saves, add, send } = await openWithHost()
  const quill = editor.vm.quill!
  sample.next(slots, { delay: 500 })
  add(photo())
  quill.history.cutoff()
  quill.deleteText(0, 1, 'user')
  await nextTick()
  expect(saves.isWaiting()).toBe(false)
  await vi.waitFor(() => expect(editor.emitted('imageUploaded')).toEqual([[false]]))
  quill.history.undo()
  expect(await send()).toMatch(/<img/)
  quill.history.undo()
  expect(await send()).toBe('')
})

const outside = '<img src="file:///C:/clip_image002.png">'
test.each([
  [
    'a picture alone',
    `<p>${outside}<o:p>&nbsp;</o:p></p>`,
    [photo()],
    /^<p><img[^>]* src="http[^>]*><\/p>$/,
    '',
  ],
  ['a text with its pictures', `<p>a${outside}</p>`, [photo()], /^<p>a<\/p>$/, 'com o botão "Imagem"'],
  [
    'a picture written out',
    '<p>a<img src="data:image/png;base64,AAAA"></p>',
    [],
    /^<p>a<img[^>]* src="http[^>]*><\/p>$/,
    '',
  ],
  [
    'files of other kinds',
    '',
    [photo('a.heic', 'image/heic'), photo()],
    /^<p><img[^>]*><\/p>$/,
    'PNG, JPEG, GIF',
  ],
])('pasted: %s', async (_, html, files, result, alert) => {
  const { editor, send } = await openWithHost()
  rootStore.commit('setAlerts', [])
  paste(editor.vm.quill!.root, html, files)
  expect(await send()).toMatch(result)
  expect(rootStore.getters.getAlerts.map((one) => one.html).join()).toContain(alert)
  expect(rootStore.getters.getAlerts).toHaveLength(alert ? 1 : 0)
})
