import {
  createLeveling,
  endLostSkips,
  isUntouched,
  levelingName,
  type Choice,
  type Leveling,
  type LevelingMod,
  type Question,
} from '@/domain/levelings'
import { addRecord } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { byPosition, reorder } from '@/helpers/positions'
import { apiClient } from '@/services/clients'
import type { HttpResult, Query } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { fetchInto } from '../../fetchInto'
import { ask } from '../../send'
import { createOnce, sendRemoval } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'
import mods from './mods'
import questions from './questions'
import rules from './rules'
import { saving } from './saving'
import { setProperty } from '../../setProperty'
import { tellDeletion } from '../../sharedEditors'
import { edits, reads } from './writes'

interface State {
  levelingForms: Leveling[]
  /** The one that is edited or shown, with everything below it in its order. */
  leveling: Leveling
  saving: boolean
}

type Context = ModuleContext<State, object, typeof mutations>

/** Reads of the list. What is made or removed meanwhile, they don't know of. */
const lists = latest()

/** The place of a question. */
interface Place {
  levelingModId: number
  questionId: number
}

const include = 'leveling_form_rules,leveling_mods.questions.choices,leveling_mods.leveling_form_rules'

const arrange = (leveling: Leveling): Leveling => ({
  ...leveling,
  $levelingMods: byPosition(leveling.$levelingMods).map((mod) => ({
    ...mod,
    $questions: byPosition(mod.$questions ?? []).map((question) => ({
      ...question,
      $choices: byPosition(question.$choices ?? []),
    })),
  })),
})

/** Takes what an answer says of a record itself. Of what stands below it, more may have been written meanwhile. */
function take(held: object | undefined, answer: object) {
  if (!held) return
  Object.assign(held, Object.fromEntries(Object.entries(answer).filter(([key]) => !key.startsWith('$'))))
}

const findMod = ({ leveling }: State, modId: number) => leveling.$levelingMods.find(({ id }) => id === modId)

const findQuestion = (state: State, { levelingModId, questionId }: Place) =>
  findMod(state, levelingModId)?.$questions.find(({ id }) => id === questionId)

const mutations = {
  setProperty,
  setLevelingForms: (state: State, levelings: Leveling[]) => void (state.levelingForms = levelings),
  addLeveling: (state: State, leveling: Leveling) =>
    void (state.levelingForms = addRecord(state.levelingForms, leveling)),
  editLevelingForms(state: State, leveling: Leveling) {
    state.levelingForms = state.levelingForms.map((held) => (held.id === leveling.id ? leveling : held))
  },
  removeLeveling(state: State, removedId: number) {
    state.levelingForms = state.levelingForms.filter(({ id }) => id !== removedId)
  },
  setLeveling: (state: State, leveling: Leveling) => void (state.leveling = arrange(leveling)),
  identifyLeveling({ leveling }: State, { id, name, description }: Leveling) {
    if (leveling.id === id) take(leveling, { name, description })
  },
  setSaving: (state: State, isSaving: boolean) => void (state.saving = isSaving),
  updateDate: (state: State, date: Date) => void (state.leveling.updatedAt = date),

  addMod: ({ leveling }: State, mod: LevelingMod) =>
    void (leveling.$levelingMods = addRecord(leveling.$levelingMods, mod)),
  editMod: (state: State, mod: LevelingMod) => take(findMod(state, mod.id), mod),
  removeMod({ leveling }: State, removedId: number) {
    leveling.$levelingMods = reorder(
      leveling.$levelingMods.filter(({ id }) => id !== removedId),
      [],
    )
    endLostSkips(leveling)
  },
  setModsOrder({ leveling }: State, ids: number[]) {
    leveling.$levelingMods = reorder(leveling.$levelingMods, ids)
    endLostSkips(leveling)
  },

  addQuestion(state: State, { levelingModId, question }: { levelingModId: number; question: Question }) {
    const mod = findMod(state, levelingModId)
    if (mod) mod.$questions = addRecord(mod.$questions, question)
  },
  editQuestion(state: State, { levelingModId, question }: { levelingModId: number; question: Question }) {
    take(findQuestion(state, { levelingModId, questionId: question.id }), question)
  },
  removeQuestion(state: State, { levelingModId, questionId }: Place) {
    const mod = findMod(state, levelingModId)
    if (mod) mod.$questions = mod.$questions.filter(({ id }) => id !== questionId)
    endLostSkips(state.leveling)
  },
  setQuestionsOrder(
    state: State,
    { levelingModId, sortedIds }: { levelingModId: number; sortedIds: number[] },
  ) {
    const mod = findMod(state, levelingModId)
    if (mod) mod.$questions = reorder(mod.$questions, sortedIds)
    endLostSkips(state.leveling)
  },

  addChoice(state: State, { choice, ...place }: Place & { choice: Choice }) {
    const question = findQuestion(state, place)
    if (question) question.$choices = addRecord(question.$choices, choice)
  },
}

