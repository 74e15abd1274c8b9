import { defineComponent } from 'vue'
import { mapActions } from '@/store/map'

/** Changes the institution that the present page works in. */
export default defineComponent({
  methods: {
    ...mapActions(['changeInstitution', 'newAlert']),
    async switchInstitution(institutionId: number | string) {
      try {
        await this.changeInstitution({ institutionId, redirectPayload: { goHome: false } })
      } catch (error) {
        console.error(error)
        void this.newAlert({
          context: 'error',
          html: 'Não foi possível acessar a instituição. Tente novamente.',
        })
      }
    },
  },
})
