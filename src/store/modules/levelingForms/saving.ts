import { savingFlag } from '../../savingFlag'

/** One flag for whatever the editor of a questionnaire writes. */
export const saving = savingFlag()
