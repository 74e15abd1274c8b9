import type { AreaModule } from '../typing'
import genericResources from './genericResources'
import messages from './messages'
import sync from './sync'

/** The modules of everything behind the sign-in: they come with its first page, as one script. */
export const areaModules = { genericResources, messages, sync } satisfies Record<string, AreaModule>
