import { defineComponent } from 'vue'
import { mapActions, mapMutations } from '@/store/map'

/** Changes and removes the picture of the signed-in user. */
export default defineComponent({
  methods: {
    ...mapActions(['newAlert', 'tellFailure', 'updateUser']),
    ...mapMutations(['resetSmallFileUpload', 'setUser']),

    async changePicture(thumbUrl: string): Promise<boolean> {
      const isSaved = await this.savePicture(thumbUrl, 'Não foi possível trocar a foto do perfil.')
      this.resetSmallFileUpload()
      return isSaved
    },
    async removePicture() {
      if (!(await this.savePicture(null, 'Não foi possível remover a foto do perfil.'))) return
      void this.newAlert({ context: 'success', html: 'Imagem de perfil removida com sucesso.' })
    },
    async savePicture(thumbUrl: string | null, message: string): Promise<boolean> {
      try {
        await this.updateUser({ thumb_url: thumbUrl })
        this.setUser({ thumbUrl })
        return true
      } catch (failure) {
        void this.tellFailure({ message, failure })
        return false
      }
    },
  },
})
