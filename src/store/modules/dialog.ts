export interface DialogAction {
  text?: string
  callback?: () => void
}

/** The one information dialog of the app. `title` and `content` are markup. */
export interface DialogInfo {
  show: boolean
  image?: string
  title?: string
  content?: string
  action1: DialogAction
  action2: DialogAction
  /** The first button closes the dialog before its callback runs; otherwise the callback sees to that. */
  closesFirst?: boolean
  /** What it shows is nowhere else: a tap beside it doesn't close it. */
  holdsText?: boolean
}

interface State {
  dialogInfo: DialogInfo
}

/** What isn't given is empty. */
const fill = ({ show = false, action1, action2, ...rest }: Partial<DialogInfo> = {}): DialogInfo => ({
  show,
  action1: { ...action1 },
  action2: { ...action2 },
  ...rest,
})

export default {
  /** It can show what its user has written: the next one mustn't read that. */
  belongsTo: 'user' as const,

  state: (): State => ({ dialogInfo: fill() }),

  getters: {
    getDialogInfo: (state: State): DialogInfo => state.dialogInfo,
  },

  mutations: {
    setDialogInfo: (state: State, info: Partial<DialogInfo>) => void (state.dialogInfo = fill(info)),

    /** Opens a dialog whose first button closes it before it does anything else. */
    openNewDialogInfo(state: State, { action1, ...info }: Partial<Omit<DialogInfo, 'show'>>) {
      const callback = action1?.callback ?? (() => {})
      state.dialogInfo = fill({ ...info, show: true, closesFirst: true, action1: { ...action1, callback } })
    },
  },
}
