// Every keystroke searches anew, and answers come in any order: only the newest keystroke's may be shown.
//
//   const seq = keystrokes.next(performance.now());
//   const answer = await mine.search(text, seq);
//   if (keystrokes.accept(answer)) show(answer);

const SEQ_SPACE = 2 ** 30;

export class MineSeq {
  #n: number;
  #shown = -1;
  #at: number | null = null;

  /** A search box begins anywhere: what is still on its way to the last one is no answer to this one. */
  constructor(start = Math.floor(Math.random() * SEQ_SPACE)) {
    this.#n = start;
  }

  /** The number of a keystroke that is sent at this time. */
  next(at: number): number {
    this.#at = at;
    return ++this.#n;
  }

  /** Only the newest keystroke's time is known. */
  startedAt(seq: number): number | undefined {
    return seq === this.#n ? (this.#at ?? undefined) : undefined;
  }

  get latest(): number {
    return this.#n;
  }

  /** -1 while nothing is shown. */
  get showing(): number {
    return this.#shown;
  }

  /** Whether the answer may be shown. */
  accept({ seq, stage }: { seq: number; stage: string }): boolean {
    if (stage === 'superseded' || seq !== this.#n) return false;
    this.#shown = seq;
    return true;
  }

  /** The text was emptied: nothing that is under way counts any more. */
  clear(): void {
    this.#n++;
    this.#shown = -1;
    this.#at = null;
  }
}
