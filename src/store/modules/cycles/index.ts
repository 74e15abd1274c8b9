import type { CycleAttributes, CycleMeta, Stage } from '@/domain/cycles'
import { path } from '@/helpers/path'
import type { Query } from '@/services/http'
import {
  normalizeDocument,
  readResource,
  type NormalizedIndex,
  type NormalizedRecord,
} from '@/services/jsonApi'
import { fetchInto } from '../../fetchInto'
import { findTeachers, recordsOf } from '../../normalizedLists'
import type { RootGetters } from '../../typing'
import courses from './courses'
import processes from './processes'

/** A cycle of the list: `attributes`, `relationships`, and `meta` with what it is to the user. */
export interface CycleRecord extends NormalizedRecord<CycleAttributes> {
  meta?: CycleMeta & Record<string, unknown>
}

/** A single cycle with what was asked for: `$rubric` and `$levelingForm` are at least their ids. */
export interface ReadCycle extends CycleAttributes {
  id: number
  type: string
  meta: CycleMeta
  $stages?: Stage[]
  $rubric?: { id: number; type: string }
  $levelingForm?: { id: number; type: string }
}

interface State {
  /** The last list, by type and id. */
  normalizedCycles: NormalizedIndex
  cycle: ReadCycle | null
}

const valuesOf = (type: string) => (state: State) => recordsOf(state.normalizedCycles, type)
const nodeGroups = valuesOf('nodeGroups')
const teamGroups = valuesOf('teamGroups')

const mutations = {
  setNormalizedCycles: (state: State, cycles: NormalizedIndex) => void (state.normalizedCycles = cycles),
  clearCycles: (state: State) => void (state.normalizedCycles = {}),
  setCycle: (state: State, cycle: ReadCycle | null) => void (state.cycle = cycle),
  /** A cycle that was made or changed. */
  putCycle: ({ normalizedCycles }: State, cycle: CycleRecord) =>
    void ((normalizedCycles.cycles ??= {})[cycle.id] = cycle as unknown as NormalizedRecord),
  removeCycle: ({ normalizedCycles }: State, id: string) => void delete normalizedCycles.cycles?.[id],
}

/** Cycles for everybody who takes part in them. `settingsCycles` makes and changes them. */
export default {
  namespaced: true,
  belongsTo: 'institution' as const,
  modules: { courses, processes },
  state: (): State => ({ normalizedCycles: {}, cycle: null }),
  getters: {
    all: (state: State) => recordsOf(state.normalizedCycles, 'cycles') as unknown as CycleRecord[],
    nodeGroups,
    teamGroups,
    groups: (state: State) => [...nodeGroups(state), ...teamGroups(state)],
    users: valuesOf('users'),
    roles: valuesOf('roles'),
    teachers: (state: State, _: unknown, __: unknown, rootGetters: RootGetters): NormalizedRecord[] =>
      findTeachers(state.normalizedCycles, rootGetters.getCurrentInstitution.id),
    getCycle: (state: State) => state.cycle,
  },
  mutations,
  actions: {
    list: fetchInto(mutations, 'setNormalizedCycles', normalizeDocument, (params?: Query) => [
      'cycles',
      params,
    ]),
    fetch: fetchInto(
      mutations,
      'setCycle',
      (data) => readResource({ data }, 'cycles'),
      ({ cycleId, params }: { cycleId: number | string; params?: Query }) => [
        path`cycles/${cycleId}`,
        params,
      ],
    ),
  },
}
