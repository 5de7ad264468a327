// Changes a page's text at places of its own, and nowhere else.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { type Element, placeOf, writtenAttrName } from './page-tree.ts';

export interface Splice {
  start: number;
  end: number;
  text: string;
}

/** `from` is where the text stands in the page. */
export function applySplices(text: string, splices: readonly Splice[], from = 0): string {
  const backwards = splices.toSorted((a, b) => b.start - a.start || b.end - a.end);
  // From the last piece to the first: a long page isn't written anew for each of many changes.
  const pieces: string[] = [];
  let floor = Number.POSITIVE_INFINITY;
  for (const { start, end, text: piece } of backwards) {
    if (end > floor) throw new Error('[doc-engine] overlapping edits');
    pieces.push(text.slice(end - from, floor - from), piece);
    floor = start;
  }
  pieces.push(text.slice(0, floor - from));
  return pieces.reverse().join('');
}

/** What turns the element's start tag as it was into one with the attributes that it has now. */
export function tagSplices(source: string, element: Element, before: Record<string, string>): Splice[] {
  const place = placeOf(element)!;
  const tag = place.startTag!;
  const now = element.attribs;
  const added: string[] = [];
  const splices: Splice[] = [];
  for (const name of new Set([...Object.keys(before), ...Object.keys(now)])) {
    if (before[name] === now[name]) continue;
    const written = writtenAttrName(element, name);
    const at = place.attrs?.[written.toLowerCase()];
    if (now[name] === undefined) {
      if (at)
        splices.push({
          start: spaceBefore(source, at.startOffset, tag.startOffset),
          end: at.endOffset,
          text: '',
        });
    } else {
      const text = `${written}="${escapeAttr(now[name])}"`;
      if (at) splices.push({ start: at.startOffset, end: at.endOffset, text });
      else added.push(` ${text}`);
    }
  }
  if (added.length > 0) {
    const at = endOfAttributes(source, element);
    splices.push({ start: at, end: at, text: added.join('') });
  }
  return splices;
}

export function escapeAttr(value: string): string {
  return escapeHtml(value).replaceAll('\u00a0', '&nbsp;');
}

/** Behind the last attribute. A slash there may belong to a value without quotes. */
function endOfAttributes(source: string, element: Element): number {
  const { startTag, attrs = {} } = placeOf(element)!;
  const last = Math.max(0, ...Object.values(attrs).map(({ endOffset }) => endOffset));
  if (last) return last;
  const tag = source.slice(startTag!.startOffset, startTag!.endOffset);
  return startTag!.startOffset + /^<[^\s/>]*/.exec(tag)![0].length;
}

function spaceBefore(source: string, from: number, floor: number): number {
  let at = from;
  while (at > floor && /\s/.test(source[at - 1]!)) at--;
  return at;
}
