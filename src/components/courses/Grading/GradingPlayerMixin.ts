import { defineComponent } from 'vue'
import CoursePlayerMixin from '@/components/courses/CoursePlayerMixin'
import {
  findPlace,
  isGradable,
  plainTitleOf,
  type CourseCard,
  type CourseGrade,
  type ListedCourse,
  type Place,
} from '@/domain/courses'
import {
  firstToGrade,
  gradedPercent,
  gradingFigures,
  gradingOverText,
  gradingWay,
  isGradingOver,
  mayEndCourseStage,
  mayEndEvaluation,
  mayGrade,
  needsGrade,
  waitingFor,
  type Grading,
  type GradingPlace,
} from '@/domain/grading'
import { nameOfRecord, personName } from '@/domain/people'
import type { GrowthStage } from '@/domain/processes'
import { hasUnsavedWork, mayLeavePage } from '@/helpers/unsavedWork'
import { isOutage } from '@/services/http'
import { mapActions, mapGetters, mapMutations } from '@/store/map'
import type { GradedAnswer, GradedPerson } from '@/store/modules/courses/evaluations'

/**
 * The players in which somebody's answers are graded, all answers to an activity, or what is said of it. Nobody learns
 * there. Their `LoadedContent` calls `loadGrading`.
 */
export default defineComponent({
  mixins: [CoursePlayerMixin],
  data: () => ({
    /** All else is passed over, as far as there is anything to grade. */
    onlyGradable: true,
    /** The form is open for the answer on screen, or by activity for that of this person. */
    isGrading: false,
    person: undefined as GradedPerson | undefined,
    isEnding: false,
    /** Where a grade was being written when that became impossible: it stays on screen with what was typed. */
    kept: undefined as Place | undefined,
  }),
  computed: {
    ...mapGetters({
      evaluation: 'courses/evaluations/getEvaluation',
      isAdmin: 'isAdmin',
      isEditor: 'isEditor',
      listedCourses: 'courseStage/getAll',
    }),
    isLearning: () => false,
    way(): Place[] {
      return gradingWay(this.course, this.onlyGradable && this.mode.task !== 'comments')
    },
    /** As the course has it now. */
    found(): Place | undefined {
      return this.position && findPlace(this.way, this.position.cardId, this.position.atEnd)
    },
    isClosed(): boolean {
      return !this.found || !needsGrade(this.found.card)
    },
    place(): Place | undefined {
      return (this.isClosed && this.kept) || this.found
    },
    /** What is on screen, if it can get a grade from the user. */
    openPlace(): Place | undefined {
      const { found, grading, gradingPlace: place, isClosed, mode } = this
      const grade = found?.card.$courseCardEvaluated
      const isOpen = !isClosed && (mode.task === 'activity' || mayGrade({ ...grading, place, grade }))
      return isOpen ? found : undefined
    },
    /** Why what was typed can't be sent. */
    refusal(): string {
      if (!this.kept) return ''
      if (this.stopNotice) return this.stopNotice
      if (this.isClosed) return 'Esta atividade não está mais publicada e não pode ser avaliada.'
      return isGradingOver(this.grading)
        ? gradingOverText(this.stage !== undefined)
        : 'Outra pessoa já é responsável por esta avaliação.'
    },
    hasGradable(): boolean {
      return gradingWay(this.course, true).some(({ card }) => isGradable(card))
    },
    stage(): GrowthStage | undefined {
      return this.growthStages.find(({ type, id }) => type === 'courseStages' && id === this.stageId)
    },
    gradingPlace: (): GradingPlace => 'participant',
    grading(): Grading {
      const { course, evaluation, growthProcess, isAdmin, isEditor, mode, stage, user } = this
      const roleInProcess = this.stopNotice ? null : growthProcess.meta.userRole
      const role = mode.processId ? roleInProcess : mode.cycleId ? 'mentor' : course.userRole
      const viewer = { id: user.id!, isAdmin, isEditor }
      return { viewer, role, step: stage?.attributes.step, evaluation: stage ? undefined : evaluation }
    },
    /** Whoever isn't the mentor only looks at a stage, as all do once its process has stopped. */
    isPreview(): boolean {
      return this.mode.processId !== undefined && this.grading.role !== 'mentor'
    },
    /** Of whoever grades; those who run the institution see the participant's. */
    progress(): number | undefined {
      if (this.mode.task !== 'grade') return undefined
      const isOther = (this.isAdmin || this.isEditor) && this.grading.role !== 'mentor'
      return isOther ? this.course.percentFinished : gradedPercent(gradingFigures(this.course, this.grading))
    },
    /** Whose course it is. */
    personName(): string {
      return this.stage ? nameOfRecord(this.growthProcess.mentored) : (this.course.participantName ?? '')
    },

    /** The activity on screen, if it has an answer to be graded. */
    answered(): CourseCard | undefined {
      const card = this.place?.card
      const isAnswered = card?.published && card.finished && isGradable(card)
      return this.mode.task === 'grade' && isAnswered && !this.place!.atEnd ? card : undefined
    },
    answerTitle(): string {
      if (this.answered?.cardType === 'external_activity') return 'Atividade externa'
      return `Resposta do ${this.stage ? 'mentorado' : 'participante'}`
    },
    answer(): GradedAnswer | undefined {
      const { courseId, userId } = this.mode
      return this.answered && { courseId, cardId: this.answered.id, userId, stageId: this.stageId }
    },
    grade(): CourseGrade | undefined {
      return this.answered?.$courseCardEvaluated
    },
    /** What the grader calls the answer. */
    subject(): string {
      const name = this.person ? personName(this.person) : this.personName
      return `${name} em “${this.place ? plainTitleOf(this.place.card) : ''}”`
    },
    /** What the form is about. */
    graded() {
      const { answer, grade, mode, person, place, refusal, stageId, subject } = this
      const { courseId, cycleId } = mode
      const isModerator = !stageId && !cycleId
      if (mode.task !== 'activity') return answer && { answer, grade, isModerator, refusal, subject }
      const about = person && place && { courseId, cardId: place.card.id, cycleId, person }
      return (
        about && {
          answer: { courseId, cardId: about.cardId, userId: about.person.id },
          grade: about.person.$courseCardEvaluated,
          isModerator,
          about,
          refusal,
          subject,
        }
      )
    },
    mayGrade(): boolean {
      return mayGrade({ ...this.grading, place: this.gradingPlace, grade: this.grade })
    },

    /** What still waits, and for whom. */
    waits(): { participant: number; grader: number } {
      return waitingFor(gradingFigures(this.course, this.grading))
    },
    /** The viewer ends the evaluation, or has done so. Others leave from the last activity. */
    mayEnd(): boolean {
      const { evaluation, grading } = this
      return mayEndEvaluation({ ...grading, evaluation: evaluation && { ...evaluation, finishedAt: null } })
    },
    /** All courses of the stage. Of this one the list doesn't know yet what has just been graded. */
    stageCourses(): ListedCourse[] {
      const percentFinishedMentor = gradedPercent(gradingFigures(this.course, this.grading))
      return this.listedCourses.map((listed) =>
        listed.id === this.course.id ? { ...listed, percentFinishedMentor } : listed,
      )
    },
    mayEndStage(): boolean {
      return mayEndCourseStage(this.grading, this.stageCourses)
    },
  },
  watch: {
    'answered.id': 'loadGrade',
    position() {
      this.isGrading = false
      this.kept = undefined
    },
    openPlace: {
      // Before anything of it leaves the screen.
      flush: 'sync',
      handler(open?: Place, former?: Place) {
        if (open) this.kept = undefined
        else if (former && former.card.id === this.position?.cardId && hasUnsavedWork()) this.kept = former
      },
    },
    /** What was typed has been given up. */
    isGrading(isGrading: boolean) {
      if (isGrading || !this.kept) return
      this.kept = undefined
      if (!this.place) void this.showFirst()
    },
  },
  unmounted() {
    this.holdEvaluation()
  },
  methods: {
    ...mapActions({
      endEvaluation: 'courses/evaluations/updateCourseEvaluation',
      fetchEvaluation: 'courses/evaluations/fetchCourseEvaluations',
      fetchGrade: 'courses/evaluations/fetch',
      fetchStageCourses: 'courseStage/courses/fetchAll',
      refreshAnswers: 'courses/evaluations/refreshDecisions',
      refreshComments: 'courses/commentsApproval/refreshDecisions',
    }),
    ...mapMutations({ holdEvaluation: 'courses/evaluations/hold' }),

    /** With whoever has taken on the participant, what waits on an activity, and in a stage with its other courses. */
    async loadGrading() {
      const { courseId, userId, processId } = this.mode
      const graded = userId ? { courseId, userId } : undefined
      if (graded && !this.evaluation) this.holdEvaluation(graded)
      await Promise.all([this.loadCourse(), graded && this.fetchEvaluation(graded)])
      if (processId && this.stageId) await this.fetchStageCourses(this.stageId)
      if (!this.kept) await Promise.all([this.followPerson(), this.refreshAnswers(), this.refreshComments()])
    },
    /** By activity the course doesn't have the grade that is being corrected. */
    async followPerson() {
      const { about, answer } = this.graded ?? {}
      if (this.isGrading && about) await this.fetchGrade({ ...answer!, person: about.person })
    },
    async showFirst() {
      const first = firstToGrade(this.mode.task, this.way)
      if (first) this.moveTo(first)
    },
    /** For what all have made of an activity: each has lists of its own. */
    listedAnswers(card: CourseCard) {
      const { courseId, cycleId } = this.mode
      return { key: card.id, card, courseId, cycleId }
    },
    /** Opens the form, or closes it again. What is typed in it asks first. */
    async toggleForm(person?: GradedPerson) {
      if (hasUnsavedWork() && !(await mayLeavePage())) return
      this.isGrading = !this.isGrading || this.person?.id !== person?.id
      this.person = person
    },
    /** Somebody else can have given one since the course was read. */
    async loadGrade() {
      const { answer } = this
      if (!answer) return
      try {
        await this.fetchGrade(answer)
      } catch (failure) {
        void this.tellFailure({ message: 'Erro ao recuperar avaliação', failure })
      }
    },
    /** Resolves with whether the evaluation of the participant is over. */
    async finishEvaluation(): Promise<boolean> {
      const { courseId, userId } = this.mode
      this.isEnding = true
      try {
        await this.endEvaluation({ courseId, userId: userId! })
        return true
      } catch (failure) {
        void this.tellFailure({ message: 'Não foi possível finalizar a avaliação.', failure })
        // Somebody else was faster, or something was published meanwhile.
        if (!isOutage(Object(failure))) void this.followCourse()
        return false
      } finally {
        this.isEnding = false
      }
    },
  },
})
