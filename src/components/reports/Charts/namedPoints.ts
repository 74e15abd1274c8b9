import type { Plugin, PointElement, Scale } from 'chart.js'

/** Of a letter, on average. */
const WIDTH = 6
/** Tilted names can stand this close. */
const CLOSEST = 18
const TILT = 45
const RADIUS = 4

/** How far two points stand from each other. */
const distance = (axis: Scale, from: number, to: number) =>
  ((to - from) * axis.maxWidth) / Math.max(1, axis.getLabels().length - 1)

/**
 * Hooks of an axis on which only some points have a name, at any distance. The library would take all to have one, and spend
 * its time on those that haven't.
 */
export const namedPoints = {
  /** Names that would lie over each other couldn't be read. */
  afterBuildTicks(axis: Scale) {
    const names = axis.getLabels()
    let last = -Infinity
    axis.ticks = axis.ticks.filter(({ value }) => {
      const isShown = Boolean(names[value]) && distance(axis, last, value) >= CLOSEST
      if (isShown) last = value
      return isShown
    })
  },
  /** They are tilted only where they have no room side by side. */
  afterCalculateLabelRotation(axis: Scale) {
    const isTight = axis.ticks.some(({ label, value }, index) => {
      const before = axis.ticks[index - 1]
      const letters = before && (String(label).length + String(before.label).length) / 2 + 1
      return before && distance(axis, before.value, value) < letters * WIDTH
    })
    axis.labelRotation = isTight ? TILT : 0
  },
}

/** Names have a ring on the line. Given to each point by itself, its size would take a long line several times as long. */
export const namedRings: Plugin = {
  id: 'namedRings',
  afterDatasetsDraw(chart) {
    const points = chart.getDatasetMeta(0).data as PointElement[]
    points.forEach((point, index) => {
      if (!chart.data.labels![index] || point.options.radius >= RADIUS) return
      const options = { ...point.options, radius: RADIUS }
      const ring: PointElement = Object.create(point, { options: { value: options } })
      ring.draw(chart.ctx, chart.chartArea)
    })
  },
}
