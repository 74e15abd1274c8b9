import { toFixed } from '@/helpers/numbers'

/** What mentors say of the participants, and what those say of themselves, on the same form. */
export type Rated = 'feedbacks' | 'selfReflections'

/** Where the figures of each are. */
export const modules = {
  feedbacks: 'reports/processes/feedback',
  selfReflections: 'reports/processes/selfReflection',
} as const

export const otherOf = (type: Rated): Rated => (type === 'feedbacks' ? 'selfReflections' : 'feedbacks')

/** Of a share from 0 to 1. Where nothing was rated there is none, or 0. */
export const writeShare = (share?: number | null) => (share ? `${toFixed(share * 100, 1)}%` : '-')
