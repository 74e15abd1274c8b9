import { defineComponent } from 'vue'
import type { CoursePage } from './coursePage'

/** For whatever stands in the player of a course. */
export default defineComponent({
  inject: { pageAround: { from: 'coursePage' } },
  computed: {
    coursePage(): CoursePage {
      return this.pageAround as CoursePage
    },
  },
})
