import { defineComponent } from 'vue'
import { mapGetters } from '@/store/map'

/** The notification drawer of a frame, and what is still unread in it. */
export default defineComponent({
  data: () => ({ notificationMenu: false }),
  computed: {
    ...mapGetters(['getNotificationsDetail']),
    getUnreadNotificationsTotal(): number {
      return this.getNotificationsDetail.totalUnread ?? 0
    },
  },
  watch: {
    /** A notification may lead to the page on screen. */
    $route() {
      this.notificationMenu = false
    },
  },
  methods: {
    toggleNotificationMenu() {
      this.notificationMenu = !this.notificationMenu
    },
  },
})
