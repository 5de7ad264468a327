/** The one way out of the frame for an edit: its wire form, cleaned, on the channel "operation". */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import {
  type EditOp,
  type ElementInsertEntry,
  type ElementInsertOp,
  type UndoEntry,
  WIRE_FIELDS,
} from '#shared/page/edit-operation.ts';
import { idOfMarkup } from '../collaboration/blocks.ts';
import { noteOwnChange } from '../collaboration/own-changes.ts';
import { announceReport } from '../collaboration/report-stamp.ts';
import { drawsItself } from '../frame/drawing-scripts.ts';
import { postToHost } from '../frame/host-link.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { stripTransientEditorChrome } from './clean-markup.ts';
import { opInnerHTML } from './inner-markup.ts';

/**
 * Posts the operation to the shell and records nothing. Composites and AI edits are never posted: whoever makes a
 * composite posts each of its operations. A failure is swallowed. `before` is the live markup that it changed, where the
 * entry doesn't say that.
 */
export function emitOperation(op: UndoEntry, before = markupBefore(op)): void {
  if (op.type === 'composite' || op.type === 'aiEdit') return;
  try {
    const isBeside = drawsItself() && isBesideTyping(op);
    // Each report counts as telling what was typed until then.
    if (isBeside) textEditing.tellTyped();
    const posted = wireForm(op);
    if (before && drawsItself()) Object.assign(posted, { shownBefore: stripTransientEditorChrome(before) });
    if (posted.type === 'elementInsert' && drawsItself()) posted.afterIds = idsBefore(posted);
    // Any other change can be inside that element, which then looks different from what was posted.
    lastPosted = 'newOuterHTML' in posted ? posted : null;
    noteOwnChange(op);
    announceReport(subjectOf(op), isBeside);
    postToHost('operation', posted);
  } catch {
    // The operation stays on the undo stack; the next report of the element carries what this one did not.
  }
}

/**
 * Posts an insertion. It tells the child's place among elements only; where words stand beside the child, what the
 * parent holds now follows, or the shell's copy would have a picture in another place of its paragraph.
 */
export function emitInsertion(entry: ElementInsertEntry, parent: Element, child: Element | undefined): void {
  emitOperation(entry);
  const beside = [child?.previousSibling, child?.nextSibling];
  if (!beside.some((node) => node instanceof Text && node.data.trim())) return;
  const { elementId, timestamp, parentDomPath: domPath, parentCssSelector: cssSelector } = entry;
  const inner = { previousInnerHTML: '', newInnerHTML: opInnerHTML(parent) };
  emitOperation({ type: 'formatChange', elementId, timestamp, domPath, cssSelector, ...inner });
}

function idsBefore({ elementId, childIndex }: ElementInsertOp): string[] {
  const [parent] = liveElementsByIds([elementId ?? '']);
  const siblings = parent ? authoredChildren(parent).slice(0, childIndex) : [];
  return siblings.map((el) => elementIdOf(el) ?? '').reverse();
}

let lastPosted: { elementId?: string; newOuterHTML: string } | null = null;

/** An undo step tells the shell once more what was typed since the last one: it has heard all but the end of it. */
function markupBefore(op: UndoEntry): string {
  if ('previousInnerHTML' in op) return op.previousInnerHTML;
  if (!('newOuterHTML' in op)) return '';
  const isGoingOn = op.type === 'textEdit' && lastPosted?.elementId === op.elementId;
  return (isGoingOn ? lastPosted?.newOuterHTML : op.previousOuterHTML) ?? '';
}

/** It changes nothing that the person is typing in, or only how that looks. */
function isBesideTyping(op: UndoEntry): boolean {
  const editing = textEditing.editingElement();
  if (!editing || !('elementId' in op) || !op.elementId) return false;
  const [el] = liveElementsByIds([op.elementId]);
  return !editing.contains(el ?? null) || op.type === 'styleChange' || op.type === 'attributeChange';
}

/** The element that an operation changes, brings or takes away. */
function subjectOf(op: UndoEntry): string | null {
  if (op.type === 'elementInsert') return idOfMarkup(op.insertedOuterHTML);
  if (op.type === 'elementDelete') return idOfMarkup(op.deletedOuterHTML);
  return ('elementId' in op && op.elementId) || null;
}

/** Type, element, time and the fields that travel for this type; markup leaves without editor chrome. */
function wireForm(op: UndoEntry): EditOp {
  const fields: readonly string[] = (WIRE_FIELDS as Record<string, readonly string[]>)[op.type] ?? [];
  const posted: Record<string, unknown> = { type: op.type, timestamp: op.timestamp };
  if ('elementId' in op) posted.elementId = op.elementId;
  for (const field of fields) {
    const value = (op as unknown as Record<string, unknown>)[field];
    const isMarkup = field.endsWith('HTML') && typeof value === 'string';
    posted[field] = isMarkup ? stripTransientEditorChrome(value) : value;
  }
  return posted as unknown as EditOp;
}
