import alerts from './alerts'
import dialog from './dialog'
import firebase from './firebase'
import institution from './institution'
import messages from './messages'
import notifications from './notifications'
import product from './product'
import pushNotifications from './pushNotifications'
import route from './route'
import sync from './sync'
import user from './user'

export const modules = {
  sync,
  dialog,
  alerts,
  firebase,
  institution,
  messages,
  notifications,
  product,
  pushNotifications,
  route,
  user,
}
