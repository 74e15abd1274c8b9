import assert from 'node:assert/strict'
import { expect, test } from 'vitest'
import * as rules from './courses'
import type { Course, CourseCard, CourseMod, Place } from './courses'

// Chance

let state = 0
const random = () => {
  state = (state + 0x6d2b79f5) | 0
  let t = Math.imul(state ^ (state >>> 15), 1 | state)
  t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
  return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
}
const chance = (share: number) => random() < share
const below = (limit: number) => Math.floor(random() * limit)
const pick = <T>(list: readonly T[]): T => list[below(list.length)]
const times = <T>(count: number, make: (index: number) => T) =>
  Array.from({ length: count }, (_, i) => make(i))

// Courses

let lastId = 0
const newId = () => ++lastId
const questions = [
  'multiple_choice',
  'placement',
  'true_or_false',
  'checklist',
  'ab_columns',
  'open_question',
  'form',
]
const others = [
  'embed',
  'guidance',
  'video',
  'audio',
  'presentation',
  'file',
  'external_activity',
  'of_tomorrow',
]
const closed = questions.slice(0, 5)

function makeCard(unpublished: number): CourseCard {
  const kind = pick([...questions, ...others, 'without_question'])
  const isQuestion = questions.includes(kind)
  const rightAt = below(3)
  const choices = times(kind === 'open_question' ? 0 : 1 + below(4), (index) => ({
    id: newId(),
    position: index + 1,
    text: '',
    percent: index === rightAt ? 100 : 0,
    trueOrFalse: chance(0.5),
    bColumn: index > 0,
  }))
  return {
    id: newId(),
    position: 1,
    published: !chance(unpublished),
    cardType: isQuestion || kind === 'without_question' ? 'question' : kind,
    finished: false,
    mandatory: chance(0.5),
    externalLink: chance(0.8) ? 'https://videos.example/film.mp4' : '',
    ...(chance(0.2) && { $medium: { id: newId(), url: 'film.mp4', available: chance(0.5) } }),
    hasComments: chance(0.2) ? { mandatory: chance(0.7) } : {},
    hasRecurrency: chance(0.5),
    ...(isQuestion && { $question: { id: newId(), kind, text: '', $choices: choices }, $answers: [] }),
  }
}

const makeMod = (unpublished: number): CourseMod => ({
  id: newId(),
  name: '',
  position: 1,
  published: !chance(unpublished),
  $courseCards: chance(0.1) ? [] : times(1 + below(5), () => makeCard(unpublished)),
})

const makeCourse = (unpublished: number): Course => ({
  ...rules.createCourse(),
  activitiesRecurrency: pick([null, 2, 3]),
  percentFinished: 0,
  $courseMods: times(below(6), () => makeMod(unpublished)),
})

const kindOf = (card: CourseCard) => card.$question?.kind ?? ''
const cardsOf = (course: Course) =>
  course.$courseMods.filter(({ published }) => published).flatMap(({ $courseCards }) => $courseCards)
const publishedOf = (course: Course) => cardsOf(course).filter(({ published }) => published)

/** The server keeps what somebody has done, and judges it by itself. */
class Server {
  attempts = new Map<number, number>()
  commented = new Set<number>()
  edits = 0
  /** Not every server finishes a question with its last attempt. */
  endsWithLast = chance(0.7)
  constructor(public course: Course) {}

  read(): Course {
    const cards = publishedOf(this.course)
    const finished = cards.filter((card) => card.finished).length
    this.course.percentFinished = cards.length ? (100 * finished) / cards.length : 0
    return structuredClone(this.course)
  }
  find = (id: number) =>
    this.course.$courseMods.flatMap((mod) => mod.$courseCards).find((card) => card.id === id)
  limit = (card: CourseCard) => (card.hasRecurrency && this.course.activitiesRecurrency) || 1
  used = (id: number) => this.attempts.get(id) ?? 0

  answer(id: number, answers: CourseCard['$answers']) {
    const card = this.find(id)
    if (!card || card.finished) return false
    card.$answers = structuredClone(answers)
    return true
  }
  send(id: number, isRight: boolean) {
    const card = this.find(id)
    if (!card) return undefined
    if (!card.finished) {
      this.attempts.set(id, this.used(id) + 1)
      card.finished =
        !closed.includes(kindOf(card)) ||
        isRight ||
        !card.hasRecurrency ||
        (this.endsWithLast && this.used(id) >= this.limit(card))
    }
    return { finished: card.finished, attempts: this.used(id) }
  }
  endMod(id: number) {
    const cards = this.course.$courseMods
      .find((mod) => mod.id === id)
      ?.$courseCards.filter((card) => card.published)
    const isDone = (card: CourseCard) =>
      card.finished || rules.isDone(this.course, { ...card, attempts: this.used(card.id) })
    if (!cards?.every(isDone)) return false
    for (const card of cards) card.finished = true
    return true
  }
}

