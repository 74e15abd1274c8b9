import { expect, test, vi } from 'vitest'
import { readTogether } from './readTogether'

test('a request serves all who ask at once, and nobody who tries again', async () => {
  const readOnce = readTogether()
  const read = vi.fn().mockRejectedValueOnce('lost').mockResolvedValue('there')
  const ask = () => readOnce('courses/1', read).catch((failure) => failure)
  expect(await Promise.all([ask(), ask()])).toEqual(['lost', 'lost'])
  expect(await ask()).toBe('there')
  expect(read).toHaveBeenCalledTimes(2)
})
