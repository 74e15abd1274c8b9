import { escapeHtml } from '@/helpers/html'
import { readLines } from '@/helpers/plainText'
import { readReferences } from '@/helpers/readReferences'
import { linkIn } from '@/helpers/webLink'
import type { VideoRecord } from './videos'

export interface CourseChoice {
  id: number
  text: string
  position: number
  /** What picking it scores, or its weight. */
  percent?: number | null
  trueOrFalse?: boolean | null
  /** An item to be matched, or a criterion of a form; the others are its themes. */
  bColumn?: boolean | null
  /** The theme that an item belongs to. */
  aColumnId?: number | null
  /** Plain texts: what is said of it, and where several are judged one by one, of a wrong answer. */
  explanation?: string | null
  explanationWrongAnswer?: string | null
}

/** Its text and its explanation are markup, its title isn't. */
export interface CourseQuestion {
  id: number
  kind: string
  title?: string | null
  text?: string | null
  explanation?: string | null
  $choices?: CourseChoice[]
}

export interface CourseAnswer {
  /** Missing while the server hasn't taken it. */
  id?: number
  choiceId?: number | null
  trueOrFalse?: boolean | null
  choiceColumnAId?: number | null
  text?: string | null
}

/** An uploaded video. It can be watched once it is available. */
export interface CourseMedium {
  id: number
  url: string
  thumbUrl?: string | null
  title?: string | null
  description?: string | null
  available?: boolean
  multiRez?: VideoRecord['multiRez']
  createdAt?: string
}

/** What somebody says of an answer, and how good it is, in percent. */
export interface CourseGrade {
  percent: number
  text?: string | null
  /** As what it was given. */
  graderRole?: 'grader' | 'mentor' | null
}

/** An activity, with what the learner has made of it. */
export interface CourseCard {
  id: number
  /** In its module, from 1 on. */
  position: number
  /** False until its day has come. */
  published: boolean
  publishedAt?: string | null
  cardType: string
  title?: string | null
  /** Markup, as is `text`. */
  description?: string | null
  text?: string | null
  /** What an editor typed to embed something, and what came of it. */
  html?: string | null
  iframelyHtml?: string | null
  externalLink?: string | null
  /** What is there for whoever grades it. */
  templateFileUrl?: string | null
  mentorGuidance?: string | null
  finished: boolean
  finishedMentor?: boolean
  /** A video that has to be watched to its end. */
  mandatory?: boolean | null
  /** Empty where nobody can comment. */
  hasComments?: { mandatory?: boolean; evaluable?: boolean } | null
  hasRecurrency?: boolean | null
  /** How often it was sent: its view record says so, once it has been open. */
  attempts?: number
  $medium?: CourseMedium
  $question?: CourseQuestion
  $answers?: CourseAnswer[]
  $courseCardEvaluated?: CourseGrade
  meta?: CardMeta
}

/** What waits for the viewer: answers that have no grade, and comments that nobody sees yet. */
export interface CardMeta {
  activitiesToCorrect?: number
  commentsToApprove?: number
}

export interface CourseMod {
  id: number
  name: string
  description?: string | null
  position: number
  published: boolean
  $courseCards: CourseCard[]
}

/** What somebody is in a course. Graders are its moderators. */
export type CourseRole = 'participant' | 'grader'

/**
 * What its makers settle about a course, as a new one has it. This is the only list: the store sends what is in it, the editor
 * shows it, and what differs from it was touched.
 */
export const newSettings = {
  name: null as string | null,
  description: null as string | null,
  published: false,
  /** Everybody may take it. */
  public: false,
  /** An introduction. */
  videoUrl: null as string | null,
  level: null as string | null,
  duration: null as string | null,
  /** How often a question can be sent that may be tried again. */
  activitiesRecurrency: null as number | null,
  /** What is said of a choice shows at each try, and not only after the last one. */
  feedbackRecurrencyAttempts: false as boolean | null,
  instructors: [] as { name: string; thumbUrl?: string | null }[] | null,
  /** Its cover: a colour, a picture of the gallery, or one of its own. */
  styleType: 'color' as 'color' | 'gallery' | 'custom' | null,
  styleValue: '' as string | null,
}

export type SettledCourse = typeof newSettings
export const settledNames = Object.keys(newSettings) as (keyof SettledCourse)[]

