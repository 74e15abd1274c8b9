import { mount } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import type { CourseCard } from '@/domain/courses'
import { signIn } from '../../../../testing/setup'

beforeEach(() => signIn('professor'))

test('what was written on another device stands below what is being typed here', async () => {
  const { default: FormQuestionCard } = await import('./FormQuestionCard.vue')
  const cardWith = (text: string) =>
    ({
      id: 1,
      cardType: 'question',
      finished: false,
      $question: {
        id: 1,
        kind: 'form',
        text: 'Planeje',
        $choices: [
          { id: 1, text: 'Roda de rimas', position: 1 },
          { id: 2, text: 'Como vou observar', position: 2, bColumn: true },
        ],
      },
      $answers: [{ id: 1, choiceId: 2, choiceColumnAId: 1, text }],
    }) as unknown as CourseCard
  const page = mount(FormQuestionCard, {
    props: { card: cardWith('Com um caderno') },
    global: { provide: { coursePage: { isLearning: true } } },
  })
  const field = page.get('textarea')
  await field.setValue('Com um caderno\nNa roda')
  await page.setProps({ card: cardWith('Com um caderno\nCom fotos') })
  expect(field.element.value).toBe('Com um caderno\nNa roda\nCom fotos')
})
