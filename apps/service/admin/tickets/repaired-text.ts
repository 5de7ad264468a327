// Edits of a page's text: one after the other, as plain text.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import type { RepairEdit, RepairedPlace } from '#shared/service/admin/repair.ts';

/** So much of the text around a place is shown. */
const AROUND = 32;
/** The editor gives its elements ids at the first change: the words around a place are the same with them and without. */
const IDS = new RegExp(` ${ELEMENT_ID_ATTR}="[^"]*"`, 'g');
const AROUND_WITH_IDS = 1000;

export interface RepairedText {
  text: string;
  places: RepairedPlace[];
  /** What is looked for and isn't there. */
  missing: string[];
}

export function repairedText(before: string, edits: readonly RepairEdit[]): RepairedText {
  // A text field has other line ends than pages that came from elsewhere.
  const asHere = (words: string) => (before.includes('\r\n') ? words.replace(/\r?\n/g, '\r\n') : words);
  const places: RepairedPlace[] = [];
  const missing: string[] = [];
  let text = before;
  for (const { count = Number.POSITIVE_INFINITY, ...edit } of edits) {
    const [find, replace] = [asHere(edit.find), asHere(edit.replace)];
    const parts: string[] = [];
    let end = 0;
    for (let left = count; left > 0; left--) {
      const at = text.indexOf(find, end);
      if (at < 0) break;
      parts.push(text.slice(end, at), replace);
      end = at + find.length;
      const [first, last] = [
        text.slice(Math.max(0, at - AROUND_WITH_IDS), at),
        text.slice(end, end + AROUND_WITH_IDS),
      ].map((around) => around.replace(IDS, ''));
      places.push({ before: first!.slice(-AROUND), find, replace, after: last!.slice(0, AROUND) });
    }
    if (parts.length === 0) missing.push(edit.find);
    text = parts.join('') + text.slice(end);
  }
  return { text, places, missing };
}
