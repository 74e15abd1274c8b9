import { defineComponent } from 'vue'

/**
 * For lists that can be long: so many items are drawn at once, and as many more when their end comes into view.
 *
 *     directives: { Intersection },
 *     mixins: [drawnInLots(24)],
 *
 *     <cycle-card v-for="cycle in cycles.slice(0, drawn)" :key="cycle.id" :cycle="cycle" />
 *     <i v-if="drawn < cycles.length" :key="drawn" v-intersection="drawMore" />
 */
export const drawnInLots = (lot: number) =>
  defineComponent({
    data: () => ({ drawn: lot }),
    methods: {
      drawMore(end?: IntersectionObserverEntry) {
        if (end?.isIntersecting) this.drawn += lot
        return true
      },
      /** The list is another one. */
      drawFirst() {
        this.drawn = lot
      },
    },
  })
