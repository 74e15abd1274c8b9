import { beforeEach, expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { dispatch, getters } = rootStore

beforeEach(async () => {
  localStorage.clear()
  await signIn('mentora')
  await dispatch('cycles/list', {})
})

const download = (...processIds: string[]) =>
  dispatch('offlineCycles/download', {
    cycle: getters['cycles/all'].find(({ id }) => id === '3')!,
    processIds,
  })
const onPhone = () => getters['offlineCycles/processesOf']('3').map(({ id }) => id)

test('what is over, gone or somebody else’s stays out of a download, and the rest comes', async () => {
  const { growthProcesses, users } = sample.world
  expect(await download('8', '11', '13', '15')).toBe(0)
  growthProcesses.remove(growthProcesses.get(8))
  growthProcesses.update(growthProcesses.get(11), { status: 'finished' })
  const [{ id: mentorId }] = users.where('email', 'camila.rezende@escola.example')
  growthProcesses.update(growthProcesses.get(13), { mentorId })
  expect(await download('8', '11', '13', '15')).toBe(3)
  expect(onPhone()).toEqual(['15'])
  await expect(download('8', '11')).rejects.toMatchObject({ status: expect.any(Number) })
  expect(onPhone()).toEqual(['15'])
})

test('a download without room leaves what was there, and says why it failed', async () => {
  await download('8')
  const before = { ...localStorage }
  const setItem = Storage.prototype.setItem
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (
    this: Storage,
    key,
    value,
  ) {
    if (key.includes('cycle_list')) throw new Error('full')
    setItem.call(this, key, value)
  })
  await expect(download('8', '15')).rejects.toThrow('O armazenamento do celular está cheio.')
  full.mockRestore()
  expect({ ...localStorage }).toEqual(before)
})

test('a feedback is ended once, whoever sends its end', async () => {
  await download('8')
  const { growthStages, rates } = sample.world
  const [{ id }] = growthStages.where('processId', 8)
  for (const rate of rates.where('stageId', id)) rates.update(rate, { value: 2 })
  expect(await dispatch('offlineCycles/finish', '8')).toBe(true)
  await Promise.all([dispatch('offlineCycles/sendEnds'), dispatch('offlineCycles/sendEnds')])
  expect(growthStages.get(id).step).toBe('finished')
  expect(sample.requests.filter(({ path }) => path.endsWith('/finish_stage'))).toHaveLength(1)
  expect(onPhone()).toEqual([])
})
