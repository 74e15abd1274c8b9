import { seed, type World } from '../kit'
import type { DescribedCard, DescribedCourse } from './describedCourses'
import { HORIZONTE } from './institutions'
import { literacyCourse } from './literacyCourse'
import { MORNING, otherCourses } from './otherCourses'
import { stageCourses } from './stageCourses'

const DAY = 24 * 60 * 60 * 1000
const dayFromNow = (days: number) => new Date(Date.now() + days * DAY).toISOString().slice(0, 10)

/** A frame, as services for link previews write it. */
const frameOf = (address: string) =>
  `<div style="left: 0; width: 100%; height: 0; position: relative; padding-bottom: 56.25%;"><iframe src="${address}" style="top: 0; left: 0; width: 100%; height: 100%; position: absolute; border: 0;" allowfullscreen></iframe></div>`

type AddressOf = (path: string) => string

function addCard(
  world: World,
  addressOf: AddressOf,
  courseModId: number,
  position: number,
  described: DescribedCard,
) {
  const { lesson, page, opensIn, question, explanation, choices = [], ...fields } = described
  const { externalLink = null } = fields
  const { id: courseCardId } = world.courseCards.add({
    title: null,
    description: null,
    text: null,
    html: null,
    iframelyHtml: page ? frameOf(addressOf(page)) : null,
    templateFileUrl: null,
    mentorGuidance: null,
    publishedAt: opensIn ? dayFromNow(opensIn) : null,
    hasComments: {},
    hasRecurrency: false,
    mandatory: null,
    videoId: lesson ? world.videos.where('subject', lesson)[0].id : null,
    ...fields,
    courseModId,
    position,
    externalLink: externalLink?.startsWith('/') ? addressOf(externalLink) : externalLink,
  })
  if (!question) return
  const { id: questionId } = world.questions.add({ courseCardId, position: 1, explanation, ...question })
  const added: number[] = []
  choices.forEach(({ theme, ...choice }, index) => {
    const aColumnId = theme === undefined ? undefined : added[theme]
    added.push(world.choices.add({ questionId, position: index + 1, aColumnId, ...choice }).id)
  })
}

/** Its modules and activities are published, unless they say otherwise. */
export function addCourse(world: World, described: DescribedCourse, addressOf: AddressOf = (path) => path) {
  const { mods, participants = [MORNING], graders = ['Mentoria'], ...fields } = described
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
  const invite = (names: string[], role: 'grader' | 'participant') => {
    for (const name of names) {
      const [group] = world.groups.where('name', name)
      world.courseGroups.add({ courseId: course.id, groupId: group.id, role })
    }
  }
  invite(participants, 'participant')
  invite(graders, 'grader')
  mods.forEach(({ cards, ...mod }, index) => {
    const row = { courseId: course.id, position: index + 1, published: true, description: null, ...mod }
    const { id } = world.courseMods.add(row)
    cards.forEach((card, index) => addCard(world, addressOf, id, index + 1, card))
  })
  return course
}

seed((world, _documents, files) => {
  for (const described of [literacyCourse, ...otherCourses, ...stageCourses])
    addCourse(world, described, files.addressOf)
  const [{ id: cycleId }] = world.cycles.where('name', 'Escrita criativa')
  const courseIds = stageCourses.slice(0, 2).map(({ name }) => world.courses.where('name', name)[0].id)
  world.cycleCourses.add({ cycleId, levelingFormRuleId: null, courseIds })
})
