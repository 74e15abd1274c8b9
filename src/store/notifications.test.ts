/*
 * Checks the live notification list of the store against the sample server: paging by eight,
 * arrivals while the list is open, changes of institution or user, and failures. Most tests sign
 * in, wait until the first page is loaded and then dispatch actions, comparing the list's length
 * and order after each step. Signing out after every test drops the list, so the next one begins
 * with a new session.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { cloudDocumentDb } from '@/platform/documentDb'
import { rootStore } from '@/store'
import { sample, signIn } from '../../testing/setup'

const { getters, dispatch } = rootStore
const AURORA = 2

const isLoaded = () => vi.waitFor(() => expect(getters.isNotificationLoaded).toBe(true))

const times = () => getters.getNotifications.map(({ createdAt }) => Number(createdAt))
/**
 * Removing duplicates and sorting newest first must change nothing. Times of 3, 3, 1 would become
 * 3, 1 and fail.
 */
const expectWholeList = (length: number) => {
  expect(times()).toHaveLength(length)
  expect(times()).toEqual([...new Set(times())].sort((one, other) => other - one))
}

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}))
// Real timers come back first, also when a test fails while they are faked, so that the sign-out
// doesn't wait on a stopped clock.
afterEach(async () => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  await dispatch('logoutUser')
})

describe('paging', () => {
  test('goes on by eight until the oldest notification', async () => {
    await signIn('professor')
    await isLoaded()
    // The third page brings only the last four of twenty, and a further call adds nothing.
    for (const length of [8, 16, 20, 20]) {
      expectWholeList(length)
      await dispatch('bindNotifications')
    }
    expect(getters.notificationStopPagination).toBe(true)
    expect(getters.getNotificationsDetail.totalUnread).toBe(12)
  })

  // Eight fills a page exactly, so the end shows only when the next page turns out empty.
  test.each([0, 5, 8])('ends after %i notifications', async (count) => {
    // Each gets a day of its own, since equal times would count as duplicates. Day 0 is 31
    // December 2025.
    for (let made = 0; made < count; made++) sample.notify('admin', { createdAt: new Date(2026, 0, made) })
    await signIn('admin')
    await isLoaded()
    expectWholeList(count)
    await dispatch('bindNotifications')
    expect(getters.notificationStopPagination).toBe(true)
    expectWholeList(count)
  })

  test('begins anew behind the first page when the others were dropped', async () => {
    await signIn('professor')
    await isLoaded()
    await dispatch('bindNotifications')
    await dispatch('unbindNotifications', 2)
    expectWholeList(8)
    expect(getters.notificationNextPage).toBe(2)
    await dispatch('bindNotifications')
    expectWholeList(16)
  })
})

describe('a new notification', () => {
  test('comes first and leaves all others in the list, which stay live', async () => {
    await signIn('professor')
    await isLoaded()
    // The list grows past its page of eight: an arrival pushes no older entry out.
    for (const length of [9, 10]) {
      sample.notify('professor')
      await vi.waitFor(() => expectWholeList(length))
    }
    await dispatch('bindNotifications')
    expectWholeList(18)
    await dispatch('setAllNotificationsAsRead')
    await vi.waitFor(() => expect(getters.getNotifications.filter(({ read }) => !read)).toEqual([]))
    // The twelve unread from before plus the two new ones: marking the entries as read leaves this
    // total alone.
    expect(getters.getNotificationsDetail.totalUnread).toBe(14)
  })

  test('opens an empty list', async () => {
    await signIn('admin')
    await isLoaded()
    sample.notify('admin')
    await vi.waitFor(() => expectWholeList(1))
    expect(getters.notificationNextPage).toBe(2)
  })
})

test('nothing of a former institution or user is left or still arrives', async () => {
  await signIn('rede')
  await dispatch('changeInstitution', { institutionId: AURORA })
  await vi.waitFor(() => expectWholeList(4))
  await dispatch('changeInstitution', { institutionId: 1 })
  // Sent to the institution just left, so the list must stay at three.
  sample.notify('rede', { institutionId: AURORA })
  await vi.waitFor(() => expectWholeList(3))
  await vi.waitFor(() => expect(getters.getNotificationsDetail.totalUnread).toBe(2))

  await dispatch('logoutUser')
  expect([getters.getNotifications, getters.getNotificationsDetail]).toEqual([[], {}])
  await signIn('admin')
  await isLoaded()
  expectWholeList(0)
})

test('what never arrives ends as a failure, and comes when it is tried again', async () => {
  // Only these two are faked; promises and other clocks go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  sample.next({ path: '/firebase/token' }, { status: 500 })
  await signIn('professor')
  void dispatch('bindNotifications')
  expect(getters.isNotificationLoading).toBe(true)
  vi.advanceTimersByTime(15_000)
  expect([getters.isNotificationLoading, getters.isNotificationFailed]).toEqual([false, true])

  vi.useRealTimers()
  await dispatch('followNotifications')
  await isLoaded()
  expect(getters.isNotificationFailed).toBe(false)
  expectWholeList(8)
})

test('a failed change stays quiet', async () => {
  await signIn('professor')
  await isLoaded()
  // None of these three calls may reject, or the test would end here. Each failure shows only in
  // the console, which is counted below.
  await dispatch('updateNotification', { id: 'missing', data: { read: true } })
  vi.spyOn(cloudDocumentDb, 'update').mockRejectedValue(new Error())
  await dispatch('updateNotificationDetail', { totalUnread: 0 })
  await dispatch('setAllNotificationsAsRead')
  expect(console.error).toHaveBeenCalledTimes(3)
})