export interface CourseAttributes extends Partial<SettledCourse> {
  name: string | null
  /** Of the learner, in percent; of whoever grades him, at times as a text. */
  percentFinished: number
  percentFinishedMentor?: number | string | null
  userRole?: CourseRole | null
  updatedAt?: Date | string
  /** Only in the course as one participant sees it. */
  participantName?: string | null
}

/** The open one, with all that belongs to it, in its order. */
export interface Course extends CourseAttributes {
  /** 0 while none is open. */
  id: number
  $courseMods: CourseMod[]
}

/** As lists have it. */
export interface ListedCourse extends CourseAttributes {
  id: number
  /** Its cover, whatever its style. */
  imageUrl?: string | null
  modCount?: number
  cardCount?: number
  /** Known once it was edited here: lists don't bring its activities. */
  isComplete?: boolean
  meta?: {
    activitiesToCorrect?: number
    commentsToApprove?: number
    totalUsersByGrader?: number
    /** In the stage of a cycle. */
    cardsStats?: { total: number; finishedMentor: number; finishedMentored: number }
  }
}

/** Anywhere in the open course. */
export const findCard = ({ $courseMods }: Pick<Course, '$courseMods'>, cardId: number) =>
  $courseMods.flatMap(({ $courseCards }) => $courseCards).find(({ id }) => id === cardId)

/**
 * A stored description as text. Older ones are markup, whose lines end with its blocks; in the others angle brackets are
 * what somebody typed.
 */
export function readDescription(stored?: string | null): string {
  if (!/<\/[a-z]\w*\s*>|<br\s*\/?>/i.test(stored ?? '')) return readReferences(stored ?? '')
  return readLines(stored!)
}

export const createCourse = (): Course => ({ id: 0, name: null, percentFinished: 0, $courseMods: [] })

// Activities

export const cardKinds = {
  embed: { name: 'Incorporar HTML5', icon: 'code' },
  guidance: { name: 'Orientação', icon: 'assignment_late' },
  video: { name: 'Vídeo', icon: 'play_circle_filled' },
  audio: { name: 'Áudio', icon: 'record_voice_over' },
  presentation: { name: 'Apresentação', icon: 'burst_mode' },
  file: { name: 'Arquivo', icon: 'note_add' },
  external_activity: { name: 'Atividade Externa', icon: 'link' },
  multiple_choice: { name: 'Múltipla escolha', icon: 'assignment' },
  open_question: { name: 'Questão aberta', icon: 'assignment' },
  true_or_false: { name: 'V ou F', icon: 'assignment' },
  placement: { name: 'Nivelamento', icon: 'assignment' },
  ab_columns: { name: 'Relacionar alternativas', icon: 'assignment' },
  checklist: { name: 'Checklist', icon: 'assignment' },
  form: { name: 'Formulário', icon: 'view_list' },
  /** Shown and finished as guidance is. */
  other: { name: 'Outros', icon: 'note' },
} as const

export type CardKind = keyof typeof cardKinds

export function kindOf({ cardType, $question }: CourseCard): CardKind {
  const kind = cardType === 'question' ? $question?.kind : cardType
  return kind && Object.hasOwn(cardKinds, kind) ? (kind as CardKind) : 'other'
}

/** Its kind, as users read it. */
export const describeCard = (card: CourseCard) =>
  card.published ? cardKinds[kindOf(card)] : ({ name: 'Em breve...', icon: 'lock' } as const)

const numberedTitle = (position: number) => `Atividade ${position}`

/** Its title, which can be markup: `markupTitleOf` and `plainTitleOf` know. */
const titleOf = ({ $question, title, position }: CourseCard) =>
  $question?.text || title || numberedTitle(position)

const hasMarkupTitle = ({ cardType, $question }: CourseCard) =>
  Boolean($question?.text) || cardType === 'external_activity' || cardType === 'presentation'

/** The same as markup, whichever it is: what was typed without an editor shows as it was typed. */
export const markupTitleOf = (card: CourseCard) =>
  hasMarkupTitle(card) ? titleOf(card) : escapeHtml(titleOf(card))

/** Lists show them by the thousand, and are drawn anew at each step of the way: each is read once. */
const plainTitles = new Map<string, string>()

export function plainTitleOf(card: CourseCard): string {
  const title = titleOf(card)
  if (!hasMarkupTitle(card) || !/[<&]/.test(title)) return title
  const known = plainTitles.get(title) ?? readLines(title)
  plainTitles.set(title, known)
  // It can be a picture.
  return known || numberedTitle(card.position)
}

