import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import type { CycleRole } from '@/domain/cycles'
import type { GrowthStage } from '@/domain/processes'
import type { StageQuestion } from '@/domain/questionnaires'
import { rootStore } from '@/store'
import '../../../../testing/setup'
import LevelingView from './LevelingView.vue'

interface Case {
  role?: CycleRole
  isAnswered?: boolean
  /** The stage is over. */
  isFinished?: boolean
  hasNextQuestion?: boolean
  isMobile?: boolean
}

function open({ role = 'mentored', isAnswered = false, ...props }: Case, type = 'levelings') {
  const attributes = { status: 'initiated' as const }
  rootStore.commit('setGrowthProcessDirectly', { id: '1', attributes, meta: { userRole: role } })
  const question: StageQuestion = {
    id: 1,
    text: 'Por quê?',
    explanation: '<p><br></p>',
    finished: isAnswered || props.isFinished === true,
    $choices: Array.from({ length: 27 }, (_, index) => ({
      id: index + 1,
      text: `Resposta ${index + 1}`,
      explanation: 'Porque sim.',
    })),
    ...(isAnswered && { $answer: { id: 1, choiceId: 2 } }),
    meta: {},
  }
  const leveling = { id: '1', type } as GrowthStage
  return mount(LevelingView, { props: { question, leveling, hasPreviousQuestion: true, ...props } })
}

const last = 'Esta é a última questão.'

test.each<[string, Case, string[]]>([
  ['an open question', {}, ['Anterior', 'Enviar resposta']],
  ['an open question on a phone', { isMobile: true }, ['Enviar resposta']],
  ['an answered one', { isAnswered: true, hasNextQuestion: true }, ['Anterior', 'Próxima']],
  ['an answered one on a phone', { isAnswered: true, hasNextQuestion: true, isMobile: true }, []],
  [
    'the last one',
    { isAnswered: true },
    ['Anterior', `${last} Conclua o nivelamento para ver seu desempenho.`, 'Concluir etapa de nivelamento'],
  ],
  ['an open one, to a mentor', { role: 'mentor' }, ['Anterior', 'Próxima']],
  ['the last one, to a mentor', { role: 'mentor', isAnswered: true }, ['Anterior', last]],
  [
    'one of a finished stage',
    { isFinished: true, isAnswered: true, hasNextQuestion: true },
    ['Anterior', 'Visualizar resultado', 'Próxima'],
  ],
  ['the last one of a finished stage', { isFinished: true }, ['Anterior', 'Visualizar resultado']],
  [
    'one that was passed over, to a manager',
    { role: 'manager', isFinished: true, hasNextQuestion: true },
    ['Esta pergunta não foi respondida pelo professor.', 'Anterior', 'Visualizar resultado', 'Próxima'],
  ],
])('what stands beside %s', (_, props, texts) => {
  const view = open(props)
  const controls = view.findAll('p, .morvish-button')
  expect(controls.map((control) => control.text().replace(/\s+/g, ' '))).toEqual(texts)
  const mayChoose = (props.role ?? 'mentored') === 'mentored' && !props.isAnswered && !props.isFinished
  expect(view.findAll('input:enabled')).toHaveLength(mayChoose ? 27 : 0)
})

test('an answer can be sent once one is picked; what is said of it follows', async () => {
  const view = open({})
  const send = () => view.findAll('button').at(-1)!
  expect(send().attributes('disabled')).toBeDefined()
  await view.get('input').setValue()
  expect(send().attributes('disabled')).toBeUndefined()
  expect(view.text()).not.toContain('Feedback da resposta:')
  expect(
    open({ isAnswered: true })
      .findAll('.-selected')
      .map((row) => row.text()),
  ).toEqual(['BResposta 2 Feedback da resposta: Porque sim.'])
})

test('letters end with the alphabet, and an explanation of mere markup is none', () => {
  const view = open({})
  const letters = view.findAll('.leveling-card-letter').map((letter) => letter.text())
  expect(letters.slice(-2)).toEqual(['Z', ''])
  expect(view.find('[aria-expanded]').exists()).toBe(false)
})

test('a final evaluation is called so', () => {
  const text = open({ isAnswered: true }, 'finalEvaluations').text()
  expect(text).toContain('Conclua a avaliação final para ver seu desempenho.')
  expect(text).toContain('Concluir etapa de avaliação final')
})
