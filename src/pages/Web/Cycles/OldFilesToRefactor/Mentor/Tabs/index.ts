import { h } from 'vue'
import Mentor from '../index.vue'

export const Scheduled = () => h(Mentor, { filterStatus: { 'filter[status][in]': 'locked' } })
export const InProgress = () => h(Mentor, { filterStatus: { 'filter[status][in]': 'available,initiated' } })
export const Finished = () => h(Mentor, { filterStatus: { 'filter[status][in]': 'finished' } })
