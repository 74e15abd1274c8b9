import alerts from './alerts'
import dialog from './dialog'
import institution from './institution'
import messages from './messages'
import product from './product'
import route from './route'
import sync from './sync'
import user from './user'

export const modules = { sync, dialog, alerts, institution, messages, product, route, user }
