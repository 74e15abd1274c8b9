import { playSound } from '@/platform/sounds'
import { explainFailure, isCancelled, reportFault } from '@/services/failures'
import type { RootContext } from '../typing'

export interface Alert {
  context: 'success' | 'warning' | 'error' | 'info' | 'neutral'
  /** Markup: foreign values in it are escaped with the `html` tag. */
  html: string
  /** Without a sound. */
  muted?: boolean
  /** With a spinner beside the message. */
  progress?: boolean
}

/** A page is closed to the user, or has been closed at work. */
export const notPermitted: Alert = {
  context: 'warning',
  html: 'Você não tem permissões para acessar essa página.',
}

interface State {
  alerts: Alert[]
}

type Context = RootContext<State>

const LIFETIME = 5000
let clearing: ReturnType<typeof setTimeout> | undefined

export default {
  state: (): State => ({ alerts: [] }),

  getters: {
    getAlerts: (state: State): Alert[] => [...state.alerts].reverse(),
  },

  mutations: {
    addAlert(state: State, alert: Alert) {
      state.alerts.push(alert)
    },
    setAlerts(state: State, alerts: Alert[]) {
      state.alerts = alerts
    },
  },

  actions: {
    /** Every new alert keeps the older ones a little longer: all go together. */
    newAlert({ commit }: Context, alert: Alert): void {
      clearTimeout(clearing)
      clearing = setTimeout(() => commit('setAlerts', []), LIFETIME)
      commit('addAlert', alert)
      if (!alert.muted && alert.context !== 'neutral' && alert.context !== 'info') playSound(alert.context)
    },
    /** Says that something failed, and why where that is known: `{ message: 'Não foi possível salvar a turma.', failure }`. */
    tellFailure(
      { state, dispatch }: Context,
      { message, failure }: { message: string; failure: unknown },
    ): void {
      if (isCancelled(failure)) return
      // Some pages look for the reason of a refusal first: meanwhile the user has read it.
      if (Object(failure).status === 403 && state.alerts.some(({ html }) => html === notPermitted.html))
        return
      reportFault(failure)
      void dispatch('newAlert', { context: 'error', html: explainFailure(message, failure) })
    },
    cleanAlerts({ commit }: Context): void {
      commit('setAlerts', [])
    },
  },
}
