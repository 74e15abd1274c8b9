import type { Leveling, LevelingRule, RuleDraft } from '@/domain/levelings'
import { path } from '@/helpers/path'
import { snakeKeys } from '@/helpers/stringHelpers'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { ask } from '../../send'
import { sendRemoval } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'
import { setProperty } from '../../setProperty'
import { create, edits } from './writes'

/** The questionnaire or the competency that has the results. */
interface Owner {
  /** Its place on the server: "leveling_forms/7/leveling_mods/3". */
  path: string
  ruleParent: { id: number; type: string }
}

const mutations = { setProperty }

type Context = ModuleContext<object, object, typeof mutations>

/** It may have been read anew since the caller took it. */
const findOwner = (leveling: Leveling, { ruleParent }: Owner) =>
  [leveling, ...leveling.$levelingMods].find(
    ({ id, type }) => id === ruleParent.id && type === ruleParent.type,
  )

function changeRules(
  { commit, rootGetters }: Context,
  place: Owner,
  change: (rules: LevelingRule[]) => LevelingRule[],
) {
  const owner = findOwner(rootGetters['levelingForms/get'], place)
  if (!owner) return
  commit('setProperty', { object: owner, key: '$levelingFormRules', value: change(owner.$levelingFormRules) })
}

const read = (result: HttpResult) => readResource<LevelingRule>(result, 'leveling_form_rules')!

/** The results of a questionnaire, and those of its competencies. */
export default {
  namespaced: true,
  mutations,
  actions: edits({
    create: (context: Context, { data, ...owner }: Owner & { data: RuleDraft }): Promise<number> =>
      create(context, {
        place: `${owner.path} ${data.name}`,
        list: (leveling) => findOwner(leveling, owner)?.$levelingFormRules,
        isMade: ({ name, minPercentage, maxPercentage }) =>
          name === data.name.trim() &&
          minPercentage === Number(data.minPercentage) &&
          maxPercentage === Number(data.maxPercentage),
        async make() {
          const body = { data: { attributes: snakeKeys(data) } }
          const rule = read(await ask(apiClient.post(`${owner.path}/leveling_form_rules`, body)))
          changeRules(context, owner, (rules) => [...rules, rule])
          return rule
        },
      }),

    /** `data` is what was changed. */
    async update(
      context: Context,
      {
        levelingFormRule: { id, type },
        data,
        ...owner
      }: Owner & { levelingFormRule: Pick<LevelingRule, 'id' | 'type'>; data: Partial<RuleDraft> },
    ) {
      const body = { data: { id, type, attributes: snakeKeys(data) } }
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
