import type { OwnedModule } from '../typing'
import alerts from './alerts'
import dialog from './dialog'
import firebase from './firebase'
import institution from './institution'
import notifications from './notifications'
import product from './product'
import pushNotifications from './pushNotifications'
import route from './route'
import user from './user'

/** What the app needs to open a session; all other modules stand in `areas.ts`. */
export const modules = {
  dialog,
  alerts,
  firebase,
  institution,
  notifications,
  product,
  pushNotifications,
  route,
  user,
} satisfies Record<string, OwnedModule>
