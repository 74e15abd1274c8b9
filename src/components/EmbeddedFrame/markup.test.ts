import { expect, test } from 'vitest'
import '../../../testing/setup'
import { readFrame } from './markup'

const page = 'https://jogos.example/rimas?turma=1&a=b'

test.each<[string, ReturnType<typeof readFrame>]>([
  [
    // As services for link previews write it.
    `<div style="left: 0; width: 100%; height: 0; position: relative; padding-bottom: 75%;">
      <iframe src="//jogos.example/rimas?turma=1&amp;a=b" style="width: 100%; height: 100%; position: absolute;"></iframe>
    </div>`,
    { address: page, size: { aspectRatio: '100 / 75' } },
  ],
  [
    `<div style="padding:56.25% 0 0 0;position:relative;"><iframe src="${page}"></iframe></div>`,
    { address: page, size: { aspectRatio: '100 / 56.25' } },
  ],
  [
    `<div style="height: 166px"><iframe src="${page}" style="height: 100%"></iframe></div>`,
    { address: page, size: { height: '166px' } },
  ],
  [
    `<iframe width="560" height="315" src="${page}"></iframe>`,
    { address: page, size: { aspectRatio: '560 / 315' } },
  ],
  [`<iframe width="100%" height="300" src="${page}"></iframe>`, { address: page, size: { height: '300px' } }],
  [page, { address: page, size: { aspectRatio: '16 / 9' } }],
  [`<iframe src="javascript:alert(1)"></iframe>`, undefined],
  // There it would be the app itself.
  [`<iframe src="https://${location.host}/#/profile"></iframe>`, undefined],
  ['<blockquote>Um texto</blockquote>', undefined],
  ['', undefined],
])('%s', (source, frame) => expect(readFrame(source)).toEqual(frame))
