export interface SentBy {
  email: boolean
  push: boolean
}

/** Where a kind of notification goes: for everybody in the institution, or for one user. */
export interface NotificationPreference extends SentBy {
  id: number
  /** The kind, the same for the institution and its users. */
  $notificationSetting: {
    id: number
    name: string
    description: string
    /** Whom it concerns: "mentored", "mentor", "manager", or everybody. */
    category: string
  }
}

/** What can be switched. */
export interface OfferedPreference extends NotificationPreference {
  showEmail: boolean
  showNotification: boolean
}

export interface PreferenceSection {
  title?: string
  rows: OfferedPreference[]
}

/** Administrators switch everything. */
export const offerAll = (rows: NotificationPreference[]): OfferedPreference[] =>
  rows.map((row) => ({ ...row, showEmail: true, showNotification: true }))

/** Users switch what their institution sends. */
export const offerSent = (
  rows: NotificationPreference[],
  institutionRows: NotificationPreference[],
): OfferedPreference[] =>
  rows.flatMap((row) => {
    const common = institutionRows.find(
      (each) => each.$notificationSetting.id === row.$notificationSetting.id,
    )
    if (!common?.email && !common?.push) return []
    return { ...row, showEmail: common.email, showNotification: common.push }
  })

const titles: Record<string, string> = { mentored: 'Mentorado', mentor: 'Mentor', manager: 'Gestor' }

/** By whom they concern. The title "Mentorado" only sets apart from mentors and managers. */
export function filePreferences(rows: OfferedPreference[]): PreferenceSection[] {
  const of = (title?: string) => ({
    title,
    rows: rows.filter(({ $notificationSetting: { category } }) => titles[category] === title),
  })
  const [general, mentored, ...others] = [undefined, ...Object.values(titles)].map(of)
  if (!others.some(({ rows }) => rows.length)) mentored.title = undefined
  return [general, mentored, ...others].filter(({ rows }) => rows.length)
}
