import { defineComponent } from 'vue'
import { isPhone } from '@/platform/device'
import { supportChat } from '@/platform/supportChat'
import { mapGetters } from '@/store/map'
import { DEFAULT_PRODUCT } from '@/services/palettes'

/** The help entries of headers, menus and footers. */
export default defineComponent({
  computed: {
    ...mapGetters([
      'getUser',
      'getCurrentProduct',
      'getCurrentInstitution',
      'getCustomFeatures',
      'isAdmin',
      'isEditor',
    ]),
    hasChat(): boolean {
      const isOffered =
        this.isAdmin ||
        this.isEditor ||
        this.getCustomFeatures.hasSupport ||
        this.getCurrentProduct === DEFAULT_PRODUCT
      return supportChat.isAvailable && isOffered
    },
    chatIsOpen: () => supportChat.isOpen,
    isMobile: () => isPhone,
  },
  methods: {
    toggleChat: () => supportChat.toggle(),
    showFAQOnOpen: () => supportChat.showFAQOnOpen(),
  },
})
