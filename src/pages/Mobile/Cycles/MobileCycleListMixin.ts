import { defineComponent } from 'vue'
import type LoadedContent from '@/components/LoadedContent/index.vue'
import { currentCycles, finishedCycles, isVisible, onlyProcessOf } from '@/domain/cycles'
import CycleRoleMixin from '@/mixins/CycleRoleMixin'
import OpenCycleMixin from '@/mixins/OpenCycleMixin'
import { mapActions, mapGetters } from '@/store/map'
import type { CycleRecord } from '@/store/modules/cycles'

/** The user's cycles on a phone: those that run, and those with a history. Their `LoadedContent` has the ref `content`. */
export default defineComponent({
  mixins: [CycleRoleMixin, OpenCycleMixin],
  computed: {
    ...mapGetters(['isOnline']),
    filteredCycles(): CycleRecord[] {
      return currentCycles(this.getCycles)
    },
    finishedCycles(): CycleRecord[] {
      return finishedCycles(this.getCycles)
    },
    isEmpty(): boolean {
      return !this.getCycles.some(isVisible)
    },
    showRole(): boolean {
      return new Set(this.getCycles.map(({ meta }) => meta?.userRole)).size > 1
    },
    /** The one whose processes lie over the list. Whoever comes back from their only process finds nothing to choose from. */
    currentCycle(): CycleRecord | null {
      return this.getCycles.find((cycle) => cycle.id === this.cycleId && !onlyProcessOf(cycle)) ?? null
    },
    offlineDescription(): string {
      return this.isMentor
        ? 'Estamos listando apenas os processos baixados'
        : 'Alguns recursos não estão disponíveis'
    },
  },
  watch: {
    isOnline(isOnline: boolean) {
      if (isOnline) void (this.$refs.content as InstanceType<typeof LoadedContent>).refresh()
    },
  },
  methods: {
    ...mapActions({ listCycles: 'cycles/list' }),
    /** Without a connection the last list stays. */
    async loadCycles() {
      if (this.isOnline || !this.getCycles.length) await this.listCycles({ 'filter[initiated][eq]': true })
    },
    openCycle(cycle: CycleRecord) {
      void (this.isMentoredInThisCycle(cycle) ? this.openOwn(cycle) : this.openInAddress(cycle.id))
    },
  },
})
