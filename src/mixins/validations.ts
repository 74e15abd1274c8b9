type Rules = Record<string, unknown>
type RulesOf = (this: unknown) => Rules

/** Joins the rules of a component with those of its mixins; the component's own win. */
export function mergeValidations(inherited: unknown, own: unknown): unknown {
  if (!inherited || !own) return own ?? inherited
  if (typeof inherited === 'object' && typeof own === 'object') return { ...inherited, ...own }
  const evaluate = (rules: unknown, host: unknown) =>
    typeof rules === 'function' ? (rules as RulesOf).call(host) : (rules as Rules)
  return function (this: unknown) {
    return { ...evaluate(inherited, this), ...evaluate(own, this) }
  }
}
