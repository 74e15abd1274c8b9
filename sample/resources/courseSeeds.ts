import type { Files } from '../files'
import { seed, type World } from '../kit'
import type { CourseCard } from './courses'
import type { DescribedCard, DescribedCourse } from './describedCourses'
import { HORIZONTE } from './institutions'
import { literacyCourse } from './literacyCourse'
import { otherCourses } from './otherCourses'

const DAY = 24 * 60 * 60 * 1000
const dayFromNow = (days: number) => new Date(Date.now() + days * DAY).toISOString().slice(0, 10)

/** A frame, as services for link previews write it. */
const frameOf = (address: string) =>
  `<div style="left: 0; width: 100%; height: 0; position: relative; padding-bottom: 56.25%;"><iframe src="${address}" style="top: 0; left: 0; width: 100%; height: 100%; position: absolute; border: 0;" allowfullscreen></iframe></div>`

function addCard(
  world: World,
  files: Files,
  courseModId: number,
  position: number,
  described: DescribedCard,
) {
  const { lesson, page, opensIn, question, explanation, choices = [], ...fields } = described
  const address = (path?: string | null) => (path?.startsWith('/') ? files.addressOf(path) : (path ?? null))
  const card: Omit<CourseCard, 'id'> = {
    title: null,
    description: null,
    text: null,
    html: null,
    iframelyHtml: page ? frameOf(files.addressOf(page)) : null,
    mentorGuidance: null,
    publishedAt: opensIn ? dayFromNow(opensIn) : null,
    hasComments: {},
    hasRecurrency: false,
    mandatory: null,
    videoId: lesson ? world.videos.where('subject', lesson)[0].id : null,
    ...fields,
    courseModId,
    position,
    externalLink: address(fields.externalLink),
    templateFileUrl: address(fields.templateFileUrl),
  }
  const { id: courseCardId } = world.courseCards.add(card)
  if (!question) return
  const { id: questionId } = world.questions.add({ courseCardId, position: 1, explanation, ...question })
  const added: number[] = []
  choices.forEach(({ theme, ...choice }, index) => {
    const aColumnId = theme === undefined ? undefined : added[theme]
    added.push(world.choices.add({ questionId, position: index + 1, aColumnId, ...choice }).id)
  })
}

/** Its modules and activities are published, unless they say otherwise. */
export function addCourse(world: World, files: Files, described: DescribedCourse) {
  const { mods, ...fields } = described
  const course = world.courses.add({
    institutionId: HORIZONTE,
    published: true,
    public: false,
    videoUrl: null,
    level: null,
    duration: null,
    activitiesRecurrency: null,
    feedbackRecurrencyAttempts: false,
    instructors: [],
    styleType: 'color',
    styleValue: '#106094',
    updatedAt: new Date(Date.now() - 5 * DAY),
    ...fields,
  })
  mods.forEach(({ cards, ...mod }, index) => {
    const row = { courseId: course.id, position: index + 1, published: true, description: null, ...mod }
    const { id } = world.courseMods.add(row)
    cards.forEach((card, index) => addCard(world, files, id, index + 1, card))
  })
  return course
}

seed((world, _documents, files) => {
  const groupOf = (name: string) => world.groups.where('name', name)[0].id
  for (const described of [literacyCourse, ...otherCourses]) {
    const { id: courseId } = addCourse(world, files, described)
    world.courseGroups.add({ courseId, groupId: groupOf('Turma da manhã'), role: 'participant' })
    world.courseGroups.add({ courseId, groupId: groupOf('Mentoria'), role: 'grader' })
  }
})
