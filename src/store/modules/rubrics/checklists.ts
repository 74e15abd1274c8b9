import { questionModule } from './questions'

export default questionModule({
  folder: 'checklists',
  key: 'checklistId',
  add: 'rubrics/addChecklist',
  rename: 'rubrics/updateChecklistTitle',
  remove: 'rubrics/removeChecklist',
})
