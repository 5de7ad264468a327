/**
 * Somebody else begins a word right where the person's caret rests, as in an empty line to which both have gone. What the
 * person types next is a word of its own, and not the beginning of the other's.
 */
import { LETTER } from '#shared/text/words.ts';

interface Place {
  text: Text;
  offset: number;
}

/**
 * Before a newer version comes: what stands in front of a caret that rests between words, or still before such a word. Null
 * for a caret that rests elsewhere.
 */
export function wordsBehindCaret(): string | null {
  const place = caretPlace();
  if (!place) return getSelection()?.isCollapsed ? '' : null;
  const rests = isSame(place, wordAhead) || (!LETTER.test(letterAt(place)) && !isBehindLetter(place));
  return rests ? plain(place.text.data.slice(0, place.offset)) : null;
}

/** Afterwards, with that answer. The caret stays in front of the word. */
export function noteWordAhead(behindCaret: string | null): void {
  wordAhead = null;
  const place = behindCaret === null ? null : caretPlace();
  if (!place) return;
  if (isBehindLetter(place)) {
    // Where others have only taken something away, the caret stands behind an older word.
    if (place.offset <= behindCaret!.length || !plain(place.text.data).startsWith(behindCaret!)) return;
    place.offset = behindCaret!.length;
    getSelection()!.collapse(place.text, place.offset);
  }
  if (LETTER.test(letterAt(place))) wordAhead = place;
}

/** After an input: puts a space between what was typed and that word. Answers whether it did. */
export function stayApart({ inputType, data }: Pick<InputEvent, 'inputType' | 'data'>): boolean {
  const ahead = wordAhead;
  wordAhead = null;
  // Nearly always there is none, and asking for the caret has the browser lay the page out.
  const place = ahead && data && inputType === 'insertText' ? caretPlace() : null;
  if (!ahead || !data || place?.text !== ahead.text) return false;
  if (place.offset !== ahead.offset + data.length || !LETTER.test(letterAt(place))) return false;
  if (isBehindLetter(place)) place.text.insertData(place.offset, ' ');
  else wordAhead = place;
  return wordAhead === null;
}

let wordAhead: Place | null = null;

function caretPlace(): Place | null {
  const selection = getSelection();
  const node = selection?.isCollapsed ? selection.anchorNode : null;
  if (node instanceof Text) return { text: node, offset: selection!.anchorOffset };
  const text = node?.childNodes[selection!.anchorOffset];
  return text instanceof Text ? { text, offset: 0 } : null;
}

/** A space can be one that doesn't break, until a letter follows. */
function plain(text: string): string {
  return text.replaceAll('\u00a0', ' ');
}

function letterAt({ text, offset }: Place): string {
  return text.data[offset] ?? '';
}

function isBehindLetter({ text, offset }: Place): boolean {
  return LETTER.test(text.data[offset - 1] ?? '');
}

function isSame(one: Place, other: Place | null): boolean {
  return one.text === other?.text && one.offset === other.offset;
}
