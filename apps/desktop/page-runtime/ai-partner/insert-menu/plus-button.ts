/** A plus beside the empty line at the caret opens the insert menu for whoever doesn't know its keys. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeElement, chromeStyle, elementOf } from '../../core/frame/runtime-chrome.ts';
import { strokes } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { caretIn, linePlace } from '../ghost/line-place.ts';

const KIND = 'insert-plus';
const SIZE = 24;
const GAP = 8;

/** Draws it where the caret is now; `writing` is null where the menu can't open. */
export function updatePlus(writing: HTMLElement | null, open: () => void): void {
  const line = writing && emptyLineIn(writing);
  if (line && line === plusFor && plus?.isConnected) {
    placePlus(line, plus);
    return;
  }
  removePlus();
  if (!line || !hasRoom(writing, line)) return;
  chromeStyle('lx-insert-plus-css', `${KIND}-css`, LOOK);
  const button = chromeElement('button', KIND);
  button.type = 'button';
  button.tabIndex = -1;
  button.title = tr('toolDialogs.insertMenu.title');
  button.setAttribute('aria-label', button.title);
  button.append(strokes('<path d="M12 5v14M5 12h14"/>', 24, 16, 1.8));
  // The caret stays in its line.
  button.addEventListener('mousedown', (event) => event.preventDefault());
  button.addEventListener('click', (event) => {
    event.stopPropagation();
    open();
  });
  document.body.append(button);
  placePlus(line, button);
  plus = button;
  plusFor = line;
  // A page may end here, and the line go to the next.
  requestAnimationFrame(followLine);
  changes.observe(writing, { childList: true, characterData: true, subtree: true });
  sizes.observe(writing);
}

let plus: HTMLElement | null = null;
let plusFor: HTMLElement | null = null;

/** Others write above the line, and pictures come: the pages are laid out anew before the next frame. */
const changes = new MutationObserver(followLine);
const sizes = new ResizeObserver(followLine);

function followLine(): void {
  requestAnimationFrame(() => {
    if (plus && plusFor?.isConnected) placePlus(plusFor, plus);
    else removePlus();
  });
}

function removePlus(): void {
  changes.disconnect();
  sizes.disconnect();
  plus?.remove();
  plus = plusFor = null;
}

function emptyLineIn(writing: HTMLElement): HTMLElement | null {
  const caret = caretIn(writing);
  const line = caret && elementOf(caret.startContainer)?.closest<HTMLElement>('p');
  if (!line || line.parentElement !== writing || /[^\s\u200B]/.test(line.textContent)) return null;
  return line.querySelector(`:not(br, span, [${OVERLAY_ATTR}])`) ? null : line;
}

/** In the margin alone: in a further column it would lie over the words of the one before. */
function hasRoom(writing: HTMLElement, line: HTMLElement): boolean {
  const [text, at] = [linePlace(writing), linePlace(line)];
  if (at.rtl) return Math.abs(text.right - at.right) < 2 && at.right + GAP + SIZE <= innerWidth;
  return Math.abs(text.left - at.left) < 2 && at.left - GAP - SIZE >= 0;
}

function placePlus(line: HTMLElement, button: HTMLElement): void {
  const { rect, left, right, rtl } = linePlace(line);
  button.style.left = button.style.top = '0px';
  const from = button.getBoundingClientRect();
  button.style.left = `${(rtl ? right + GAP : left - GAP - SIZE) - from.left}px`;
  button.style.top = `${rect.top + (rect.height - SIZE) / 2 - from.top}px`;
  button.style.color = getComputedStyle(line).color;
}

const LOOK = `
[${OVERLAY_ATTR}="${KIND}"] {
  all: unset; position: absolute; z-index: 2147482999; display: grid; place-items: center; width: ${SIZE}px; height: ${SIZE}px;
  border-radius: 6px; opacity: 0.45; cursor: pointer; user-select: none;
}
[${OVERLAY_ATTR}="${KIND}"]:hover { opacity: 1; background: color-mix(in srgb, currentColor 10%, transparent); }
@media print { [${OVERLAY_ATTR}="${KIND}"] { display: none; } }`;
