import { defineComponent } from 'vue'
import { refusedFields } from '@/domain/formRules'
import { isTravelling } from '@/router'
import type { HttpResult } from '@/services/http'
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
     * Without `mentored` it is the user's own. Without a `team` it begins in the first one through which its participant has
     * a part in the cycle. Resolves with whether it has begun.
     */
    async startProcess(
      cycle: { id: Id },
      { team, mentored }: { team?: Id; mentored?: Id } = {},
    ): Promise<boolean> {
      if (this.isStarting) return false
      this.isStarting = true
      const { path } = this.$route
      const isOwn = mentored === undefined
      try {
        // Only the server knows the teams of others.
        const teamGroupId = team ?? (isOwn ? await this.findOwnTeam(cycle) : undefined)
        const params = { team_group_id: teamGroupId, mentored_id: mentored }
        const { data } = await this.createProcess({ params, cycle })
        const isStill = this.$route.path === path && !isTravelling.value
        if (isStill) await this.$router.push(`/cycle/${data.data.id}`)
        return true
      } catch (failure) {
        const hasNoTeam = 'team_group_id' in refusedFields((failure as HttpResult).data?.errors)
        const message = hasNoTeam
          ? `${isOwn ? 'Você' : 'Este professor'} não está em nenhuma equipe deste processo de formação.`
          : 'Ocorreu um erro ao iniciar novo processo. Por favor, tente novamente.'
        void this.tellFailure({ message, failure })
        return false
      } finally {
        this.isStarting = false
      }
    },
    async findOwnTeam(cycle: { id: Id }): Promise<Id | undefined> {
      await this.listGroups({
        'filter[cycles_groups.cycle_id][eq]': cycle.id,
        'filter[cycles_groups.role][eq]': 'mentored',
      })
      return this.getGroups[0]?.id
    },
  },
})
