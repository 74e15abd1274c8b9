import { defineComponent } from 'vue'
import { html } from '@/helpers/html'
import { crashReporter } from '@/platform/crashReporter'
import { isIos } from '@/platform/device'
import { settings } from '@/platform/settings'
import { shell, type BackgroundUploader, type PushMessage } from '@/platform/shell'
import { eventBus } from '@/services/eventBus'
import { mapActions, mapGetters, mapMutations } from '@/store/map'
import { navigation } from '@/store/navigation'

/** One for the life of the page, made when the phone is first ready. */
export let backgroundUploader: BackgroundUploader | undefined

function createUploader() {
  if (!shell || backgroundUploader) return
  backgroundUploader = shell.createUploader()
  backgroundUploader.on('success', (event) => eventBus.emit('background-upload-success', event))
  backgroundUploader.on('progress', (event) => eventBus.emit('background-upload-progress', event))
  backgroundUploader.on('error', (event) => {
    crashReporter.notify(new Error(JSON.stringify(event)))
    eventBus.emit('background-upload-error', event)
  })
}

/** What the root screen does for the phone app around it: device, push messages, links from outside, uploads. */
export default defineComponent({
  data: () => ({ stopListening: undefined as (() => void) | undefined }),
  computed: {
    ...mapGetters(['isOnline', 'isFirstRedirectFinished']),
  },
  created() {
    if (!shell) return
    this.stopListening = shell.onResume(this.updateOnlineStatus)
    shell.onReady(() => {
      this.setDeviceModel(shell!.device.model)
      this.setDeviceManufacturer(shell!.device.manufacturer)
      if (this.isOnline) void this.configNotifications()
      shell!.onLink(this.handleDynamicLink)
      createUploader()
    })
  },
  beforeUnmount() {
    this.stopListening?.()
  },
  methods: {
    ...mapActions(['newAlert']),
    ...mapMutations(['setOnline', 'setDeviceModel', 'setDeviceManufacturer']),

    updateOnlineStatus() {
      this.setOnline(navigator.onLine)
    },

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
      const stop = this.$watch(
        'isFirstRedirectFinished',
        (isFinished: boolean) => {
          if (!isFinished) return
          navigation.go(route)
          queueMicrotask(() => stop())
        },
        { immediate: true },
      )
    },

    /** A link of our own domain opens what follows the domain, with or without "#". */
    handleDynamicLink(event: string | { deepLink: string }) {
      const link = typeof event === 'string' ? event : event.deepLink
      const domain = link.indexOf(settings.WEB_DOMAIN)
      const route = domain < 0 ? link : link.slice(domain + settings.WEB_DOMAIN.length)
      navigation.go(route.replace(/^\/?#/, '') || '/')
    },
  },
})
