import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import ListInlineGroups from './index.vue'
import { signIn } from '../../../../testing/setup'

beforeEach(() => signIn('admin'))

test('lists what is there of thousands of groups', async () => {
  const groupIds = [2, ...Array.from({ length: 3000 }, (_, index) => 1_000_000 + index), 1]
  const list = mount(ListInlineGroups, { props: { groupIds } })
  await vi.waitFor(() => expect(list.findAll('strong').map((name) => name.text())).toHaveLength(2))
})
