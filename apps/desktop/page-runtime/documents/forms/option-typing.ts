/**
 * Writing in the options of a choice. Enter begins the next one, Backspace takes an empty one away, and an option that
 * answers with its own words goes on doing so when they change.
 */
import { oneLine } from '#shared/text/one-line.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { copyOfOption } from './choice-options.ts';
import { editForm } from './edit-form.ts';

export function installOptionTyping(): void {
  // All three listen in the capture phase, so they run before handlers on the elements themselves.
  // The words must be noted on `beforeinput`, while the old text still stands, to be compared on
  // `input`.
  document.addEventListener('keydown', onKey, true);
  document.addEventListener('beforeinput', rememberWords, true);
  document.addEventListener('input', keepValue, true);
}

interface Option {
  row: HTMLElement;
  input: HTMLInputElement;
}

/**
 * The option being typed in and its words before the change; null between changes or when the
 * caret is elsewhere.
 */
let written: (Option & { before: string }) | null = null;

function rememberWords(): void {
  const option = optionAtCaret();
  written = option && { ...option, before: wordsOf(option) };
}

function keepValue(): void {
  // A value equal to the old words follows them: "Red" with the value "Red" becomes "Reds" with
  // "Reds". A value of its own, such as "r1", stays.
  if (written?.input.getAttribute('value') === written?.before)
    written?.input.setAttribute('value', wordsOf(written));
  written = null;
}

function onKey(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
  if ((key !== 'Enter' && key !== 'Backspace') || ctrlKey || metaKey || altKey || shiftKey) return;
  // The key code 229 marks a key that an input method is handling.
  if (event.defaultPrevented || event.isComposing || event.keyCode === 229) return;
  const option = optionAtCaret();
  const words = option?.row.querySelector('span');
  // The browser doesn't write into an empty element that stands in a line of text.
  if (!option || !words || getComputedStyle(words).display === 'inline') return;
  // Backspace is left to the browser while the option has words, or when no option stands before
  // it.
  if (key === 'Backspace' && (wordsOf(option) || !previousOf(option.row))) return;
  // From here the key is taken over. Enter in an empty option therefore does nothing, rather than
  // adding a second empty one.
  event.preventDefault();
  event.stopPropagation();
  if (key === 'Backspace') removeOption(option);
  else if (wordsOf(option)) beginOption(option);
}

/** What stands behind the caret goes along. */
function beginOption(option: Option): void {
  const { row, input } = option;
  // Reaches from the caret to the end of the row. With the caret after "Red" in "RedGreen",
  // "Green" moves to the new option. The copy leaves the selection's own range alone.
  const rest = getSelection()!.getRangeAt(0).cloneRange();
  rest.setEnd(row, row.childNodes.length);
  // Asked before the text is split, since afterwards the value would no longer match the shortened
  // words.
  const answersWithWords = input.getAttribute('value') === wordsOf(option);
  const next = copyOfOption(row);
  const { input: button } = optionIn(next)!;
  const place = next.querySelector('span')!;
  editForm(row, 'Add option', () => {
    // Read before the deletion, which empties the range.
    const moved = rest.toString();
    rest.deleteContents();
    if (answersWithWords) input.setAttribute('value', wordsOf(option));
    place.replaceChildren(moved || document.createElement('br'));
    button.setAttribute('value', moved.trim());
    row.after(next);
  });
  // Must come after the row is in the page, because a selection can't be put into a detached
  // element.
  getSelection()!.collapse(place, 0);
}

function removeOption({ row }: Option): void {
  // Looked up first, as a removed row has no neighbours. The caret then goes to the end of that
  // option.
  const before = previousOf(row)!;
  editForm(row, 'Remove option', () => row.remove());
  getSelection()!.selectAllChildren(before.querySelector('span') ?? before);
  getSelection()!.collapseToEnd();
}

function previousOf(row: HTMLElement): HTMLElement | null {
  const previous = row.previousElementSibling as HTMLElement | null;
  return previous && optionIn(previous) ? previous : null;
}

function optionAtCaret(): Option | null {
  const row = elementOf(getSelection()?.anchorNode ?? null)?.closest<HTMLElement>('form label');
  return row?.isContentEditable && !isOverlayElement(row) ? optionIn(row) : null;
}

function optionIn(row: HTMLElement): Option | null {
  const input = row.querySelector<HTMLInputElement>('input[type="radio" i], input[type="checkbox" i]');
  return input && { row, input };
}

function wordsOf({ row }: Option): string {
  return oneLine(row.textContent);
}
