// Whatever is done with a file is told with the newest search that has shown it, and with its place there.
import type { RankedRef, SearchEnd, SearchLearnEvent } from '#shared/teammate/learning/search-events.ts';
import type { DragLanding } from '../opening/home-files.ts';
import { SearchCapture } from './search-capture.ts';

const SHOWN_MAX = 500;
const SET_MAX = 200;

export class ResultActs {
  /** Hears which kind of act it was, and nothing of the file. */
  onAct: ((act: string) => void) | null = null;
  readonly #capture: SearchCapture;
  /** The oldest first. */
  readonly #shown = new Map<string, { seq: number; rank: number }>();

  constructor(send: (event: SearchLearnEvent) => void, now?: () => number) {
    this.#capture = new SearchCapture(send, now);
  }

  shown(seq: number, refs: readonly string[]): void {
    for (const [rank, ref] of refs.entries()) {
      // Setting a key that a `Map` already has keeps its old position. Without the delete, a file
      // found again would still count as old and be dropped too early.
      this.#shown.delete(ref);
      this.#shown.set(ref, { seq, rank });
    }
    // Walks from the oldest and stops as soon as the size fits. Deleting the current key during
    // the walk is allowed in a `Map`.
    for (const ref of this.#shown.keys()) {
      if (this.#shown.size <= SHOWN_MAX) break;
      this.#shown.delete(ref);
    }
  }

  preview(ref: string): void {
    const at = this.#shown.get(ref);
    if (at) this.#capture.preview(at.seq, ref, at.rank);
  }

  act(act: string, ref: string): void {
    // Comes before the lookup, so the listener also hears of acts on files that no remembered
    // search has shown.
    this.onAct?.(act);
    const at = this.#shown.get(ref);
    if (at) this.#capture.act(act, at.seq, ref, at.rank);
  }

  acts(act: string, refs: readonly string[]): void {
    if (act === 'undo') {
      // Undo goes out file by file: two files give two calls of the listener and up to two events.
      for (const ref of refs) this.act(act, ref);
      return;
    }
    this.onAct?.(act);
    const searches = new Map<number, RankedRef[]>();
    // An event carries one `seq`, so the files are grouped by search first, each file once.
    for (const ref of new Set(refs)) {
      const at = this.#shown.get(ref);
      if (!at) continue;
      const items = searches.get(at.seq) ?? [];
      searches.set(at.seq, [...items, { ref, rank: at.rank }]);
    }
    for (const [seq, items] of searches) {
      // One file goes as a plain act, several as a set. Of 250 files from one search, the first
      // 200 are sent.
      const [first] = items;
      if (items.length === 1) this.#capture.act(act, seq, first!.ref, first!.rank);
      else this.#capture.actSet(act, seq, items.slice(0, SET_MAX));
    }
  }

  dragEnded(landing: DragLanding, refs: readonly string[]): void {
    const act = dragAct(landing);
    if (!act) return;
    // The listener hears "drag" here and then "unseen" from `acts`; the event sent says just
    // "unseen".
    if (act === 'unseen') this.onAct?.('drag');
    this.acts(act, refs);
  }

  settle(how?: Parameters<SearchCapture['settle']>[0]): void {
    this.#capture.settle(how);
  }

  typed(): void {
    this.#capture.typed();
  }

  end(how: SearchEnd): void {
    // After this, acts on the old files send nothing until `shown` names them again.
    this.#capture.end(how);
    this.#shown.clear();
  }
}

/** Null where the file went nowhere. */
function dragAct(landing: DragLanding): string | null {
  if (landing === 'none') return null;
  return landing === 'unseen' ? 'unseen' : 'drag';
}
