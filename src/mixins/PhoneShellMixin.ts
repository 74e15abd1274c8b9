import { defineComponent } from 'vue'
import { html } from '@/helpers/html'
import { sameId } from '@/helpers/ids'
import { leavePage } from '@/helpers/unsavedWork'
import { createBackgroundUploader } from '@/platform/backgroundUploader'
import { isIos } from '@/platform/device'
import { settings } from '@/platform/settings'
import { shell, type PushMessage } from '@/platform/shell'
import { mapActions, mapGetters, mapMutations } from '@/store/map'
import { findNamed } from '@/store/modules/institution'
import { navigation } from '@/store/navigation'

/** What the root screen does for the phone app around it: device, push messages, links from outside, uploads. */
export default defineComponent({
  data: () => ({ stopListening: undefined as (() => void) | undefined }),
  computed: {
    ...mapGetters([
      'getInstitutionList',
      'getOwnInstitutionId',
      'isFirstRedirectFinished',
      'isOnline',
      'shouldAwaitSingleSignOn',
    ]),
  },
  created() {
    if (!shell) return
    this.stopListening = shell.onResume(this.updateOnlineStatus)
    shell.onReady(() => {
      this.setDeviceModel(shell!.device.model)
      this.setDeviceManufacturer(shell!.device.manufacturer)
      const hearMessages = () => void this.configNotifications().catch(console.error)
      if (this.isOnline) hearMessages()
      else this.$watch('isOnline', hearMessages, { once: true })
      shell!.onLink(this.handleDynamicLink)
      createBackgroundUploader()
    })
  },
  beforeUnmount() {
    this.stopListening?.()
  },
  methods: {
    ...mapActions(['changeInstitution', 'newAlert']),
    ...mapMutations(['setOnline', 'setDeviceModel', 'setDeviceManufacturer']),

    updateOnlineStatus() {
      this.setOnline(navigator.onLine)
    },

    /** The message that opened the app is waiting, so it doesn't wait for the user's permission. */
    async configNotifications() {
      const { push } = shell!
      push.setBadge(0)
      push.onMessage(this.handleMessage, console.error)
      if (!(await push.isPermitted())) await push.requestPermission()
    },

    handleMessage({ redirect, tap, aps, ...message }: PushMessage) {
      if (tap) {
        if (redirect) this.openWhenReady(redirect)
        return
      }
      const { title, body } = isIos ? (aps?.alert ?? {}) : message
      const lines = [title && html`${title}<br />`, isIos && '<br />', html`${body}`]
      void this.newAlert({ context: 'success', html: lines.filter(Boolean).join('') })
    },

    /** The session's own first move would undo an earlier one. */
    openWhenReady(route: string) {
      if (this.isFirstRedirectFinished) navigation.go(route)
      else this.$watch('isFirstRedirectFinished', () => navigation.go(route), { once: true })
    },

    /** A link of our own domain opens what follows the domain, with or without "#", in the institution that it names. */
    handleDynamicLink(event: string | { deepLink: string }) {
      if (this.shouldAwaitSingleSignOn) {
        this.$watch('shouldAwaitSingleSignOn', () => this.handleDynamicLink(event), { once: true })
        return
      }
      const link = typeof event === 'string' ? event : event.deepLink
      const domain = link.indexOf(settings.WEB_DOMAIN)
      const route = domain < 0 ? link : link.slice(domain + settings.WEB_DOMAIN.length)
      const [, added = '', page = route] = /^\/?(?:\?institution=(\d+))?#(.*)/.exec(route) ?? []
      const open = () => navigation.go(page || '/')
      const [, label = ''] = /\/\/([\w-]+)\.$/.exec(link.slice(0, domain)) ?? []
      const list = this.getInstitutionList
      const institutionId = (list[added] ?? findNamed(list, label))?.id
      if (!institutionId || sameId(institutionId, this.getOwnInstitutionId)) open()
      else void leavePage(() => this.changeInstitution({ institutionId }).then(open))
    },
  },
})
