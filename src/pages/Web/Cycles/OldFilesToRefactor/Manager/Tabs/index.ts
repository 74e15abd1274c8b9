/** They show the same cycles, whatever the tab. */
export { default as Finished, default as InProgress, default as Scheduled } from '../index.vue'
