/**
 * A text as its writer sees it: the server leaves out the blanks around it, and the next word would run into the last one.
 * What somebody else has made of it counts.
 */
export const withEnding = <Stored extends string | null>(stored: Stored, written?: string | null) =>
  written && written.trim() === stored?.trim() ? written : stored
