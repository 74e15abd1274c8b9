import { defineComponent, type PropType } from 'vue'
import CoursePageMixin from '@/components/courses/CoursePageMixin'
import type { CourseCard } from '@/domain/courses'
import type { About } from '@/store/modules/courses/cards/comments'

/** For whatever shows what people say of an activity. Each has a `key` of its own. */
export default defineComponent({
  mixins: [CoursePageMixin],
  props: { card: { type: Object as PropType<CourseCard>, required: true } },
  computed: {
    about(): About {
      const { course, stageId } = this.coursePage
      return { courseId: course.id, cardId: this.card.id, stageId }
    },
    /** Whoever only looks through a course says nothing there. */
    mayTalk(): boolean {
      return this.coursePage.mode.task === 'learn'
    },
  },
})
