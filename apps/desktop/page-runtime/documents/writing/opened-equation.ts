/** A formula is written in the shell's sheet. By keyboard it is opened there by Enter, once it is selected as a letter is. */
import { postToHost } from '../../core/frame/host-link.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { lastingSelector } from '../../core/identity/element-ids.ts';

export const EQUATION = '[data-lx-equation]';

export function openEquation(equation: Element): void {
  postToHost('open-equation-editor', {
    selector: lastingSelector(equation),
    tex: equation.getAttribute('data-lx-tex') ?? '',
    display: equation.getAttribute('data-lx-equation') === 'inline' ? 'inline' : 'block',
  });
}

/** Answers whether the key has opened one. The person goes on writing behind it. */
export function selectedEquationKey(event: KeyboardEvent): boolean {
  const { key, shiftKey, ctrlKey, metaKey, altKey } = event;
  if (key !== 'Enter' || shiftKey || ctrlKey || metaKey || altKey) return false;
  const equation = selectedEquation();
  if (!equation) return false;
  getSelection()!.collapseToEnd();
  openEquation(equation);
  return true;
}

/** Null when anything else is selected with it. The space between two paragraphs is nothing. */
function selectedEquation(): Element | null {
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  const around = elementOf(range.commonAncestorContainer);
  const [equation, ...more] = [...(around?.querySelectorAll(EQUATION) ?? [])].filter((one) =>
    range.intersectsNode(one),
  );
  if (!equation || more.length) return null;
  const selected = range.cloneContents();
  selected.querySelector(EQUATION)?.remove();
  const hasMore = /[^\s\u200B]/.test(selected.textContent) || selected.querySelector(SEEN);
  return hasMore ? null : equation;
}

const SEEN = 'img, svg, video, audio, iframe, table, hr, [data-lx-object]';
