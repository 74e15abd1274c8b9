import { defineComponent, markRaw, type PropType } from 'vue'
import {
  isSaid,
  kindsToWrite,
  type CommentKind,
  type EvidenceComment,
  type EvidenceVideo,
} from '@/domain/evidenceComments'
import type { Competency, Criterion } from '@/domain/rubrics'
import { changesSince } from '@/helpers/changes'
import { sameId } from '@/helpers/ids'
import { joinTexts } from '@/helpers/joinTexts'
import { hasContent } from '@/helpers/plainText'
import UnsavedWorkMixin from '@/mixins/UnsavedWorkMixin'
import type { ApiResource } from '@/services/http'
import { keptDraft } from '@/store/keptDraft'
import { mapActions, mapGetters } from '@/store/map'

interface ChosenCriterion {
  id: string
  name: string
}

/** The criteria of a competency, or all of them in a form without competencies. */
interface CriteriaGroup {
  competency?: Competency
  criteria: { criterion: Criterion; number: string }[]
}

const numbered = (criteria: readonly Criterion[] = [], write: (place: number) => string) =>
  criteria.map((criterion, index) => ({ criterion, number: write(index + 1) }))

const bodyOf = ({ attributes: { text, kind, commentedAt }, criteria }: EvidenceComment) => ({
  text,
  kind,
  commentedAt,
  criterionIds: criteria.map(({ id }) => id),
})

/** What the device keeps of one. */
export interface KeptComment {
  draft: string
  kind: CommentKind | null
  criteria: ChosenCriterion[]
  moment: number
  /** The text that it is to replace. */
  was: string
}

/**
 * For the dialogs in which something is said of a moment in a filmed lesson. They stay until the server has taken it, and what is
 * typed is there again when the page went before that.
 */
