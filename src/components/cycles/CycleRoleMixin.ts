import { defineComponent } from 'vue'
import type { CycleRole } from '@/domain/cycles'
import { stopText } from '@/domain/processes'
import { mapGetters } from '@/store/map'

/** A process or a cycle, with what the user is in it. */
interface Subject {
  meta?: { userRole?: CycleRole | null }
}

/**
 * What the user is in the open process. Whoever only looks on has no role there, whatever they are elsewhere. Lists ask each
 * record: in them somebody can be several things at once.
 */
export default defineComponent({
  computed: {
    ...mapGetters({
      getCycles: 'cycles/all',
      getGrowthProcess: 'getGrowthProcess',
      getGrowthProcesses: 'getGrowthProcesses',
      isAdmin: 'isAdmin',
      isEditor: 'isEditor',
    }),
    /** Says why nobody goes on with it, whatever they are; empty while it goes on, or is finished. */
    stopNotice(): string {
      return stopText(this.getGrowthProcess.attributes.status)
    },
    isMentored(): boolean {
      return this.isMentoredInThisCycle(this.getGrowthProcess)
    },
    isMentor(): boolean {
      return this.isMentorInThisCycle(this.getGrowthProcess)
    },
    isManager(): boolean {
      return this.isManagerInThisCycle(this.getGrowthProcess)
    },
  },
  methods: {
    isMentoredInThisCycle: (record?: Subject | null) => record?.meta?.userRole === 'mentored',
    isMentorInThisCycle: (record?: Subject | null) => record?.meta?.userRole === 'mentor',
    isManagerInThisCycle: (record?: Subject | null) => record?.meta?.userRole === 'manager',
  },
})
