import type { App } from 'vue'
import { Editor } from './components/Editor/load'
import { installDirectives } from './directives'
import { mergeValidations } from './mixins/validations'
import { appAbility } from './services/ability'

/** What every component has at hand without an import; a plugin of the app, and of all component tests. */
export function installGlobals(app: App) {
  installDirectives(app)
  app.component('Editor', Editor)
  app.config.optionMergeStrategies.validations = mergeValidations
  app.config.globalProperties.$can = appAbility.can
}

declare module 'vue' {
  interface GlobalComponents {
    Editor: typeof Editor
  }
}
