/*
 * Checks the rules for a queued video through functions that take an item and, where it matters,
 * the device; nothing is really sent. They cover which provider takes it, whether two uploads are
 * the same, what it comes back as when restored, and what its row and style show. The status
 * decides most of this, but the place, the file path and flags such as `hasArrived` can change the
 * outcome within one status.
 */
import { expect, test } from 'vitest'
import {
  canPause,
  createUploadItem,
  getUploadRow,
  getUploadStyle,
  isResumable,
  isSamePlace,
  isSameUpload,
  isVideoFile,
  needsFile,
  needsPage,
  restoreUpload,
  type UploadQueueItem,
} from './uploads'

const MB = 1024 * 1024
const evidence = { id: 7, type: 'evidence', action: 'evidence/saveVideos' } as const
const file = { name: 'video.mov', size: 10 * MB, type: 'video/quicktime' }
/**
 * Overrides are laid over a freshly created item, so a test can put it into any state directly.
 * The spread is shallow: a `relationship` given here replaces the whole one, which is why rows
 * repeat `...evidence`.
 */
const upload = (fields: Partial<UploadQueueItem> = {}) => ({
  ...createUploadItem(file, { relationship: evidence, institutionId: 1 }),
  ...fields,
})

// Case doesn't matter, and the last ending decides: "aula.mp4.txt" is no video.
test.each([
  ['AULA.MP4', true],
  ['aula.dlvx', true],
  ['aula.divx', false],
  ['aula', false],
  ['aula.mp4.txt', false],
])('%s is a video: %s', (name, isVideo) => expect(isVideoFile(name)).toBe(isVideo))

// The type of the place picks the provider when the item is created; an upload without a place
// goes to `aws`, like evidence.
test.each([
  [undefined, 'aws'],
  [evidence, 'aws'],
  [{ ...evidence, type: 'channel' }, 'vimeo'],
  [{ ...evidence, type: 'course' }, 'vimeo'],
] as const)('what goes to %o is taken by %s', (relationship, provider) =>
  expect(createUploadItem(file, { relationship }).provider).toBe(provider),
)

// While a video is transcoding, its place makes the difference: with a relationship the page is
// still needed, with `null`, the portfolio, it isn't. The first column serves only the title.
test.each([
  ['is being sent to the portfolio', { status: 'uploading', relationship: null }, true],
  ['was paused', { status: 'paused' }, true],
  ['is processed for its place', { status: 'transcoding' }, true],
  ['is processed for the portfolio', { status: 'transcoding', relationship: null }, false],
  ['has failed', { status: 'error' }, false],
  ['waits for its file', { status: 'interrupted' }, false],
  ['was turned away by its place', { status: 'finished', isTurnedAway: true }, false],
] as const)('a video that %s needs the page: %s', (_, fields, isNeeded) =>
  expect(needsPage(upload(fields))).toBe(isNeeded),
)

// Ids match across text and number, "7" with 7 and "1" with 1. Each later row changes a single
// property, and that alone makes it another upload.
test.each([
  ['the same file for the same place', { institutionId: '1', relationship: { ...evidence, id: '7' } }, true],
  ['another place', { relationship: { ...evidence, id: 8 } }, false],
  ['the portfolio', { relationship: null }, false],
  ['another institution', { institutionId: 2 }, false],
  ['a file of another size', { fileSize: 1 }, false],
] as const)('%s is the same upload: %s', (_, fields, isSame) =>
  expect(isSameUpload(upload(), upload(fields))).toBe(isSame),
)

// The address alone doesn't settle it: two known channel ids must agree, but an unknown one is no
// contradiction.
test.each([
  [5, 5, true],
  [5, 6, false],
  [undefined, 6, true],
])('%s and %s under one address are one channel: %s', (one, other, isSame) => {
  const place = (channelId?: number) =>
    ({ type: 'channel', id: 'planejamento', data: { channelId } }) as const
  expect(isSamePlace(place(one), place(other))).toBe(isSame)
})

test('files without a size are never the same: phones call each of them "video.mov"', () => {
  // Name, place and institution all agree here, so the missing size alone keeps them apart.
  expect(isSameUpload(upload({ fileSize: null }), upload({ fileSize: null }))).toBe(false)
})

