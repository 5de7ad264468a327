/** The look of elements as a whole: their ground and their border. */

import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { writeStyle } from '#shared/page/dom/written-style.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { recordSteps } from '../../core/operations/record-edit.ts';
import { styleStep } from '../../core/operations/style-step.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { elementAt, nearestListBlock } from '../blocks/chosen-blocks.ts';
import { selectedBlocks } from '../blocks/selected-blocks.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { eachBlock } from '../paragraphs/first-line.ts';
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { besideTyping } from '../session/text-session.ts';
import type { ToolbarCommands } from './dispatcher.ts';
import { queryFormattingState } from './formatting-report.ts';

/**
 * Each command only names its property; changeLook finds the elements, adds a line where a border
 * needs one, and records the change.
 */
export const LOOK_COMMANDS: ToolbarCommands = {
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
  // An element can stay open while the selection is somewhere else, so the caret must really be
  // inside it.
  if (!selection.anchorNode || !editingElement.contains(selection.anchorNode)) return false;
  const block = nearestListBlock(selection.anchorNode);
  // A caret in a block within the selected element still means that element: with a figure
  // selected and the caret in its caption the answer is false, with the caret in a paragraph
  // outside it is true.
  return block !== null && !selectedElement.contains(block);
}

function changeLook(action: ToolbarAction, styles: Partial<CSSStyleDeclaration>): void {
  const [first, ...others] = lookedAt(action);
  if (!first || blockedByReadOnly()) return;
  // A single element is written and recorded by setStyles, beside any typing. Several go through
  // the document tool as one command.
  if (!others.length) besideTyping(() => setStyles(first, withLine(first, styles), action.command));
  else {
    // The tool's own choice of blocks is overridden, so that it works on exactly the elements
    // found above. withLine is asked for each one anew, because one may have a border already and
    // the next may not.
    runDocumentTool((host) =>
      eachBlock({ ...host, blocks: () => [first, ...others] }, action.command, (el) => {
        for (const [property, value] of Object.entries(withLine(el, styles)))
          writeStyle(el, property, String(value));
      }),
    );
  }
  queryFormattingState();
}

/** A border is seen only with a line, and a line without a width of its own is as wide as the browser likes. */
function withLine(el: Element, styles: Partial<CSSStyleDeclaration>): Partial<CSSStyleDeclaration> {
  const { borderColor, borderWidth } = styles;
  if (borderColor === undefined && borderWidth === undefined) return styles;
  // Computed values are used so that a border from a stylesheet counts, too. One side wider than 0
  // is enough.
  const shown = getComputedStyle(el);
  const sides = ['top', 'right', 'bottom', 'left'];
  const hasLine = sides.some((side) => Number.parseFloat(shown.getPropertyValue(`border-${side}-width`)) > 0);
  // Transparent means no border: an existing line gets width 0, and an element without one is left
  // alone.
  if (borderColor === 'transparent') return hasLine ? { ...styles, borderWidth: '0px' } : {};
  if (hasLine) return styles;
  const isSeen = borderWidth === undefined ? Boolean(borderColor) : Number.parseFloat(borderWidth) > 0;
  // The asked styles are spread last and win over the defaults. Without a line, a red colour alone
  // gives a solid red border of 2px, and a width of 3px gives a solid one of 3px. A width of 0
  // changes nothing.
  return isSeen ? { borderStyle: 'solid', borderWidth: `${NEW_BORDER_PX}px`, ...styles } : {};
}

const NEW_BORDER_PX = 2;

function lookedAt({ target }: ToolbarAction): HTMLElement[] {
  const named = target ? elementAt(target) : null;
  // A named target that cannot be found gives an empty list and the command does nothing; falling
  // back to the selection would change an element that nobody named.
  if (target) return named ? [named] : [];
  return selectedElement && !caretElsewhere() ? [selectedElement as HTMLElement] : selectedBlocks();
}

function setStyles(el: HTMLElement, styles: Partial<CSSStyleDeclaration>, label: string): void {
  const steps = Object.entries(styles).flatMap(([property, value]) => styleStep(el, property, String(value)));
  // Cut off by its frame, a picture has the round corners within the border.
  if (styles.borderRadius !== undefined && canvas.pictureIn(el))
    steps.push(...styleStep(el, 'overflow', 'hidden'));
  recordSteps(steps, label);
  // No steps means that nothing was written, for instance when withLine gave back no styles, so
  // there is nothing to tell.
  if (steps.length) sendContentChanged(buildCssSelector(el), { elements: [el] });
}