/** It is answered. A question of an unknown kind can only be read. */
export const isQuestion = (card: CourseCard) => card.cardType === 'question' && kindOf(card) !== 'other'

/** What a video or an audio plays; nothing while it isn't there yet. */
export function playedLink({ $medium, externalLink }: CourseCard): string | undefined {
  if ($medium) return $medium.available === false ? undefined : $medium.url
  return linkIn(externalLink)
}

/**
 * It is finished by playing it to its end; whatever isn't a question otherwise finishes a moment after it was opened.
 * That goes also for what has nothing to play, or not yet: nobody could go on.
 */
export const endsWithPlaying = (card: CourseCard) =>
  (card.cardType === 'audio' || (card.cardType === 'video' && Boolean(card.mandatory))) &&
  Boolean(playedLink(card))

const closedKinds: CardKind[] = ['multiple_choice', 'placement', 'true_or_false', 'checklist', 'ab_columns']
const gradableKinds: CardKind[] = ['external_activity', 'open_question', 'form']

/** Somebody grades it; the others are judged by their answers. */
export const isGradable = (card: CourseCard) => gradableKinds.includes(kindOf(card))

/** People can talk about it, and applaud it. */
export const isCommentable = ({ hasComments }: CourseCard) => Object.keys(hasComments ?? {}).length > 0

/** It can be tried again where its course allows that. */
export const canBeRepeated = (card: CourseCard) => closedKinds.includes(kindOf(card))

/** How often it can be sent: once, unless both the card and its course allow more. */
export const attemptsOf = ({ activitiesRecurrency }: Course, card: CourseCard) =>
  (canBeRepeated(card) && card.hasRecurrency && activitiesRecurrency) || 1

/** It can't be answered any more, though it was never finished: its course allowed more attempts before. */
export const isUsedUp = (course: Course, card: CourseCard) =>
  !card.finished && (card.attempts ?? 0) >= attemptsOf(course, card)

function isAnswered(card: CourseCard): boolean {
  const { $question, $answers = [] } = card
  const choices = $question?.$choices ?? []
  const items = choices.filter(({ bColumn }) => bColumn)
  const hasAnswer = ({ id }: CourseChoice) => $answers.some(({ choiceId }) => choiceId === id)
  switch (kindOf(card)) {
    case 'multiple_choice':
    case 'placement':
      return choices.some(hasAnswer)
    case 'true_or_false':
    case 'checklist':
      return $answers.length > 0 && choices.every(hasAnswer)
    case 'ab_columns':
      return $answers.length > 0 && items.every(hasAnswer)
    case 'open_question':
    case 'form': {
      const cells = Math.max(1, choices.length - items.length) * Math.max(1, items.length)
      return $answers.filter(({ text }) => text).length >= cells
    }
    default:
      return false
  }
}

/** Nothing is left to do on it: at most its answer has to be sent. */
export const isDone = (course: Course, card: CourseCard) =>
  card.finished || isAnswered(card) || isUsedUp(course, card)

/** What was reached on a card, in percent; null while it waits for its grade. */
export function resultOf(card: CourseCard): number | null {
  const { $question, $answers = [], $courseCardEvaluated, finished } = card
  const choices = $question?.$choices ?? []
  const picked = choices.find(({ id }) => id === $answers[0]?.choiceId)
  const answerTo = ({ id }: CourseChoice) => $answers.find(({ choiceId }) => choiceId === id)
  const share = (right: CourseChoice[], all: number) => (all ? (100 * right.length) / all : 0)
  switch (kindOf(card)) {
    case 'external_activity':
    case 'open_question':
    case 'form':
      return $courseCardEvaluated?.percent ?? null
    case 'multiple_choice':
      return picked?.percent === 100 ? 100 : 0
    case 'placement':
      return picked?.percent ?? 0
    case 'true_or_false':
    case 'checklist':
      return share(
        choices.filter((choice) => answerTo(choice)?.trueOrFalse === Boolean(choice.trueOrFalse)),
        choices.length,
      )
    case 'ab_columns':
      return share(
        choices.filter((item) => item.bColumn && answerTo(item)?.choiceColumnAId === item.aColumnId),
        $answers.length,
      )
    default:
      return finished ? 100 : 0
  }
}

// Modules. What isn't published yet counts nowhere.

const publishedCards = ({ $courseCards }: CourseMod) => $courseCards.filter(({ published }) => published)

