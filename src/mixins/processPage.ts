import type { GrowthStage } from '@/domain/processes'

/** A video of a classroom observation, and the moment that a comment speaks of, in milliseconds. */
export interface PlayedMoment {
  video: { id: string; attributes: Record<string, unknown>; comments?: unknown[] }
  commentedAt: number
}

/**
 * What the page of a process is to the stage that it shows, at the desk and on phones. It provides itself as
 * `processPage`: `setup: () => ({ processPage: inject('processPage') as ProcessPage })`.
 */
export interface ProcessPage {
  isEndingStage: boolean
  /** Asks whether the stage on screen is to be finished, and finishes it. */
  onClickFinishStage(): void
  /** Finishes it where somebody has been asked already. Resolves with whether they go on from here. */
  finishStage(stage: GrowthStage, failure?: string): Promise<boolean>
  goToNextCycleStage(): void
  /** Reads the process again: others have changed it. Whoever is shut out by now is led to the list. */
  followOthers(): Promise<void>
  /** The user has become the mentor. */
  onUpdateGrowthProcess(id: string): void
  /** Only at the desk. */
  playAtTime?(moment: PlayedMoment): void
}
