/** A plus beside the empty line at the caret opens the insert menu for whoever doesn't know its keys. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeElement, chromeStyle, elementOf } from '../../core/frame/runtime-chrome.ts';
import { strokes } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { caretIn, linePlace } from '../ghost/line-place.ts';

const KIND = 'insert-plus';
const SIZE = 24;
const GAP = 8;

/** Draws it where the caret is, with the next picture; `writing` is null where the menu can't open. */
export function updatePlus(writing: HTMLElement | null, open: () => void): void {
  const line = writing && emptyLineIn(writing);
  if (!line) {
    removePlus();
    return;
  }
  place = { writing, line };
  opens = open;
  drawSoon();
}

let place: { writing: HTMLElement; line: HTMLElement } | null = null;
let opens = () => {};
let plus: HTMLElement | null = null;
let drawing = 0;

/** Others write above the line, pictures come, and where a page ends, the line goes to the next. */
const changes = new MutationObserver(drawSoon);
const sizes = new ResizeObserver(drawSoon);

function drawSoon(): void {
  if (drawing) return;
  drawing = requestAnimationFrame(() => {
    drawing = 0;
    draw();
  });
}

function draw(): void {
  if (!place?.line.isConnected || !hasRoom(place.writing, place.line)) {
    removePlus();
    return;
  }
  if (!plus?.isConnected) {
    plus ??= makePlus();
    document.body.append(plus);
    changes.observe(place.writing, { childList: true, characterData: true, subtree: true });
    sizes.observe(place.writing);
  }
  placePlus(place.line, plus);
}

function makePlus(): HTMLElement {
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
    opens();
  });
  return button;
}

function removePlus(): void {
  if (!place) return;
  place = null;
  changes.disconnect();
  sizes.disconnect();
  plus?.remove();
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
  const { rect, left, right, rtl, style } = linePlace(line);
  const at = button.getBoundingClientRect();
  const across = (rtl ? right + GAP : left - GAP - SIZE) - at.left;
  const down = rect.top + (rect.height - SIZE) / 2 - at.top;
  if (button.style.color !== style.color) button.style.color = style.color;
  if (Math.abs(across) + Math.abs(down) < NEAR_PX) return;
  button.style.left = `${(Number.parseFloat(button.style.left) || 0) + across}px`;
  button.style.top = `${(Number.parseFloat(button.style.top) || 0) + down}px`;
}

/** Moved by less, it would look the same. */
const NEAR_PX = 0.1;

const LOOK = `
[${OVERLAY_ATTR}="${KIND}"] {
  all: unset; position: absolute; left: 0; top: 0; z-index: 2147482999; display: grid; place-items: center; width: ${SIZE}px; height: ${SIZE}px;
  border-radius: 6px; opacity: 0.45; cursor: pointer; user-select: none;
}
[${OVERLAY_ATTR}="${KIND}"]:hover { opacity: 1; background: color-mix(in srgb, currentColor 10%, transparent); }
@media print { [${OVERLAY_ATTR}="${KIND}"] { display: none; } }`;
