import { defineComponent } from 'vue'
import { allKinds, identifierKinds, obstacleText, type IdentifierKind } from '@/domain/signIn'
import { latest } from '@/helpers/latest'
import { settings } from '@/platform/settings'
import { reportFault } from '@/services/failures'
import { mapActions, mapGetters } from '@/store/map'

/** How long the form waits for the institution. */
const PATIENCE = 10_000

const FIRST_PAUSE = 2000
const LONGEST_PAUSE = 60_000

/** Whose sign-in page it is. The form waits a while for the answer; then it is there without, and the page asks on. */
export default defineComponent({
  data: () => ({
    loadingInstitution: false,
    isInstitutionKnown: false,
    questions: latest(),
  }),
  computed: {
    ...mapGetters(['getCurrentInstitution', 'getCustomFeatures', 'getRoute', 'getUser', 'isOnline']),
    /** The link is meant for somebody else than who is signed in. An empty one doesn't know for whom. */
    isForOther(): boolean {
      const { identifier } = this.getRoute.query
      return identifier !== undefined && identifier.toLowerCase() !== this.getUser.email?.toLowerCase()
    },
    kinds(): IdentifierKind[] {
      return this.isInstitutionKnown ? identifierKinds(this.getCustomFeatures.customLogin) : allKinds
    },
  },
  watch: {
    isOnline() {
      if (!this.isInstitutionKnown) void this.askForInstitution()
    },
  },
  beforeUnmount() {
    this.questions.drop()
  },
  methods: {
    ...mapActions(['findInstitution', 'setCurrentInstitution', 'wearInstitution']),

    async loadInstitution() {
      this.isInstitutionKnown = false
      this.loadingInstitution = true
      await Promise.race([this.askForInstitution(), new Promise((resolve) => setTimeout(resolve, PATIENCE))])
      this.loadingInstitution = false
    },

    /**
     * Without an answer it asks again, until somebody is signed in: sessions have an institution of their own. Whoever is
     * to take over reads that of the address.
     */
    async askForInstitution(pause = FIRST_PAUSE) {
      const { INSTITUTION_DOMAIN: domain, DEFAULT_SUBDOMAIN } = settings
      const subdomainAlias = domain === DEFAULT_SUBDOMAIN ? 'morvish' : domain
      const { id } = this.getCurrentInstitution
      const isCurrent = this.questions.begin()
      // The sign-up dialog leads to another institution.
      const isWanted = () =>
        isCurrent() &&
        this.isOnline &&
        (this.getUser.id === null || this.isForOther) &&
        this.getCurrentInstitution.id === id

      if (!isWanted()) return
      try {
        if (this.getUser.id === null) {
          const institution = await this.findInstitution(subdomainAlias)
          if (!isWanted()) return
          await this.setCurrentInstitution({ ...institution, subdomainAlias })
        } else await this.wearInstitution(subdomainAlias)
      } catch (failure) {
        reportFault(failure)
        if (obstacleText(failure)) {
          const askAgain = () => isWanted() && this.askForInstitution(Math.min(2 * pause, LONGEST_PAUSE))
          setTimeout(askAgain, pause)
          return
        }
      }
      this.isInstitutionKnown = true
    },
  },
})
