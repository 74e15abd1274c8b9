import { defineComponent, markRaw, nextTick } from 'vue'
import { isSame, keepTheirs, settle, type Late, type Rule } from '@/domain/late'
import { holdWork } from '@/helpers/unsavedWork'
import { ErrorForUser } from '@/services/failures'
import { isOutage, type HttpResult } from '@/services/http'
import { keptDraft, type KeptForm } from '@/store/keptDraft'
import { mapActions } from '@/store/map'
import SavesMixin from './SavesMixin'
import UnsavedWorkMixin from './UnsavedWorkMixin'

/**
 * A form of a stage with a button that saves it: `draft` is what was changed. Finishing the stage saves it first, and
 * nobody leaves the process without being asked about it. With `stored` and `readStored`, `rule` decides what becomes of it
 * if another version was saved meanwhile, and no stage is finished with what its user hasn't seen.
 *
 * What is typed stays on the device until the server has it or the user discards it, and is there again when the form opens:
 * by then its stage can be over.
 *
 *     mixins: [draftForm<string>()],
 *     computed: {
 *       draftName() { return `answer/${this.stage.id}` },
 *       draftTitle() { return `Resposta em “${this.stage.name}”` },
 *       outcomes: () => ['Resposta salva.', 'Erro ao salvar a resposta.'],
 *     },
 *     methods: { saveDraft() { return this.update({ text: this.draft }) } },
 *
 *     <morvish-btn type="button" :loading="Boolean(writing)" @click="save">Salvar</morvish-btn>
 */
