/** The look of one element as a whole: its ground and its border. */

import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { pushComposite } from '../../core/operations/record-edit.ts';
import { styleStep } from '../../core/operations/style-step.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { blocksForBlockCommand, elementAt, nearestListBlock } from '../blocks/chosen-blocks.ts';
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { besideTyping } from '../session/text-session.ts';
import type { ToolbarCommand } from './dispatcher.ts';
import { queryFormattingState } from './formatting-report.ts';

export const LOOK_COMMANDS: Readonly<Record<string, ToolbarCommand>> = {
  fillColor: (action) => changeLook(action, { backgroundColor: action.value ?? '' }),
  borderColor: (action) => changeLook(action, { borderColor: action.value ?? '' }),
  borderWidth: (action) => changeLook(action, { borderWidth: action.value ?? '' }),
  borderRadius: (action) => changeLook(action, { borderRadius: action.value ?? '' }),
};

/**
 * An element is selected, but the person has put a bare caret into a text elsewhere since: the caret is what they mean.
 */
export function caretElsewhere(): boolean {
  const selection = getSelection();
  if (!selectedElement || !editingElement || !isCaretTextHost(editingElement) || !selection?.isCollapsed)
    return false;
  if (!selection.anchorNode || !editingElement.contains(selection.anchorNode)) return false;
  const block = nearestListBlock(selection.anchorNode);
  return block !== null && !selectedElement.contains(block);
}

function changeLook(action: ToolbarAction, styles: Partial<CSSStyleDeclaration>): void {
  const el = lookedAt(action);
  if (!el || blockedByReadOnly()) return;
  // A border without a line is not seen, however wide it is.
  const needsLine =
    ('borderWidth' in styles || 'borderColor' in styles) && getComputedStyle(el).borderTopStyle === 'none';
  besideTyping(() => setStyles(el, needsLine ? { borderStyle: 'solid', ...styles } : styles, action.command));
  queryFormattingState();
}

function lookedAt({ target }: ToolbarAction): HTMLElement | null {
  if (target) return elementAt(target);
  if (selectedElement && !caretElsewhere()) return selectedElement as HTMLElement;
  return blocksForBlockCommand()[0] ?? null;
}

function setStyles(el: HTMLElement, styles: Partial<CSSStyleDeclaration>, label: string): void {
  const steps = Object.entries(styles).flatMap(([property, value]) => styleStep(el, property, String(value)));
  for (const step of steps) emitOperation(step);
  if (steps.length === 1) undoManager.push(steps[0]!);
  else if (steps.length) pushComposite(steps, label);
  if (steps.length) sendContentChanged(buildCssSelector(el), { elements: [el] });
}