// A waiting upload comes back interrupted and asks for its file, while one with a `fileFullPath`
// is interrupted without asking. One that has arrived but has no `videoId` returns as uploading.
// Errors stay errors.
test.each([
  ['waiting', {}, 'interrupted', true],
  ['uploading', { fileFullPath: '/aula.mov' }, 'interrupted', false],
  ['error', { fileFullPath: '/aula.mov' }, 'error', false],
  ['waiting', { hasArrived: true }, 'uploading', false],
  ['error', {}, 'error', false],
  ['error', { hasArrived: true, videoId: 3 }, 'error', false],
  ['transcoding', { hasArrived: true, videoId: 3 }, 'transcoding', false],
] as const)('%s with %o comes back as %s', (status, fields, restored, asksForFile) => {
  const item = restoreUpload(upload({ status, ...fields }))
  // Pausing is refused in every row, even for the item that returns as uploading, since its file
  // has already arrived.
  expect([item.status, needsFile(item), canPause(item)]).toEqual([restored, asksForFile, false])
})

// A browser can resume unless the upload failed. Android needs the `awsUploadId` first, and an
// iPhone can't even with one.
test.each([
  ['a browser', { isShell: false, isIos: true }, {}, true],
  ['a browser after an error', { isShell: false, isIos: false }, { status: 'error' }, false],
  ['Android before it knows the upload', { isShell: true, isIos: false }, {}, false],
  ['Android', { isShell: true, isIos: false }, { awsUploadId: 'a' }, true],
  ['an iPhone', { isShell: true, isIos: true }, { awsUploadId: 'a' }, false],
] as const)('%s can stop and go on: %4$s', (_, device, fields, can) =>
  expect(isResumable(upload(fields), device)).toBe(can),
)

test('only what is being sent tells its figures', () => {
  const figures = { bytesUploaded: 5 * MB, bytesTotal: 10 * MB, transferRate: '1 MB/s', progress: 50 }
  const style = getUploadStyle(upload({ status: 'uploading', ...figures }))
  expect(style).toMatchObject({ speed: '1 MB/s', progress: '50%', bgClass: 'bg-primary-600' })
  // The no-break spaces are swapped for ordinary ones so that the text can be compared as it
  // reads.
  expect(style.size!.replaceAll('\u00a0', ' ')).toBe('<strong>5 MB</strong> de <strong>10 MB</strong>')
  const begun = getUploadRow(upload({ status: 'uploading', ...figures, bytesUploaded: 0 }))
  expect(begun!.size).not.toContain(' de ')
  // The paused item holds the same figures, so it is the status that hides them.
  expect(getUploadStyle(upload({ status: 'paused', ...figures })).size).toBeUndefined()
})

// A finished row has no text and can't be deleted; a failed one can be deleted but not expanded.
test.each([
  ['paused', 'Envio pausado', true, true],
  ['transcoding', 'Upload concluído. Agora é só aguardar a publicação.', true, true],
  ['finished', undefined, true, false],
  ['error', 'Não foi possível enviar o seu vídeo', false, true],
] as const)('a row that is %s', (status, text, isExpandable, canDelete) => {
  const row = getUploadRow(upload({ status }))
  expect([row!.text, row!.isExpandable, row!.canDelete]).toEqual([text, isExpandable, canDelete])
})

test('what was turned away says so on every device, and what was delivered is no news on a phone', () => {
  const text = 'Está no seu portfólio, mas não foi adicionado à etapa.'
  // The status is still `finished`; `isTurnedAway` alone brings the message.
  const refused = upload({ status: 'finished', isTurnedAway: true })
  expect([getUploadRow(refused)!.text, getUploadStyle(refused).text]).toEqual([text, text])
  expect(getUploadStyle(upload({ status: 'finished' }))).toEqual({})
})

// These two statuses give `undefined` instead of an empty row, so whoever lists rows must expect
// gaps.
test('what is cancelled or cleared away has no row', () => {
  expect([getUploadRow(upload({ status: 'canceled' })), getUploadRow(upload({ status: 'erased' }))]).toEqual([
    undefined,
    undefined,
  ])
})