export const draftForm = <Draft extends KeptForm['draft']>(rule: Rule<Draft> = keepTheirs) =>
  defineComponent({
    mixins: [SavesMixin, UnsavedWorkMixin],
    data: () => ({
      /** Nothing, as soon as the server has it. */
      draft: undefined as Draft | undefined,
      writing: undefined as Promise<void> | undefined,
      /** What the server had when the draft last took it in. */
      seen: undefined as Draft | undefined,
      /** Sent without an answer: the server may have any of that. */
      unanswered: [] as Draft[],
      /** Another version was saved meanwhile, and stands beside the draft. */
      isContested: false,
      /** What came from elsewhere is still to be seen. */
      isUnread: false,
      device: undefined as ReturnType<typeof keptDraft<KeptForm>> | undefined,
    }),
    computed: {
      /** The form and its stage: under this name the device keeps what is typed. */
      draftName: (): string => '',
      /** What its writer reads above it before signing out. */
      draftTitle: (): string => '',
      /** What was left there is shown beside the form. */
      leavesDraft: (): boolean => false,
      /** What the form needs for going on. */
      kept(): object | undefined {
        const { draft, seen, unanswered, isContested, isUnread } = this
        if (draft === undefined) return undefined
        return { draft, seen, unanswered: [...unanswered], isContested, isUnread }
      },
      /** The server has come to have all of it. */
      hasArrived: (): boolean => false,
      /** It can be changed now, by this user. */
      isOpen: (): boolean => true,
      /** What is said of the end. */
      outcomes: (): [success: string, failure: string] => ['', ''],
      /** As the server has it. */
      stored: (): Draft | undefined => undefined,
      /** Somebody else can write it, too. */
      isShared: (): boolean => false,
      /** What is said in place of saving or finishing what the user hasn't seen. */
      warning: (): string => '',
    },
    watch: {
      kept: {
        // The form can go at once.
        flush: 'sync',
        handler(form?: KeptForm) {
          if (form) this.device!.keep({ title: this.draftTitle, form })
          else this.device!.forget()
        },
      },
      // What showed it there has gone.
      leavesDraft: { flush: 'post', handler: 'takeUp' },
      hasArrived(hasArrived: boolean) {
        if (hasArrived) this.dropDraft()
      },
      stored() {
        if (!this.writing && (this.draft === undefined || !this.ownSaves.isWaiting())) this.takeIn()
      },
    },
    created() {
      this.seen = this.stored as never
      this.takePart({ flush: this.flush, drop: this.dropDraft })
      this.device = markRaw(keptDraft<KeptForm>(this.$store.getters, () => this.draftName))
      this.takeUp()
    },
    beforeUnmount() {
      this.device!.close()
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
      outlastsPage(): boolean {
        return this.device!.isKept()
      },
      giveUp() {
        this.dropDraft()
      },
      /** Goes on with what was left. The server can have another version by now. */
      takeUp() {
        if (this.leavesDraft) return
        const isFree = () => this.draft === undefined && !this.holdsWork()
        this.device!.takeUp(isFree, (form) => {
          Object.assign(this, form)
          this.takeIn()
        })
      },
      /** The request of the button. */
      saveDraft: (): Promise<unknown> => Promise.resolve(),
      /** Reads again what is about to be overwritten. */
      readStored: (): Promise<unknown> => Promise.resolve(),

      /** Whatever is changed here goes through this. */
      setDraft(value: Draft) {
        if (!this.unanswered.length && isSame(value, this.stored)) this.dropDraft()
        else this.draft = value as never
      },
      dropDraft() {
        this.draft = undefined
        this.unanswered = []
        this.isContested = this.isUnread = false
      },
      /** Whoever has also gone on with it elsewhere finds both here. */
      takeIn() {
        const stored = this.stored as Draft | undefined
        const { seen: was, draft: mine, unanswered: tried, isUnread } = this
        if (stored === undefined || isSame(was, stored)) return
        this.seen = stored as never
        if (mine === undefined) {
          this.isUnread ||= this.isShared
          return
        }
        const { value, unsent } = settle({ was, mine, tried } as unknown as Late<Draft>, stored, rule)
        if (unsent !== undefined) {
          this.isContested = this.isUnread = true
          return
        }
        if (isSame(value, stored)) this.dropDraft()
        else this.draft = value as never
        this.isUnread = isUnread || !isSame(value, mine)
      },

      /** One request at a time. */
      write(isEnd = false): Promise<void> {
        const write = async () => {
          await this.ownSaves.flush()
          await this.readStored()
          this.takeIn()
          if (this.isUnread && (isEnd || this.isShared)) await this.showNews()
          const { outcomes } = this
          if (this.draft !== undefined) await this.sendDraft()
          else if (isEnd) return
          void this.newAlert({ context: 'success', html: outcomes[0] })
        }
        this.writing ??= write().finally(() => (this.writing = undefined))
        return this.writing
      },
      async sendDraft() {
        // It can still put the draft in order.
        const request = this.saveDraft()
        const { draft } = this
        this.unanswered.push(draft as never)
        try {
          await request
        } catch (failure) {
          if (failure instanceof Error || !isOutage(failure as HttpResult)) this.unanswered.pop()
          if ((Object(failure) as HttpResult).status === 403) await this.followStage()
          throw failure
        }
        // The server can write it otherwise.
        this.seen = this.stored as never
        this.unanswered = []
        this.isContested = false
        if (this.draft === draft) this.draft = undefined
      },
      /** It can have been finished on another device: what is on screen follows. */
      async followStage() {
        const { id } = this.$store.getters.getGrowthProcess
        if (id) await this.requestGrowthProcess(id).catch(() => {})
      },
      async showNews() {
        await this.followStage()
        this.isUnread = false
        // If the stage is over, the server says so.
        if (this.isOpen) throw new ErrorForUser(this.warning)
      },
      /** Before a stage is finished. Whoever waits for it says what its failure means. */
      async flush() {
        await this.writing?.catch(() => {})
        if (this.holdsWork() || (this.isOpen && (this.isShared || this.isUnread))) await this.write(true)
      },
      /** Resolves with whether the server has it. */
      async save(): Promise<boolean> {
        // It is pressed beside what has come.
        this.isUnread = false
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
