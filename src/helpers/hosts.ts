/** The first label of a host name. `localhost` and bare addresses have none. */
export function hostLabel(host: string): string | undefined {
  const name = host.replace(/:\d+$/, '')
  return name.includes('.') && !/^[\d.]+$/.test(name) && !name.startsWith('[')
    ? name.split('.')[0]
    : undefined
}

export function replaceHostLabel(host: string, label: string): string {
  return host.replace(/^[^.]+/, label)
}

/** Where an institution lives. Without an alias, or on a host without a label, that is where this page is. */
export function originOf(alias: string | null, { protocol, host } = location): string {
  return `${protocol}//${alias && hostLabel(host) ? replaceHostLabel(host, alias) : host}`
}
