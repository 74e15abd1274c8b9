import { mount } from '@vue/test-utils'
import { File as NodeFile } from 'node:buffer'
import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../testing/setup'
import SmallFileUploadMixin from './SmallFileUploadMixin'

const MB = 1024 * 1024
// The one that requests can carry: jsdom has another.
const fileOf = (name: string, type = 'image/png', size = 8) =>
  new NodeFile([new Uint8Array(size)], name, { type }) as unknown as File
const open = () => mount({ mixins: [SmallFileUploadMixin], template: '<i />' }).vm as unknown as Uploader
type Uploader = InstanceType<typeof SmallFileUploadMixin>

beforeEach(() => signIn('professor'))

test('a file can be read where its upload says', async () => {
  const address = await open().upload(fileOf('árvore 1.png'))
  expect(address).not.toContain('?')
  const response = await fetch(address)
  expect([response.headers.get('Content-Type'), (await response.blob()).size]).toEqual(['image/png', 8])
})

test('two uploads at once keep their own addresses', async () => {
  sample.next({ path: /uploads$/ }, { delay: 50 })
  const page = open()
  const files = await Promise.all([page.upload(fileOf('a.png')), page.upload(fileOf('b.png'))])
  expect(files.map((address) => address.split('/').at(-1))).toEqual(['a.png', 'b.png'])
  expect(page.uploading).toBe(false)
})

test('a failed upload can be tried again', async () => {
  sample.next({ path: /uploads$/ }, { status: 500 })
  const page = open()
  await expect(page.upload(fileOf('a.png'))).rejects.toThrow('Não foi solicitar o upload.')
  expect([rootStore.getters.isUploadInProgress, rootStore.getters.getUploadStatus]).toEqual([false, 5])
  await expect(page.upload(fileOf('a.png'))).resolves.toMatch(/a\.png$/)
})

test.each([
  ['no file', [], {}, 'Não foi possível identificar o arquivo selecionado.'],
  ['a large file', [fileOf('a.png', 'image/png', 20 * MB + 1)], {}, 'Selecione um arquivo de até 20 MB'],
  [
    'one too large here',
    [fileOf('a.png', 'image/png', MB + 1)],
    { maxMb: 1 },
    'Selecione um arquivo de até 1 MB',
  ],
  [
    'another name',
    [fileOf('a.PDF')],
    { fileExt: ['pdf'] },
    'O formato do arquivo selecionado não é suportado.',
  ],
  [
    'another type',
    [fileOf('a.png')],
    { fileType: 'audio' },
    'O formato do arquivo selecionado não é suportado.',
  ],
])('refuses %s in words', async (_, files, checks, text) => {
  const event = { target: { files } } as unknown as Event
  const asked = sample.requests.length
  await expect(open().handleChangeEvent(event, checks)).rejects.toThrow(text)
  expect(sample.requests).toHaveLength(asked)
})
