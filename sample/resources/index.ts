// Each subject is one line here. What is exported becomes a table of that name.
export { institutions } from './institutions'
export { roles, users } from './people'
export { confirmations, handOffs, sessions } from './signIn'
export { pushDevices } from './devices'
export { messages } from './messages'
export { crowd } from './crowd'
import './accounts'
import './notifications'
