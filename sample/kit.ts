// What a file in `resources` is made of.
export { administrators, allow, anyone, isMaker, members, moderators, signedIn } from './access'
export { check, Refusal } from './refusal'
export { reply } from './reply'
export type { Resource } from './resource'
export { changesOf, textOf } from './router'
export { seed, type Row, type World } from './tables'
