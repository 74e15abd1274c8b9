import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import type { ProcessPage } from '@/mixins/processPage'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'
import OpenProcessMixin from './OpenProcessMixin'
import RatedStageMixin from './RatedStageMixin'
import StagePage from './StagePage/index.vue'

const Feedback = defineComponent({
  mixins: [RatedStageMixin],
  render() {
    const { stage, load } = this
    return h(StagePage, { stage, load, title: 'Feedback', icon: 'record_voice_over' })
  },
})
async function open() {
  await signIn('mentora')
  await rootStore.dispatch('requestGrowthProcess', 8)
  const goBack = vi.fn()
  const { vm } = mount({
    mixins: [OpenProcessMixin],
    provide(this: ProcessPage) {
      return { processPage: this }
    },
    methods: { goBack },
    render: () => h(Feedback, { ref: 'stage', stageType: 'feedbacks' }),
  })
  const stage = vm.$refs.stage as InstanceType<typeof Feedback>
  await vi.waitFor(() => expect(stage.sections).not.toEqual([]))
  await vi.waitFor(() => expect(stage.loadedId).toBe(stage.stage.id))
  return { goBack, stage }
}
const comeBack = () => document.dispatchEvent(new Event('visibilitychange'))

test('whoever comes back from another device finds what they wrote there, and what waits here', async () => {
  const { stage } = await open()
  const [first, second] = stage.sections[0].criteria.map(({ id }) => id)
  const { id: stageId } = sample.world.growthStages.where('processId', 8)[0]
  const authorId = rootStore.getters.getUser.id!
  const now = new Date()
  const written = { stageId, criterionId: Number(first), authorId, createdAt: now, updatedAt: now }
  sample.world.criterionComments.add({ ...written, text: 'No telefone' })
  stage.setComment(second, 'Ainda aqui')
  // The line isn't back yet when the laptop is opened.
  sample.next({ path: /processes\/8/ }, { status: 503 })
  comeBack()
  await vi.waitFor(() => expect(sample.requests.at(-1)!.path).toMatch(/processes\/8/))
  await vi.waitFor(() => {
    window.dispatchEvent(new Event('online'))
    expect(stage.commentOf(first).text).toBe('No telefone')
  })
  expect(stage.commentOf(second).text).toBe('Ainda aqui')
})

test('whoever comes back to a process that was closed to them leaves it', async () => {
  const { goBack } = await open()
  sample.world.growthProcesses.update(sample.world.growthProcesses.get(8), { mentorId: 1 })
  comeBack()
  await vi.waitFor(() => expect(goBack).toHaveBeenCalledOnce())
})
