import { defineComponent, type ComponentPublicInstance, type PropType } from 'vue'
import CoursePageMixin from '@/components/courses/CoursePageMixin'
import { findAnswer, nameOf, type AnswerKey } from '@/domain/courseAnswers'
import type { CourseCard } from '@/domain/courses'
import { joinSaves } from '@/helpers/autosave'
import { joinLines, joinTexts } from '@/helpers/joinTexts'
import { mapActions, mapGetters } from '@/store/map'

interface Draft {
  key: AnswerKey
  text: string
  /** The versions of it that the server has had meanwhile. */
  known: string[]
}

/** How long somebody rests before the store has what was typed: a page can go without a word. */
const PAUSE = 5000

/**
 * For questions that are answered in words: what was typed is saved by a button, by sending it, after a rest, and by leaving
 * the activity, the page or the session.
 */
export default defineComponent({
  mixins: [CoursePageMixin],
  props: { card: { type: Object as PropType<CourseCard>, required: true }, isSending: Boolean },
  emits: { send: () => true },
  data: () => ({
    /** What was typed since it was last saved. */
    drafts: {} as Record<string, Draft>,
    isSaving: false,
    /** By the button or after a rest, and nothing was typed since. */
    isSaved: false,
    leaveSaves: () => {},
    rest: undefined as ReturnType<typeof setTimeout> | undefined,
  }),
  computed: {
    ...mapGetters({
      hasFailed: 'courses/hasFailed',
      hasSettled: 'courses/hasSettled',
      waiting: 'courses/waiting',
    }),
    isReadOnly(): boolean {
      return !this.coursePage.isLearning || this.card.finished
    },
    isDirty(): boolean {
      return Object.keys(this.drafts).length > 0 || this.waiting.some(({ cardId }) => cardId === this.card.id)
    },
  },
  watch: {
    async isDirty(isDirty: boolean) {
      // What has lost its place isn't saved.
      this.isSaved = !isDirty && this.hasSettled(this.card.id)
      const { save } = this.$refs as { save?: ComponentPublicInstance }
      if (!this.isSaved || !(save?.$el as HTMLElement | undefined)?.contains(document.activeElement)) return
      await this.$nextTick()
      // The button can't be pressed again, and the one beside it sends the answer for good.
      ;(this.$refs.saved as HTMLElement | undefined)?.focus()
    },
    /** Elsewhere: nothing more can be sent, and the store keeps what was typed. */
    'card.finished'(isFinished: boolean) {
      if (isFinished) this.keep()
    },
    /** Whoever has also gone on with it on another device finds both here. */
    'card.$answers'() {
      for (const draft of Object.values(this.drafts)) {
        const now = this.storedText(draft.key)
        if (draft.known.includes(now)) continue
        const join = Object.keys(draft.key).length ? joinLines : joinTexts
        draft.text = join(draft.text, { before: draft.known, now })
        draft.known.push(now)
      }
    },
  },
  beforeUnmount() {
    this.keep()
  },
  methods: {
    ...mapActions({
      giveAnswer: 'courses/answer',
      sendAnswers: 'courses/sendAnswers',
      tellFailure: 'tellFailure',
    }),
    storedText(key: AnswerKey): string {
      return findAnswer(this.card.$answers ?? [], { key })?.text ?? ''
    },
    textOf(key: AnswerKey): string {
      const draft = this.card.finished ? undefined : this.drafts[nameOf({ cardId: this.card.id, key })]
      return draft?.text ?? this.storedText(key)
    },
    type(key: AnswerKey, text: string) {
      if (text === this.textOf(key)) return
      if (!Object.keys(this.drafts).length)
        this.leaveSaves = joinSaves({ flush: this.flush, drop: this.forget, keep: this.keep })
      const name = nameOf({ cardId: this.card.id, key })
      this.drafts[name] = { key, text, known: this.drafts[name]?.known ?? [this.storedText(key)] }
      clearTimeout(this.rest)
      this.rest = setTimeout(this.keep, PAUSE)
    },
    forget() {
      clearTimeout(this.rest)
      this.leaveSaves()
      this.drafts = {}
    },
    /** From here on it is sent wherever the learner is. */
    keep() {
      for (const { key, text } of Object.values(this.drafts))
        void this.giveAnswer({ cardId: this.card.id, key, field: 'text', value: text })
      this.forget()
    },
    flush(): Promise<void> {
      this.keep()
      return this.sendAnswers([this.card.id])
    },
    async save() {
      const hadFailed = this.hasFailed(this.card.id)
      this.isSaving = true
      try {
        await this.flush()
      } catch (failure) {
        // The user has heard of the first time.
        if (hadFailed) void this.tellFailure({ message: 'Não foi possível salvar a resposta.', failure })
      } finally {
        this.isSaving = false
      }
    },
    send() {
      this.keep()
      this.$emit('send')
    },
  },
})
