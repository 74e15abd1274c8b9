import { defineComponent } from 'vue'

/** So many are drawn together. */
const LOT = 4

const waiting = new Set<{ isDrawn: boolean }>()
let room = LOT
let nextLot = 0

function draw(count: number) {
  for (const item of [...waiting].slice(0, count)) {
    waiting.delete(item)
    item.isDrawn = true
  }
}

/** What is there shows first, and taps and keys come in between. */
function goOn() {
  nextLot ||= requestAnimationFrame(() =>
    setTimeout(() => {
      nextLot = 0
      room = LOT
      draw(LOT)
      if (waiting.size) goOn()
    }),
  )
}

// The next stop of the tab key can be in any of them.
document.addEventListener('keydown', ({ key }) => key === 'Tab' && draw(Infinity), true)

/**
 * For the items of a list that take long to draw and must all be there: for the keyboard, for screen readers, for whoever
 * searches the page. Each shows its text at once, and the rest when `isDrawn`. The first ones have it from the beginning, the
 * others get it one after the other, right after that. `drawnInLots` is for lists without an end.
 */
export default defineComponent({
  data: () => ({ isDrawn: false }),
  created() {
    if (room > 0) this.isDrawn = true
    else waiting.add(this)
    room--
    goOn()
  },
  beforeUnmount() {
    waiting.delete(this)
  },
})
