/**
 * The line around a whole multi-selection, and the control that floats at it: a handle that moves the group, and a
 * button for the menu over all of it.
 */
import { i18n, i18nCount } from '../frame/frame-strings.ts';
import { chromeElement } from '../frame/runtime-chrome.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { __sendMultiAIEditMenu } from '../selection/selection-description.ts';
import { h, tkBar, tkButton, tkIcon } from '../tool-kit/tool-elements.ts';
import { MULTI_FAB_ATTR } from './area-hits.ts';
import { placeGroupControl } from './control-place.ts';
import { type Box, pagePlacer } from './page-place.ts';
import { computeMultiUnionViewportRect, multiSelectedElements } from './selected-elements.ts';

/** Draws the line and the control around the selected elements, or takes them away. */
export function drawMultiUnionOverlay(
  union: Box | null = computeMultiUnionViewportRect(),
  place = pagePlacer(),
): void {
  if (!union) {
    line?.remove();
    control?.remove();
    return;
  }
  line ??= chromeElement('div', 'multi-union');
  control ??= newControl();
  if (!line.isConnected || !control.isConnected) document.body.append(line, control);
  const count = multiSelectedElements.length;
  line.style.visibility = count > 1 ? 'visible' : 'hidden';
  place(line, union, UNION_GAP_PX);
  control.querySelector('[data-lx-count]')!.textContent = i18nCount('multiSelect.count', count);
  control.querySelector<HTMLElement>('[data-lx-move]')!.hidden = !canMoveAsGroup();
  placeGroupControl(control, union);
}

/** Words in a flowing text have their place by what stands around them, not by coordinates. */
export function canMoveAsGroup(): boolean {
  return !multiSelectedElements.some((el) => {
    const text = textEditing.caretContextFor(el);
    return text && text.container !== el && !canvas.caretObjectFor(el);
  });
}

/** What the control and its handle do is added when they are made. */
export function whenControlIsMade(equip: (control: HTMLElement, handle: HTMLElement) => void): void {
  equipControl = equip;
}

const UNION_GAP_PX = 6;

let line: HTMLElement | null = null;
let control: HTMLElement | null = null;
let equipControl: (control: HTMLElement, handle: HTMLElement) => void = () => {};

function newControl(): HTMLElement {
  const bar = tkBar('multi-control', i18n('multiSelect.menu'));
  bar.setAttribute(MULTI_FAB_ATTR, '');
  const move = i18n('multiSelect.move');
  const handle = tkButton({ kind: 'icon', size: 'sm', ariaLabel: move, title: move });
  handle.append(tkIcon({ svg: GRIP }, 18, 3.4));
  handle.classList.add('lxk-group-move');
  handle.setAttribute('data-lx-move', '');
  const menu = tkButton({ size: 'sm', title: i18n('multiSelect.menu') });
  menu.setAttribute('aria-haspopup', 'menu');
  const count = h('span');
  count.setAttribute('data-lx-count', '');
  menu.append(count, tkIcon({ svg: '<path d="M6 9l6 6 6-6"/>' }, 14));
  menu.addEventListener('click', () => __sendMultiAIEditMenu(menu.getBoundingClientRect()));
  bar.append(handle, menu);
  equipControl(bar, handle);
  return bar;
}

/** Six dots, as round ends of lines without length. */
const GRIP = [9, 15].flatMap((x) => [6, 12, 18].map((y) => `<path d="M${x} ${y}h.01"/>`)).join('');
