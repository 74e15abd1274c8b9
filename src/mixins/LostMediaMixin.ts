import { defineComponent } from 'vue'
import { mapGetters } from '@/store/map'

/** In milliseconds, before each try: a line that has only just come back can fail once more. */
const PAUSES = [0, 5000]

/** For what plays a film or an audio. It may have failed for want of a line alone: `loadAgain` is called once that is back. */
export default defineComponent({
  data: () => ({
    hasFailed: false,
    /** Those that are left since the line came back. What is broken fails in each, and stays so. */
    pauses: [] as number[],
    nextTry: undefined as ReturnType<typeof setTimeout> | undefined,
  }),
  computed: {
    ...mapGetters(['isOnline']),
    /** What was asked on the line that went can fail after the next one has come. */
    mayRetry(): boolean {
      return this.hasFailed && this.pauses.length > 0
    },
  },
  watch: {
    isOnline(isOnline: boolean) {
      this.pauses = isOnline ? [...PAUSES] : []
    },
    mayRetry(mayRetry: boolean) {
      clearTimeout(this.nextTry)
      if (!mayRetry) return
      this.nextTry = setTimeout(() => {
        this.pauses.shift()
        this.loadAgain()
      }, this.pauses[0])
    },
  },
  beforeUnmount() {
    clearTimeout(this.nextTry)
  },
  methods: {
    loadAgain() {},
  },
})
