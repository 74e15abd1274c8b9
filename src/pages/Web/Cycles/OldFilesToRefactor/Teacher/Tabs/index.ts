import { h } from 'vue'
import Teacher from '../index.vue'

export { default as InProgress } from './InProgress.vue'
export const Scheduled = () => h(Teacher, { filterStatus: { 'filter[status][in]': 'locked' } })
export const Finished = () => h(Teacher, { filterStatus: { 'filter[status][eq]': 'finished' } })
