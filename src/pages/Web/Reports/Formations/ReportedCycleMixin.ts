import { defineComponent } from 'vue'
import { sameId } from '@/helpers/ids'
import { mapGetters } from '@/store/map'

/** For reports on a single cycle, which open over the overview. */
export default defineComponent({
  data() {
    // While the report closes, the address is another one already.
    return { cycleId: this.$route.params.id as string }
  },
  computed: {
    ...mapGetters({ cycles: 'cycles/all' }),
    cycleName(): string | null | undefined {
      return this.cycles.find(({ id }) => sameId(id, this.cycleId))?.attributes.name
    },
  },
})
