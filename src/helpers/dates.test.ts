import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import {
  dateAndTime,
  defaultBrazilianDate,
  diffDaysFromToday,
  formatedDate,
  formatedHour,
  fromNow,
  getLiveLabel,
  humanDate,
  humanDuration,
  humanTime,
  isLiveNow,
  secondsToHumanTime,
  spentTime,
} from './dates'

const HOUR = 3600
const DAY = 24 * HOUR

beforeAll(() => {
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 0, 30) })
})
afterAll(() => {
  vi.useRealTimers()
})

describe('a date', () => {
  test.each([
    ['today', new Date(2026, 2, 10, 23, 59), 'Hoje', 'Hoje, 23:59', 'hoje'],
    ['yesterday, an hour ago', new Date(2026, 2, 9, 23, 30), 'Ontem', 'Ontem, 23:30', 'ontem'],
    ['tomorrow', new Date(2026, 2, 11, 8, 5), '11 de março', '11 de março, 08:05', '11 de Mar'],
    ['this year', new Date(2026, 1, 5, 9, 0), '05 de fevereiro', '05 de fevereiro, 09:00', '05 de Fev'],
    [
      'another year',
      new Date(2019, 2, 10, 9, 0),
      '10 de março de 2019',
      '10 de março de 2019, 09:00',
      '10 de Mar 2019',
    ],
    ['none', null, '', '', null],
  ])('%s', (_, date, day, time, short) => {
    expect([humanDate(date), humanTime(date), formatedDate(date)]).toEqual([day, time, short])
  })

  test('in other forms', () => {
    const date = new Date(2026, 2, 7, 9, 5)
    expect([defaultBrazilianDate(date), formatedHour(date), fromNow(date)]).toEqual([
      '07/03/2026',
      '09:05',
      'há 3 dias',
    ])
    expect(dateAndTime(date)).toBe('07/03/2026 às 09:05')
  })

  test.each([null, undefined, ''])('that is %j says nothing', (date) => {
    const texts = [defaultBrazilianDate, dateAndTime, formatedHour, fromNow].map((write) => write(date))
    expect([...texts, diffDaysFromToday(date)]).toEqual(['', '', '', '', 0])
  })
})

test.each([
  [75, '01:15'],
  [HOUR + 2 * 60 + 5, '01:02:05'],
  [25 * HOUR, '01:00:00'],
  [40 * DAY, '00:00'],
])('%i seconds on the clock are %s', (seconds, text) => {
  expect(humanDuration(seconds * 1000)).toBe(text)
})

test.each([
  [0, '0s'],
  [59, '59s'],
  [61, '1m 1s'],
  [HOUR, '1h 0m'],
  [25 * HOUR, '1d 1h 0m'],
  [40 * DAY + 60, '40d 0h 1m'],
])('%i seconds are %s', (seconds, text) => {
  expect(secondsToHumanTime(seconds)).toBe(text)
})

test.each([
  [59, '59s'],
  [25 * HOUR, '1d 1h 0m'],
  [31 * DAY, '1m 0d 0h'],
  [64 * DAY + 5 * HOUR, '2m 3d 5h'],
  [370 * DAY + 2 * HOUR, '1a 4d 2h'],
])('%i seconds were spent as %s', (seconds, text) => {
  expect(spentTime(seconds)).toBe(text)
})

test.each([
  [90, false, 'Ao vivo em 1m 30s'],
  [0, true, 'Ao vivo agora'],
  [-7199, true, 'Ao vivo agora'],
  [-7200, false, 'Transmitido há 2 horas'],
])('a broadcast that starts in %i seconds', (seconds, isLive, label) => {
  expect([isLiveNow(seconds), getLiveLabel(seconds, 'há 2 horas')]).toEqual([isLive, label])
})
