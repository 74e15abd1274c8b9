import { watch } from 'vue'
import { listTexts, type UnsentText } from '@/domain/unsentTexts'
import { html } from '@/helpers/html'
import { storage } from '@/platform/storage'
import { beginningOf } from '../keptChanges'
import { findKeptTexts, type KeptChange } from '../keptTexts'
import type { ModuleContext, RootGetters } from '../typing'

type Texts = Readonly<Record<string, string>>

interface LostText extends UnsentText {
  name: string
  /** What has become of its place: "Esta atividade não está mais disponível." */
  reason: string
}

interface State {
  /** As they were last written. Until then they are read. */
  texts: Texts | null
}

const keyOf = (getters: RootGetters) => beginningOf(getters, 'unsent') + 'texts'
/** What their writer calls the places of these and of former ones. */
const placesKey = (getters: RootGetters) => beginningOf(getters, 'unsent') + 'places'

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

/** Those that the dialog shows, or will show. */
let lost: LostText[] = []
let content = ''
let stopWaiting: (() => void) | undefined

function openLost({ commit, dispatch }: Context) {
  stopWaiting = undefined
  const names = lost.map(({ name }) => name)
  const reasons = [...new Set(lost.map(({ reason }) => reason))].join(' ')
  const hint = 'Copie o que quiser guardar. O que ficar neste aparelho aparece de novo quando você sair.'
  content = html`<p>${reasons} ${hint}</p>` + listTexts(lost)
  const info = {
    title: 'Não enviado',
    content,
    action1: {
      text: names.length > 1 ? 'Excluir textos não enviados' : 'Excluir texto não enviado',
      callback: () => void dispatch('unsentTexts/remove', names, { root: true }),
    },
    action2: { text: 'Manter neste aparelho' },
  }
  commit('openNewDialogInfo', info, { root: true })
}

/**
 * What was written here and can't be sent any more, because its place was closed on another device. Nobody else has it: it
 * stays on the device, by the name of its place, until its writer removes it.
 */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  stop() {
    stopWaiting?.()
    stopWaiting = undefined
  },
  state: (): State => ({ texts: null }),
  getters,
  mutations,
  actions: {
    /** Two pages of the browser can have written in the same place. */
    add(context: Context, { name, text, place }: { name: string; text: string; place?: string }): void {
      const places = placesKey(context.rootGetters)
      if (place) storage.set(places, { ...storage.get<Texts>(places), [name]: place })
      edit(context, ({ [name]: former = '', ...texts }) => ({
        ...texts,
        [name]: former.includes(text) ? former : [former, text].filter(Boolean).join('\n'),
      }))
    },
    /** The same where no page shows it any more: its writer reads it at once. No question is taken away for that. */
    lose(context: Context, one: LostText): void {
      const { dispatch, getters, rootGetters } = context
      void dispatch('unsentTexts/add', one, { root: true })
      // Whoever removes it has read all of it.
      const text = { ...one, text: getters.get[one.name] }
      const { show, content: shown } = rootGetters.getDialogInfo
      const isOpen = show && shown === content
      lost = isOpen || stopWaiting ? [...lost.filter(({ name }) => name !== text.name), text] : [text]
      if (!show || isOpen) openLost(context)
      else
        stopWaiting ??= watch(
          () => rootGetters.getDialogInfo.show,
          () => openLost(context),
          { once: true },
        )
    },
    /** The question before the user signs out, with all that would be lost. Empty where nothing would. */
    async askToLeave({ rootGetters, getters, dispatch }: Context): Promise<string> {
      const changes: KeptChange[] = await dispatch('ratedChanges/findWaiting', undefined, { root: true })
      const here = { changes: [...changes, ...rootGetters['courses/waiting']], unsent: getters.get }
      const { texts, hasOthers } = findKeptTexts(rootGetters.getUser.id!, here)
      const reasons = [
        hasOthers && 'Algumas respostas ainda não foram enviadas e serão perdidas.',
        texts.length === 1 && 'O texto abaixo não foi enviado e será perdido: copie o que quiser guardar.',
        texts.length > 1 &&
          'Os textos abaixo não foram enviados e serão perdidos: copie o que quiser guardar.',
        rootGetters['offlineCycles/signOutHint'],
      ].filter(Boolean)
      return reasons.length ? `<p>${reasons.join(' ')} Deseja mesmo sair?</p>${listTexts(texts)}` : ''
    },

    remove(context: Context, names: string[]): void {
      edit(context, (texts) =>
        Object.fromEntries(Object.entries(texts).filter(([name]) => !names.includes(name))),
      )
    },
  },
}
