import { defineComponent, nextTick } from 'vue'
import type { Versions } from '@/helpers/joinTexts'
import { holdWork } from '@/helpers/unsavedWork'
import type { HttpResult } from '@/services/http'
import { mapActions } from '@/store/map'
import SavesMixin from './SavesMixin'
import UnsavedWorkMixin from './UnsavedWorkMixin'

/**
 * A form of a stage with a button that saves it: `draft` is what was changed. Finishing the stage saves it first, and
 * nobody leaves the process without being asked about it.
 *
 *     mixins: [draftForm<string>()],
 *     computed: { outcomes: () => ['Resposta salva.', 'Erro ao salvar a resposta.'] },
 *     methods: { saveDraft() { return this.update({ text: this.draft }) } },
 *
 *     <morvish-btn type="button" :loading="Boolean(writing)" @click="save">Salvar</morvish-btn>
 */
export const draftForm = <Draft>() =>
  defineComponent({
    mixins: [SavesMixin, UnsavedWorkMixin],
    data: () => ({
      /** Nothing, as soon as the server has it. */
      draft: undefined as Draft | undefined,
      writing: undefined as Promise<void> | undefined,
      /** The versions of its text that the draft knows: nothing of them is put into it again. */
      versions: [] as Versions['before'],
    }),
    computed: {
      /** It can be changed now, by this user. */
      isOpen: (): boolean => true,
      /** What is said of the end. */
      outcomes: (): [success: string, failure: string] => ['', ''],
      /** The text as the server has it. */
      storedText: (): string | undefined => undefined,
    },
    watch: {
      storedText() {
        if (!this.writing && !this.ownSaves.isWaiting()) this.takeIn()
      },
      draft: {
        flush: 'sync',
        handler(_: unknown, before?: unknown) {
          if (before === undefined) this.versions = [this.storedText]
        },
      },
    },
    created() {
      this.takePart({ flush: this.flush, drop: () => void (this.draft = undefined) })
    },
    // Another stage is on screen, and the process can be left from there. What is released with this page is held again.
    async deactivated() {
      await nextTick()
      if (!this.$.isUnmounted) holdWork(this.work!)
    },
    methods: {
      ...mapActions(['newAlert', 'requestGrowthProcess', 'tellFailure']),
      isUnsaved(): boolean {
        return this.isOpen && this.draft !== undefined
      },
      /** The request of the button. */
      saveDraft: (): Promise<unknown> => Promise.resolve(),
      /** Reads the text again that is about to be overwritten. */
      readStored: (): Promise<unknown> => Promise.resolve(),
      /** Puts into the draft what has come into its text since. */
      join: (() => {}) as (versions: Versions) => void,

      /** Whoever has also gone on with it on another device finds both here. */
      takeIn() {
        if (this.draft === undefined) return
        const { storedText: now, versions: before } = this
        this.versions = [...before, now]
        this.join({ before, now })
      },

      /** One request at a time. */
      write(): Promise<void> {
        const write = async () => {
          await this.ownSaves.flush()
          await this.readStored()
          this.takeIn()
          const { draft, outcomes } = this
          await this.saveDraft().catch(this.followRefusal)
          // The server can write it otherwise.
          this.versions.push(this.storedText)
          if (this.draft === draft) this.draft = undefined
          void this.newAlert({ context: 'success', html: outcomes[0] })
        }
        this.writing ??= write().finally(() => (this.writing = undefined))
        return this.writing
      },
      /** The stage was finished on another device: what is on screen follows. */
      async followRefusal(failure: HttpResult) {
        const { id } = this.$store.getters.getGrowthProcess
        if (failure.status === 403 && id) await this.requestGrowthProcess(id).catch(() => {})
        throw failure
      },
      /** Whoever waits for it says what its failure means. */
      async flush() {
        await this.writing?.catch(() => {})
        if (this.holdsWork()) await this.write()
      },
      /** Resolves with whether the server has it. */
      async save(): Promise<boolean> {
        try {
          await this.write()
          return true
        } catch (failure) {
          void this.tellFailure({ message: this.outcomes[1], failure })
          return false
        }
      },
    },
  })
