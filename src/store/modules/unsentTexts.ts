import { storage } from '@/platform/storage'
import { beginningOf } from '../keptChanges'
import type { ModuleContext, RootGetters } from '../typing'

type Texts = Readonly<Record<string, string>>

interface State {
  /** As they were last written. Until then they are read. */
  texts: Texts | null
}

const keyOf = (getters: RootGetters) => beginningOf(getters, 'unsent') + 'texts'

const getters = {
  get: (state: State, _: unknown, __: unknown, rootGetters: RootGetters): Texts =>
    state.texts ?? storage.get<Texts>(keyOf(rootGetters)) ?? {},
}

const mutations = {
  set: (state: State, texts: Texts) => void (state.texts = texts),
}

type Context = ModuleContext<State, typeof getters, typeof mutations>

/** Other pages of the browser write, too. Where nothing can be kept, this page still has them. */
function edit({ getters, rootGetters, commit }: Context, change: (texts: Texts) => Texts) {
  const texts = change({ ...getters.get, ...storage.get<Texts>(keyOf(rootGetters)) })
  if (Object.keys(texts).length) storage.set(keyOf(rootGetters), texts)
  else storage.remove(keyOf(rootGetters))
  commit('set', texts)
}

/**
 * What was written here and can't be sent any more, because its place was closed on another device. Nobody else has it: it
 * stays on the device, by the name of its place, until its writer removes it.
 */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  state: (): State => ({ texts: null }),
  getters,
  mutations,
  actions: {
    /** Two pages of the browser can have written in the same place. */
    add(context: Context, { name, text }: { name: string; text: string }): void {
      edit(context, ({ [name]: former = '', ...texts }) => ({
        ...texts,
        [name]: former.includes(text) ? former : [former, text].filter(Boolean).join('\n'),
      }))
    },
    remove(context: Context, names: string[]): void {
      edit(context, (texts) =>
        Object.fromEntries(Object.entries(texts).filter(([name]) => !names.includes(name))),
      )
    },
  },
}
