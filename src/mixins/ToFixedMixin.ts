import { defineComponent } from 'vue'
import { toFixed } from '@/helpers/numbers'

export default defineComponent({ methods: { toFixed } })
