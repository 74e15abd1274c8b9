import { videoExtensions } from '@/domain/uploads'

/**
 * Opens the system's chooser. To be called within a click: browsers refuse a later one. Each call has a fresh field, so
 * that the same file can be chosen again.
 */
export function chooseVideos(take: (files: File[]) => void, { multiple = false } = {}) {
  // Of a choice that was given up.
  document.getElementById('uploadInput')?.remove()
  const input = document.createElement('input')
  const accept = videoExtensions.map((extension) => `.${extension}`).join()
  Object.assign(input, { id: 'uploadInput', type: 'file', hidden: true, accept, multiple })
  input.addEventListener('change', () => {
    input.remove()
    take([...input.files!])
  })
  document.body.append(input)
  input.click()
}
