import { defineComponent } from 'vue'
import { areAllLearnt } from '@/domain/courseLists'
import { mayEndCourseStage } from '@/domain/grading'
import type { GrowthStage } from '@/domain/processes'
import { mapActions, mapGetters } from '@/store/map'
import CycleRoleMixin from './CycleRoleMixin'
import type { FinishOffer } from './StageFrameMixin'

/** What the pages of a process's courses have in common, at the desk and on phones. Their frame has the ref `page`. */
export default defineComponent({
  mixins: [CycleRoleMixin],
  computed: {
    ...mapGetters({
      courses: 'courseStage/getAll',
      lateEnds: 'courses/lateEnds',
      stages: 'getGrowthStages',
    }),
    stage(): GrowthStage | undefined {
      return this.stages.find(({ type }) => type === 'courseStages')
    },
    isLearnt(): boolean {
      return areAllLearnt(this.courses)
    },
    /** First it is the participant's turn, then the mentor's. */
    finish(): FinishOffer | undefined {
      const text = 'Finalize todos os cursos para concluir esta etapa.'
      if (this.isMentored)
        return { text, hint: this.isLearnt ? undefined : 'Você não concluiu todos os cursos' }
      if (!this.isMentor) return undefined
      const { step } = this.stage!.attributes
      if (step === 'studying') return { hint: 'Aguarde o mentorado finalizar a etapa', isEarly: true }
      return mayEndCourseStage({ role: 'mentor', step }, this.courses) ? { text } : { hint: text }
    },
  },
  watch: {
    lateEnds(count: number) {
      if (count) this.reload()
    },
    /** Back from a course that lay over the list: it can have been graded. */
    '$route.params.courseId': {
      flush: 'post',
      handler(courseId?: string) {
        if (!courseId) this.reload()
      },
    },
  },
  methods: {
    ...mapActions({ fetchCourses: 'courseStage/courses/fetchAll' }),
    load() {
      return this.fetchCourses(this.stage!.id)
    },
    /** Somebody has gone on in one. */
    reload() {
      ;(this.$refs.page as { refresh(): void } | undefined)?.refresh()
    },
  },
})
