import { defineComponent, type PropType } from 'vue'
import type { Question } from '@/components/cycles/RatedStage/QuestionField.vue'
import type { StageKind } from '@/domain/cycles'
import { ratedStages, sectionsOf, type RatedSection } from '@/domain/ratedStage'
import { mapActions, mapGetters, mapMutations } from '@/store/map'

/** The observation form of the cycle that is previewed: `load` it, then show it as it is filled in, with nothing chosen. */
export default defineComponent({
  props: { kind: { type: String as PropType<StageKind>, required: true } },
  data: () => ({ failure: ratedStages.selfReflections.failure }),
  computed: {
    ...mapGetters({ cycle: 'cycles/getCycle', form: 'rubrics/getRubric' }),
    missing(): string {
      return this.cycle?.$rubric ? '' : 'Este ciclo ainda não tem um formulário de observação.'
    },
    sections(): RatedSection[] {
      return sectionsOf(this.form)
    },
    checklists(): Question[] {
      return this.form.checklists.map(({ id, text, $choices = [] }) => ({ id, text, choices: $choices }))
    },
    selectionLists(): Question[] {
      return this.form.selectionLists.map(({ id, text, $choices = [] }) => ({
        id,
        text,
        choices: $choices,
        chosen: null,
      }))
    },
  },
  beforeUnmount() {
    this.cleanRubricState()
  },
  methods: {
    ...mapActions({ requestRubric: 'rubrics/requestRubric' }),
    ...mapMutations({ cleanRubricState: 'rubrics/cleanRubricState' }),
    async load() {
      if (this.cycle?.$rubric) await this.requestRubric(this.cycle.$rubric.id)
    },
  },
})
