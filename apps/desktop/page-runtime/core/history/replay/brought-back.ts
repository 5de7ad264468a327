/**
 * Somebody was in the middle of a word in a row that this person deleted, so it came back for both of them. Undo must not put it in
 * once more.
 */
import { elementAt, ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { smallestEdit } from '#shared/text/smallest-edit.ts';

/** `wanted` without the elements that `written` lacks and that stand on the page `now`, with all their words. */
export function withoutBroughtBack(wanted: string, written: string, now: string): string {
  const edit = smallestEdit(written, wanted);
  // It may begin in the middle of the tag: two rows can begin with the same letters.
  const start = edit ? Math.max(0, wanted.lastIndexOf('<', edit.index)) : 0;
  const missing = edit ? idsIn(wanted.slice(start, edit.index + edit.insert.length + LONGEST_TAG)) : [];
  if (!missing.length) return wanted;
  const [known, there] = [written, now].map((html) => new Set(idsIn(html))) as [Set<string>, Set<string>];
  // Nothing had an id then.
  if (!known.size && wordsOf(written).length) return wanted;
  let text = wanted;
  /** Come back in part. They stay as they were: a row needs all of its cells. */
  const whole: string[] = [];
  for (const mark of missing) {
    if (known.has(mark) || !there.has(mark) || whole.some((html) => html.includes(mark))) continue;
    const deleted = elementWith(text, mark);
    // It was there all along, and has only got its id since.
    if (deleted && (idsIn(deleted).some((id) => known.has(id)) || written.includes(withoutIds(deleted))))
      continue;
    const back = deleted && elementWith(now, mark);
    if (back && holdsWordsOf(back, deleted)) text = text.replace(deleted, () => '');
    else if (deleted) whole.push(deleted);
  }
  return text;
}

/** It may end in the middle of one, too. */
const LONGEST_TAG = 500;

function idsIn(html: string): string[] {
  return Array.from(html.matchAll(ID_IN_TAG), ([mark]) => mark);
}

function withoutIds(html: string): string {
  return html.replace(ID_IN_TAG, '');
}

function elementWith(html: string, mark: string): string | null {
  const at = html.indexOf(mark);
  return at < 0 ? null : elementAt(html, html.lastIndexOf('<', at));
}

/** The last of them may have been written to its end since. */
function holdsWordsOf(back: string, deleted: string): boolean {
  const words = wordsOf(back);
  return wordsOf(deleted).every((word) => words.some((one) => one.startsWith(word)));
}

function wordsOf(html: string): string[] {
  return html.replace(/<[^>]*>|&nbsp;/g, ' ').match(/\S+/g) ?? [];
}
