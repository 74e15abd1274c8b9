import { defineComponent, type PropType } from 'vue'
import { isFinishedHere } from '@/domain/offlineCycles'
import type { GrowthStage, StageStep } from '@/domain/processes'
import { itemNames, nameIn, type ItemChange, type RatedStageKey } from '@/domain/ratedItems'
import {
  annotationsByCriterion,
  areRated,
  chosenLevels,
  distributeRates,
  isAllRated,
  mayRate,
  mustWait,
  rateFigures,
  sectionsOf,
  type LevelShare,
  type Rate,
  type RatedSection,
  type RatedStageType,
} from '@/domain/ratedStage'
import type { Criterion, RubricAnswer } from '@/domain/rubrics'
import type { Level, Scale } from '@/domain/scales'
import type { UnsentText } from '@/domain/unsentTexts'
import { dateAndTime } from '@/helpers/dates'
import { sameId } from '@/helpers/ids'
import { joinTexts } from '@/helpers/joinTexts'
import SavesMixin from '@/mixins/SavesMixin'
import { copiesShown, inTime, isLineDown } from '@/services/failures'
import { mapActions, mapGetters } from '@/store/map'
import { ratedModules, type ChangeOf, type RatedChange } from '@/store/ratedDelivery'
import type { CriterionComment, StageComment } from '@/store/ratedStage'
import GrowthStageMixin from './GrowthStageMixin'

/** After the last keystroke, until a text is sent. */
const PAUSE = 1500

export interface WrittenComment {
  text: string
  /** "Salvando comentário...", "Salvo em 05/03/2026 às 14:30" */
  state: string
}

/** What the server tells of these stages besides. */
type RatedAttributes = GrowthStage['attributes'] & { ratesAverage?: number; ratesByLevel?: number }

type Id = number | string

/**
 * A feedback or a self-reflection, for the pages at the desk and on phones:
 *
 * - `stage`, `load` and `finish` are for `StagePage` and `PhoneStagePage`.
 * - `isWaiting`: the viewer gets to see it at its end. `isReadOnly`: nothing can be changed. `isLocked`: no level, tick or
 *   choice either, because there is no connection.
 * - `sections` are the criteria in their order, with their competencies; the same objects until the next load. `rateOf` and
 *   `commentOf` tell what was given to each; whoever shows a criterion asks them itself, for then a change draws that one
 *   alone. `checklists` and `selectionLists` are the rest of the form.
 * - `isAllRated`, `isRated`, `distribution` and `figures` sum it up.
 * - `setRate`, `setComment`, `setStageComment`, `tick` and `choose` show a change at once and send it. They tell what fails,
 *   and put it back; texts stay, and go again. `redo` empties everything.
 *
 * Texts go to an `editor` as they are, and each of its changes comes back: there is nothing to hold back, or to save before
 * the page is left.
 */
