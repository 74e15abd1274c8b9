import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import ImageUploader from '@/components/ImageUploader/index.vue'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'
import UserMenu from './UserMenu.vue'

test('a profile picture that the server does not take is reported, and the old one stays', async () => {
  await signIn('professor')
  const { getters, commit } = rootStore
  const before = getters.getUser.thumbUrl
  const uploader = mount(UserMenu, { global: { stubs: ['router-link'] } }).findComponent(ImageUploader)
  commit('setUploadStatus', 4)
  sample.next({ method: 'PUT', path: /user$/ }, { status: 422 })
  expect(await uploader.props('saveImage')!('/new.png')).toBe(false)
  expect(getters.getAlerts.map(({ html }) => html)).toEqual(['Não foi possível trocar a foto do perfil.'])
  expect([getters.getUser.thumbUrl, getters.getUploadStatus]).toEqual([before, 0])
})
