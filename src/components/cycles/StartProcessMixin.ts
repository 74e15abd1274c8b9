import { defineComponent } from 'vue'
import { isTravelling } from '@/router'
import { mapActions, mapGetters } from '@/store/map'

type Id = number | string

/**
 * Begins another process in a cycle that is free to join, and opens it, unless the user has gone elsewhere meanwhile.
 * One at a time, however often it is asked for.
 */
export default defineComponent({
  data: () => ({ isStarting: false }),
  computed: mapGetters({ getGroups: 'groups/all' }),
  methods: {
    ...mapActions({
      createProcess: 'cycles/processes/create',
      listGroups: 'groups/list',
      tellFailure: 'tellFailure',
    }),
    /**
     * Without a `team` it is the user's own, in one of their teams. Where that has to be the only one, others end it.
     * Resolves with whether it has begun.
     */
    async startProcess(
      cycle: { id: Id },
      { team, mentored, isOnlyTeam }: { team?: Id; mentored?: Id; isOnlyTeam?: boolean } = {},
    ): Promise<boolean> {
      if (this.isStarting) return false
      this.isStarting = true
      const { path } = this.$route
      try {
        const teamGroupId = team ?? (await this.findOwnTeam(cycle, isOnlyTeam))
        const params = {
          team_group_id: teamGroupId,
          ...(mentored !== undefined && { mentored_id: mentored }),
        }
        const { data } = await this.createProcess({ params, cycle })
        const isStill = this.$route.path === path && !isTravelling.value
        if (isStill) await this.$router.push(`/cycle/${data.data.id}`)
        return true
      } catch (failure) {
        const message = 'Ocorreu um erro ao iniciar novo processo. Por favor, tente novamente.'
        void this.tellFailure({ message, failure })
        return false
      } finally {
        this.isStarting = false
      }
    },
    async findOwnTeam(cycle: { id: Id }, isOnlyTeam = false): Promise<Id> {
      await this.listGroups({
        'filter[cycles_groups.cycle_id][eq]': cycle.id,
        'filter[cycles_groups.role][eq]': 'mentored',
      })
      const [group, ...others] = this.getGroups
      if (!group || (isOnlyTeam && others.length)) throw { ok: false, problem: 'CLIENT_ERROR', status: 422 }
      return group.id
    },
  },
})
