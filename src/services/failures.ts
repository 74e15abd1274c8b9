import { outageText } from '@/domain/signIn'
import { crashReporter } from '@/platform/crashReporter'
import { isOutage, type HttpResult } from './http'

/** Says to the user what went wrong. All other errors are faults of the program. */
export class ErrorForUser extends Error {}

/** Whoever asked has gone: to another institution, or out. There is nobody to tell. */
export function isCancelled(failure: unknown): boolean {
  return (Object(failure) as HttpResult).problem === 'CANCEL_ERROR'
}

/** Where a failure is caught, a fault of the program would be hidden with it. */
export function reportFault(failure: unknown) {
  if (failure instanceof Error && !(failure instanceof ErrorForUser)) crashReporter.notify(failure)
}

/** A sentence that another one follows. Markup can close behind it. */
function endSentence(message: string): string {
  const [, text, end] = /^(.*?)((?:\s|<[^>]*>)*)$/s.exec(message)!
  return /[.!?…:]$/.test(text) ? message : `${text}.${end}`
}

/** What to tell of something that failed; where nothing was refused, the reason too. */
export function explainFailure(message: string, failure: unknown): string {
  if (failure instanceof ErrorForUser) return failure.message
  const result = failure as HttpResult
  if (failure instanceof Error || !isOutage(result)) return message
  return `${endSentence(message)} ${outageText(result.status)}`
}

/** The server is out of reach: what the phone has can stand in for it. Where it says itself that it failed, it can't. */
export function isLineDown(failure: unknown): boolean {
  const result = Object(failure) as HttpResult
  return !(failure instanceof Error) && !isCancelled(result) && isOutage(result) && result.status !== 500
}

/** Gives up early on a line that is as good as dead, where the phone has something to show. What still comes is taken. */
export function inTime<T>(answer: Promise<T>, patience = 5000): Promise<T> {
  return new Promise((resolve, reject) => {
    answer.then(resolve, reject)
    setTimeout(() => reject({ ok: false, problem: 'TIMEOUT_ERROR' } satisfies HttpResult), patience)
  })
}

/** Says that it stands in for the server. */
export const copiesShown = {
  context: 'neutral',
  html: 'Carregando dados locais devido à instabilidade na conexão.',
} as const
