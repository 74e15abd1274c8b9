/** Changes an object of the store, or an entry of one of its lists. */
export function setProperty(
  _: object,
  { object, key, value }: { object: object; key: string | number; value: unknown },
) {
  Reflect.set(object, key, value)
}
