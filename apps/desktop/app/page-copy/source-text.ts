// The text that a page copy was read from, and which parts of it still stand. An unchanged copy is its text, byte for
// byte; of a changed one, everything that nobody touched keeps the author's spelling.
import { type CopyWatch, watchCopy } from './copy-watch.ts';
import { readSpelling } from './read-spelling.ts';
import type { SourceSpelling } from './source-spelling.ts';

/** Puts other text in the place of a stretch of the source. */
export interface Edit {
  from: number;
  to: number;
  text: string;
}

/** Of an element in its old place, the edits; of one among others than before, the whole text. */
interface Writing {
  edits?: readonly Edit[] | null;
  text?: string;
}

export class SourceText {
  readonly text: string;
  readonly watch: CopyWatch;
  /** Nodes with a change in them or in something below them. */
  private readonly changedWithin = new WeakSet<Node>();
  /** Of a node that still has its own children in their order: those with a change in them. */
  private readonly changedChildren = new WeakMap<Node, Set<Node>>();
  private readonly regrouped = new WeakSet<Node>();
  /** Elements with other attributes than their start tag, and texts with other words. */
  private readonly changed = new WeakSet<Node>();
  /** What was written of changed elements, until something else changes in them. */
  private writings: WeakMap<Node, Writing> | undefined;
  private spelled: SourceSpelling | null | undefined;
  private reading: Generator<void, SourceSpelling> | undefined;
  private readonly doc: Document;
  private written = { edition: 0, text: '' };

  /** The copy is as it was read, but for its ids. */
  constructor(text: string, doc: Document) {
    this.text = text;
    this.written.text = text;
    this.doc = doc;
    this.watch = watchCopy(doc);
    this.watch.follow((changes) => this.note(changes));
  }

  /**
   * Must come before the first change: afterwards the text and the copy can't be compared any more. Whoever changes
   * a copy without it loses the author's spelling, nothing else.
   */
  prepare(): void {
    this.prepareWhile(() => true);
  }

  /** The same in pieces. Answers whether all is done. */
  prepareWhile(hasTime: () => boolean): boolean {
    this.watch.settle();
    if (this.spelled !== undefined) return true;
    this.reading ??= readSpelling(this.text, this.doc);
    while (!this.watch.edition) {
      const { done, value } = this.reading.next();
      if (done) this.spelled = value;
      if (done) break;
      if (!hasTime()) return false;
    }
    this.spelled ??= null;
    this.reading = undefined;
    for (const el of this.spelled?.retagged ?? []) this.noteChange(el, true);
    return true;
  }

  /** The text of the copy as it is now, written by `write` only when something has changed since the last time. */
  current(write: () => string): string {
    this.watch.settle();
    const { edition } = this.watch;
    if (edition !== this.written.edition) this.written = { edition, text: write() };
    return this.written.text;
  }

  get spelling(): SourceSpelling | null {
    return this.spelled ?? null;
  }

  /** Whether the node and everything in it is as the source text says. */
  stands(node: Node): boolean {
    return !this.changedWithin.has(node);
  }

  ownTextStands(node: Node): boolean {
    return !this.changed.has(node);
  }

  /** The changed children of a node; null when it has lost, gained or moved some. */
  changesIn(node: Node): Iterable<Node> | null {
    return this.regrouped.has(node) ? null : (this.changedChildren.get(node) ?? []);
  }

  /** For whoever writes a changed element: what they have put here is there until something in it changes. */
  writingOf(el: Element): Writing {
    this.writings ??= new WeakMap();
    let writing = this.writings.get(el);
    if (!writing) this.writings.set(el, (writing = {}));
    return writing;
  }

  /** They are written anew from now on. */
  respell(elements: Set<Element>): void {
    for (const el of elements) this.spelled?.spans.delete(el);
    this.note(Array.from(elements, (target) => ({ type: 'attributes', target })));
    elements.clear();
  }

  private note(changes: readonly Pick<MutationRecord, 'type' | 'target'>[]): void {
    const seen = new Set<Node>();
    for (const { type, target } of changes) {
      if (type === 'childList') this.regrouped.add(target);
      this.noteChange(target, type !== 'childList');
      for (let at: Node | null = target; this.writings && at && !seen.has(at); at = at.parentNode) {
        seen.add(at);
        this.writings.delete(at);
      }
    }
  }

  private noteChange(node: Node, itself: boolean): void {
    if (itself) this.changed.add(node);
    for (let at = node; !this.changedWithin.has(at); ) {
      this.changedWithin.add(at);
      const parent = at.parentNode;
      if (!parent) return;
      const siblings = this.changedChildren.get(parent);
      if (siblings) siblings.add(at);
      else this.changedChildren.set(parent, new Set([at]));
      at = parent;
    }
  }
}

const texts = new WeakMap<Document, SourceText>();

/** The spelling is read in idle moments, so that the first keystroke doesn't wait for it, and nothing else does. */
export function keepSourceText(text: string, doc: Document): void {
  const source = new SourceText(text, doc);
  texts.set(doc, source);
  const kept = new WeakRef(source);
  const prepare = (deadline: IdleDeadline) => {
    const isDone = kept.deref()?.prepareWhile(() => deadline.timeRemaining() > 0) ?? true;
    if (!isDone) requestIdleCallback(prepare);
  };
  if ('requestIdleCallback' in window) requestIdleCallback(prepare);
  else setTimeout(() => kept.deref()?.prepare(), 500);
}

export function sourceTextOf(doc: Document): SourceText | undefined {
  return texts.get(doc);
}

/** Call before changing a copy, so that the rest of the page keeps the author's spelling. */
export function beforeChange(doc: Document): void {
  texts.get(doc)?.prepare();
}
