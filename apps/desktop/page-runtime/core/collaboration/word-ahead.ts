/**
 * Somebody else begins a word right where the person's caret rests, as in an empty line to which both have gone. What the
 * person types next is a word of its own, and not the beginning of the other's.
 */
interface Place {
  text: Text;
  offset: number;
}

/** Before a newer version comes: whether the caret rests between words, or still in front of such a word. */
export function restsBetweenWords(): boolean {
  const place = caretPlace();
  if (!place) return getSelection()?.isCollapsed === true;
  return isSame(place, wordAhead) || (!LETTER.test(letterAt(place)) && !isBehindLetter(place));
}

/** Afterwards, with that answer. The caret stays in front of the word. */
export function noteWordAhead(restedBetweenWords: boolean): void {
  const place = restedBetweenWords ? caretPlace() : null;
  if (place && isBehindLetter(place)) {
    while (isBehindLetter(place)) place.offset--;
    getSelection()!.collapse(place.text, place.offset);
  }
  wordAhead = place && LETTER.test(letterAt(place)) ? place : null;
}

/** After an input: puts a space between what was typed and that word. Answers whether it did. */
export function stayApart({ inputType, data }: Pick<InputEvent, 'inputType' | 'data'>): boolean {
  const [ahead, place] = [wordAhead, caretPlace()];
  wordAhead = null;
  if (!ahead || !data || inputType !== 'insertText' || place?.text !== ahead.text) return false;
  if (place.offset !== ahead.offset + data.length || !LETTER.test(letterAt(place))) return false;
  if (isBehindLetter(place)) place.text.insertData(place.offset, ' ');
  else wordAhead = place;
  return wordAhead === null;
}

let wordAhead: Place | null = null;

const LETTER = /[\p{L}\p{M}\p{N}]/u;

function caretPlace(): Place | null {
  const selection = getSelection();
  const node = selection?.isCollapsed ? selection.anchorNode : null;
  if (node instanceof Text) return { text: node, offset: selection!.anchorOffset };
  const text = node?.childNodes[selection!.anchorOffset];
  return text instanceof Text ? { text, offset: 0 } : null;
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
