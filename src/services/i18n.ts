const ptBrMessages = {
  'errors.users.user_in_active_cycle': 'Um ou mais usuários participam de algum ciclo ativo: {userList}.',
  'errors.users.video_in_active_cicle':
    'O vídeo não pode ser excluído porque está sendo usado em algum ciclo.',
}

type MessageKey = keyof typeof ptBrMessages

/** The texts for the server's error codes. Placeholders without a value stay as they are. */
export const appI18n = {
  has: (key: string): key is MessageKey => Object.hasOwn(ptBrMessages, key),

  t(key: MessageKey, values: Record<string, string | number> = {}): string {
    return ptBrMessages[key].replace(/\{(\w+)\}/g, (placeholder, name) => String(values[name] ?? placeholder))
  },
}
