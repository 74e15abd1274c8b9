import { seed } from '../kit'
import { isBlocked, isInvited } from '../standing'

const DAY = 24 * 60 * 60 * 1000

/** People have come in the order of their accounts, over two years, and before anything that they take part in. */
seed((world) => {
  const all = world.users.all
  for (const [index, user] of all.entries()) {
    const begun = world.growthProcesses.where('userId', user.id).map(({ createdAt }) => Number(createdAt))
    const planned = Date.now() - (730 - (725 * index) / all.length) * DAY
    const createdAt = new Date(Math.min(planned, ...begun.map((time) => time - 9 * DAY)))
    const confirmedAt = user.confirmedAt && new Date(Number(createdAt) + ((index * 5) % 9) * 0.4 * DAY)
    // Most have been here in the last two weeks, but for those who can't, or have never signed in.
    const isAway = isInvited(user) || user.password === null || index % 13 === 4
    const last = Date.now() - (isBlocked(world, user) ? 90 : ((index * 11) % 29) / 2) * DAY
    const lastLogin = isAway ? null : new Date(Math.max(last, Number(confirmedAt ?? createdAt)))
    world.users.update(user, { createdAt, confirmedAt, lastLogin })
  }
})

/** Courses take people some days, or some weeks. */
seed((world) => {
  for (const view of world.recordViews.all) {
    const days = 0.1 + ((view.userId * 5) % 44)
    const initiatedAt = new Date(Number(view.finishedAt ?? Date.now()) - days * DAY)
    world.recordViews.update(view, { initiatedAt })
  }
})
