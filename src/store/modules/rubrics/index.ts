import {
  changeItem,
  createRubric,
  followContent,
  kept,
  mergeAnswer,
  putCriterion,
  putItem,
  rubricName,
  writeRubric,
  type Competency,
  type Criterion,
  type Rubric,
  type RubricAnswer,
  type RubricChoice,
  type RubricChanges,
  type RubricEntry,
  type RubricFields,
  type RubricQuestion,
} from '@/domain/rubrics'
import { addRecord, sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { isOutage, type ApiDocument, type HttpResult, type Query } from '@/services/http'
import { normalizeDocument, type NormalizedIndex } from '@/services/jsonApi'
import { isDeleted, sendRemoval } from '../../sharedRecords'
import { fetchInto } from '../../fetchInto'
import { ask } from '../../send'
import type { ModuleContext } from '../../typing'
import { tellDeletion } from '../../sharedEditors'
import answers, { type State as AnswersState } from './answers'
import checklists from './checklists'
import choices from './choices'
import { readCompetencies, readCriteria, readEntries, readRubric } from './documents'
import selectionLists from './selectionLists'
import { edit, lists, reads, write } from './writes'

interface State {
  rubrics: RubricEntry[]
  /** The one that is edited or shown. */
  rubric: Rubric
  /** Another one for each time that it was emptied: what was asked for before is no longer wanted. */
  opening: symbol
  saving: boolean
}

type Lists = 'checklists' | 'selectionLists'
/** The answer to a write names the questions, and knows nothing more of them. */
type GivenRubric = Omit<Partial<Rubric>, Lists | 'competencies' | 'criteria'> & {
  [List in Lists]?: RubricQuestion[] | { data?: unknown }
}

const CONTENT = 'competencies.criteria.evaluation_scales,criteria.evaluation_scales,scale'
const include = `${CONTENT},checklists,checklists.choices,selection_lists,selection_lists.choices`

const open = () => ({ rubric: createRubric(), opening: Symbol() })

/** Checklists and selection lists are kept alike. */
const questionsIn = (list: Lists) => ({
  add: ({ rubric }: State, question: RubricQuestion) =>
    void (rubric[list] = addRecord(rubric[list], question)),
  remove: ({ rubric }: State, removedId: number) =>
    void (rubric[list] = rubric[list].filter(({ id }) => id !== removedId)),
  rename({ rubric }: State, questionId: number, text: string | null) {
    rubric[list] = rubric[list].map((one) => (one.id === questionId ? { ...one, text } : one))
    rubric.updatedAt = new Date()
  },
})
const [checklistsHeld, selectionListsHeld] = [questionsIn('checklists'), questionsIn('selectionLists')]

function changeChoices(
  { rubric }: State,
  questionId: number,
  change: (choices: RubricChoice[]) => RubricChoice[],
) {
  const question = [...rubric.checklists, ...rubric.selectionLists].find(({ id }) => id === questionId)
  if (question) question.$choices = change(question.$choices ?? [])
}

const mutations = {
  setRubrics: (state: State, rubrics: RubricEntry[]) => void (state.rubrics = [...rubrics]),
  updateArrayRubrics(state: State, entry: Partial<RubricEntry> & Pick<RubricEntry, 'id'>) {
    state.rubrics = state.rubrics.map((one) => (one.id === entry.id ? { ...one, ...entry } : one))
  },
  /** The list may have been read since it was made, and hold it already. */
  addFirstElementArrayRubrics: (state: State, entry: RubricEntry) =>
    void (state.rubrics = [{ ...entry }, ...state.rubrics.filter(({ id }) => id !== entry.id)]),
  updateArrayRubricsOnDelete: (state: State, removedId: string) =>
    void (state.rubrics = state.rubrics.filter(({ id }) => id !== removedId)),

  cleanRubricState: (state: State) => void Object.assign(state, open()),
  /** Competencies and criteria stay, for they have mutations of their own; questions as long as no others are given. */
  setRubric(state: State, rubric: GivenRubric) {
    const { competencies, criteria } = state.rubric
    const questions = (list: Lists) => {
      const given = rubric[list]
      return Array.isArray(given) ? given : state.rubric[list]
    }
    state.rubric = {
      ...(rubric as Rubric),
      competencies,
      criteria,
      checklists: questions('checklists'),
      selectionLists: questions('selectionLists'),
    }
  },
  updateDate: (state: State, date: Date) => void (state.rubric.updatedAt = date),

  setCompetencies: (state: State, index: NormalizedIndex) =>
    void (state.rubric.competencies = readCompetencies(index)),
  setCriteria: (state: State, index: NormalizedIndex) => void (state.rubric.criteria = readCriteria(index)),
  setCompetenciesDirectly: (state: State, competencies: Competency[]) =>
    void (state.rubric.competencies = competencies),
  setCriteriaDirectly: (state: State, criteria: Criterion[]) => void (state.rubric.criteria = criteria),

  // What these change gets a new object: so an answer tells what is newer than its request.
  pushCompetencies: ({ rubric }: State, competency: Competency) =>
    void (rubric.competencies = putItem(rubric.competencies, competency)),
  pushCriteriaInRubric: ({ rubric }: State, criterion: Criterion) =>
    void (rubric.criteria = putCriterion(rubric.criteria, criterion)),
  pushCriteriaInCompetency({ rubric }: State, criterion: Criterion) {
    rubric.competencies = changeItem(
      rubric.competencies,
      { id: criterion.competencyId },
      ({ criteria = [] }) => ({
        criteria: putCriterion(criteria, criterion, false),
        wasCriteriaChanged: true,
      }),
    )
  },
  deleteCompetency({ rubric }: State, competency: Competency) {
    rubric.competencies = changeItem(rubric.competencies, competency, () => ({ _destroy: true }))
  },
  deleteCriterion(
    { rubric }: State,
    { criterion, competency }: { criterion: Criterion; competency?: Competency },
  ) {
    const remove = (criteria: Criterion[]) => changeItem(criteria, criterion, () => ({ _destroy: true }))
    if (!competency) rubric.criteria = remove(rubric.criteria)
    else {
      rubric.competencies = changeItem(rubric.competencies, competency, ({ criteria = [] }) => ({
        criteria: remove(criteria),
        wasCriteriaChanged: true,
      }))
    }
  },

  addChecklist: checklistsHeld.add,
  removeChecklist: checklistsHeld.remove,
  updateChecklistTitle: (state: State, { checklistId, text }: { checklistId: number; text: string | null }) =>
    checklistsHeld.rename(state, checklistId, text),
  addSelectionList: selectionListsHeld.add,
  removeSelectionList: selectionListsHeld.remove,
  updateSelectionListTitle: (
    state: State,
    { selectionListId, text }: { selectionListId: number; text: string | null },
  ) => selectionListsHeld.rename(state, selectionListId, text),

  addChoice: (state: State, { questionId, choice }: { questionId: number; choice: RubricChoice }) =>
    changeChoices(state, questionId, (choices) => addRecord(choices, choice)),
  editChoice: (
    state: State,
    { questionId, choiceId, text }: { questionId: number; choiceId: number; text: string | null },
  ) =>
    changeChoices(state, questionId, (choices) =>
      choices.map((choice) => (choice.id === choiceId ? { ...choice, text } : choice)),
    ),
  removeChoice: (state: State, { questionId, choiceId }: { questionId: number; choiceId: number }) =>
    changeChoices(state, questionId, (choices) => choices.filter(({ id }) => id !== choiceId)),

  setAnswers: (state: State, list: RubricAnswer[]) =>
    answers.mutations.set((state as State & { answers: AnswersState }).answers, list),
  setSaving: (state: State, isSaving: boolean) => void (state.saving = isSaving),
}

type Context = ModuleContext<State, object, typeof mutations>

/** What an editor still sends after it was left. Until then the form that it is about is held. */
let parting: Promise<unknown> | undefined

/** What a save has sent before it failed so that nobody knows what the server has. */
let doubtful: { opening: symbol; sent: Pick<Rubric, 'competencies' | 'criteria'> } | undefined

const readContent = (index: NormalizedIndex) => ({
  competencies: readCompetencies(index),
  criteria: readCriteria(index),
})

/**
 * Sends a form with the competencies and criteria that are held. One save at a time: the next one takes the ids that this
 * one brings. Resolves with the entry for the list, too.
 */
async function save(
  context: Context,
  form: RubricChanges,
  request: (body: object) => Promise<HttpResult<ApiDocument>>,
) {
  const { state, commit } = context
  const { opening } = state
  const { competencies, criteria } = state.rubric
  const sent = { competencies, criteria }
  const send = () =>
    write(context, () => ask(request(writeRubric(form, sent)))).catch((failure) => {
      if (isOutage(failure) || isDeleted(failure)) doubtful = { opening, sent }
      throw failure
    })
  const result = await (form.id ? edit(context, form.id, send) : send())
  const index = normalizeDocument(result.data)
  const [entry] = readEntries(result.data, index)
  const { id } = state.rubric
  if (state.opening === opening && (form.id ? sameId(id, form.id) : id === null)) {
    commit('setRubric', { ...state.rubric, ...entry, scale: readRubric(index, id).scale })
    const merged = mergeAnswer(readContent(index), sent, state.rubric)
    commit('setCompetenciesDirectly', merged.competencies)
    commit('setCriteriaDirectly', merged.criteria)
  }
  return { result, entry }
}

/** The creation whose answer was lost last. The server may have carried it out. */
let unanswered: { opening: symbol; form: RubricFields; known: string[] } | undefined

/** What that has made: a form that is new in the list, as it was sent. */
async function findCreated({
  form,
  known,
}: NonNullable<typeof unanswered>): Promise<RubricEntry | undefined> {
  const { data } = await ask(apiClient.get('rubrics', { include: CONTENT }))
  const isSame = (one: string | null, other: string | null) => (one ?? '').trim() === (other ?? '').trim()
  return readEntries(data).find(
    ({ id, name, description, byCriteria }) =>
      !known.includes(id) &&
      byCriteria === form.byCriteria &&
      isSame(name, form.name) &&
      isSame(description, form.description),
  )
}

async function update(context: Context, form: RubricChanges) {
  const { result, entry } = await save(context, form, (body) =>
    apiClient.put(`${path`rubrics/${form.id!}`}?include=${include}`, body),
  )
  context.commit('updateArrayRubrics', entry)
  return result
}

/** Observation forms: the list, and the one that is edited or shown. */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  modules: { answers, checklists, choices, selectionLists },

  state: (): State => ({ rubrics: [], ...open(), saving: false }),

  getters: {
    getRubrics: (state: State) => state.rubrics,
    getRubric: (state: State) => state.rubric,
    getCompetencies: (state: State) => kept(state.rubric.competencies),
    getCriteria: (state: State) => kept(state.rubric.criteria),
    getAnswers: (state: State) => (state as State & { answers: AnswersState }).answers.all,
    isSaving: (state: State) => state.saving,
  },

  mutations,

  actions: {
    requestRubrics: fetchInto(
      mutations,
      'setRubrics',
      (document) => readEntries(document),
      (query?: Query) => [
        'rubrics',
        // Without its content nobody knows whether a form can be used.
        { ...query, include: CONTENT },
      ],
      lists,
    ),

    keepUntil(_: Context, end: Promise<unknown>): void {
      const all = Promise.all([parting, end]).finally(() => parting === all && (parting = undefined))
      parting = all
    },
    async wait(): Promise<void> {
      await parting
    },

    async requestRubric({ state, commit }: Context, id: number | string) {
      const isNewest = reads.begin()
      if (parting) await parting
      const { opening } = state
      const result = await ask(apiClient.get(path`rubrics/${id}`, { include }))
      if (!isNewest() || state.opening !== opening) return result
      const index = normalizeDocument(result.data)
      commit('setRubric', readRubric(index, id))
      commit('setCompetencies', index)
      commit('setCriteria', index)
      return result
    },

    /**
     * Reads the form for its editor, and again whenever others may have gone on with it: what was changed here stays, all
     * else is as they have left it. Resolves with whether it is still there.
     */
    async followRubric(context: Context, id: string): Promise<boolean> {
      const { state, commit } = context
      const { opening } = state
      try {
        const [{ data }, isNewest] = await reads.read(() =>
          ask(apiClient.get(path`rubrics/${id}`, { include })),
        )
        if (!isNewest || state.opening !== opening) return true
        const index = normalizeDocument(data)
        const { competencies, criteria } = followContent(
          state.rubric,
          readContent(index),
          doubtful?.opening === opening ? doubtful.sent : undefined,
        )
        commit('setRubric', readRubric(index, id))
        commit('setCompetenciesDirectly', competencies)
        commit('setCriteriaDirectly', criteria)
        commit('updateArrayRubrics', readEntries(data, index)[0])
        doubtful = undefined
        return true
      } catch (failure) {
        const name = rubricName(state.rubrics.find((one) => one.id === id) ?? state.rubric)
        await tellDeletion(context, failure, { list: 'rubrics', id, name })
        commit('updateArrayRubricsOnDelete', id)
        return false
      }
    },

    async addRubric(context: Context, form: RubricFields) {
      const { state, commit, dispatch } = context
      const { opening } = state
      const created = unanswered?.opening === opening && (await findCreated(unanswered))
      if (created) {
        commit('addFirstElementArrayRubrics', created)
        await dispatch('rubrics/followRubric', created.id, { root: true })
        return update(context, { ...form, id: created.id })
      }
      const known = state.rubrics.map(({ id }) => id)
      const creation = save(context, form, (body) => apiClient.post(`rubrics?include=${include}`, body))
      const { result, entry } = await creation.catch((failure) => {
        if (isOutage(failure)) unanswered = { opening, form, known }
        throw failure
      })
      commit('addFirstElementArrayRubrics', entry)
      return result
    },

    updateRubric: update,

    async deleteRubric({ commit }: Context, id: string) {
      const result = await sendRemoval(apiClient.delete(path`rubrics/${id}`))
      lists.change()
      commit('updateArrayRubricsOnDelete', id)
      return result
    },
  },
}
