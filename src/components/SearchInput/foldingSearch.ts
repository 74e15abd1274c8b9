import { defineComponent, nextTick } from 'vue'
import { debounce } from '@/helpers/debounce'
import type SearchField from './SearchField.vue'

/**
 * A search that is folded away while it is empty and not in use. Its `SearchField` has the ref `field`; what is typed
 * there is reported after a pause, in milliseconds, without the blanks around it.
 */
export const foldingSearch = (pause: number) =>
  defineComponent({
    props: {
      placeholder: { type: String, default: 'Nome, usuário ou e-mail' },
      /** There for `v-model`, which hears what is typed. It puts no text into the field. */
      modelValue: { type: String, default: undefined },
    },
    emits: { 'update:modelValue': (text: string) => typeof text === 'string' },
    data() {
      return {
        showSearch: false,
        searchInput: '',
        report: debounce((text: string) => this.$emit('update:modelValue', text.trim()), pause),
      }
    },
    beforeUnmount() {
      this.report.cancel()
    },
    methods: {
      async unfold() {
        this.showSearch = true
        await nextTick()
        ;(this.$refs.field as InstanceType<typeof SearchField>).focus()
      },
    },
  })
