import type { AreaModule } from '../typing'
import messages from './messages'
import sync from './sync'

/** The modules of everything behind the sign-in: they come with its first page, as one script. */
export const areaModules = { messages, sync } satisfies Record<string, AreaModule>
