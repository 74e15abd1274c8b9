import { path } from '@/helpers/path'
import type { Query } from '@/services/http'
import type { ResourceRecord } from '@/services/jsonApi'
import { meta, records, reportModule } from '../../reportModule'

type Id = number | string

interface Asked {
  cycleId: Id
  params?: Query
}

const pathOf = ({ cycleId }: Asked) =>
  path`reports/cycles/${cycleId}/growth_processes/final_projects/managers`

export default reportModule(
  () => ({
    headerData: {
      total_managers: 0,
      total_processes: 0,
      waiting_mentored: 0,
      waiting_manager: 0,
      finished: 0,
    },
    managers: [] as ResourceRecord[],
    managersMetaData: {} as { total_count?: number },
    mentoreds: [] as ResourceRecord[],
    mentoredsMetaData: {} as {
      total_count?: number
      manager_name?: string
      manager_stats?: Record<string, number>
    },
  }),
  (into) => ({
    fetchHeaderData: into((asked: Asked) => [`${pathOf(asked)}/stats`, asked.params], { headerData: meta }),
    fetchManagersData: into((asked: Asked) => [`${pathOf(asked)}/users`, asked.params], {
      managers: records('users'),
      managersMetaData: meta,
    }),
    fetchManagerDetails: into(
      ({ managerId, ...asked }: Asked & { managerId: Id }) => [
        `${pathOf(asked)}/users${path`/${managerId}`}/details`,
        asked.params,
      ],
      { mentoreds: records('final_projects'), mentoredsMetaData: meta },
    ),
  }),
)
