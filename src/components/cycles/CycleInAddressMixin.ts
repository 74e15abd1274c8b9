import { defineComponent } from 'vue'

/** A list of cycles whose address says which one is open, and what of it is wanted: a reload opens it again. */
export default defineComponent({
  computed: {
    cycleId(): string {
      return String(this.$route.query.cycleId ?? '')
    },
  },
  methods: {
    openInAddress(cycleId: string, filter?: string) {
      return this.$router.replace({ query: { cycleId, ...(filter && { filter }) } })
    },
    closeInAddress() {
      return this.$router.replace({ query: {} })
    },
  },
})
