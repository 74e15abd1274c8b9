import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { ApiResource, HttpResult } from '@/services/http'
import { ask } from '../../send'
import { createOnce } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'

interface NewProcess {
  /** Without one the server takes a team of the participant. */
  team_group_id?: number | string
  /** Whose it is; without one it is the caller's own. */
  mentored_id?: number | string
}

type Id = number | string
type Answer = HttpResult<{ data: ApiResource }> & { data: { data: ApiResource } }

/** Those of somebody that nobody has begun yet. */
async function findUnbegun(cycleId: Id, mentored: Id | null): Promise<ApiResource[]> {
  const { data } = await ask(
    apiClient.get('processes', {
      'filter[cycle_id][eq]': cycleId,
      'filter[status][in]': 'available',
      'page[size]': 100,
      sort: '-updated_at',
      include: 'mentored',
    }),
  )
  const isTheirs = ({ relationships }: ApiResource) =>
    [relationships?.mentored?.data ?? []].flat().some(({ id }) => sameId(id, mentored))
  return [data.data ?? []].flat().filter(isTheirs)
}

/** The ways of single participants through a cycle. */
export default {
  namespaced: true as const,
  actions: {
    /** The answer tells the id of the new one. It is the last try's, if only the answer to that was lost. */
    async create(
      context: ModuleContext,
      { params, cycle }: { params: NewProcess; cycle: { id: Id } },
    ): Promise<Answer> {
      const place = path`cycles/${cycle.id}/processes`
      const mentored = params.mentored_id ?? context.rootGetters.getUser.id
      const read = () => findUnbegun(cycle.id, mentored)
      return createOnce(context, {
        place: `${place}/${mentored}`,
        known: await read(),
        read,
        isMade: () => true,
        make: (): Promise<Answer> => ask(apiClient.post(place, { data: { attributes: params } })),
        takeOver: (data): Answer => ({ ok: true, data: { data } }),
      })
    },
  },
}
