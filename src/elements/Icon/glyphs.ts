import {
  roundAccountCircle,
  roundCheck,
  roundClose,
  roundSync,
  roundVisibility,
  roundVisibilityOff,
} from '@quasar/extras/material-icons-round'
import { shallowRef } from 'vue'
import type { areaGlyphs } from './areaGlyphs'

/** Those of the sign-in page. All others stand in `areaGlyphs.ts`. */
const glyphs = {
  account_circle: roundAccountCircle,
  check: roundCheck,
  close: roundClose,
  sync: roundSync,
  visibility: roundVisibility,
  visibility_off: roundVisibilityOff,
}

type Glyph = keyof typeof glyphs | keyof typeof areaGlyphs
type Spaced<Name> = Name extends `${infer Word}_${infer Rest}` ? `${Word} ${Spaced<Rest>}` : Name

/** `more_vert` can also be written "more vert". */
export type GlyphName = Glyph | Spaced<Glyph>

const known = shallowRef<Partial<Record<string, string>>>(glyphs)

export function addGlyphs(others: Record<string, string>) {
  known.value = { ...known.value, ...others }
}

/** Empty until the glyph is there; whoever shows it is told. */
export function getGlyph(name: GlyphName): string {
  const glyph = known.value[name.replaceAll(' ', '_')]
  if (!glyph) import('./areaGlyphs').catch(() => {})
  return glyph ?? ''
}
