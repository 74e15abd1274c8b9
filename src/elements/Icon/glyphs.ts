import { outlinedInfo, outlinedLock } from '@quasar/extras/material-icons-outlined'
import {
  roundAccountCircle,
  roundArrowBack,
  roundArrowDropDown,
  roundArrowDropUp,
  roundChat,
  roundCheck,
  roundClose,
  roundCloudUpload,
  roundDataUsage,
  roundDelete,
  roundDonutLarge,
  roundEdit,
  roundHelp,
  roundKeyboardArrowLeft,
  roundKeyboardArrowRight,
  roundNotifications,
  roundPowerSettingsNew,
  roundSchool,
  roundSearch,
  roundSettings,
  roundStore,
  roundSync,
  roundVisibility,
  roundVisibilityOff,
  roundWarning,
  roundWifiTethering,
} from '@quasar/extras/material-icons-round'

/** The glyphs that the app shows. Nothing else of the package is shipped. */
const glyphs = {
  account_circle: roundAccountCircle,
  arrow_back: roundArrowBack,
  arrow_drop_down: roundArrowDropDown,
  arrow_drop_up: roundArrowDropUp,
  chat: roundChat,
  check: roundCheck,
  close: roundClose,
  cloud_upload: roundCloudUpload,
  data_usage: roundDataUsage,
  delete: roundDelete,
  donut_large: roundDonutLarge,
  edit: roundEdit,
  help: roundHelp,
  info_outline: outlinedInfo,
  keyboard_arrow_left: roundKeyboardArrowLeft,
  keyboard_arrow_right: roundKeyboardArrowRight,
  lock_outline: outlinedLock,
  notifications: roundNotifications,
  power_settings_new: roundPowerSettingsNew,
  school: roundSchool,
  search: roundSearch,
  settings: roundSettings,
  store: roundStore,
  sync: roundSync,
  visibility: roundVisibility,
  visibility_off: roundVisibilityOff,
  warning: roundWarning,
  wifi_tethering: roundWifiTethering,
}

type Glyph = keyof typeof glyphs
type Spaced<Name> = Name extends `${infer Word}_${infer Rest}` ? `${Word} ${Spaced<Rest>}` : Name

/** `more_vert` can also be written "more vert". */
export type GlyphName = Glyph | Spaced<Glyph>

export const getGlyph = (name: GlyphName): string => glyphs[name.replaceAll(' ', '_') as Glyph]
