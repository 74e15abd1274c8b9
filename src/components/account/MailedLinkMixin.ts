import { defineComponent } from 'vue'
import { userIdCookie } from '@/platform/cookies'
import { storage } from '@/platform/storage'
import { mapActions, mapGetters } from '@/store/map'
import { navigation } from '@/store/navigation'
import type { Account } from './AccountRow.vue'

/** Where the device keeps the link whose last try found no answer: people open it anew then, in another tab as well. */
const UNANSWERED = 'morvish_unanswered_link'

/**
 * Enough to know the link again, and too little to use it. Once somebody has signed in since, the link is an old one like
 * any other.
 */
const traceOf = (token: string) => `${userIdCookie.get()}/${token.slice(token.length / 2)}`

/** The page that a link from a mail opens. The link serves once, and the answer to that can be lost. */
export default defineComponent({
  data: () => ({
    confirmationToken: '',
    /** The link may have served in a try of this page. */
    isUnanswered: false,
    /** Who was signed in when it opened, until they say that the link is theirs: it may lead into any account. */
    held: undefined as Account | undefined,
  }),
  computed: mapGetters(['getRoute', 'getUser']),
  created() {
    if (this.getUser.id !== null) this.held = this.getUser
    this.confirmationToken = String(this.getRoute.params.token)
    this.isUnanswered = storage.get(UNANSWERED) === traceOf(this.confirmationToken)
  },
  methods: {
    ...mapActions(['newAlert']),

    stay() {
      navigation.go('/')
    },

    noteUnanswered() {
      this.isUnanswered = true
      storage.set(UNANSWERED, traceOf(this.confirmationToken))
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
