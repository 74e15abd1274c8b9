/** What hosts say of the picker they need; by default it is the page of groups and teams. */
export const pickerProps = {
  /** Boxes to tick; only what is in use is listed. */
  hasGroupsCheckboxes: Boolean,
  showInstitution: { type: Boolean, default: true },
  editable: { type: Boolean, default: true },
  /** Where the groups of a cycle or a course come from, with its ticks. */
  endPointRequest: { type: String, default: undefined },
}
