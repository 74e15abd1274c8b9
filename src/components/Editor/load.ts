import { onDemand } from '@/components/onDemand'

export const Editor = onDemand(() => import('./index.vue'))
