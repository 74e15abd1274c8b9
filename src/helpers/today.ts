import { shallowRef } from 'vue'
import { dayOf } from './dates'
import { onReturn } from './returns'

const day = shallowRef(dayOf())
onReturn(() => void (day.value = dayOf()))

/** "2026-03-05", by the clock of the user. Whatever is computed from it follows once they come back on another day. */
export const today = () => day.value
