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
}

interface State {
  dialogInfo: DialogInfo
}

const closed = (): DialogInfo => ({ show: false, action1: {}, action2: {} })

export default {
  state: (): State => ({ dialogInfo: closed() }),

  getters: {
    getDialogInfo: (state: State): DialogInfo => state.dialogInfo,
  },

  mutations: {
    /** What isn't given becomes empty. */
    setDialogInfo(
      state: State,
      { show = false, image, title, content, action1, action2, closesFirst }: Partial<DialogInfo>,
    ) {
      state.dialogInfo = {
        show,
        image,
        title,
        content,
        action1: { ...action1 },
        action2: { ...action2 },
        closesFirst,
      }
    },

    /** Opens a dialog whose first button closes it before it does anything else. */
    openNewDialogInfo(
      state: State,
      { image, title, content, action1, action2 }: Partial<Omit<DialogInfo, 'show'>>,
    ) {
      state.dialogInfo = {
        show: true,
        image,
        title,
        content,
        action1: { text: action1?.text, callback: action1?.callback ?? (() => {}) },
        action2: { ...action2 },
        closesFirst: true,
      }
    },
  },
}
