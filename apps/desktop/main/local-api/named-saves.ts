// A window that goes can't wait for the answer to its save before the last, and some answers are lost. So saves have names, and each
// tells the ones before it that nobody has heard of: what these have made of the file is the window's own.

export interface MadeRevision {
  /** Of the save. */
  name: string;
  revision: string;
}

/** A window tells of its newest ones only, and soon. */
const MOST_KEPT = 1000;

export class NamedSaves {
  /** The revisions that they have made; null for those that were told of before they came. */
  readonly #made = new Map<string, string | null>();

  /** The save has made this revision, after all that `unheard` names. */
  note(name: string, revision: string, unheard: readonly string[]): void {
    for (const one of unheard) if (!this.#made.has(one)) this.#made.set(one, null);
    this.#made.set(name, revision);
    while (this.#made.size > MOST_KEPT) this.#made.delete(this.#made.keys().next().value!);
  }

  /** A later one of the same window has come first. */
  isTooLate(name: string): boolean {
    return this.#made.get(name) === null;
  }

  newestOf(names: readonly string[]): MadeRevision | null {
    const name = names.findLast((one) => this.#made.get(one));
    return name ? { name, revision: this.#made.get(name)! } : null;
  }
}
