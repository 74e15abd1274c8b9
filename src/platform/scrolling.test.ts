/*
 * Draws the frames of a glide by hand, to show that a press ends it.
 */
import { expect, test, vi } from 'vitest'
import { glideTo } from './scrolling'

test('what somebody presses stays under the pointer', () => {
  const frames: FrameRequestCallback[] = []
  vi.stubGlobal('requestAnimationFrame', (frame: FrameRequestCallback) => frames.push(frame))
  const draw = (later: number) => frames.shift()?.(performance.now() + later)
  const box = document.createElement('div')
  glideTo(box, 700)
  // After 100 of 700 ms the eased way is about 259 of 700 pixels.
  draw(100)
  const { scrollTop } = box
  expect(scrollTop).toBeGreaterThan(0)
  box.dispatchEvent(new Event('pointerdown'))
  draw(200)
  expect(box.scrollTop).toBe(scrollTop)
})
