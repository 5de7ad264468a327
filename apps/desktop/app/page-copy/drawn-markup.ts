// Takes a person's edit out of a live page into which scripts have drawn: a filled counter, a mark behind a heading, a
// class on whatever came into view. Of all that, only what the person did reaches the author's markup.
import { inertDocument } from '#shared/page/dom/inert-markup.ts';
import { markupOf, oneElement } from '#shared/page/dom/one-element.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { changedPieces, type PieceChange } from '#shared/text/text-pieces.ts';

/**
 * `authored` with the change that leads from `before` to `now`, the markup of the live element. Where the person wrote
 * into what a script had drawn, that is theirs now and comes along. Null where the two can't be told apart.
 */
export function authoredAfter(authored: string, before: string, now: string): string | null {
  if (before === authored) return now;
  if (before === now) return authored;
  const order = attributeOrder(authored);
  const [orderedBefore, orderedNow] = [inOrder(before, order), inOrder(now, order)];
  if (orderedBefore === authored) return orderedNow;
  const [base, mine, source] = [orderedBefore, orderedNow, authored].map(
    (markup) => markup.match(PIECES) ?? [],
  ) as string[][];
  const edits = splices(base!, mine!);
  const undrawn = splices(base!, source!).filter(
    (splice) => !edits.some((edit) => concernsTheSame(edit, splice)),
  );
  let markup = '';
  let at = 0;
  for (const { from, to, text } of [...undrawn, ...edits].sort((a, b) => a.from - b.from || a.to - b.to)) {
    markup += base!.slice(at, from).join('') + text;
    at = to;
  }
  markup += base!.slice(at).join('');
  const el = oneElement(inertDocument(), markup);
  return el && markupOf(el) === markup ? markup : null;
}

/** Tag names, attributes, words, and the space between them. */
const PIECES = /<\/?[^\s<>]+|\s+[^\s"<>=]+="[^"]*"|>|[^\s<>]+|\s+/g;

const START_TAG = /(<[^\s<>/]+)((?:\s+[^\s"<>=]+="[^"]*")+)(?=\s*\/?>)/g;
const ATTRIBUTE = /\s+([^\s"<>=]+)="([^"]*)"/g;

/** The attributes of each element that has an id, as they stand in this markup. */
function attributeOrder(markup: string): Map<string, string[]> {
  const order = new Map<string, string[]>();
  for (const [, , written] of markup.matchAll(START_TAG)) {
    const attributes = [...written!.matchAll(ATTRIBUTE)];
    const id = attributes.find(([, name]) => name === ELEMENT_ID_ATTR)?.[2];
    if (id)
      order.set(
        id,
        attributes.map(([, name]) => name!),
      );
  }
  return order;
}

/** An attribute that was taken off and put back stands behind the others, which is no change. */
function inOrder(markup: string, order: ReadonlyMap<string, readonly string[]>): string {
  return markup.replace(START_TAG, (tag, start: string, written: string) => {
    const attributes = [...written.matchAll(ATTRIBUTE)];
    const names = order.get(attributes.find(([, name]) => name === ELEMENT_ID_ATTR)?.[2] ?? '');
    if (!names || attributes.length < 2) return tag;
    const place = (name: string) => (names.includes(name) ? names.indexOf(name) : names.length);
    return (
      start +
      attributes
        .sort((a, b) => place(a[1]!) - place(b[1]!))
        .map(([text]) => text)
        .join('')
    );
  });
}

interface Splice extends PieceChange {
  text: string;
}

function splices(old: string[], now: string[]): Splice[] {
  return changedPieces(old, now).map((change) => ({
    ...change,
    text: now.slice(change.newFrom, change.newTo).join(''),
  }));
}

function concernsTheSame(edit: Splice, other: Splice): boolean {
  if (edit.from < other.to && other.from < edit.to) return true;
  // The copy has heard of a part of the edit already.
  return edit.from === other.from && other.text !== '' && edit.text.includes(other.text);
}
