/*
 * Seeds the results of the cycle "Docência compartilhada": answers to forms, ticked lists, final
 * projects with their grades, and finished course activities. The seed at the end walks through
 * each process and its stages, skips locked ones, and lets the type and step decide which function
 * writes to the world. Marks and choices are computed from ids through chance, not drawn at
 * random, so the same ids give the same results. The cycle, its processes and both courses must
 * exist beforehand, because they are looked up by name and the first match is used unchecked.
 */
import { seed, type World } from '../kit'
import { judge } from './courseAnswers'
import { isGradable, viewOf } from './courseLearning'
import { openCards } from './courses'
import { answerRight } from './learnerSeeds'
import { idOf } from './people'
import { stagesOf, type GrowthProcess, type GrowthStage } from './processes'
import { byPosition } from './questions'
import { answerAlong } from './stageQuestions'

// What the people of "Docência compartilhada" have answered and handed in, and what their manager says of it

type Process = Readonly<GrowthProcess>
type Stage = Readonly<GrowthStage>

/** From 0 to 99: it differs from person to person, and stays the same. */
const chance = ({ userId }: Process, turn: number) => (userId * 37 + turn * 53) % 100

/** Most have learned something by the end, and each time is another. Whoever is in the middle has answered two questions. */
function answerForm(world: World, process: Process, stage: Stage) {
  // A levelling starts between 0 and 49, and a final evaluation adds -5 to 24, so a few people
  // fall back. Process 201 starts at 17, then at 17 + 21 - 5 = 33.
  const start = ((process.id * 17) % 50) + (stage.type === 'levelings' ? 0 : ((process.id * 11) % 30) - 5)
  answerAlong(world, stage, (choices, index) => {
    if (stage.step === 'current' && index === 2) return undefined
    // Sorted in a copy, because sort would reorder the caller's array.
    const best = [...choices].sort((one, other) => other.percent! - one.percent!)
    // Half of chance, up to 49.5, joins the start. A chance of 60 gives 30 + 17 = 47 and the
    // second best choice, but 30 + 33 = 63 and the best one at the final evaluation. The middle
    // band needs at least two choices.
    const luck = chance(process, index) / 2 + start
    return best[luck > 55 ? 0 : luck > 25 ? 1 : best.length - 1]
  })
}

/** The lists of the form: one item of each selection list, and some of each checklist. */
function tickLists(world: World, process: Process, stage: Stage) {
  const rubricId = world.cycles.get(process.cycleId).rubricId!
  world.questions.where('rubricId', rubricId).forEach(({ id, kind }, turn) => {
    const choices = byPosition(world.choices.where('questionId', id))
    // The shifted turn moves the luck of a self-reflection by 53, so it needn't match the feedback
    // on the same question.
    const luck = chance(process, turn + (stage.type === 'feedbacks' ? 0 : 1))
    // With a luck of 50, three checklist items score 50, 81 and 12, so the first and third are
    // ticked. For a selection list of four, luck below 50 gives index 0, and 99 gives 3, so the
    // index stays within the list.
    const ticked =
      kind === 'checklist'
        ? choices.filter((_, index) => (luck + index * 31) % 100 < 70)
        : // The first ones are picked more often.
          [choices[Math.floor((luck * luck * choices.length) / 10_000)]]
    for (const { id: choiceId } of ticked)
      world.rubricAnswers.add({
        growthProcessId: process.id,
        growthStageType: stage.type,
        choiceId,
        rubricQuestionId: id,
        rubricQuestionType: kind,
        rubricId,
      })
  })
}

const projects = [
  'Planejamos juntos em uma hora. Depois da aula, trocamos a ordem das estações.',
  'A turma pediu mais tempo para gravar, e o segundo encontro virou só isso.',
  'O plano tinha três recursos. Ficou o que os estudantes usaram sem ajuda.',
  'Na próxima vez, quem acompanha começa, e quem conduz escuta.',
]

/**
 * Ordered from the highest bound down, as find takes the first that fits. The 0 at the end catches
 * the rest.
 */
const grades: [least: number, text: string][] = [
  [90, 'O plano e a aula contam a mesma história. Mostrem-no aos colegas.'],
  [75, 'Dá para ver o que cada um fez. Falta dizer o que a turma aprendeu.'],
  [0, 'O plano é de um só. Escrevam a próxima versão a quatro mãos.'],
]

function handIn(world: World, process: Process, { id: stageId, step }: Stage) {
  if (step !== 'evaluating' && step !== 'finished') return
  const text = `<p>${projects[process.id % projects.length]}</p>`
  world.projectAnswers.add({ stageId, text })
  const fileName = 'pictures/activities/lesson-plan.pdf'
  world.projectAttachments.add({ stageId, title: 'A aula dos dois', description: '', fileName })
  if (step === 'evaluating') return
  // From 55 to 100 in steps of five: a chance of 42 gives 75, just enough for the second comment.
  const value = 55 + 5 * Math.floor(chance(process, process.id) / 10)
  const [, comment] = grades.find(([least]) => value >= least)!
  world.projectRates.add({ stageId, managerId: idOf(world, 'gestora'), text: comment, value })
}

const HOUR = 60 * 60 * 1000

/** The courses of the cycle, an activity an hour. Whoever takes part again has them done already. */
function study(world: World, process: Process, { step, collectingFinishedAt }: Stage) {
  const { userId, mentorId } = process
  const cards = courses.flatMap((name) => openCards(world, world.courses.where('name', name)[0]))
  const done = step === 'studying' ? cards.slice(0, userId % 5) : cards
  const end = Number(collectingFinishedAt ?? Date.now())
  done.forEach((card, index) => {
    // Skipped cards still count in the index, so the others keep their hour.
    if (viewOf(world, card, userId)) return
    answerRight(world, card, userId, `<p>${projects[(userId + index) % projects.length]}</p>`)
    const percent = judge(world, card, userId) ?? null
    // Of three activities, the first ends three hours before the end and the last one hour before
    // it.
    const finishedAt = new Date(end - (done.length - index) * HOUR)
    world.recordViews.add({ courseCardId: card.id, userId, finishedAt, percent, recurrency: 1 })
    if (step !== 'finished' || !isGradable(world, card)) return
    const grade = { percent: 60 + (chance(process, index) % 9) * 5, text: 'Bem pensado.' }
    const place = { userId, courseCardId: card.id, graderId: mentorId!, graderRole: 'mentor' as const }
    world.courseCardEvaluateds.add({ ...place, ...grade })
  })
}

const courses = ['Contação de histórias', 'Matemática com jogos']

seed((world) => {
  const [{ id }] = world.cycles.where('name', 'Docência compartilhada')
  const courseIds = courses.map((name) => world.courses.where('name', name)[0].id)
  world.cycleCourses.add({ cycleId: id, levelingFormRuleId: null, courseIds })
  for (const process of world.growthProcesses.where('cycleId', id)) {
    for (const stage of stagesOf(world, process)) {
      const { type, step } = stage
      if (step === 'locked') continue
      if (type === 'levelings' || type === 'finalEvaluations') answerForm(world, process, stage)
      if (type === 'courseStages') study(world, process, stage)
      if (type === 'finalProjects') handIn(world, process, stage)
      // Lists are ticked only once the stage is finished, whereas answerForm also serves a current
      // one.
      if ((type === 'feedbacks' || type === 'selfReflections') && step === 'finished')
        tickLists(world, process, stage)
    }
  }
})