/** Those that a learner meets. */
export const openMods = ({ $courseMods }: Course) =>
  $courseMods.filter(({ published, $courseCards }) => published && $courseCards.length > 0)

/** Its answers can be sent. */
export const isModDone = (course: Course, mod: CourseMod) =>
  publishedCards(mod).every((card) => isDone(course, card))

export function isModFinished(mod: CourseMod): boolean {
  const cards = publishedCards(mod)
  return cards.length > 0 && cards.every(({ finished }) => finished)
}

/** In percent. What waits for its grade counts as 0. */
export function modResult(mod: CourseMod): number {
  const cards = publishedCards(mod)
  return cards.reduce((sum, card) => sum + (resultOf(card) ?? 0), 0) / (cards.length || 1)
}

// Progress

export function progressOf({ $courseMods }: Course): number {
  const cards = $courseMods.filter(({ published }) => published).flatMap(publishedCards)
  return (100 * cards.filter(({ finished }) => finished).length) / (cards.length || 1)
}

/** Marks what the server has finished. It may know of more, from another device: progress never falls by that. */
export function finishCards(course: Course, cards: readonly CourseCard[]) {
  for (const card of cards) card.finished = true
  course.percentFinished = Math.max(course.percentFinished, progressOf(course))
}

/** After its answers were sent. */
export const finishMod = (course: Course, mod: CourseMod) => finishCards(course, publishedCards(mod))

// The way through a course

/** An activity, or the end of a module: a row of the list, and a page of the player. */
export interface Place {
  mod: CourseMod
  /** At the end of a module, the last one that is published. */
  card: CourseCard
  atEnd: boolean
  /** One may go there. */
  open: boolean
  /** And on from there. */
  past: boolean
}

/**
 * The way of a learner. One after the other opens; what is finished stays open, whatever comes before it later.
 * What isn't published yet holds up those who come to it, but neither those who are past it nor the end of its module.
 */
export function wayThrough(course: Course): Place[] {
  const mods = openMods(course)
  const finished = mods.flatMap(({ $courseCards }) => $courseCards.filter((card) => card.finished))
  const furthest = finished.at(-1)
  let hasBeenFurther = furthest !== undefined
  let isClosed = false
  const way: Place[] = []
  const add = (place: Place) => {
    way.push(place)
    isClosed ||= !place.past
  }
  for (const mod of mods) {
    const last = publishedCards(mod).at(-1)
    const end: Place = {
      mod,
      card: last ?? mod.$courseCards[0],
      atEnd: true,
      open: false,
      past: !last || isModFinished(mod),
    }
    let isAfterLast = false
    for (const card of mod.$courseCards) {
      const open = card.published && (card.finished || !isClosed)
      const isOver = card.finished || (card === last ? isDone(course, card) : isUsedUp(course, card))
      const past = card.published ? isOver : hasBeenFurther || isAfterLast
      add({ mod, card, atEnd: false, open, past })
      if (card === furthest) hasBeenFurther = false
      if (card === last) {
        end.open = open
        isAfterLast = true
      }
    }
    add(end)
  }
  return way
}

/** The way of those who only look: all is open. A module ends only with the result of whoever has finished it. */
export const freeWay = (course: Course, hasResults = false): Place[] =>
  openMods(course).flatMap((mod) => {
    const places = mod.$courseCards.map((card) => ({ mod, card, atEnd: false, open: true, past: true }))
    const last = publishedCards(mod).at(-1)
    const hasEnd = hasResults && last && isModFinished(mod)
    return hasEnd ? [...places, { mod, card: last, atEnd: true, open: true, past: true }] : places
  })

export const findPlace = (way: readonly Place[], cardId: number, atEnd = false) =>
  way.find((place) => place.card.id === cardId && place.atEnd === atEnd)

const indexOf = (way: readonly Place[], { card, atEnd }: Place) =>
  way.findIndex((place) => place.card.id === card.id && place.atEnd === atEnd)

const openBefore = (way: readonly Place[], place: Place) =>
  way.slice(0, indexOf(way, place)).filter(({ open }) => open)

const activityBefore = (way: readonly Place[], place: Place) =>
  openBefore(way, place)
    .filter(({ atEnd }) => !atEnd)
    .at(-1)

