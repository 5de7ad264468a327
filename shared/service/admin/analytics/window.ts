// What staff ask a sheet of figures for, and what each answer says of itself.

/** How many days a sheet can look back. */
export const GEN_RANGES = [7, 30, 90] as const;
export const USUAL_DAYS = 30;

/** "real" leaves out our own team, "everyone" adds it. Tests never count. */
export const GEN_PEOPLE = ['real', 'everyone'] as const;
export type People = (typeof GEN_PEOPLE)[number];

/** What the figures are of, as ISO times. Sentences and dimmed figures name these days, never those of the controls. */
export interface SheetWindow {
  days: number;
  since: string;
  until: string;
}

/** Of those who have had the time for it, how many did it. */
export interface Measured {
  eligible: number;
  returned: number;
}

/** "?" stands for what has no country on record. */
export interface CountryCount {
  country: string;
  count: number;
}
