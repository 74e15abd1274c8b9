import { defineComponent } from 'vue'
import { onlyProcessOf, processesOf } from '@/domain/cycleLists'
import type { CycleRecord } from '@/store/modules/cycles'
import CycleInAddressMixin from './CycleInAddressMixin'
import StartProcessMixin from './StartProcessMixin'

/** A list of cycles for those who take part in them: each leads to what there is of it, and else begins there. */
export default defineComponent({
  mixins: [CycleInAddressMixin, StartProcessMixin],
  data: () => ({
    /** Where a first process is on its way. */
    startingId: '',
  }),
  methods: {
    async openOwn(cycle: CycleRecord) {
      const only = onlyProcessOf(cycle)
      if (only) return this.$router.push(`/cycle/${only}`)
      if (processesOf(cycle).length) return this.openInAddress(cycle.id)
      this.startingId = cycle.id
      await this.startProcess(cycle)
    },
  },
})
