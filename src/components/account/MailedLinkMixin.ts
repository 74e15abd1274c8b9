import { defineComponent } from 'vue'
import { pageStorage } from '@/platform/storage'
import { mapActions, mapGetters } from '@/store/map'
import { navigation } from '@/store/navigation'

/** Where the page keeps the link whose last try found no answer: people load it anew then. */
const UNANSWERED = 'morvish_unanswered_link'

/** The page that a link from a mail opens. The link serves once, and the answer to that can be lost. */
export default defineComponent({
  data: () => ({
    confirmationToken: '',
    /** The link may have served in a try of this page. */
    isUnanswered: false,
  }),
  computed: mapGetters(['getRoute']),
  created() {
    this.confirmationToken = String(this.getRoute.params.token)
    this.isUnanswered = pageStorage.get(UNANSWERED) === this.confirmationToken
  },
  methods: {
    ...mapActions(['newAlert']),

    noteUnanswered() {
      this.isUnanswered = true
      pageStorage.set(UNANSWERED, this.confirmationToken)
    },

    /** The link serves no more. `mayHold` says what it may have done already. */
    async leaveForSignIn(mayHold: string) {
      // Whoever used this device last isn't meant by what is told then.
      navigation.go(this.isUnanswered ? '/login?identifier=' : '/login')
      await this.newAlert(
        this.isUnanswered
          ? { context: 'warning', html: mayHold }
          : { context: 'error', html: 'O token da URL inserida não é válido.' },
      )
    },
  },
})