export default defineComponent({
  mixins: [GrowthStageMixin, SavesMixin],
  props: {
    stageType: { type: String as PropType<RatedStageType>, required: true },
  },
  data: () => ({
    /** The stage whose records are there. */
    loadedId: '',
    isRedoing: false,
    /** The records are those of the copy on the phone. */
    isFromCopy: false,
  }),
  computed: {
    ...mapGetters({
      getGrowthStages: 'getGrowthStages',
      getUser: 'getUser',
      isOnline: 'isOnline',
      form: 'rubrics/getRubric',
      getCriteria: 'rubrics/getCriteria',
      getAnswers: 'rubrics/getAnswers',
      getVideos: 'evidence/getVideos',
      changes: 'ratedChanges/getChanges',
      isOnPhone: 'offlineCycles/holds',
      waitingOnPhone: 'offlineCycles/waiting',
      unsent: 'unsentTexts/get',
    }),
    stage(): GrowthStage {
      return this.getGrowthStages.find(({ type }) => type === this.stageType)!
    },
    stageKey(): RatedStageKey {
      return { type: this.stageType, id: this.stage.id, processId: this.getGrowthProcess.id! }
    },
    isWaiting(): boolean {
      return mustWait(this.stage, this.getGrowthProcess.meta.userRole)
    },
    isReadOnly(): boolean {
      if (this.previewStage || this.stopNotice) return true
      return !mayRate(this.stage, this.getGrowthProcess.meta.userRole)
    },
    isLocked(): boolean {
      return this.isReadOnly || (!this.isOnline && !this.isKept) || this.isRedoing
    },
    /** The phone has a copy of it, and all that is changed is kept there. */
    isKept(): boolean {
      return this.stageType === 'feedbacks' && this.isOnPhone(this.getGrowthProcess.id)
    },
    /** It has ended on another device, and something on this phone was never sent. */
    hasUnsent(): boolean {
      const isOf = ({ isKept, stage }: RatedChange) => isKept && sameId(stage.id, this.stage.id)
      return this.isReadOnly && Object.values(this.changes).some((one) => isOf(one) && this.isTooLate(one))
    },

    /** The same for what was typed elsewhere, by criterion. An open stage has some, too, where it was closed for a while. */
    unsentTexts(): UnsentText[] {
      const criteria = this.sections.flatMap(({ criteria }) => criteria)
      return [
        ...criteria.map(({ id, criterion }) => ({
          place: criterion.name ?? '',
          text: this.unsentComment(id),
        })),
        { place: 'Análise Geral', text: this.unsentComment() },
      ].filter(({ text }) => text)
    },

    sections(): RatedSection[] {
      const viewer = { id: this.getUser.id, role: this.getGrowthProcess.meta.userRole }
      const annotations = annotationsByCriterion(this.getVideos, this.stageType, viewer)
      return sectionsOf(this.form, annotations)
    },

    rates(): (Rate & { id: string; confirmed: number | null })[] {
      const rates = this.$store.getters[`${ratedModules[this.stageType]}/getRates`]
      return rates.map(({ id, attributes: { value }, relationships }) => ({
        id,
        criterionId: relationships.criterion.data.id,
        value: this.shown(itemNames.rate(id), value),
        confirmed: value,
      }))
    },
    chosenLevels(): Map<string, number> {
      return chosenLevels(this.rates)
    },
    isAllRated(): boolean {
      return this.loadedId === this.stage.id && isAllRated(this.rates)
    },
    scaleLevels(): Level[] {
      return (this.form.scale as Scale | null)?.attributes?.levels ?? []
    },
    distribution(): LevelShare<Criterion>[] {
      return distributeRates(this.scaleLevels, this.getCriteria, this.chosenLevels)
    },
    /** Of a feedback that the server doesn't know to be over they follow each rate; else they are the server's. */
    figures(): Record<'ratesAverage' | 'ratesByLevel' | 'ratesAverageByTeam', number> {
      const { ratesAverage, ratesByLevel, step } = this.stage.attributes as RatedAttributes
      const isOpen = this.stageType === 'feedbacks' && (step !== 'finished' || isFinishedHere(this.stage))
      return {
        ...(isOpen
          ? rateFigures(this.rates, this.scaleLevels)
          : { ratesAverage: ratesAverage ?? 0, ratesByLevel: ratesByLevel ?? 0 }),
        ratesAverageByTeam: Number(this.stage.meta?.ratesAverageByTeam ?? 0),
      }
    },
    finish(): { text: string; hint?: string } {
      return {
        text: 'Ao concluir esta etapa não será possível realizar novas edições.',
        hint: this.isAllRated ? undefined : 'Você não avaliou todos os critérios',
      }
    },

    comments(): Map<string, CriterionComment> {
      const comments = this.$store.getters[`${ratedModules[this.stageType]}/getComments`]
      return new Map(comments.map((comment) => [String(comment.criterionId), comment]))
    },
    stageComment(): StageComment {
      return this.$store.getters[`${ratedModules[this.stageType]}/getStageComment`]
    },
    hasGeneralComment(): boolean {
      return !this.isReadOnly || this.commentOf().text.trim() !== ''
    },
    maySendResult(): boolean {
      return this.stageType === 'feedbacks' && !this.isMentored
    },

    /** Those to the form in this very stage. */
    answers(): RubricAnswer[] {
      return this.getAnswers.filter(
        ({ growthProcessId, growthStageType }) =>
          growthStageType === this.stageType && sameId(growthProcessId, this.getGrowthProcess.id),
      )
    },
    checklists() {
      return this.form.checklists.map(({ id, text, $choices = [] }) => ({
        id,
        text,
        choices: $choices.map((choice) => ({
          id: choice.id,
          text: choice.text,
          isTicked: this.answerTo(id, choice.id) !== null,
        })),
      }))
    },
    selectionLists() {
      return this.form.selectionLists.map(({ id, text, $choices = [] }) => ({
        id,
        text,
        choices: $choices.map((choice) => ({ id: choice.id, text: choice.text })),
        chosen: this.answerTo(id),
      }))
    },
  },
  watch: {
    'stage.attributes.step': {
      immediate: true,
      handler(step?: StageStep) {
        if (step === 'finished') void this.closeStage(this.stageKey)
      },
    },
  },
  created() {
    this.enter()
  },
  activated() {
    this.enter()
  },
  deactivated() {
    this.leave()
  },
  beforeUnmount() {
    this.leave()
  },
  methods: {
    ...mapActions({
      tellFailure: 'tellFailure',
      requestRubric: 'rubrics/requestRubric',
      fetchAnswers: 'rubrics/answers/fetch',
      fetchVideos: 'evidence/fetchVideos',
      change: 'ratedChanges/change',
      flushChanges: 'ratedChanges/flush',
      closeStage: 'ratedChanges/close',
      dropChanges: 'ratedChanges/drop',
      loadRecords: 'ratedChanges/load',
      restoreChanges: 'ratedChanges/restore',
      openFeedback: 'offlineCycles/openFeedback',
      newAlert: 'newAlert',
      forgetUnsent: 'unsentTexts/remove',
    }),

    /** Whoever has to wait gets nothing to see. */
    async load() {
      if (this.isWaiting) return
      const { stageKey: stage, getGrowthProcess } = this
      if (this.isKept && !this.isOnline) return this.loadCopy(stage)
      const { dispatch, commit } = this.$store
      const module = ratedModules[stage.type]
      const evidence = this.getGrowthStages.find(({ type }) => type === 'evidences')
      const load = async () => {
        const [rates, comments, comment, { records: answers }] = await Promise.all([
          dispatch(`${module}/fetchRates`, stage.id),
          dispatch(`${module}/fetchComments`, stage.id),
          dispatch(`${module}/fetchStageComment`, stage.id),
          this.fetchAnswers(stage.processId),
          getGrowthProcess.rubricId && this.requestRubric(getGrowthProcess.rubricId),
          evidence && this.fetchVideos(evidence.id),
        ])
        if (!comment.data.data) commit(`${module}/clearStageComment`)
        return [rates.data, comments.data, comment.data, answers] as const
      }
      // What is there already stays.
      const mayStandIn = this.isKept && this.loadedId !== stage.id
      const loading = this.loadRecords({ stage, load }).then(async () => {
        // By now the copy knows all that came, also what came before it was shown.
        if (this.isFromCopy && this.isKept) await this.openFeedback(stage)
        this.isFromCopy = false
      })
      try {
        await (mayStandIn ? inTime(loading) : loading)
      } catch (failure) {
        if (!mayStandIn || !isLineDown(failure)) throw failure
        // A later try was faster.
        if (this.loadedId === stage.id) return
        await this.loadCopy(stage)
        void this.newAlert(copiesShown)
      }
      this.loadedId = stage.id
    },
    async loadCopy(stage: RatedStageKey) {
      await this.restoreChanges()
      await this.openFeedback(stage)
      this.isFromCopy = true
      this.loadedId = stage.id
    },

    rateOf(criterionId: string): number | null {
      return this.chosenLevels.get(criterionId) ?? null
    },
    isRated({ criteria }: RatedSection): boolean {
      return areRated(criteria, this.chosenLevels)
    },
    /** Without a criterion, what was written of all. */
    commentOf(criterionId?: string): WrittenComment {
      const name = itemNames.comment(criterionId)
      const comment = criterionId ? this.comments.get(criterionId) : this.stageComment
      const change = this.changeOf(name) as ChangeOf<'comment'> | undefined
      const text = this.shown(name, comment?.text) ?? ''
      // Where a process was stopped, it can go on one day.
      const isLeft = (change?.isKept || this.stopNotice !== '') && change?.value !== text
      const unsent =
        (isLeft && change && this.isTooLate(change) && change.value) ||
        (this.isReadOnly && this.unsentComment(criterionId))
      if (unsent) return { text: `${text}<p><strong>Não enviado:</strong></p>${unsent}`, state: '' }
      if (change?.mustSync && !this.isReadOnly) {
        const isOnPhone = this.waitingOnPhone.some(({ updatedAt }) => updatedAt === change.updatedAt)
        if (change.hasFailed && isOnPhone)
          return { text, state: `Salvo localmente em ${dateAndTime(change.updatedAt!)}` }
        return { text, state: change.hasFailed ? 'Ainda não salvo' : 'Salvando comentário...' }
      }
      const savedAt = change?.savedAt || comment?.updated_at || comment?.created_at
      return { text, state: text && savedAt ? `Salvo em ${dateAndTime(savedAt)}` : '' }
    },

    setRate(criterionId: string, value: number | null) {
      this.putRate(criterionId, value)
    },
    setComment(criterionId: string, text: string) {
      this.putComment(text, criterionId)
    },
    setStageComment(text: string) {
      this.putComment(text)
    },
    tick(checklistId: number, choiceId: number) {
      const isTicked = this.answerTo(checklistId, choiceId) !== null
      this.putAnswer(isTicked ? null : choiceId, checklistId, choiceId)
    },
    choose(selectionListId: number, choiceId: number) {
      this.putAnswer(choiceId, selectionListId)
    },

    removeUnsent() {
      const prefix = nameIn(this.stageKey, '')
      void this.forgetUnsent(Object.keys(this.unsent).filter((name) => name.startsWith(prefix)))
    },

    /** For what is made of the stage elsewhere. Rejects as long as anything isn't saved. */
    saveAll(): Promise<void> {
      return this.flushChanges(this.stageKey)
    },

    /** Begins anew. Each item has one request at a time: what is on its way is awaited, and what waits is overwritten. */
    async redo() {
      if (this.isLocked) return
      const { stageKey } = this
      this.isRedoing = true
      for (const { criterionId, value } of this.rates) {
        if (value !== null) this.putRate(criterionId, null, true)
      }
      for (const { id } of this.sections.flatMap(({ criteria }) => criteria)) {
        if (this.comments.has(id) || this.changeOf(itemNames.comment(id))) this.putComment(null, id, true)
      }
      this.putComment(null, undefined, true)
      for (const { id, choices } of this.checklists) {
        for (const choice of choices) if (choice.isTicked) this.putAnswer(null, id, choice.id, true)
      }
      for (const { id, chosen } of this.selectionLists) {
        if (chosen !== null) this.putAnswer(null, id, undefined, true)
      }
      // It is all there, and goes when it can.
      if (this.isKept) {
        this.isRedoing = false
        return
      }
      const ends = [
        ...(await Promise.allSettled([this.flushChanges(stageKey)])),
        ...(await Promise.allSettled([this.load()])),
      ]
      const failed = ends.find((end) => end.status === 'rejected')
      if (failed) {
        void this.tellFailure({ message: 'Não foi possível apagar todos os dados.', failure: failed.reason })
      }
      this.isRedoing = false
    },

    // What follows is the mixin's own.

    /** What stands here now. At the end only what the server has counts. */
    shown<V>(name: string, value: V): V {
      const change = this.changeOf(name)
      if (!change) return value
      if (!this.isTooLate(change)) return change.value as V
      return change.isKept ? value : (change.confirmed as V)
    },
    isTooLate({ mustSync }: RatedChange): boolean {
      return this.isReadOnly && mustSync === true && !isFinishedHere(this.stage)
    },
    changeOf(name: string): RatedChange | undefined {
      return this.changes[nameIn(this.stageKey, name)]
    },
    /** What was written of it, and is in none of the texts that the server has. */
    unsentComment(criterionId?: string): string {
      const now = this.unsent[nameIn(this.stageKey, itemNames.comment(criterionId))]
      const stored = criterionId ? this.comments.get(criterionId) : this.stageComment
      return now ? joinTexts('', { before: [stored?.text], now }) : ''
    },
    recordedAnswers(questionId: number, choiceId?: number): RubricAnswer[] {
      return this.answers.filter((answer) =>
        choiceId ? answer.choiceId === choiceId : answer.rubricQuestionId === questionId,
      )
    },
    /** An item of a checklist has an answer when it is ticked, a selection list when something is chosen. */
    answerTo(questionId: number, choiceId?: number): number | null {
      const recorded = this.recordedAnswers(questionId, choiceId).at(-1)?.choiceId ?? null
      return this.shown(itemNames.answer(questionId, choiceId), recorded)
    },

    putRate(criterionId: Id, value: number | null, isRedo = false) {
      const rate = this.rates.find((one) => sameId(one.criterionId, criterionId))
      if (!rate) return
      const { id: rateId, confirmed } = rate
      this.put({ kind: 'rate', stage: this.stageKey, rateId, confirmed, value, isRedo })
    },
    putComment(value: string | null, criterionId?: string, isRedo = false) {
      const { id: commentId = null, text = '' } =
        (criterionId ? this.comments.get(criterionId) : this.stageComment) ?? {}
      const confirmed = commentId === null ? null : text
      const { stageKey: stage } = this
      const change = { kind: 'comment' as const, stage, criterionId, commentId, confirmed, value, isRedo }
      this.put(change, isRedo ? 0 : PAUSE)
    },
    putAnswer(value: number | null, questionId: number, choiceId?: number, isRedo = false) {
      const recorded = this.recordedAnswers(questionId, choiceId)
      // A copy can be old: what the server has is read before it is changed.
      const answers = this.isFromCopy ? undefined : recorded
      const confirmed = recorded.at(-1)?.choiceId ?? null
      const place = { stage: this.stageKey, rubricId: this.form.id!, questionId, choiceId }
      this.put({ kind: 'answer', ...place, answers, confirmed, value, isRedo })
    },
    put(change: ItemChange & { isRedo: boolean }, pause?: number) {
      if (!this.isReadOnly) void this.change({ change, pause })
    },

    enter() {
      this.takePart({ flush: this.saveAll, drop: () => void this.dropChanges(this.stageKey) })
    },
    /** What was typed goes at once. It has been told if that fails, and is tried again. */
    leave() {
      this.leaveSaves()
      this.flushChanges().catch(() => {})
    },
  },
})
