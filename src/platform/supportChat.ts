import { shallowRef, triggerRef } from 'vue'
import { loadScript } from './scripts'
import { settings } from './settings'

interface Header {
  backgroundColor: string
  appName: string
  appLogo: string
}

interface Widget {
  init(options: { token: string; host: string; locale: string; config: object }): void
  setExternalId(id: string): void
  setConfig(config: object): void
  setUserProperties(properties: Record<string, unknown>): void
  clearUser(): void
  open(): void
  close(): void
  isOpen(): boolean
}

declare global {
  interface Window {
    supportChatWidget?: Widget
  }
}

const config = {
  headerProperty: undefined as Header | undefined,
  disableEvents: true,
  cssNames: { widget: 'fc_frame', open: 'fc_open', expanded: 'fc_expanded' },
  showFAQOnOpen: false,
  hideFAQ: false,
  agent: { hideName: false, hidePic: true, hideBio: true },
  content: {
    placeholders: {
      search_field: 'O que está buscando?',
      reply_field: 'Digite aqui sua mensagem...',
    },
    actions: { tab_faq: 'FAQ', tab_chat: 'CHAT' },
    headers: {
      chat_help: 'Procure sua resposta em nosso FAQ ou inicie uma conversa pelo chat',
      faq: 'Perguntas frequentes',
      faq_help: 'Procure sua resposta em nossos artigos',
      faq_not_available: 'Nenhum FAQ disponível',
      faq_search_not_available: 'Nenhum artigo com o termo {{query}}',
      faq_useful: 'Esse artigo ajudou?',
      faq_thankyou: 'Obrigado pelo feedback!',
      faq_message_us: 'Deixe uma mensagem',
      push_notification: 'Permitir notificações para receber nossas respostas?',
      csat_question: 'Conseguimos te ajudar?',
      csat_yes_question: 'Como foi seu atendimento?',
      csat_no_question: 'Como poderíamos ter te ajudado?',
      csat_thankyou: 'Obrigado pelo feedback!',
      csat_rate_here: 'Vote aqui',
      channel_response: {
        offline: 'Deixe sua mensagem',
        online: {
          minutes: {
            one: 'Entraremos em contato em um minuto',
            more: 'Entraremos em contato em {{time}} minutos',
          },
          hours: {
            one: 'Entraremos em contato em uma hora',
            more: 'Entraremos em contato em {{time}} horas',
          },
        },
      },
    },
  },
}

const widget = shallowRef<Widget>()
let loading: Promise<void> | undefined

/** The widget is somebody else's program: where it fails, ours goes on. */
function ask<T>(question: (widget: Widget) => T): T | undefined {
  try {
    return widget.value && question(widget.value)
  } catch (error) {
    console.error('erro setChat', error)
  }
}

/** The help desk's chat window. Without an account there is none, and nothing offers it. */
export const supportChat = {
  get isAvailable() {
    return Boolean(widget.value)
  },

  get isOpen() {
    return ask((it) => it.isOpen()) ?? false
  },

  /**
   * Rejects where the widget can't be loaded; the next start tries again. That can take so long that the user has left by
   * then.
   */
  async start(email?: string, isStillHere = () => true) {
    if (!settings.SUPPORT_CHAT_TOKEN) return
    loading ??= loadScript(`${settings.SUPPORT_CHAT_HOST}/js/widget.js`)
    await loading.catch((error) => {
      loading = undefined
      throw error
    })
    const loaded = window.supportChatWidget
    if (!loaded) throw new Error('The support chat has no widget.')
    if (!isStillHere()) return
    if (email) loaded.setExternalId(email)
    loaded.init({
      token: settings.SUPPORT_CHAT_TOKEN,
      host: settings.SUPPORT_CHAT_HOST,
      locale: 'pt-BR',
      config,
    })
    widget.value = loaded
  },

  greet(name?: string) {
    const chat_help = name ? `Olá ${name}, em que posso ajudar?` : config.content.headers.chat_help
    ask((it) => it.setConfig({ content: { headers: { chat_help } } }))
  },

  /** Also for a widget that is still loading. */
  setHeader(header: Header) {
    config.headerProperty = header
    ask((it) => it.setConfig({ headerProperty: header }))
  },

  /** The next time it opens with the frequently asked questions. */
  showFAQOnOpen() {
    ask((it) => it.setConfig({ showFAQOnOpen: true }))
  },

  setUser(properties: Record<string, unknown>) {
    ask((it) => it.setUserProperties(properties))
  },

  /** Nothing of the user stays for whoever comes next. */
  clearUser() {
    ask((it) => it.isOpen() && it.close())
    supportChat.greet()
    ask((it) => it.clearUser())
    triggerRef(widget)
  },

  toggle() {
    ask((it) => {
      if (it.isOpen()) return it.close()
      const frame = document.getElementById('fc_frame')
      if (frame) frame.style.display = 'block'
      it.open()
    })
    triggerRef(widget)
  },
}
