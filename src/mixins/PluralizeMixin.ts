import { defineComponent } from 'vue'
import { pluralize } from '@/helpers/stringHelpers'

export default defineComponent({ methods: { pluralize } })
