// A page's shared text: what it says, and how changes are put into it.
import * as Y from 'yjs';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { cutText } from '#shared/text/many-pieces.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';

interface Reading {
  /** How many letters had ever been written when it was read. */
  written: number;
  text: string;
}

const readings = new WeakMap<Y.Text, Reading>();

/**
 * What it says now. It lies there in thousands of pieces, so whoever asks again gets what was read before: as long as nobody has written
 * anything, a text of the same length is the same.
 */
export function textNow(shared: Y.Text): string {
  const written = lettersWritten(shared);
  const last = readings.get(shared);
  if (last?.written === written && last.text.length === shared.length) return last.text;
  const text = shared.toString();
  readings.set(shared, { written, text });
  return text;
}

/** It has just been made to say this, and needn’t be read for it. */
export function noteText(shared: Y.Text, text: string): void {
  if (text.length === shared.length) readings.set(shared, { written: lettersWritten(shared), text });
}

function lettersWritten({ doc }: Y.Text): number {
  const { store } = doc!;
  let written = 0;
  for (const author of store.clients.keys()) written += Y.getState(store, author);
  return written;
}

const kinds = new WeakMap<Y.Text, { isSheet: boolean | null }>();

/**
 * Whether it was a sheet when it was last changed. To look through a long document with each letter would take longer than all else that is done
 * with that.
 */
export function holdsSheet(shared: Y.Text): boolean {
  let kind = kinds.get(shared);
  if (!kind) {
    const known = { isSheet: null as boolean | null };
    kinds.set(shared, (kind = known));
    // One tells so at its beginning, where it is soon found. What isn't one becomes one only by its marks.
    shared.observe(({ transaction }) => {
      if (known.isSheet || bringsMarks(transaction)) known.isSheet = null;
    });
  }
  return (kind.isSheet ??= isOfSheet(textNow(shared)));
}

function bringsMarks({ beforeState, doc: { store } }: Y.Transaction): boolean {
  return store.clients.entries().some(([author, items]) => {
    const known = beforeState.get(author) ?? 0;
    const before = items.findLastIndex(({ id }) => id.clock < known);
    return items.slice(before + 1).some((item) => item instanceof Y.Item && MARK.test(textIn(item)));
  });
}

function textIn({ content }: Y.Item): string {
  return content instanceof Y.ContentString ? content.str : '';
}

const MARK = /data-lx-/;

/** For fewer, it isn’t worth it. */
const CUT_AT_ONCE = 2000;

/** Puts in splices that go from the end of the text to its start. False when there are none. */
export function splice(
  text: Y.Text,
  splices: readonly TextSplice[],
  put = (index: number, insert: string, _place: number) => text.insert(index, insert),
): boolean {
  const apply = () => {
    for (const [place, { index, deleteCount, insert }] of splices.entries()) {
      if (splices.length > CUT_AT_ONCE && place % CUT_AT_ONCE === 0) {
        const next = splices.slice(place, place + CUT_AT_ONCE);
        cutText(
          text,
          next.flatMap((one) => [one.index, one.index + one.deleteCount]),
        );
      }
      // What is new goes before what it replaces, on all sides alike.
      if (insert) put(index, insert, place);
      if (deleteCount > 0) text.delete(index + insert.length, deleteCount);
    }
  };
  if (splices.length > 0) text.doc ? text.doc.transact(apply) : apply();
  return splices.length > 0;
}

export function fromEnd(splices: Iterable<TextSplice>): TextSplice[] {
  return [...splices].sort((one, other) => other.index - one.index);
}

/** Where a place is after the splices, which go from the end of the text to its start. */
export function placeAfter(at: number, splices: readonly TextSplice[]): number {
  const before = splices.filter(({ index }) => index <= at);
  return before.reduce((place, { insert, deleteCount }) => place + insert.length - deleteCount, at);
}