export default defineComponent({
  mixins: [UnsavedWorkMixin],
  props: {
    dialogStatus: Boolean,
    /** The observation and the video to which a comment belongs, whatever is on screen by the time of its save. */
    evidenceId: { type: [Number, String], default: undefined },
    videoId: { type: [Number, String], default: undefined },
    /** The moment of a new one, in milliseconds. */
    commentAt: { type: Number, default: 0 },
    /** The one to change. */
    selectedComment: { type: Object as PropType<EvidenceComment | null>, default: null },
  },
  emits: {
    closeDialog: () => true,
    savedComment: (id: string) => Boolean(id),
  },
  data: () => ({
    kindMissing: 'Escolha a classificação do comentário.',
    text: '',
    kind: null as CommentKind | null,
    criteria: [] as ChosenCriterion[],
    /** In milliseconds. */
    moment: 0,
    device: undefined as ReturnType<typeof keptDraft<KeptComment>> | undefined,
    isSaving: false,
    isLoadingForm: false,
  }),
  computed: {
    ...mapGetters({
      getGrowthProcess: 'getGrowthProcess',
      getUser: 'getUser',
      getRubric: 'rubrics/getRubric',
      getCompetencies: 'rubrics/getCompetencies',
      getCriteria: 'rubrics/getCriteria',
      videos: 'evidence/getVideos',
    }),
    video(): EvidenceVideo | undefined {
      return this.videos.find(({ id }) => sameId(id, this.videoId))
    },
    kinds() {
      return kindsToWrite(this.getGrowthProcess.meta.userRole)
    },
    isBlank(): boolean {
      return !hasContent(this.text) && !this.ownSaves.isWaiting()
    },
    isInvalid(): boolean {
      return !this.kind || this.isBlank
    },
    /** Only that is missing. */
    lacksKind(): boolean {
      return !this.kind && !this.isBlank
    },
    /** Of the cycle's own form: the store may hold another one. */
    groups(): CriteriaGroup[] {
      const { id, byCriteria } = this.getRubric
      if (!sameId(id, this.getGrowthProcess.rubricId)) return []
      if (byCriteria) return [{ criteria: numbered(this.getCriteria, (place) => `${place}.`) }]
      return this.getCompetencies.map((competency, index) => ({
        competency,
        criteria: numbered(competency.criteria, (place) => `${index + 1}.${place}`),
      }))
    },
    kept(): KeptComment | undefined {
      const { text, kind, criteria, moment, selectedComment } = this
      const was = selectedComment?.attributes.text ?? ''
      return this.isUnsaved() ? { draft: text, kind, criteria, moment, was } : undefined
    },
  },
  watch: {
    /** Whoever begins anew, instead of what was left, speaks of where the film stands. */
    isBlank(isBlank: boolean) {
      if (isBlank && !this.selectedComment) this.moment = this.commentAt
    },
    kept: {
      // The page can go at once.
      flush: 'sync',
      handler(form?: KeptComment) {
        const title = this.video ? `Comentário em “${this.video.attributes.title}”` : 'Comentário'
        if (form) this.device?.keep({ title, form })
        else this.device?.forget()
      },
    },
    dialogStatus: {
      immediate: true,
      handler(isOpen: boolean) {
        this.device?.close()
        this.device = undefined
        if (!isOpen) return
        const { attributes, criteria = [] } = this.selectedComment ?? {}
        this.text = attributes?.text ?? ''
        this.kind = attributes?.kind ?? null
        this.criteria = criteria.map(({ id, attributes }) => ({ id, name: attributes.name }))
        this.moment = attributes?.commentedAt ?? this.commentAt
        this.takeUp()
        void this.loadForm()
      },
    },
  },
  beforeUnmount() {
    this.device?.close()
  },
  methods: {
    ...mapActions({
      newAlert: 'newAlert',
      tellFailure: 'tellFailure',
      requestRubric: 'rubrics/requestRubric',
      createComment: 'evidence/createComment',
      updateComment: 'evidence/updateComment',
    }),
    close() {
      this.giveUp()
      this.$emit('closeDialog')
    },
    outlastsPage(): boolean {
      return this.device?.isKept() === true
    },
    giveUp() {
      this.device?.forget()
    },
    /** Goes on with what was left. */
    takeUp() {
      const { evidenceId, videoId, selectedComment } = this
      const name = `evidences/${evidenceId}/videos/${videoId}/comments/${selectedComment?.id ?? 'new'}`
      this.device = markRaw(keptDraft<KeptComment>(this.$store.getters, () => name))
      this.device.takeUp(
        () => !this.holdsWork(),
        ({ draft, was, ...form }) => {
          // The page can have gone while it was being saved.
          const isSent = this.video && isSaid(this.video, this.getUser, { draft, moment: form.moment })
          if (!selectedComment && isSent) return this.giveUp()
          const text = joinTexts(draft, { before: [was], now: this.text })
          Object.assign(this, { ...form, text })
        },
      )
    },
    body() {
      const { text, kind, criteria, moment } = this
      return { text, kind: kind!, commentedAt: moment, criterionIds: criteria.map(({ id }) => id) }
    },
    isUnsaved(): boolean {
      const { selectedComment } = this
      return selectedComment
        ? Object.keys(changesSince(bodyOf(selectedComment), this.body())).length > 0
        : !this.isBlank
    },
    /** Once it is closed, nothing in it counts. */
    holdsWork(): boolean {
      return this.dialogStatus && (this.isUnsaved() || this.ownSaves.isUnsaved())
    },
    /** The criteria are offered once it is there. */
    async loadForm() {
      const { rubricId } = this.getGrowthProcess
      if (!rubricId) return
      this.isLoadingForm = true
      try {
        await this.requestRubric(rubricId)
      } catch (failure) {
        const message = 'Erro ao carregar dados do formulário de observação.'
        void this.tellFailure({ message, failure })
      } finally {
        this.isLoadingForm = false
      }
    },
    isChosen({ id }: Pick<Criterion, 'id'>): boolean {
      return this.criteria.some((criterion) => sameId(criterion.id, id))
    },
    toggleCriterion({ id, name }: Pick<Criterion, 'id' | 'name'>) {
      this.criteria = this.isChosen({ id })
        ? this.criteria.filter((criterion) => !sameId(criterion.id, id))
        : [...this.criteria, { id: id!, name: name ?? '' }]
    },
    /** Resolves with whether the server has taken it. */
    async save(): Promise<boolean> {
      if (this.isInvalid) {
        const html = this.isBlank ? 'Escreva o comentário.' : this.kindMissing
        void this.newAlert({ context: 'error', html })
        return false
      }
      const { evidenceId, videoId, selectedComment } = this
      const place = { evidenceId: evidenceId!, videoId: videoId! }
      this.isSaving = true
      try {
        await this.ownSaves.flush()
        const payload = this.body()
        // Of an old one the rest can have changed on another device.
        const { data } = selectedComment
          ? await this.updateComment({
              ...place,
              payload: changesSince(bodyOf(selectedComment), payload),
              commentId: selectedComment.id,
            })
          : await this.createComment({ ...place, payload })
        const html = `Comentário ${selectedComment ? 'editado' : 'criado'} com sucesso.`
        void this.newAlert({ context: 'success', html })
        this.$emit('savedComment', (data.data as ApiResource).id)
        this.close()
        return true
      } catch (failure) {
        const message = `Erro ao ${selectedComment ? 'editar' : 'criar'} comentário.`
        void this.tellFailure({ message, failure })
        return false
      } finally {
        this.isSaving = false
      }
    },
  },
})
