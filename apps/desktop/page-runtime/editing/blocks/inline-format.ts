/** Bold, italic, underline and strike-through as the text shows them, whatever elements make it so. */
import { savedRange, setSavedRange } from '../session/editing-state.ts';
import { eachText, type RangeEnds } from './range-nodes.ts';

export type InlineFormat = 'bold' | 'italic' | 'underline' | 'strikethrough';

export function isInlineFormat(command: string): command is InlineFormat {
  return command === 'bold' || command === 'italic' || command === 'underline' || command === 'strikethrough';
}

/** Runs a change of the page and puts the selection back where it was, as far as its place is still there. */
export function withSelectionPreserved<T>(change: () => T): T {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : savedRange;
  const places =
    range && ([range.startContainer, range.startOffset, range.endContainer, range.endOffset] as const);
  const result = change();
  if (places?.[0].isConnected && places[2].isConnected) {
    try {
      const kept = document.createRange();
      kept.setStart(places[0], places[1]);
      kept.setEnd(places[2], places[3]);
      selection?.removeAllRanges();
      selection?.addRange(kept);
      setSavedRange(kept.cloneRange());
    } catch {
      // The place is gone; the selection stays as the change left it.
    }
  }
  return result;
}

/** Whether the element's text shows the format, judged up to the host. */
export function hasFormat(el: Element, format: InlineFormat, host: Element): boolean {
  const style = getComputedStyle(el);
  switch (format) {
    case 'bold':
      return (Number.parseInt(style.fontWeight, 10) || 400) >= 600;
    case 'italic':
      return style.fontStyle === 'italic' || style.fontStyle.startsWith('oblique');
    case 'underline':
      return isDrawnWith('underline', el, host);
    case 'strikethrough':
      return isDrawnWith('line-through', el, host);
  }
}

/** Whether all text of the range shows the format; null when there is none to judge. */
export function selectionAllHas(range: RangeEnds, format: InlineFormat, host: Element): boolean | null {
  let judged = false;
  for (const { text, from, to } of eachText(range)) {
    if (!/[^\s\u200B]/.test(to - from === text.length ? text.data : text.data.slice(from, to))) continue;
    if (!text.parentElement || !hasFormat(text.parentElement, format, host)) return false;
    judged = true;
  }
  return judged || null;
}

/**
 * Takes the format off a selection that shows it everywhere, else puts it on all of it. The browser's own idea of the
 * selection can differ from what is seen; then its command runs twice.
 */
export function toggleInlineFormat(doc: Document, format: InlineFormat, host: Element): boolean {
  const selection = doc.getSelection();
  if (!selection?.rangeCount || selection.isCollapsed) return false;
  const shown = selectionAllHas(selection.getRangeAt(0), format, host);
  if (shown === null) return false;
  const command = format === 'strikethrough' ? 'strikeThrough' : format;
  const believed = browserState(doc, command);
  doc.execCommand(command);
  if (believed !== shown) doc.execCommand(command);
  return true;
}

/** The browser's own state of a command at the selection; false when it has none. */
export function browserState(doc: Document, command: string): boolean {
  try {
    return doc.queryCommandState(command);
  } catch {
    return false;
  }
}

/** A line is drawn under or through everything inside the element that asks for it. */
function isDrawnWith(line: string, el: Element, host: Element): boolean {
  for (let at: Element | null = el; at; at = at.parentElement) {
    if (getComputedStyle(at).textDecorationLine.includes(line)) return true;
    if (at === host) return false;
  }
  return false;
}
