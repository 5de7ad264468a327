// What a run answers whoever has started it.

export interface RunEnd {
  outcome: 'done' | 'stopped' | 'failed';
  /** What there is to open, also of a run that didn't come to its end. */
  openPath: string | null;
  /** What the person reads of a stop or a failure. */
  message?: string;
  /** Tries once more, and only what isn't done yet: asked for anew, the rest would come a second time. */
  again?(): Promise<RunEnd>;
}