/** Where a course opens: at the first thing to do. Before what isn't published, at the last activity that is. */
export function firstPlace(way: readonly Place[]): Place | undefined {
  const first = way.find(({ past }) => !past)
  if (!first) return way.filter(({ open }) => open).at(-1)
  return first.open ? first : (activityBefore(way, first) ?? first)
}

/** The next one that is open, or holds up. */
const placeBehind = (way: readonly Place[], place: Place) =>
  way.slice(indexOf(way, place) + 1).find(({ open, past }) => open || !past)

/**
 * Nothing while something is to be done here, or while what follows isn't published. If something else has come up that
 * is to be done first, it leads back there.
 */
export function nextPlace(way: readonly Place[], place: Place): Place | undefined {
  if (place.open && place.past) {
    const next = placeBehind(way, place)
    if (!next || next.open) return next
  }
  const due = way.find(({ open, past }) => open && !past)
  return due && indexOf(way, due) !== indexOf(way, place) ? due : undefined
}

export const previousPlace = (way: readonly Place[], place: Place) => openBefore(way, place).at(-1)

/** From there one leaves the course. */
export const isLastPlace = (way: readonly Place[], place: Place) => !placeBehind(way, place)

/** What must have been commented on by whoever comes to something new, or to the end of the course. */
export function cardToComment(way: readonly Place[], place: Place): CourseCard | undefined {
  const isNew = place.atEnd ? isLastPlace(way, place) : !place.past
  const card = isNew ? activityBefore(way, place)?.card : undefined
  return card?.hasComments?.mandatory ? card : undefined
}

/** Why nothing follows a finished module yet. */
export function awaitedText({ $courseMods }: Course, way: readonly Place[], end: Place): string {
  if (nextPlace(way, end) || end.mod.id === $courseMods.at(-1)?.id) return ''
  return isLastPlace(way, end)
    ? 'O próximo módulo ainda não foi publicado. Você será notificado quando estiver disponível.'
    : 'A primeira atividade do módulo seguinte ainda não foi publicada. Você será notificado quando ela estiver disponível.'
}

/** What a finished module says of activities that nobody has graded yet. Markup. */
export function waitingText(waiting: number, all: number): string {
  const count = `${waiting} ${waiting === 1 ? 'atividade' : 'atividades'} aguardando feedback - `
  const share = `${Math.round((100 * waiting) / all)}% das atividades do módulo`
  return `<strong>${count}</strong>${share}<br><br>As atividades "<strong>Aguardando feedback</strong>" estão listadas de laranja, e após a análise seu aproveitamento será atualizado.`
}

// Making a course

/** Nothing of it is missing for whoever learns with it. */
export function isCardComplete(card: CourseCard): boolean {
  const { title, text, description, iframelyHtml, externalLink, $medium, $question } = card
  const choices = $question?.$choices ?? []
  switch (kindOf(card)) {
    case 'guidance':
      return Boolean(title && text)
    case 'embed':
      return Boolean(title && text && iframelyHtml)
    case 'external_activity':
      return Boolean(title && description && externalLink)
    case 'file':
    case 'audio':
    case 'video':
      return Boolean(title && ($medium?.available || externalLink))
    case 'open_question':
      return Boolean($question!.text)
    case 'presentation':
    case 'other':
      return true
    case 'multiple_choice':
    case 'placement':
    case 'true_or_false':
    case 'checklist':
    case 'ab_columns':
    case 'form':
      return Boolean($question!.text) && choices.length > 0 && choices.every((choice) => choice.text)
  }
}

/** What a course lacks before it can be published: activities, or something in one. Only published modules count. */
export function whatIsMissing({ $courseMods }: Course): 'activities' | 'contents' | undefined {
  const hasCards = ({ $courseCards }: CourseMod) => $courseCards.length > 0
  const published = $courseMods.filter((mod) => mod.published)
  if (!$courseMods.some(hasCards) || !published.every(hasCards)) return 'activities'
  return published.every(({ $courseCards }) => $courseCards.every(isCardComplete)) ? undefined : 'contents'
}

/** Learners are at it: its activities can't be changed. */
export const isLocked = (course: Course, mod: CourseMod) => Boolean(course.published && mod.published)

/** Nothing has come to what it was created with. */
export const isUntouched = (course: Course, created: CourseAttributes) =>
  !course.$courseMods.length &&
  settledNames.every((name) => String(course[name] || '') === String(created[name] || ''))

/** How many people take part in a course, and moderate it. */
export type RoleCount = Partial<Record<CourseRole, number>>
