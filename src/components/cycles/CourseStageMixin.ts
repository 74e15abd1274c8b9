import { defineComponent } from 'vue'
import { areAllLearnt } from '@/domain/courseLists'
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
    finish(): FinishOffer | undefined {
      if (!this.isMentored) return undefined
      return { hint: this.isLearnt ? undefined : 'Você não concluiu todos os cursos' }
    },
  },
  watch: {
    lateEnds(count: number) {
      if (count) this.reload()
    },
  },
  methods: {
    ...mapActions({ fetchCourses: 'courseStage/courses/fetchAll' }),
    load() {
      return this.fetchCourses(this.stage!.id)
    },
    /** The participant has gone on in one. */
    reload() {
      ;(this.$refs.page as { refresh(): void } | undefined)?.refresh()
    },
  },
})
