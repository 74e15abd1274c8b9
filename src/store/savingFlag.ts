const REST = 1000

/**
 * Keeps a module's `saving` up while anything is written, and a moment longer, so that it can be read:
 *
 *     const saving = savingFlag()
 *     saving((isSaving) => commit('setSaving', isSaving), () => send(apiClient.put(...)))
 */
export function savingFlag() {
  let writes = 0
  let rest: ReturnType<typeof setTimeout> | undefined

  return async <T>(setSaving: (isSaving: boolean) => void, write: () => Promise<T>): Promise<T> => {
    writes++
    clearTimeout(rest)
    setSaving(true)
    try {
      return await write()
    } finally {
      writes--
      if (!writes) rest = setTimeout(() => setSaving(false), REST)
    }
  }
}