/** What an editor does while people learn. */
function edit(server: Server) {
  const { course } = server
  server.edits++
  const mods = course.$courseMods
  const mod = mods.length ? pick(mods) : undefined
  const cards = mod?.$courseCards ?? []
  const move = <T>(list: T[]) =>
    void (list.length && list.splice(below(list.length), 0, list.splice(below(list.length), 1)[0]))
  pick([
    () => void mods.splice(below(mods.length + 1), 0, makeMod(0.3)),
    () => void cards.splice(below(cards.length + 1), 0, makeCard(0.3)),
    () => void (cards.length && cards.splice(below(cards.length), 1)),
    () => cards.length && (pick(cards).published = chance(0.7)),
    () => mod && (mod.published = chance(0.7)),
    () => move(cards),
    () => move(mods),
    () => (course.activitiesRecurrency = pick([null, 2, 3])),
  ])()
}

// Learners

/** One that knows nothing of the way: the published ones before it are behind the learner, and no gap is in between. */
function isReachable(course: Course, { mod, card, atEnd }: Place): boolean {
  const last = mod.$courseCards.filter(({ published }) => published).at(-1)
  if (!card.published || (atEnd && card !== last)) return false
  if (card.finished) return true
  const cards = cardsOf(course)
  const before = cards.slice(0, cards.indexOf(card))
  const isNext = before.every((other) => {
    const own = mod.$courseCards.includes(other)
    if (other.published) return other.finished || (own && rules.isUsedUp(course, other))
    const home = course.$courseMods.find(({ $courseCards }) => $courseCards.includes(other))!.$courseCards
    const isRest =
      home.some(({ published }) => published) && !home.slice(home.indexOf(other)).some((one) => one.published)
    return isRest || other.finished || cards.slice(cards.indexOf(other)).some(({ finished }) => finished)
  })
  return isNext
}

class Device {
  course!: Course
  edits?: number
  at?: { id: number; atEnd: boolean }
  constructor(public server: Server) {
    this.load()
  }

  load() {
    const before = this.edits === this.server.edits ? this.course?.percentFinished : 0
    this.edits = this.server.edits
    this.course = this.server.read()
    this.checkProgress(before)
    for (const place of this.way) assert.equal(place.open, isReachable(this.course, place), 'open or not')
    if (!this.place) this.show(rules.firstPlace(this.way), true)
  }
  get way() {
    return rules.wayThrough(this.course)
  }
  get place() {
    return this.at && rules.findPlace(this.way, this.at.id, this.at.atEnd)
  }

  checkProgress(before = 0) {
    const { percentFinished } = this.course
    const cards = publishedOf(this.course)
    assert(percentFinished >= before && percentFinished <= 100, `progress ${before} -> ${percentFinished}`)
    assert.equal(
      percentFinished === 100,
      cards.length > 0 && cards.every((card) => card.finished),
      'progress 100',
    )
  }

  show(place: Place | undefined, isStart = false) {
    this.at = place && { id: place.card.id, atEnd: place.atEnd }
    if (!place || (isStart && !place.card.published)) return
    assert(place.open && isReachable(this.course, place), 'a locked place was reached')
    const due = rules.cardToComment(this.way, place)
    if (due && !this.server.commented.has(due.id)) {
      assert(rules.findPlace(this.way, due.id)?.open, 'what is to be commented on is closed')
      this.server.commented.add(due.id)
    }
    if (!place.atEnd && !place.card.finished) place.card.attempts = this.server.used(place.card.id)
  }

  /** Does something on the open place. A diligent one leaves nothing that can be done. */
  act(isDiligent: boolean) {
    const { place, course, server } = this
    if (!place?.card.published) return
    const before = course.percentFinished
    const { card, mod, atEnd } = place
    if (atEnd) {
      if (rules.isModFinished(mod) || !rules.isModDone(course, mod)) return
      if (server.endMod(mod.id)) rules.finishMod(course, mod)
      else return this.load()
    } else if (!card.finished && !rules.isUsedUp(course, card) && (isDiligent || chance(0.7))) {
      if (card.$question && !this.answer(card)) return this.load()
      const canPlay = card.$medium?.available ?? card.externalLink
      if (rules.endsWithPlaying(card) && (!canPlay || (!isDiligent && chance(0.5)))) return
      if (card.$question && !isDiligent && chance(0.4)) return
      const sent = server.send(card.id, chance(0.3))
      if (!sent) return this.load()
      card.attempts = sent.attempts
      if (sent.finished) rules.finishCards(course, [card])
      else if (kindOf(card) === 'ab_columns' && chance(0.5) && server.answer(card.id, [])) card.$answers = []
    }
    this.checkProgress(before)
  }

  answer(card: CourseCard) {
    const choices = card.$question!.$choices!
    const items = choices.filter(({ bColumn }) => bColumn)
    const themes = choices.filter(({ bColumn }) => !bColumn)
    const cells = (items.length ? items : [undefined]).flatMap((item) =>
      (themes.length ? themes : [undefined]).map((theme) => ({
        choiceId: item?.id,
        choiceColumnAId: theme?.id,
        text: 'x',
      })),
    )
    const kind = kindOf(card)
    card.$answers =
      kind === 'form'
        ? cells
        : kind === 'open_question'
          ? [{ text: 'x' }]
          : kind === 'ab_columns'
            ? items.map(({ id }) => ({ choiceId: id, choiceColumnAId: themes[0]?.id }))
            : kind === 'multiple_choice' || kind === 'placement'
              ? [{ choiceId: pick(choices).id }]
              : choices.map(({ id }) => ({ choiceId: id, trueOrFalse: chance(0.5) }))
    return this.server.answer(card.id, card.$answers)
  }

