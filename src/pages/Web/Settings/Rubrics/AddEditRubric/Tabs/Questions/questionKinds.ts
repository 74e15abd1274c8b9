/** Checklists and selection lists differ in their texts alone. */
export const questionKinds = {
  checklists: {
    title: 'Checklists',
    description: 'Defina um ou mais checklists para auxiliar na observação.',
    newItem: 'Novo item',
    add: 'Adicionar checklist',
    dialogTitle: 'Adicionar Checklist',
    nameHint: 'Nome do checklist',
    removal: 'Tem certeza que deseja excluir esse checklist?',
    notSaved: 'Erro ao editar checklist.',
    notRemoved: 'Erro ao apagar checklist.',
  },
  selectionLists: {
    title: 'Listas de Seleção',
    description: 'Defina uma ou mais listas de seleção para auxiliar na observação.',
    newItem: 'Novo item selecionável',
    add: 'Adicionar lista de seleção',
    dialogTitle: 'Adicionar Lista de Seleção',
    nameHint: 'Nome da lista de seleção',
    removal: 'Tem certeza que deseja excluir essa lista de seleção?',
    notSaved: 'Erro ao editar lista de seleção.',
    notRemoved: 'Erro ao apagar lista de seleção.',
  },
}

export type QuestionKind = keyof typeof questionKinds
