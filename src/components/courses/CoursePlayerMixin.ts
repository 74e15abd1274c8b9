import { defineComponent } from 'vue'
import type LoadedContent from '@/components/LoadedContent/index.vue'
import { courseList, courseMode, coursePath, type CourseMode } from '@/domain/courseModes'
import {
  cardToComment,
  findPlace,
  firstPlace,
  freeWay,
  isDone,
  isLastPlace,
  nextPlace,
  previousPlace,
  wayThrough,
  type CourseCard,
  type CourseMod,
  type Place,
} from '@/domain/courses'
import { stopText } from '@/domain/processes'
import { sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { onReturn } from '@/helpers/returns'
import { hasUnsavedWork, mayLeavePage } from '@/helpers/unsavedWork'
import { loadOrLeave } from '@/router/loadOrLeave'
import { reportFault } from '@/services/failures'
import { isOutage, type HttpResult } from '@/services/http'
import { mapActions, mapGetters, mapMutations } from '@/store/map'
import type { CoursePage } from './coursePage'

/** The players that are open: the next one can be there before the last one has gone. */
const players = new Set<number>()

/** Which activity is on screen, or the end of which module. */
export interface Position {
  cardId: number
  atEnd: boolean
}

/**
 * The way through a course, for the players at the desk and on phones. Each exists while it is open, shows the course of
 * the address that it was opened with, and has its `LoadedContent` in the ref `content`:
 *
 *     <loaded-content ref="content" :load="loadCourse" failure="Erro ao carregar dados do curso">
 *
 * Where the address says more than which course it is, the player has a `moveTo` of its own.
 */
export default defineComponent({
  provide() {
    return { coursePage: this as CoursePage }
  },
  data() {
    return {
      // While it closes, the address is another one already.
      mode: courseMode(this.$route) as CourseMode,
      /** What is on screen. */
      position: undefined as Position | undefined,
      /** Whose end the learner has left to look at one of its activities. */
      reviewed: undefined as CourseMod | undefined,
      isSending: false,
      isWriting: false,
      /** Whether the learner has said something about the activity that asks for it. */
      comment: 'given' as 'asked' | 'given' | 'missing' | 'unknown',
      commentChecks: latest(),
      commentChanges: 0,
      stopFollowingCourse: () => {},
    }
  },
  computed: {
    ...mapGetters({
      course: 'courses/get',
      growthProcess: 'getGrowthProcess',
      growthStages: 'getGrowthStages',
      user: 'getUser',
    }),
    stageId(): string | undefined {
      const { processId } = this.mode
      if (!processId || !sameId(this.growthProcess.id, processId)) return undefined
      return this.growthStages.find(({ type }) => type === 'courseStages')?.id
    },
    stopNotice(): string {
      return this.mode.processId ? stopText(this.growthProcess.attributes.status) : ''
    },
    /** In a process that is its participant, whatever else he is in the course. */
    isOwn(): boolean {
      const { task, processId } = this.mode
      return task === 'learn' && (!processId || this.growthProcess.meta.userRole === 'mentored')
    },
    isLearning(): boolean {
      return this.isOwn && !this.stopNotice
    },
    progress(): number | undefined {
      return this.isOwn ? this.course.percentFinished : undefined
    },
    way(): Place[] {
      return this.isLearning ? wayThrough(this.course) : freeWay(this.course, this.isOwn)
    },
    place(): Place | undefined {
      return this.position && findPlace(this.way, this.position.cardId, this.position.atEnd)
    },
    next(): Place | undefined {
      return this.place && nextPlace(this.way, this.place)
    },
    previous(): Place | undefined {
      return this.place && previousPlace(this.way, this.place)
    },
    /** From here one leaves the course. */
    isLast(): boolean {
      return this.place !== undefined && isLastPlace(this.way, this.place)
    },
    nextText(): string {
      if (this.isLast) return 'Sair'
      // It can also lead back, to what is to be done first.
      const leadsOn = this.next && this.next.mod.position > this.place!.mod.position
      return this.place?.atEnd && leadsOn ? 'Próximo módulo' : 'Próximo'
    },
    mayGoOn(): boolean {
      if (this.next) return true
      return this.isLast && this.comment === 'given' && (!this.isLearning || this.place!.past)
    },
    /** "3 / 12" */
    cardNumbers(): Map<number, number> {
      const cards = this.way.filter(({ atEnd }) => !atEnd)
      return new Map(cards.map(({ card }, index) => [card.id, index + 1]))
    },
    /** What must have been commented on first. */
    cardToComment(): CourseCard | undefined {
      return this.isLearning && this.place ? cardToComment(this.way, this.place) : undefined
    },
    /** The activity on screen: neither the end of a module nor what isn't open yet. */
    activity(): CourseCard | undefined {
      const isShown = this.place?.card.published && !this.place.atEnd && this.comment === 'given'
      return isShown ? this.place!.card : undefined
    },
    /** What `CommentDemand` takes, as long as one is missing. */
    commentDemand() {
      const { comment } = this
      if (comment === 'given') return undefined
      return { state: comment, onComment: this.goBackAndComment, onAsk: this.checkComment }
    },
    demandedId(): number | undefined {
      return this.cardToComment?.id
    },
  },
  watch: {
    demandedId: 'checkComment',
  },
  created() {
    players.add(this.$.uid)
    this.stopFollowingCourse = onReturn(() => void this.followCourse())
  },
  unmounted() {
    this.stopFollowingCourse()
    this.commentChecks.drop()
    players.delete(this.$.uid)
    if (!players.size) this.resetCourse()
  },
  methods: {
    ...mapActions({
      fetchCourse: 'courses/fetch',
      finishMod: 'courses/mods/finish',
      didUserComment: 'courses/cards/comments/didUserComment',
      didUserReply: 'courses/cards/comments/didUserReply',
      newAlert: 'newAlert',
      openCard: 'courses/cards/open',
      requestGrowthProcess: 'requestGrowthProcess',
      tellFailure: 'tellFailure',
    }),
    ...mapMutations({ resetCourse: 'courses/resetCourse' }),

    /** Runs again whenever the course may have changed: what is on screen stays, as long as it is there. */
    async loadCourse() {
      const list = this.$route.path.startsWith('/reports') ? '/reports/courses' : courseList(this.mode)
      const { courseId, task } = this.mode
      // Nothing that is typed leaves the screen, nor what somebody learns with.
      const isThere = this.course.id === courseId && (task === 'learn' || hasUnsavedWork())
      await (isThere ? this.readCourse() : loadOrLeave(this.$router, list, this.readCourse))
      const { place } = this
      if (!place || (this.isLearning && !place.card.published)) await this.showFirst()
      this.onCommented()
    },
    async readCourse() {
      const { courseId, cycleId, processId, task } = this.mode
      if (processId && !sameId(this.growthProcess.id, processId)) await this.requestGrowthProcess(processId)
      const path = coursePath(this.mode, this.stageId)
      // Its own address is the user's, whatever they do there.
      await this.fetchCourse({ courseId, path, isLearning: this.isOwn || undefined })
      const isForModerators = (task === 'activity' || task === 'comments') && !cycleId
      // Whoever doesn't moderate it any more may still take part in it.
      if (isForModerators && this.course.id === courseId && this.course.userRole !== 'grader')
        throw { ok: false, status: 403, problem: 'CLIENT_ERROR' } satisfies HttpResult
    },
    /** What takes no more answers lets the learner pass: how often it was sent, only its view record says. */
    async countAttempts(): Promise<void> {
      const due = this.way.find(({ past }) => !past)
      if (!this.isLearning || !due?.open || due.atEnd || due.card.attempts !== undefined) return
      if (!isDone(this.course, due.card)) return
      try {
        await this.openCard(due.card.id)
      } catch (failure) {
        return reportFault(failure)
      }
      await this.countAttempts()
    },
    async showFirst() {
      await this.countAttempts()
      const first = this.isLearning ? firstPlace(this.way) : this.way[0]
      if (first) this.moveTo(first)
    },
    /** Another device can have gone on with it, and an editor can have changed it. */
    followCourse() {
      return (this.$refs.content as InstanceType<typeof LoadedContent> | null)?.refresh()
    },

    /** Shows an activity, or the end of a module. */
    moveTo({ card, atEnd }: Place) {
      this.position = { cardId: card.id, atEnd }
    },
    /** What is on screen can hold a picture that isn't in its text yet. */
    async goOn(place: Place, reviewed?: CourseMod) {
      if (hasUnsavedWork() && !(await mayLeavePage())) return
      this.reviewed = reviewed
      this.moveTo(place)
    },
    /** From a list: it can be closed yet. */
    goTo(cardId: number, atEnd = false, reviewed?: CourseMod) {
      const place = findPlace(this.way, cardId, atEnd)
      if (place?.open) return this.goOn(place, reviewed)
      this.explain()
    },
    /** What was chosen can't be opened yet. */
    explain() {
      const html = 'Este conteúdo ainda não está disponível. Existem atividades anteriores não finalizadas'
      void this.newAlert({ context: 'warning', html })
    },
    async goToNext() {
      if (this.next) await this.goOn(this.next)
      else if (this.isLast) this.leave()
      else this.explain()
    },
    async goToPrevious() {
      if (this.previous) await this.goOn(this.previous)
    },
    /** From the end of a module to one of its activities: from there a button leads back. */
    review(card: CourseCard) {
      return this.goTo(card.id, false, this.place?.mod)
    },
    backToEnd() {
      const end = this.way.find(({ mod, atEnd }) => atEnd && mod.id === this.reviewed?.id)
      if (end) void this.goTo(end.card.id, true)
    },
    /** Out of the course. */
    leave() {},

    /** Sends the answers of the module whose end is on screen. */
    async sendAnswers() {
      const { mod } = this.place!
      this.isSending = true
      try {
        await this.finishMod({ courseId: this.course.id, modId: mod.id })
      } catch (failure) {
        void this.tellFailure({ message: 'Não foi possível finalizar o módulo.', failure })
        // An editor can have added something that isn't done yet.
        if (!isOutage(Object(failure))) void this.followCourse()
      } finally {
        this.isSending = false
      }
    },

    async checkComment() {
      const card = this.cardToComment
      const isNewest = this.commentChecks.begin()
      if (!card) return void (this.comment = 'given')
      const about = { courseId: this.course.id, cardId: card.id, stageId: this.stageId }
      this.comment = 'asked'
      try {
        const isGiven = (await this.didUserComment(about)) || (await this.didUserReply(about))
        if (isNewest()) this.comment = isGiven ? 'given' : 'missing'
      } catch {
        if (isNewest()) this.comment = 'unknown'
      }
    },
    async goBackAndComment() {
      await this.goTo(this.cardToComment!.id)
      await this.$nextTick()
      this.focusComment()
    },
    onCommented() {
      this.commentChanges++
      // It can have been on its way when he went on, or come from another device.
      if (this.comment !== 'given') void this.checkComment()
    },
    onWriting(isWriting: boolean) {
      this.isWriting = isWriting
    },
    focusComment() {},
    openComments() {},
  },
})
