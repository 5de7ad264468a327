/** Which places of a text are spoken for. Each look costs no more than the stretch is long, however many were taken. */
export class TakenSpans {
  readonly #taken: Uint8Array;
  /** How many stretches were taken. */
  count = 0;

  constructor(length: number) {
    this.#taken = new Uint8Array(length);
  }

  /** Takes the stretch [start, end) and answers true, unless a place of it is taken already. */
  take(start: number, end: number): boolean {
    if (this.#taken.subarray(start, end).includes(1)) return false;
    this.#taken.fill(1, start, end);
    this.count++;
    return true;
  }
}
