// What others have changed in the open page, told to whoever waits for one of these changes.
type HearArrival = (before: string, after: string) => void;

let hearer: HearArrival | null = null;

/** Only the last one who asks is told. Null: nobody waits any more. */
export function hearArrivals(next: HearArrival | null): void {
  hearer = next;
}

export function tellArrival(before: string, after: string): void {
  hearer?.(before, after);
}
