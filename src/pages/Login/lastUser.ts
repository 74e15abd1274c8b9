import type { SignInUser } from '@/domain/signIn'
import { settings } from '@/platform/settings'
import { storage } from '@/platform/storage'

const key = settings.STORAGE_KEY_LOGIN_INFO

/** Who signed in last on this device: the next time the page asks for the password at once. */
export const lastUser = {
  get: () => storage.get<SignInUser>(key),
  set: (user: SignInUser) => storage.set(key, user),
  remove: () => storage.remove(key),
}
