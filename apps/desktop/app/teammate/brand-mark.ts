// The two halves of the teammate's mark: what is mine, and beside it, a step higher, what is theirs.

/** Both halves are drawn in `view`. Moved down by `step`, theirs stands level with mine, and the mark is closed. */
export const BRAND = {
  view: '-1 0 13 13',
  mine: 'M5 3A5 5 0 0 0 5 13Z',
  theirs: 'M6 0A5 5 0 0 1 6 10Z',
  step: 3,
  ink: '#111113',
  paper: '#f4f2ee',
  /** Shown only while the mark closes. */
  teal: '#0f766e',
} as const;