  /** By the list, or by the buttons. */
  go() {
    const { way, place } = this
    const open = way.filter((one) => one.open)
    if (open.length && chance(0.4)) return this.show(pick(open))
    if (!place) return
    const next = chance(0.8) ? rules.nextPlace(way, place) : rules.previousPlace(way, place)
    if (next) this.show(next)
  }

  /** Knows nothing but "Próximo": gets as far as there is something to do. */
  goOn(isAnew: boolean) {
    if (isAnew) {
      this.load()
      this.show(rules.firstPlace(this.way), true)
    }
    for (let step = 0; ; step++) {
      assert(step < 1000, 'the way goes round in circles')
      for (let turn = 0; turn < 4; turn++) this.act(true)
      const { way, place } = this
      const next = place && rules.nextPlace(way, place)
      if (!next) {
        const left = way.find(({ past }) => !past)
        assert(!place || rules.isLastPlace(way, place) || !left?.card.published, '"Próximo" leads nowhere')
        break
      }
      this.show(next)
    }
  }
}

/** Nothing is left to do, or the next thing isn't published yet. */
function checkEnd({ course, way, place }: Device) {
  const left = way.find(({ past }) => !past)
  if (left) return assert(!left.card.published, `stuck: ${JSON.stringify(left)}`)
  assert(publishedOf(course).every(({ finished }) => finished))
  if (place) assert(place.atEnd && rules.isLastPlace(way, place), 'no way out')
}

function tryCourse(seed: number) {
  state = seed
  const server = new Server(makeCourse(pick([0, 0.1, 0.4])))
  const devices = [new Device(server), new Device(server)]
  const edits = chance(0.5)
  for (let step = below(80); step > 0; step--) {
    const device = pick(devices)
    if (chance(0.1)) device.load()
    if (edits && chance(0.1)) edit(server)
    device.act(false)
    device.go()
  }
  const [device] = devices
  device.load()
  device.goOn(false)
  device.goOn(true)
  checkEnd(device)
  server.edits++
  for (const mod of server.course.$courseMods) {
    mod.published = true
    for (const card of mod.$courseCards) card.published = true
  }
  device.goOn(true)
  checkEnd(device)
  if (publishedOf(server.course).length) assert.equal(server.read().percentFinished, 100)
}

/**
 * Learners of all sorts go through random courses, while editors change them and other devices go on with them.
 */
test('whoever takes a course comes to its end, whatever happens to it meanwhile', () => {
  for (let seed = 1; seed <= 1000; seed++) {
    try {
      tryCourse(seed)
    } catch (error) {
      throw new Error(`Course ${seed}`, { cause: error })
    }
  }
})

const results: [kind: string, choices: object[], answers: object[], result: number | null][] = [
  [
    'multiple_choice',
    [
      { id: 1, percent: 100 },
      { id: 2, percent: 0 },
    ],
    [{ choiceId: 1 }],
    100,
  ],
  [
    'multiple_choice',
    [
      { id: 1, percent: 100 },
      { id: 2, percent: 0 },
    ],
    [{ choiceId: 2 }],
    0,
  ],
  ['placement', [{ id: 1, percent: 40 }], [{ choiceId: 1 }], 40],
  ['checklist', [{ id: 1, trueOrFalse: true }, { id: 2 }], [{ choiceId: 1, trueOrFalse: true }], 50],
  [
    'ab_columns',
    [{ id: 1 }, { id: 2, bColumn: true, aColumnId: 1 }],
    [{ choiceId: 2, choiceColumnAId: 1 }],
    100,
  ],
  ['open_question', [], [{ text: 'x' }], null],
]
test.each(results)('the result of an answer: %s', (kind, $choices, $answers, result) => {
  const card = { cardType: 'question', $question: { kind, $choices }, $answers } as unknown as CourseCard
  expect(rules.resultOf(card)).toBe(result)
})

test.each([
  ['multiple_choice', [{ id: 1 }], [{ choiceId: 1 }], true],
  // An editor has taken away what was picked, or added something to be judged.
  ['multiple_choice', [{ id: 1 }], [{ choiceId: 2 }], false],
  ['checklist', [{ id: 1 }, { id: 2 }], [{ choiceId: 1, trueOrFalse: true }], false],
  ['open_question', [], [{ text: 'x' }], true],
  ['open_question', [], [{ text: '' }], false],
])('a question is answered or not: %s %o %o', (kind, $choices, $answers, isAnswered) => {
  const card = { cardType: 'question', $question: { kind, $choices }, $answers } as unknown as CourseCard
  expect(rules.isDone({} as Course, card)).toBe(isAnswered)
})
