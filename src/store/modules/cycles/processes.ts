import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { ApiResource, HttpResult } from '@/services/http'
import { ask } from '../../send'

interface NewProcess {
  /** Without one the server takes a team of the participant. */
  team_group_id?: number | string
  /** Whose it is; without one it is the caller's own. */
  mentored_id?: number | string
}

type Id = number | string

/** The ways of single participants through a cycle. */
export default {
  namespaced: true as const,
  actions: {
    /** The answer tells the id of the new one. */
    create: (
      _: unknown,
      { params, cycle }: { params: NewProcess; cycle: { id: number | string } },
    ): Promise<HttpResult<{ data: ApiResource }> & { data: { data: ApiResource } }> =>
      ask(apiClient.post(path`cycles/${cycle.id}/processes`, { data: { attributes: params } })),

    /** Resolves with the id of the newest one of somebody that nobody has begun yet. */
    async findUnbegun(
      _: unknown,
      { cycle, mentored }: { cycle: { id: Id }; mentored: Id | null },
    ): Promise<string | undefined> {
      const { data } = await ask(
        apiClient.get('processes', {
          'filter[cycle_id][eq]': cycle.id,
          'filter[status][in]': 'available',
          sort: '-updated_at',
          include: 'mentored',
        }),
      )
      const isTheirs = ({ relationships }: ApiResource) =>
        [relationships?.mentored?.data ?? []].flat().some(({ id }) => sameId(id, mentored))
      return [data.data ?? []].flat().find(isTheirs)?.id
    },
  },
}
