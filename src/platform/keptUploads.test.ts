/*
 * Replays what two tabs do at the same instant: this one edits its list, another overwrites it,
 * and the storage event has the edits done once more.
 */
import { expect, test } from 'vitest'
import { createUploadItem } from '@/domain/uploads'
import { keptUploads } from './keptUploads'

test('what two tabs keep at the same instant is all there', () => {
  const key = 'morvish_new_uploads/6'
  const kept = keptUploads(6)
  const add = (uploadId: number) => {
    const item = createUploadItem({ name: `${uploadId}.mp4`, size: 1, type: 'video/mp4' }, {})
    kept.add('new', { ...item, uploadId })
  }
  add(1)
  kept.update('new', 1, { hasArrived: true })
  add(2)
  kept.remove('new', 2)
  // The other one knew of none of that.
  localStorage.setItem(key, JSON.stringify([{ uploadId: 3 }]))
  // Browsers tell only other tabs of a change, so the event is made by hand.
  window.dispatchEvent(new StorageEvent('storage', { key }))
  expect(kept.get('new')).toMatchObject([{ uploadId: 3 }, { uploadId: 1, hasArrived: true }])
})
