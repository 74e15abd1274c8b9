type Rules = Record<string, unknown>
type Validations = Rules | ((this: unknown) => Rules) | undefined

/** Joins the rules of a component with those of its mixins; the component's own win. */
export function mergeValidations(inherited: Validations, own: Validations): Validations {
  if (!inherited || !own) return own ?? inherited
  if (typeof inherited === 'object' && typeof own === 'object') return { ...inherited, ...own }
  const evaluate = (rules: Validations, host: unknown) => (typeof rules === 'function' ? rules.call(host) : rules)
  return function (this: unknown) {
    return { ...evaluate(inherited, this), ...evaluate(own, this) }
  }
}
