// Follows every change of a page copy, whoever makes it. What is kept beside a copy (where its ids are, which parts of
// its text still stand) asks `settle` before it answers, and so never lags behind the copy.

export type ChangeTracker = (changes: MutationRecord[]) => void;

export class CopyWatch {
  /** Grows with every change; 0 while the copy is as it was read. */
  edition = 0;

  private readonly observer: MutationObserver;
  private readonly trackers: ChangeTracker[] = [];

  constructor(doc: Document) {
    this.observer = new MutationObserver((changes) => this.pass(changes));
    this.observer.observe(doc, { subtree: true, childList: true, attributes: true, characterData: true });
  }

  follow(tracker: ChangeTracker): void {
    this.settle();
    this.trackers.push(tracker);
  }

  /** Passes on what has changed up to this moment. */
  settle(): void {
    const changes = this.observer.takeRecords();
    if (changes.length) this.pass(changes);
  }

  private pass(changes: MutationRecord[]): void {
    this.edition++;
    for (const tracker of this.trackers) tracker(changes);
  }
}

const watches = new WeakMap<Document, CopyWatch>();

/** Begins with the copy as it is now. */
export function watchCopy(doc: Document): CopyWatch {
  const watch = new CopyWatch(doc);
  watches.set(doc, watch);
  return watch;
}

/** The watch of a copy; none for any other document. */
export function watchOf(doc: Document): CopyWatch | undefined {
  return watches.get(doc);
}

/** Tells two states of a copy apart. */
export function editionOf(doc: Document): number {
  const watch = watches.get(doc);
  watch?.settle();
  return watch?.edition ?? 0;
}
