import type { SignInUser } from '@/domain/signIn'
import { settings } from '@/platform/settings'
import { storage } from '@/platform/storage'
import { signInAnswers } from '@/store/modules/user/session'

const key = settings.STORAGE_KEY_LOGIN_INFO

/** Who signed in last on this device: the next time the page asks for the password at once. */
export const lastUser = {
  get: () => storage.get<SignInUser>(key),
  set: (user: SignInUser) => storage.set(key, user),
  remove: () => storage.remove(key),
}

/** Whether the phone has processes that the user with this address has taken along. */
export function hasTakenAlong(email: string): boolean {
  const last = lastUser.get()
  // Whoever has signed out is known by that alone.
  const id = signInAnswers.findId(email) ?? (last?.email === email ? last.id : undefined)
  return id != null && storage.keys(`${settings.STORAGE_KEY_OFFLINE_PROCESS_ITEM}/${id}/`).length > 0
}
