import { onDemand } from '@/components/onDemand'

/** The library comes with the first chart. */
export const ChartCanvas = onDemand(() => import('./ChartCanvas.vue'))
