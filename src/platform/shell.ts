import type { PhoneFile } from '@/domain/uploads'

export interface PushMessage {
  /** The route to open. */
  redirect?: string
  /** Set when the user opened the message; absent when it came while the app was in front. */
  tap?: unknown
  title?: string
  body?: string
  /** Where iOS puts the texts. */
  aps?: { alert?: { title?: string; body?: string } }
}

export interface UploaderEvent {
  id: string
  /** In percent. */
  progress?: number
  awsUploadId?: string
  bytesTotal?: number
  bytesCurrent?: number
  transferRate?: string
  [key: string]: unknown
}

/** A file that the phone sends as a form, under an id of ours. */
export interface UploadOrder {
  id: string
  url: string
  bucket: string
  filePath: string
  /** The form's field for the file; the others are the `parameters`. */
  fileField: string
  parameters: Record<string, string>
  /** What the phone shows meanwhile. */
  notificationTitle: string
}

/** Besides ours, an upload has an id of the phone's own, `awsUploadId`, which its progress tells. */
export interface BackgroundUploader {
  start(order: UploadOrder): void
  pause(awsUploadId: string): Promise<unknown>
  resume(order: UploadOrder & { awsUploadId: string }): Promise<unknown>
  remove(id: string): Promise<unknown>
  on(event: 'success' | 'progress' | 'error', handler: (event: UploaderEvent) => void): void
}

/**
 * What the phone app that hosts our web view offers; it puts this object on `window` before the page loads.
 * Until the phone is ready it answers to `onReady` and `onResume` alone.
 */
export interface PhoneShell {
  /** Calls back once the phone is ready; at once when it already is. */
  onReady(handler: () => void): void
  onResume(handler: () => void): () => void

  device: { model: string; manufacturer: string }
  statusBar?: { show(): void; overlay(isOver: boolean): void; setColor(color: string): void }
  push: {
    setBadge(count: number): void
    isPermitted(): Promise<boolean>
    requestPermission(): Promise<unknown>
    getToken(): Promise<string | null>
    /** Hears each token that takes the place of the present one. */
    onTokenRefresh(handler: (token: string) => void, fail: (error: unknown) => void): void
    onMessage(handler: (message: PushMessage) => void, fail: (error: unknown) => void): void
    setUserId(id: string): void
    setUserProperty(name: string, value: string): void
  }
  /** Links of our own domain that the phone opens with this app. */
  onLink(handler: (event: string | { deepLink: string }) => void): void
  /**
   * The phone's camera makes one video; its library gives the address of one, which ends in the file's name. Both reject
   * when nothing comes of it, with the code 3 when the user has left without a video.
   */
  recordVideo?(options: { longest: number; quality: 0 | 1 }): Promise<PhoneFile[]>
  pickVideo?(): Promise<string>
  /** Android may end the app under either of them. What came of it waits until the next start asks here. */
  onLateVideo?(handler: (video: PhoneFile[] | string) => void, fail: (error: unknown) => void): void
  /** Android has apps ask before they read what others have stored, the camera among them. */
  storage?: { isPermitted(): Promise<boolean>; requestPermission(): Promise<unknown> }
  getConnection?(): 'wifi' | 'cellular' | 'none' | 'other'
  createUploader(): BackgroundUploader
  /** A file of the phone, as browsers know them. */
  readFile(path: string): Promise<File>
  /** A browser window inside the app. */
  openBrowser(url: string, options: string): void
  /** The phone's own browser, which hands links over to the apps that they belong to. */
  openSystemBrowser(url: string, options: string): void
  /** The screen stays upright but where this allows the user to turn it. Absent where the phone can't hold it. */
  allowRotation?(isAllowed: boolean): void
}

declare global {
  interface Window {
    phoneShell?: PhoneShell
  }
}

/** Absent in an ordinary browser. */
export const shell = window.phoneShell
