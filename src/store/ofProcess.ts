import { sameId } from '@/helpers/ids'
import { isOutage, type HttpResult } from '@/services/http'
import type { RootGetters } from './typing'

interface Context {
  commit(mutation: never, payload: never, options?: { root: true }): void
  rootGetters: Pick<RootGetters, 'getGrowthProcess'>
}

/**
 * For actions that read what belongs to the open process: their answers fill the state only while that one is open.
 *
 *     fetchVideos: ofProcess(fetchInto(mutations, 'setVideos', ...)),
 */
export const ofProcess =
  <C extends { commit(mutation: never, payload: never): void }, Payload extends unknown[], Result>(
    action: (context: C, ...payload: Payload) => Result,
  ) =>
  (context: C & Context, ...payload: Payload): Result => {
    const { id } = context.rootGetters.getGrowthProcess
    const isOpen = ({ id: open } = context.rootGetters.getGrowthProcess) => open === id || sameId(open, id)
    const commit: Context['commit'] = (...change) => {
      if (isOpen()) context.commit(...change)
    }
    return action({ ...context, commit }, ...payload)
  }

/** Whatever is written to the open process. Refused, it tells the page around: others have gone on with it, it seems. */
export async function writeToProcess<T>({ commit, rootGetters }: Context, request: Promise<T>): Promise<T> {
  const { id } = rootGetters.getGrowthProcess
  try {
    return await request
  } catch (failure) {
    const isRefused = !isOutage(Object(failure) as HttpResult)
    if (isRefused && sameId(rootGetters.getGrowthProcess.id, id))
      commit('noteRefusal' as never, undefined as never, { root: true })
    throw failure
  }
}
