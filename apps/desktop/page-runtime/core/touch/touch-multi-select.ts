/**
 * Selecting several elements by tapping. A long press turns it on; from then on each tap takes an element in or out, and
 * a chip at the foot of the page says so and ends it.
 */
import { i18n, i18nCount } from '../frame/frame-strings.ts';
import {
  clearMultiSelection,
  onMultiSelectionChange,
  toggleMultiSelectedElement,
} from '../multi-selection/multi-selection.ts';
import { selectStyles } from '../multi-selection/select-look.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { deselectElement } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { h, tkBar, tkBarHint, tkButton } from '../tool-kit/tool-elements.ts';

export let touchMultiSelectMode = false;

/** Starts with the element that is held, and nothing that was selected before. */
export function enterTouchMultiSelect(el: Element): void {
  if (textEditing.editingElement()) textEditing.stopTextEditing();
  if (selectedElement) deselectElement();
  turnOnTouchMultiSelect();
  if (!multiSelectedElements.includes(el)) toggleMultiSelectedElement(el);
}

/** The caller selects the elements. */
export function turnOnTouchMultiSelect(): void {
  touchMultiSelectMode = true;
}

export function exitTouchMultiSelect(): void {
  if (!touchMultiSelectMode) return;
  touchMultiSelectMode = false;
  updateTouchMultiSelectChip();
  if (multiSelectedElements.length) clearMultiSelection();
}

/** Shows how many elements are selected, or takes the chip away. */
export function updateTouchMultiSelectChip(): void {
  if (!touchMultiSelectMode) {
    chip?.remove();
    return;
  }
  selectStyles();
  chip ??= newChip();
  if (!chip.isConnected) document.body.append(chip);
  chip.querySelector('strong')!.textContent = i18nCount('multiSelect.count', multiSelectedElements.length);
}

/** Whoever empties the multi-selection ends the mode. */
export function installTouchMultiSelect(): void {
  onMultiSelectionChange(() => {
    if (!multiSelectedElements.length) exitTouchMultiSelect();
    else if (touchMultiSelectMode) updateTouchMultiSelectChip();
  });
}

let chip: HTMLElement | null = null;

function newChip(): HTMLElement {
  const el = tkBar('touch-chip', i18n('multiSelect.menu'));
  el.classList.add('lxk-touch-chip');
  el.append(
    h('strong'),
    tkBarHint(i18n('multiSelect.touchHint')),
    tkButton({ label: i18n('multiSelect.done'), onClick: exitTouchMultiSelect }),
  );
  return el;
}
