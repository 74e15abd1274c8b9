/*
 * Builds a partial Quasar icon set from rounded Material glyphs, imported by name so that a
 * bundler can leave out the others. The cast through `unknown` keeps the type checker from asking
 * for the entries left out, so whoever starts using another Quasar component has to look up which
 * icons it draws and add them here by hand.
 */
import type { QuasarIconSet } from 'quasar'
import {
  roundAccessTime,
  roundArrowDropDown,
  roundArrowUpward,
  roundCancel,
  roundCheck,
  roundChevronLeft,
  roundChevronRight,
  roundError,
  roundFirstPage,
  roundGradient,
  roundKeyboardArrowDown,
  roundKeyboardArrowUp,
  roundLastPage,
  roundLens,
  roundStyle,
  roundToday,
  roundTune,
  roundWarning,
} from '@quasar/extras/material-icons-round'

/**
 * Shared by `carousel`, which adds its navigation dot to a copy, and by `tabs`, which takes the
 * object itself.
 */
const ways = {
  left: roundChevronLeft,
  right: roundChevronRight,
  up: roundKeyboardArrowUp,
  down: roundKeyboardArrowDown,
}

/** What the kit draws by itself in the components that the app uses; its own set has eighty more, for all pages. */
export default {
  name: 'house',
  type: { negative: roundWarning },
  arrow: { dropdown: roundArrowDropDown },
  carousel: { ...ways, navigationIcon: roundLens },
  chip: { remove: roundCancel, selected: roundCheck },
  colorPicker: { spectrum: roundGradient, tune: roundTune, palette: roundStyle },
  datetime: {
    arrowLeft: roundChevronLeft,
    arrowRight: roundChevronRight,
    now: roundAccessTime,
    today: roundToday,
  },
  expansionItem: { icon: roundKeyboardArrowDown, denseIcon: roundArrowDropDown },
  field: { clear: roundCancel, error: roundError },
  table: {
    arrowUp: roundArrowUpward,
    warning: roundWarning,
    firstPage: roundFirstPage,
    prevPage: roundChevronLeft,
    nextPage: roundChevronRight,
    lastPage: roundLastPage,
  },
  tabs: ways,
} as unknown as QuasarIconSet
