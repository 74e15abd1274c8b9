/** What "Escrita criativa" has in store, on every device. */
export const stages = [
  'Nivelamento',
  'Cursos',
  'Observação de sala de aula',
  'Autorreflexão',
  'Feedback',
  'Avaliação Final',
  'Projeto Final',
]

/**
 * The quotes around AO and gato are typographic, so code that looks a question up by its text must
 * use the same characters, not straight ones.
 */
export const questions = [
  'Uma criança escreve “AO” para “gato”. O que isso mostra?',
  'Que atividade ajuda a turma a perceber rimas?',
  'Como você prepara a leitura em voz alta de um livro?',
  'Como você registra o avanço de cada criança na leitura?',
  'Para que você usa esses registros?',
  'Com que frequência a turma escreve textos que alguém de fora vai ler?',
  'O que você faz quando um texto tem muitos erros de ortografia?',
]

export const criteria = [
  'Respeito nas interações',
  'Erro como parte da aprendizagem',
  'Escuta dos estudantes',
]

/**
 * Ordered from beginner to reference: index 0 is the lowest level, index 3 the highest.
 */
export const levels = ['Iniciante', 'Em desenvolvimento', 'Proficiente', 'Referência']
