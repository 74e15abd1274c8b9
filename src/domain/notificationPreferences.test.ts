/*
 * Checks which notification switches are offered and under which headings they are filed. Rows of
 * a user and of the institution belong together by the id of their kind.
 */
import { expect, test } from 'vitest'
import { filePreferences, offerAll, offerSent } from './notificationPreferences'

const row = (kind: number, category: string, email = true, push = true) => ({
  id: kind,
  email,
  push,
  $notificationSetting: { id: kind, name: `kind_${kind}`, description: '', category },
})

// Kind 2 is off in both channels and kind 4 is unknown to the institution, so neither is offered.
// The user's own settings don't decide what is shown.
test('users switch the channels that their institution leaves on', () => {
  const common = [row(1, '', true, false), row(2, '', false, false), row(3, '')]
  const own = [row(1, '', false, true), row(2, ''), row(3, '', false, false), row(4, '')]
  expect(offerSent(own, common)).toEqual([
    { ...own[0], showEmail: true, showNotification: false },
    { ...own[2], showEmail: true, showNotification: true },
  ])
})

test.each([
  ['mentored general mentored news', ['general news', 'mentored mentored']],
  ['manager mentored mentor', ['Mentorado: mentored', 'Mentor: mentor', 'Gestor: manager']],
  ['mentored manager', ['Mentorado: mentored', 'Gestor: manager']],
  ['', []],
])('the kinds "%s" are filed by whom they concern', (categories, sections) => {
  // Splitting an empty text would give one empty category, and so one row too many.
  const rows = categories ? categories.split(' ').map((category, index) => row(index, category)) : []
  const filed = filePreferences(offerAll(rows)).map(({ title, rows }) => {
    const names = rows.map(({ $notificationSetting }) => $notificationSetting.category).join(' ')
    return title ? `${title}: ${names}` : names
  })
  expect(filed).toEqual(sections)
})
