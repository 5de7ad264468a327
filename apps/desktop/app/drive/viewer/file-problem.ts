// Why a file isn't shown. The reader that finds out says so, and the card in its place tells the person.

export type FileProblem = 'no-preview' | 'not-loaded' | 'broken' | 'too-large' | 'locked' | 'empty';

export class Unshowable extends Error {
  override name = 'Unshowable';
  readonly problem: FileProblem;

  constructor(problem: FileProblem, cause?: unknown) {
    super(cause ? `${problem}: ${cause}` : problem);
    this.problem = problem;
  }
}

/** What no reader has explained lies with the file. */
export function problemOf(error: unknown): FileProblem {
  return error instanceof Unshowable ? error.problem : 'broken';
}
