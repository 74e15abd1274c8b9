import { defineComponent } from 'vue'
import type { CycleRole } from '@/domain/cycles'
import { mapGetters } from '@/store/map'

/** What is looked at, with what the user is in it. */
interface Subject {
  id?: number | string | null
  meta?: { userRole?: CycleRole | null }
}

type Host = Partial<Record<'growthProcess' | 'currentCycle', Subject | null>>

/**
 * What the user is in the process on screen, else in the host's own `growthProcess` or `currentCycle`, else in the cycle
 * under edit. In lists, where none of these is there, somebody can be several things at once.
 */
export default defineComponent({
  computed: {
    ...mapGetters({
      getCycles: 'cycles/all',
      getCycle: 'getCycle',
      getGrowthProcess: 'getGrowthProcess',
      getGrowthProcesses: 'getGrowthProcesses',
      isAdmin: 'isAdmin',
      isEditor: 'isEditor',
    }),
    cycleRoles(): (CycleRole | null | undefined)[] {
      // Whoever only looks on has no role there, whatever they are elsewhere.
      if (this.getGrowthProcess.id) return [this.getGrowthProcess.meta.userRole]
      const { growthProcess, currentCycle } = this as Host
      const subject = [growthProcess, currentCycle, this.getCycle as Subject].find(
        (record) => record?.id && record.meta?.userRole,
      )
      if (subject) return [subject.meta!.userRole]
      const listed: readonly Subject[] = this.getGrowthProcesses.length
        ? this.getGrowthProcesses
        : this.getCycles
      return listed.map(({ meta }) => meta?.userRole)
    },
    isMentored(): boolean {
      return this.cycleRoles.includes('mentored')
    },
    isMentor(): boolean {
      return this.cycleRoles.includes('mentor')
    },
    isManager(): boolean {
      return this.cycleRoles.includes('manager')
    },
  },
  methods: {
    isMentoredInThisCycle: (record?: Subject | null) => record?.meta?.userRole === 'mentored',
    isMentorInThisCycle: (record?: Subject | null) => record?.meta?.userRole === 'mentor',
    isManagerInThisCycle: (record?: Subject | null) => record?.meta?.userRole === 'manager',
  },
})
