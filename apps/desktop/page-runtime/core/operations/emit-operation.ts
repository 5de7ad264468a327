/** The one way out of the frame for an edit: its wire form, cleaned, on the channel "operation". */
import {
  type EditOp,
  type ElementInsertEntry,
  type UndoEntry,
  WIRE_FIELDS,
} from '#shared/page/edit-operation.ts';
import { idOfMarkup } from '../collaboration/blocks.ts';
import { noteOwnChange } from '../collaboration/own-changes.ts';
import { announceReport } from '../collaboration/report-stamp.ts';
import { keepUntilHeard } from '../collaboration/unheard-operations.ts';
import { drawsItself } from '../frame/drawing-scripts.ts';
import { postToHost } from '../frame/host-link.ts';
import { stripTransientEditorChrome } from './clean-markup.ts';
import { opInnerHTML } from './inner-markup.ts';
import { changeOf, comesOrGoes, isPartOfChange, keepsWords, type MadeStep } from './made-in-one-go.ts';

/**
 * Posts the operation to the shell and records nothing. Composites and AI edits are never posted: whoever makes a
 * composite posts each of its operations. A failure is swallowed. `before` is the live markup that it changed, where the
 * entry doesn't say that.
 */
export function emitOperation(op: UndoEntry, before = markupBefore(op)): void {
  if (op.type === 'composite' || op.type === 'aiEdit') return;
  noteOwnChange(op);
  if (inOneGo) inOneGo.push({ op, before });
  else tell([{ op, before }]);
}

/** Posts what was made in one go, in the order in which it was made. */
export function emitOperations(operations: readonly UndoEntry[]): void {
  asOneChange(() => {
    for (const op of operations) emitOperation(op);
  });
}

/** Whatever is posted meanwhile was made in one go. `sparesDrawn` where it can't have brought words into what a script has drawn. */
export function asOneChange<T>(make: () => T, sparesDrawn = false): T {
  if (inOneGo || !drawsItself()) return make();
  const steps: MadeStep[] = [];
  inOneGo = steps;
  try {
    return make();
  } finally {
    inOneGo = null;
    tell(steps, sparesDrawn || (steps.length > 1 && steps.every(keepsWords)));
  }
}

let inOneGo: MadeStep[] | null = null;

function tell(steps: readonly MadeStep[], sparesDrawn = false): void {
  let told: readonly MadeStep[] = [];
  if (drawsItself() && steps.some(({ op }) => comesOrGoes(op))) {
    const together = steps.filter(isPartOfChange);
    try {
      const change = changeOf(together);
      if (change && sparesDrawn) change.sparesDrawn = true;
      if (change) post(change, together.length === 1 ? subjectOf(together[0]!.op) : null);
      told = together;
    } catch {
      // Each is told by itself then.
    }
  }
  for (const step of steps) if (!told.includes(step)) tellAlone(step, sparesDrawn);
}

function tellAlone({ op, before }: MadeStep, sparesDrawn: boolean): void {
  try {
    const posted = wireForm(op);
    if (before && drawsItself()) Object.assign(posted, { shownBefore: stripTransientEditorChrome(before) });
    if (sparesDrawn) posted.sparesDrawn = true;
    post(posted, subjectOf(op));
  } catch {
    // The operation stays on the undo stack; the next report of the element carries what this one did not.
  }
}

function post(op: EditOp, subject: string | null): void {
  announceReport(subject);
  tellOperation(op);
}

/** On a page whose scripts draw, also for what no step of the person's holds. */
export function tellOperation(op: EditOp): void {
  if (drawsItself()) keepUntilHeard(op);
  postToHost('operation', op);
}

/**
 * Posts an insertion. It tells the child's place among elements only; where words stand beside the child, what the
 * parent holds now follows, or the shell's copy would have a picture in another place of its paragraph.
 */
export function emitInsertion(entry: ElementInsertEntry, parent: Element, child: Element | undefined): void {
  emitOperation(entry);
  if (drawsItself()) return;
  const beside = [child?.previousSibling, child?.nextSibling];
  if (!beside.some((node) => node instanceof Text && node.data.trim())) return;
  const { elementId, timestamp, parentDomPath: domPath, parentCssSelector: cssSelector } = entry;
  const inner = { previousInnerHTML: '', newInnerHTML: opInnerHTML(parent) };
  emitOperation({ type: 'formatChange', elementId, timestamp, domPath, cssSelector, ...inner });
}

function markupBefore(op: UndoEntry): string {
  if ('previousInnerHTML' in op) return op.previousInnerHTML;
  return ('previousOuterHTML' in op && op.previousOuterHTML) || '';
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
