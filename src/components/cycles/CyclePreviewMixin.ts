import { defineComponent } from 'vue'
import type { Stage } from '@/domain/cycles'
import { sameId } from '@/helpers/ids'
import { loadOrLeave } from '@/router/loadOrLeave'
import { mapActions, mapGetters, mapMutations } from '@/store/map'
import type { ReadCycle } from '@/store/modules/cycles'

/** A page that shows what a cycle consists of. The previews inside it find the cycle in the store. */
export default defineComponent({
  computed: {
    ...mapGetters({ getCycle: 'cycles/getCycle' }),
    cycleId(): string {
      return String(this.$route.params.id)
    },
    /** The one of the address, once it is there. */
    cycle(): ReadCycle | null {
      return sameId(this.getCycle?.id, this.cycleId) ? this.getCycle : null
    },
    stages(): Stage[] {
      return (this.cycle?.$stages ?? []).filter(({ active }) => active)
    },
  },
  created() {
    // It may have changed since it was shown last.
    this.setCycle(null)
  },
  methods: {
    ...mapActions({ fetchCycle: 'cycles/fetch' }),
    ...mapMutations({ setCycle: 'cycles/setCycle' }),
    async loadCycle() {
      if (this.cycle) return
      const { cycleId } = this
      await loadOrLeave(this.$router, '/processes', () =>
        this.fetchCycle({ cycleId, params: { include: 'stages' } }),
      )
    },
  },
})
