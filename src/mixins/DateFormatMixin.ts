import { defineComponent } from 'vue'
import * as dates from '@/helpers/dates'

/** Dates, times and durations for templates. */
export default defineComponent({ methods: { ...dates } })
