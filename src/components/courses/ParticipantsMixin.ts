import { defineComponent } from 'vue'
import type { ListedCourse } from '@/domain/courses'
import { mayFinish, othersText, type Grading } from '@/domain/grading'
import { onReturn } from '@/helpers/returns'
import { isOutage } from '@/services/http'
import { mapActions, mapGetters } from '@/store/map'
import type { CourseParticipant } from '@/store/modules/courses/participants'

/** Pages with a list of those who take a course: what the viewer may do with each, and the end of their evaluation. */
export default defineComponent({
  data: () => ({
    /** The ids of those whose evaluation is being ended. */
    finishing: [] as number[],
    stopFollowing: () => {},
  }),
  computed: {
    ...mapGetters({
      courses: 'courses/getAll',
      isAdmin: 'isAdmin',
      isEditor: 'isEditor',
      openCourse: 'courses/get',
      user: 'getUser',
    }),
    courseId(): number {
      return Number(this.$route.params.courseId)
    },
    /** As the user's list has it, or as it is open. */
    course(): ListedCourse | undefined {
      return [...this.courses, this.openCourse].find(({ id }) => id === this.courseId)
    },
  },
  created() {
    this.stopFollowing = onReturn(() => void this.followOthers())
  },
  unmounted() {
    this.stopFollowing()
  },
  methods: {
    ...mapActions({
      endEvaluation: 'courses/evaluations/updateCourseEvaluation',
      takeOn: 'courses/evaluations/takeOn',
      tellFailure: 'tellFailure',
    }),
    /** What the page reads again after a refusal: somebody else was faster. */
    reload(): unknown {
      return undefined
    },

    /** Other moderators are at work, too. Tables follow them by themselves. */
    followOthers(): unknown {
      return undefined
    },

    gradingOf({ $courseEvaluations }: CourseParticipant): Grading {
      const { isAdmin, isEditor } = this
      const viewer = { id: this.user.id!, isAdmin, isEditor }
      return { viewer, role: this.course?.userRole, evaluation: $courseEvaluations?.[0] }
    },
    mayFinish(participant: CourseParticipant): boolean {
      return mayFinish(participant.meta, this.gradingOf(participant))
    },
    /** Takes on whom nobody has. Resolves with whether the evaluation is over. */
    async finish({ id: userId, $courseEvaluations }: CourseParticipant): Promise<boolean> {
      const graded = { courseId: this.courseId, userId }
      let message = othersText
      this.finishing.push(userId)
      try {
        if (!$courseEvaluations?.length) await this.takeOn(graded)
        message = 'Não foi possível finalizar a avaliação.'
        await this.endEvaluation(graded)
        return true
      } catch (failure) {
        void this.tellFailure({ message, failure })
        if (!isOutage(Object(failure)) && !this.$.isUnmounted) void this.reload()
        return false
      } finally {
        this.finishing = this.finishing.filter((id) => id !== userId)
      }
    },
  },
})
