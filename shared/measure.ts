// What a `*.bench.ts` file exports as `measures`, for `npm run bench`.

export interface Measure {
  /** What is measured, and in which unit. */
  name: string;
  run(): Promise<Figures>;
  /** How long it may take where that is more than ten minutes. */
  patienceMs?: number;
}

export interface Figures {
  ours: number;
  /** The least that the same work takes, measured in the same run. */
  reference: number;
  aim: Aim;
  /** Shown behind the aim. */
  note?: string;
}

/** What `ours` is to stay within; all that is given counts. */
export interface Aim {
  under?: number;
  /** So many times the reference. */
  times?: number;
  /** So much more than the reference. */
  more?: number;
}
