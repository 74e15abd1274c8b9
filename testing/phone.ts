import type { PhoneFile } from '../src/domain/uploads'
import type { PhoneShell, PushMessage, UploaderEvent } from '../src/platform/shell'

interface Happenings {
  ready: void
  resume: void
  token: string
  message: PushMessage
  link: Parameters<Parameters<PhoneShell['onLink']>[0]>[0]
  /** What came of a camera or a library under which the app was ended. */
  lateVideo: PhoneFile[] | string
  lateError: unknown
  success: UploaderEvent
  progress: UploaderEvent
  error: UploaderEvent
}

export interface Phone extends PhoneShell {
  /** What the app has asked of the phone, in order: `['setBadge', 0]`. */
  asked: unknown[][]
  /** Something happens on the phone, and the app hears of it. */
  happen<E extends keyof Happenings>(event: E, value?: Happenings[E]): void
}

/**
 * Puts a phone around the page. The app looks for it once, when it is loaded. It refuses what is asked before it is
 * ready. Browsers get this function as a text, so it uses nothing from around it: `page.addInitScript(installPhone)`.
 */
export function installPhone(): Phone {
  const listeners: { [E in keyof Happenings]?: ((value: never) => void)[] } = {}
  let isReady = false
  let isPermitted = false
  let canReadStorage = false
  let lateVideo: PhoneFile[] | string | undefined
  let token = 'token-1'

  function ask<Answer>(name: string, answer?: () => Answer) {
    return (...values: unknown[]) => {
      if (!isReady) throw new Error(`The phone isn't ready for ${name}.`)
      phone.asked.push([name, ...values])
      return answer?.() as Answer
    }
  }
  function hear(event: keyof Happenings) {
    return (handler: (value: never) => void) => {
      if (!isReady && event !== 'ready' && event !== 'resume')
        throw new Error(`Too early to hear of ${event}.`)
      const handlers = (listeners[event] ??= [])
      handlers.push(handler)
      return () => void handlers.splice(handlers.indexOf(handler), 1)
    }
  }

  const phone: Phone = {
    asked: [],
    happen(event, value) {
      if (event === 'ready') isReady = true
      if (event === 'token') token = value as string
      if (event === 'lateVideo' && !listeners.lateVideo) lateVideo = value as typeof lateVideo
      listeners[event]?.forEach((handler) => handler(value as never))
    },

    onReady: (handler) => (isReady ? handler() : void hear('ready')(handler)),
    onResume: hear('resume'),
    device: { model: 'Pixel 8', manufacturer: 'Google' },
    statusBar: { show: ask('show'), overlay: ask('overlay'), setColor: ask('setColor') },
    push: {
      setBadge: ask('setBadge'),
      isPermitted: ask('isPermitted', async () => isPermitted),
      requestPermission: ask('requestPermission', async () => (isPermitted = true)),
      getToken: ask('getToken', async () => token),
      onTokenRefresh: hear('token'),
      onMessage: hear('message'),
      setUserId: ask('setUserId'),
      setUserProperty: ask('setUserProperty'),
    },
    onLink: hear('link'),
    recordVideo: ask('recordVideo', async () => [
      { name: 'aula.mp4', size: 10, fullPath: '/videos/aula.mp4', type: 'video/mp4' },
    ]),
    pickVideo: ask('pickVideo', async () => 'file:///videos/aula.mov'),
    onLateVideo(handler, fail) {
      hear('lateVideo')(handler)
      hear('lateError')(fail)
      if (lateVideo) handler(lateVideo)
    },
    storage: {
      isPermitted: ask('canReadStorage', async () => canReadStorage),
      requestPermission: ask('requestStorage', async () => (canReadStorage = true)),
    },
    getConnection: () => 'wifi',
    createUploader: ask('createUploader', () => ({
      on: (event, handler) => void hear(event)(handler),
      start: ask('startUpload'),
      pause: ask('pauseUpload', async () => {}),
      resume: ask('resumeUpload', async () => {}),
      remove: ask('removeUpload', async () => {}),
    })),
    readFile: ask('readFile', async () => new File(['0123456789'], 'aula.mov')),
    openBrowser: ask('openBrowser'),
    openSystemBrowser: ask('openSystemBrowser'),
    allowRotation: ask('allowRotation'),
  }
  return (window.phoneShell = phone)
}
