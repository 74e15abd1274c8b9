import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import type { OpenVideo } from '@/domain/videos'
import VideoDetails from './index.vue'

const MINUTE = 60_000
const $publisher = { id: 1, name: 'Bruna', thumbUrl: null }
const timeFromNow = (minutes: number) => new Date(Date.now() + minutes * MINUTE).toISOString()
const live = (minutes: number) => ({ meta: { mediumType: 'Live' }, scheduledAt: timeFromNow(minutes) })

test.each<[string, Partial<OpenVideo>, string]>([
  ['a lesson', { createdAt: timeFromNow(-3 * 24 * 60) }, 'Hortahá 3 dias'],
  ['a transmission to come', live(30), 'Horta'],
  ['a transmission', live(-30), 'HortaAo vivo agora'],
  ['what was transmitted', live(-180), 'HortaTransmitido há 3 horas'],
  ['a description', { ...live(30), description: 'Alface' }, 'HortaAlface'],
  ['a video of others', { ...live(30), $publisher }, 'HortaBRVídeo compartilhado por:Bruna'],
  ['an own one', { ...live(30), $publisher, from: 'gallery' }, 'Horta'],
])('the details of %s', (_, video, text) => {
  const details = mount(VideoDetails, { props: { video: { title: 'Horta', from: 'evidence', ...video } } })
  expect(details.text()).toBe(text)
})
