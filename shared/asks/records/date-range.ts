/** Whole days as ISO dates; both ends are included. */
export interface DateRange {
  from: string;
  to: string;
}
