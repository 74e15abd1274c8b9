import { defineComponent } from 'vue'
import type { HttpResult } from '@/services/http'
import { mapActions } from '@/store/map'

/**
 * The dialogs of a page that lists records: which one is open, for which record, and the request that ends it.
 *
 *     mixins: [recordDialogs((): Group => ({ name: '' }))],
 *
 *     <morvish-btn @click="open('edit')">Novo grupo</morvish-btn>
 *     <dialog-save-cancel
 *       :dialog-status="dialog === 'edit'"
 *       :loading="isBusy"
 *       @close-dialog="close"
 *       @save="end(saveGroup(selected), 'Não foi possível salvar o grupo.')"
 *     >
 */
export const recordDialogs = <Item extends object>(create: () => Item) =>
  defineComponent({
    data: () => ({
      dialog: null as string | null,
      /** A copy of its own: "Cancelar" leaves the list as it was. */
      selected: create(),
      isBusy: false,
    }),
    methods: {
      ...mapActions(['tellFailure']),

      /** What the page shows anew once something has changed. */
      reload(): unknown {
        return undefined
      },
      /** A refusal may have a reason that the list tells by now. Resolves with whether the page shows it. */
      async explainRefusal(): Promise<boolean> {
        return false
      },

      open(dialog: string, item: Item = create()) {
        this.selected = { ...item } as typeof this.selected
        this.dialog = dialog
      },
      /** An answer finds the dialog that asked. */
      close() {
        if (!this.isBusy) this.dialog = null
      },
      /** The dialog goes with the answer. After a failure it stays, with all that was typed. */
      async end(request: Promise<unknown>, message: string): Promise<boolean> {
        this.isBusy = true
        try {
          await request
        } catch (failure) {
          const isRefused = (failure as HttpResult).status === 422
          const isExplained = isRefused && (await this.explainRefusal().catch(() => false))
          if (!isExplained) void this.tellFailure({ message, failure })
          return false
        } finally {
          this.isBusy = false
        }
        this.dialog = null
        // The user may have gone on to another page meanwhile.
        if (!this.$.isUnmounted) void this.reload()
        return true
      },
    },
  })
