/** The one way out of the frame for an edit: its wire form, cleaned, on the channel "operation". */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf, idsIn } from '#shared/page/dom/id-marks.ts';
import {
  type EditOp,
  type ElementDeleteOp,
  type ElementInsertEntry,
  type ElementInsertOp,
  type ElementReorderOp,
  type UndoEntry,
  WIRE_FIELDS,
} from '#shared/page/edit-operation.ts';
import { STRIPPED_ON_SAVE } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR, IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { idOfMarkup } from '../collaboration/blocks.ts';
import { noteOwnChange } from '../collaboration/own-changes.ts';
import { announceReport } from '../collaboration/report-stamp.ts';
import { keepUntilHeard } from '../collaboration/unheard-operations.ts';
import { drawsItself } from '../frame/drawing-scripts.ts';
import { postToHost } from '../frame/host-link.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { stripTransientEditorChrome } from './clean-markup.ts';
import { nodeMarkup, opInnerHTML } from './inner-markup.ts';

/**
 * Posts the operation to the shell and records nothing. Composites and AI edits are never posted: whoever makes a
 * composite posts each of its operations. A failure is swallowed. `before` is the live markup that it changed, where the
 * entry doesn't say that.
 */
export function emitOperation(op: UndoEntry, shown = markupBefore(op)): void {
  if (op.type === 'composite' || op.type === 'aiEdit') return;
  try {
    let posted = wireForm(op);
    if (drawsItself()) {
      const before = shown && stripTransientEditorChrome(withIdsGivenSince(shown, op));
      if (before) Object.assign(posted, { shownBefore: before });
      if (posted.type === 'elementInsert' || posted.type === 'elementDelete') posted = amongOthers(posted);
    }
    noteOwnChange(op, posted);
    announceReport(subjectOf(op));
    postToHost('operation', posted);
  } catch {
    // The operation stays on the undo stack; the next report of the element carries what this one did not.
  }
}

/** On a page whose scripts draw, also for what no step of the person's holds. */
export function tellOperation(op: EditOp): void {
  keepUntilHeard(op);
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

/**
 * Where scripts draw, a place among the children says little, as these may be drawn, or stand elsewhere in the file. What comes or goes is
 * told with all that stands beside it, each element by its id alone.
 */
function amongOthers(op: ElementInsertOp | ElementDeleteOp): ElementReorderOp {
  const isNew = op.type === 'elementInsert';
  const markup = isNew ? op.insertedOuterHTML : op.deletedOuterHTML;
  const id = idOfMarkup(markup);
  const [parent] = liveElementsByIds([op.elementId ?? '']);
  const place = parent && authoredChildren(parent)[op.childIndex];
  const nodes = [...(parent?.childNodes ?? [])].filter(
    (node) => !(node instanceof Element && node.matches(STRIPPED_ON_SAVE)),
  );
  const at = place ? nodes.indexOf(place) : nodes.length;
  const isThere = place && elementIdOf(place) === id;
  const told = (some: readonly ChildNode[]) => some.map(nameOf).join('');
  const [before, behind] = [told(nodes.slice(0, at)), told(nodes.slice(isThere ? at + 1 : at))];
  const sides = [before + markup + behind, before + behind];
  const [newInnerHTML, shownBefore] = isNew ? sides : sides.reverse();
  const { elementId, timestamp } = op;
  return {
    type: 'elementReorder',
    ...(elementId ? { elementId } : {}),
    timestamp,
    newInnerHTML: newInnerHTML!,
    shownBefore: shownBefore!,
  };
}

function nameOf(node: ChildNode): string {
  const id = node instanceof Element && elementIdOf(node);
  if (!id) return nodeMarkup(node);
  // It may be a script's own, around lines that the file has.
  const inside = [...idsIn(node)].map((id) => `<i ${ELEMENT_ID_ATTR}="${id}"></i>`);
  return `<i ${ELEMENT_ID_ATTR}="${id}">${inside.join('')}</i>`;
}

function markupBefore(op: UndoEntry): string {
  if ('previousInnerHTML' in op) return op.previousInnerHTML;
  return ('previousOuterHTML' in op && op.previousOuterHTML) || '';
}

/**
 * Whatever changes an element gives an id to all in it. What a script has drawn there had none before, and would count as put in by the
 * person.
 */
function withIdsGivenSince(before: string, op: UndoEntry): string {
  const now = ('newOuterHTML' in op ? op.newOuterHTML : 'newInnerHTML' in op && op.newInnerHTML) || '';
  const [was, is] = [before, now].map((markup) => {
    const template = document.createElement('template');
    template.innerHTML = markup;
    return template;
  }) as [HTMLTemplateElement, HTMLTemplateElement];
  const unnamed = [...was.content.querySelectorAll(`:not(${IDENTIFIED_SELECTOR})`)];
  if (!unnamed.length) return before;
  const byMarkup = Map.groupBy(unnamed, bare);
  const ids = idsIn(was.content);
  let isChanged = false;
  for (const el of is.content.querySelectorAll(IDENTIFIED_SELECTOR)) {
    const id = elementIdOf(el);
    const same = id && !ids.has(id) ? byMarkup.get(bare(el))?.shift() : undefined;
    if (!same) continue;
    same.setAttribute(ELEMENT_ID_ATTR, id!);
    isChanged = true;
  }
  return isChanged ? was.innerHTML : before;
}

function bare(el: Element): string {
  return el.outerHTML.replace(ID_IN_TAG, '');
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
