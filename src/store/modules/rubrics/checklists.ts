import { questionModule } from './questions'

export default questionModule({
  folder: 'checklists',
  list: 'checklists',
  key: 'checklistId',
  add: 'rubrics/addChecklist',
  rename: 'rubrics/updateChecklistTitle',
  remove: 'rubrics/removeChecklist',
})
