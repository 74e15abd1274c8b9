import type { LevelingRule, RuleDraft } from '@/domain/levelings'
import { path } from '@/helpers/path'
import { snakeKeys } from '@/helpers/stringHelpers'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { ask } from '../../send'
import { sendRemoval } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'
import { setProperty } from '../../setProperty'
import { edits } from './writes'

/** The questionnaire or the competency that has the results. */
interface Owner {
  /** Its place on the server: "leveling_forms/7/leveling_mods/3". */
  path: string
  ruleParent: { id: number; type: string }
}

const mutations = { setProperty }

type Context = ModuleContext<object, object, typeof mutations>

/** The owner may have been read anew since the caller took it. */
function changeRules(
  { commit, rootGetters }: Context,
  { ruleParent }: Owner,
  change: (rules: LevelingRule[]) => LevelingRule[],
) {
  const leveling = rootGetters['levelingForms/get']
  const owner = [leveling, ...leveling.$levelingMods].find(
    ({ id, type }) => id === ruleParent.id && type === ruleParent.type,
  )
  if (!owner) return
  commit('setProperty', { object: owner, key: '$levelingFormRules', value: change(owner.$levelingFormRules) })
}

const read = (result: HttpResult) => readResource<LevelingRule>(result, 'leveling_form_rules')!

/** The results of a questionnaire, and those of its competencies. */
export default {
  namespaced: true,
  mutations,
  actions: edits({
    async create(context: Context, { data, ...owner }: Owner & { data: RuleDraft }) {
      const body = { data: { attributes: snakeKeys(data) } }
      const result = await ask(apiClient.post(`${owner.path}/leveling_form_rules`, body))
      changeRules(context, owner, (rules) => [...rules, read(result)])
      return result
    },

    async update(
      context: Context,
      {
        levelingFormRule: { id },
        data,
        ...owner
      }: Owner & { levelingFormRule: { id: number }; data: RuleDraft & { type?: string } },
    ) {
      const body = { data: { id: data.id, type: data.type, attributes: snakeKeys(data) } }
      const result = await ask(apiClient.put(owner.path + path`/leveling_form_rules/${id}`, body))
      changeRules(context, owner, (rules) => rules.map((rule) => (rule.id === id ? read(result) : rule)))
      return result
    },

    async delete(context: Context, { ruleId, ...owner }: Owner & { ruleId: number }) {
      const result = await sendRemoval(apiClient.delete(owner.path + path`/leveling_form_rules/${ruleId}`))
      changeRules(context, owner, (rules) => rules.filter(({ id }) => id !== ruleId))
      return result
    },
  }),
}