/** Leveling questionnaires: the list, and the one that is edited or shown. */
export default {
  namespaced: true,
  belongsTo: 'institution' as const,
  modules: { mods, questions, rules },

  state: (): State => ({ levelingForms: [], leveling: createLeveling(), saving: false }),

  getters: {
    getAll: (state: State) => state.levelingForms,
    get: (state: State) => state.leveling,
    isSaving: (state: State) => state.saving,
  },

  mutations,

  actions: {
    fetchAll: fetchInto(mutations, 'setLevelingForms', 'leveling_forms', undefined, lists),

    fetch: fetchInto(
      mutations,
      'setLeveling',
      'leveling_forms',
      ({ levelingId, params }: { levelingId: number; params?: Query }) => [
        path`leveling_forms/${levelingId}`,
        params,
      ],
      reads,
    ),

    /**
     * Reads the questionnaire for its editor, and again whenever others may have gone on with it. Resolves with whether it is
     * still there.
     */
    async follow(context: Context, levelingId: number): Promise<boolean> {
      const { state, commit, dispatch } = context
      try {
        await dispatch('levelingForms/fetch', { levelingId, params: { include } }, { root: true })
        commit('editLevelingForms', { ...state.leveling })
        return true
      } catch (failure) {
        const leveling = state.levelingForms.find(({ id }) => id === levelingId)
        const name = levelingName(leveling ?? state.leveling)
        await tellDeletion(context, failure, { list: 'leveling_forms', id: levelingId, name })
        commit('removeLeveling', levelingId)
        return false
      }
    },

    create(
      context: Context,
      { name, description }: Partial<Pick<Leveling, 'name' | 'description'>>,
    ): Promise<void> {
      const { state, commit, dispatch } = context
      const show = (result: HttpResult) => {
        const read = () => readResource<Leveling>(result, 'leveling_forms')!
        reads.drop()
        lists.change()
        commit('setLeveling', read())
        commit('addLeveling', read())
      }
      const data = { attributes: { name, description } }
      return createOnce(context, {
        place: 'leveling_forms',
        known: state.levelingForms,
        async read() {
          await dispatch('levelingForms/fetchAll', undefined, { root: true })
          return state.levelingForms
        },
        isMade: (leveling) => isUntouched(leveling, { name, description }),
        make: async () => show(await ask(apiClient.post('leveling_forms', { data }))),
        takeOver: async ({ id }) => show(await ask(apiClient.get(path`leveling_forms/${id}`))),
      })
    },

    ...edits({
      async update(
        { commit }: Context,
        { id, name, description }: Pick<Leveling, 'id'> & Partial<Pick<Leveling, 'name' | 'description'>>,
      ) {
        const place = `${path`leveling_forms/${id}`}?include=${include}`
        const data = { attributes: { name, description } }
        const result = await saving(
          (isSaving) => commit('setSaving', isSaving),
          () => ask(apiClient.put(place, { data })),
        )
        const leveling = readResource<Leveling>(result, 'leveling_forms')!
        commit('editLevelingForms', leveling)
        commit('identifyLeveling', leveling)
        return result
      },
    }),

    async delete({ commit }: Context, id: number) {
      const result = await sendRemoval(apiClient.delete(path`leveling_forms/${id}`))
      lists.change()
      commit('removeLeveling', id)
      return result
    },

    /** Removes one that was just made, as long as nothing has come to it. What can't be read stays. */
    async discard({ commit, dispatch }: Context, created: Leveling): Promise<void> {
      // Another one can be open by now.
      const result = await ask(apiClient.get(path`leveling_forms/${created.id}`, { include })).catch(() => {})
      if (!result) return
      const leveling = readResource<Leveling>(result, 'leveling_forms')!
      if (!isUntouched(leveling, created)) return commit('editLevelingForms', leveling)
      await dispatch('levelingForms/delete', created.id, { root: true })
    },
  },
}
