import { config, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { installPhone } from '../../testing/phone'

afterEach(() => void vi.useRealTimers())

test('the status bar turns dark after what opened, and is itself again when that closes or goes', async () => {
  vi.resetModules()
  const phone = installPhone()
  phone.happen('ready')
  const { rootStore } = await import('@/store')
  const { default: StatusBarMixin } = await import('./StatusBarMixin')
  config.global.plugins = [rootStore]
  vi.useFakeTimers()
  const open = () => {
    const player = mount(defineComponent({ mixins: [StatusBarMixin], render: () => null }))
    player.vm.darkenStatusBar(true)
    return player
  }
  const colors = () => phone.asked.splice(0).map(([, color]) => color)
  const [dark, usual] = ['#616161', '#2B8FBA']
  colors()

  const player = open()
  vi.advanceTimersByTime(299)
  player.vm.darkenStatusBar(false)
  vi.advanceTimersByTime(1000)
  expect(colors()).toEqual([usual])

  player.vm.darkenStatusBar(true)
  vi.advanceTimersByTime(300)
  player.unmount()
  expect(colors()).toEqual([dark, usual])

  open().unmount()
  vi.advanceTimersByTime(1000)
  expect(colors()).toEqual([usual])

  const below = open()
  vi.advanceTimersByTime(300)
  open().unmount()
  expect(colors()).toEqual([dark])
  below.unmount()
  expect(colors()).toEqual([usual])
})
