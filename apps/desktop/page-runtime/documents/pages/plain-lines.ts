/**
 * Enter among the plain words of a long text. On its way to the new line, the browser's own Enter has the whole text laid out
 * twice; here the line is written in one go, as the browser would leave it.
 */
import { caretRect } from '../../editing/caret/caret-clearance.ts';
import { typedByRuntime } from '../../editing/session/text-session.ts';
import { formatsAtCaret } from '../../editing/toolbar/format-command.ts';

/** `texts` matches those that are long. */
export function installPlainLines(texts: string): void {
  /** Formats that letters have by now. A new line only passes on the others. */
  let written = 0;
  // Behind everybody who may have something else in mind with the key.
  addEventListener('beforeinput', (event) => {
    const { inputType, cancelable, defaultPrevented, isComposing } = event;
    if (inputType === 'insertText' || isComposing) written = formatsAtCaret;
    else if (inputType.startsWith('format') || takesFormat(event)) written = Number.NaN;
    if (inputType !== 'insertParagraph' || !cancelable || defaultPrevented || isComposing) return;
    const line = plainLine();
    const text = line?.parentElement;
    if (written !== formatsAtCaret || !text?.matches(texts) || !text.isContentEditable) return;
    event.preventDefault();
    const next = splitLine(line!);
    typedByRuntime(text, inputType);
    const caret = caretRect(getSelection());
    if (caret && (caret.top < 0 || caret.bottom > innerHeight)) next.scrollIntoView({ block: 'nearest' });
  });
}

/** Of what was deleted last, the browser keeps the look for what is typed next, also in a new line. */
function takesFormat(event: InputEvent): boolean {
  if (!event.inputType.startsWith('delete')) return false;
  const selection = getSelection();
  const range = event.getTargetRanges()[0] ?? (selection?.rangeCount ? selection.getRangeAt(0) : null);
  return [range?.startContainer, range?.endContainer].some(
    (end) => end instanceof Text && !(end.parentElement instanceof HTMLParagraphElement),
  );
}

/** The paragraph with the caret, where a new line takes nothing but words. */
function plainLine(): HTMLElement | null {
  const selection = getSelection();
  const text = selection?.isCollapsed ? selection.anchorNode : null;
  if (text instanceof HTMLParagraphElement) return isEmptyLine(text) ? text : null;
  if (!(text instanceof Text) || !(text.parentElement instanceof HTMLParagraphElement)) return null;
  const at = selection!.anchorOffset;
  const parts = [text.data.slice(0, at), text.data.slice(at)];
  const ends = [text.previousSibling, text.nextSibling];
  // Spaces at the edge of a line aren't seen, and nor would a line be that gets nothing else.
  const isPlain = parts.every((part, side) => (part ? SEEN.test(part) : !ends[side]));
  return isPlain && !text.parentElement.querySelector('br') ? text.parentElement : null;
}

const SEEN = /[^ \t\r\n]/;

function isEmptyLine({ childNodes: [only, ...more] }: Element): boolean {
  return only instanceof HTMLBRElement && !more.length;
}

/** Answers the line that has the caret then. */
function splitLine(line: HTMLElement): HTMLElement {
  const selection = getSelection()!;
  const { anchorNode: text, anchorOffset: at } = selection;
  const made = line.cloneNode(false) as HTMLElement;
  if (text instanceof Text && at === 0) {
    made.append(document.createElement('br'));
    line.before(made);
    return line;
  }
  if (text instanceof Text && at < text.length) {
    const rest = text.splitText(at);
    // At the start of a line nobody would see a plain one.
    if (rest.data.startsWith(' ')) rest.replaceData(0, 1, '\u00A0');
    while (rest.nextSibling) made.prepend(line.lastChild!);
    made.prepend(rest);
  } else made.append(document.createElement('br'));
  line.after(made);
  selection.collapse(made.firstChild instanceof Text ? made.firstChild : made, 0);
  return made;
}
