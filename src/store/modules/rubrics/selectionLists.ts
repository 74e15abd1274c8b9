import { questionModule } from './questions'

export default questionModule({
  folder: 'selection_lists',
  list: 'selectionLists',
  key: 'selectionListId',
  add: 'rubrics/addSelectionList',
  rename: 'rubrics/updateSelectionListTitle',
  remove: 'rubrics/removeSelectionList',
})
