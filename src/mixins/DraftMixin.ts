import { defineComponent, inject } from 'vue'
import { mapActions } from '@/store/map'
import type { ProcessPage } from './processPage'

/**
 * A form of a stage with a button that saves it. What was changed and isn't saved when the stage is finished is saved
 * first, as the button would.
 */
export const draftForm = <Draft>() =>
  defineComponent({
    setup: () => ({ processPage: inject<ProcessPage | undefined>('processPage', undefined) }),
    data: () => ({
      /** What was changed, until the server has it. */
      draft: undefined as Draft | undefined,
      saving: undefined as Promise<void> | undefined,
      leave: () => {},
    }),
    created() {
      const drop = () => void (this.draft = undefined)
      this.leave = this.processPage?.saves.add({ flush: this.flush, drop, follow: () => {} }) ?? this.leave
    },
    beforeUnmount() {
      this.leave()
    },
    methods: {
      ...mapActions(['newAlert', 'tellFailure']),

      /** The request, and what is said of its end. */
      send(): { request: Promise<unknown>; success: string; failure: string } {
        throw new Error('Each form says how it is sent.')
      },

      /** One at a time. It rejects when it fails, and has told so by then. */
      save(): Promise<void> {
        this.saving ??= this.write().finally(() => (this.saving = undefined))
        return this.saving
      },

      async write() {
        const { draft } = this
        const { request, success, failure: message } = this.send()
        try {
          await request
        } catch (failure) {
          void this.tellFailure({ message, failure })
          throw failure
        }
        if (this.draft === draft) this.draft = undefined
        void this.newAlert({ context: 'success', html: success })
      },

      async flush() {
        await this.saving?.catch(() => {})
        if (this.draft !== undefined) await this.save()
      },
    },
  })
