import { defineComponent, ref, type PropType } from 'vue'
import { isLive, type VideoRecord } from '@/domain/videos'
import { fromNow, getLiveLabel, isLiveNow } from '@/helpers/dates'

const now = ref(Date.now())
let users = 0
let timer: ReturnType<typeof setInterval> | undefined

const tick = () => void (now.value = Date.now())

/** How long until a video's transmission, or since it was published. One clock serves all; who doesn't show the time isn't drawn anew by it. */
export default defineComponent({
  props: { video: { type: Object as PropType<Partial<VideoRecord>>, required: true } },
  computed: {
    isLive(): boolean {
      return isLive(this.video)
    },
    referenceTime(): string | null | undefined {
      return this.isLive ? this.video.scheduledAt : this.video.createdAt
    },
    /** Whole ones; negative once the time has passed. */
    seconds(): number {
      return this.referenceTime ? Math.floor((Date.parse(this.referenceTime) - now.value) / 1000) : 0
    },
    /** "há 3 dias" */
    age(): string {
      // Told anew with each tick.
      return now.value ? fromNow(this.referenceTime) : ''
    },
    isOnAir(): boolean {
      return isLiveNow(this.seconds)
    },
    liveLabel(): string {
      return getLiveLabel(this.seconds, this.age)
    },
  },
  created() {
    tick()
  },
  mounted() {
    if (!users++) timer = setInterval(tick, 1000)
  },
  unmounted() {
    if (!--users) clearInterval(timer)
  },
})
