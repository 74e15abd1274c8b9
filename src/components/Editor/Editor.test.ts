import { File as NodeFile } from 'node:buffer'
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { saveGroup } from '@/helpers/autosave'
import { requestsRunning } from '@/services/http'
import { sample, signIn } from '../../../testing/setup'
import Editor from './index.vue'

// Nothing is laid out here.
Range.prototype.getBoundingClientRect = () => document.body.getBoundingClientRect()

/** The editor in a page that hands back what it hears. */
function open(value = '') {
  const editor = mount(Editor, {
    attachTo: document.body,
    props: { value, onChangeText: (html: string) => void editor.setProps({ value: html }) },
  })
  const quill = editor.vm.quill!
  return { editor, quill, type: (text: string, index = 0) => quill.insertText(index, text, 'user') }
}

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
  const clip = new Event('paste', { cancelable: true, bubbles: true })
  const getData = (type: string) => (type === 'text/html' ? html : type === 'text/plain' ? 'c' : '')
  quill.root.dispatchEvent(Object.assign(clip, { clipboardData: { getData, files: [] } }))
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
  const picture = new File(['a'], 'a.png', { type: 'image/png' })
  const drop = (...pictures: File[]) => editor.vm.quill!.uploader.upload({ index: 0, length: 0 }, pictures)
  drop(picture, picture)
  drop(picture)
  await vi.waitFor(() => expect(heard).toEqual(['begins', 'ends', 'begins', 'ends']))
  drop(picture, picture)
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

test('a stage that is being finished waits for all pictures, and for the text that they belong to', async () => {
  await signIn('professor')
  const saves = saveGroup()
  const editor = mount(Editor, { attachTo: document.body, global: { provide: { saves } } })
  const sent: string[] = []
  saves.add({ flush: async () => void sent.push(String(editor.emitted('changeText')?.at(-1))), drop() {} })
  const picture = new NodeFile(['a'], 'a.png', { type: 'image/png' }) as unknown as File
  editor.vm.quill!.uploader.upload({ index: 0, length: 0 }, [picture, picture])
  await saves.flush()
  expect(sent).toEqual([expect.stringMatching(/<img.*<img/)])

  sample.next({ path: /upload|signed/ }, { status: 500 })
  editor.vm.quill!.uploader.upload({ index: 0, length: 0 }, [picture])
  await expect(saves.flush()).rejects.toThrow('Não foi possível enviar a imagem.')
})
