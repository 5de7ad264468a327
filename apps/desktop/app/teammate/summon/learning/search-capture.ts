// What the person does with the files of a search, as a stream of small events. A look lasts until whatever comes next.
import type { RankedRef, SearchEnd, SearchLearnEvent } from '#shared/teammate/learning/search-events.ts';

export class SearchCapture {
  readonly #send: (event: SearchLearnEvent) => void;
  readonly #now: () => number;
  #look: { seq: number; ref: string; at: number } | null = null;
  /** Something was done since the last end. */
  #isActive = false;

  constructor(send: (event: SearchLearnEvent) => void, now: () => number = Date.now) {
    this.#send = send;
    this.#now = now;
  }

  /** `lookedMs` is the viewer's own measure. */
  settle({ neverShown = false, lookedMs }: { neverShown?: boolean; lookedMs?: number } = {}): void {
    if (!this.#look) return;
    const { seq, ref, at } = this.#look;
    this.#look = null;
    const dwellMs = neverShown ? 0 : Math.max(0, Math.round(lookedMs ?? this.#now() - at));
    this.#send({ type: 'preview-end', seq, ref, dwellMs });
  }

  preview(seq: number, ref: string, rank: number): void {
    this.act('preview', seq, ref, rank);
    this.#look = { seq, ref, at: this.#now() };
  }

  act(act: string, seq: number, ref: string, rank: number): void {
    this.settle();
    this.#isActive = true;
    this.#send({ type: 'act', act, seq, ref, rank });
  }

  actSet(act: string, seq: number, items: RankedRef[]): void {
    this.settle();
    this.#isActive = true;
    this.#send({ type: 'act-set', act, seq, items });
  }

  typed(): void {
    this.settle();
  }

  /** Ends once, and only what has begun. */
  end(how: SearchEnd): void {
    this.settle();
    if (!this.#isActive) return;
    this.#isActive = false;
    this.#send({ type: 'end', how });
  }
}
