import { questionModule } from './questions'

export default questionModule({
  folder: 'selection_lists',
  key: 'selectionListId',
  add: 'rubrics/addSelectionList',
  rename: 'rubrics/updateSelectionListTitle',
  remove: 'rubrics/removeSelectionList',
})
