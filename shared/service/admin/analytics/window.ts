// What staff ask a sheet of figures for, and what each answer says of itself.

/** What the figures are of, as ISO times. Sentences and dimmed figures name these days, never those of the controls. */
export interface SheetWindow {
  days: number;
  since: string;
  until: string;
}

export type People = 'real' | 'everyone';

export interface SheetQuery {
  days?: number;
  people?: People;
  country?: string;
}

/** Of those who have had the time for it, how many did it. */
export interface Measured {
  eligible: number;
  returned: number;
}
