/**
 * An undo or redo may be about a slide or tab that isn't shown, or take the shown one away. What changes comes on stage, or the person
 * would take back what they can't see.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { stepsOf } from '../ai-edits/ai-edit-entry.ts';
import { idOfMarkup } from '../collaboration/blocks.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { ON_STAGE_ATTR } from './page-snapshot.ts';

/** Before the step. What it answers is to be done after it, and answers whether another part is shown now. */
export function holdStageOfStep(entry: UndoEntry | undefined): () => boolean {
  const operations = entry ? operationsOf(entry) : [];
  const coming = operations.flatMap(idsOfPart).filter((id) => !liveElementsByIds([id]).length);
  return () => {
    const shell = canvas.resolveDeckShell();
    if (shell?.shell.paging !== 'stage') return false;
    const away = partAway([...coming, ...operations.flatMap(idOf)]);
    const hasChanged = away !== null && canvas.stagePartOf(away);
    if (hasChanged || !shell.root.querySelector(STAGE)) canvas.refreshDeckShell();
    return hasChanged;
  };
}

const STAGE = `[${ON_STAGE_ATTR}]`;

/** The first of these elements. Null when one of them can be seen: of a step in several parts, the one that is shown will do. */
function partAway(ids: readonly string[]): Element | null {
  let first: Element | null = null;
  for (const id of ids) {
    const [el] = liveElementsByIds([id]);
    if (el?.closest(STAGE)) return null;
    first ??= el ?? null;
  }
  return first;
}

function idOf(operation: UndoEntry): string[] {
  return 'elementId' in operation && operation.elementId ? [operation.elementId] : [];
}

function operationsOf(entry: UndoEntry): UndoEntry[] {
  if (entry.type === 'composite') return entry.operations.flatMap(operationsOf);
  return entry.type === 'aiEdit' ? stepsOf(entry) : [entry];
}

/** Of a whole slide or tab that the step brings back or makes again. */
function idsOfPart(operation: UndoEntry): string[] {
  const html =
    operation.type === 'elementDelete'
      ? operation.deletedOuterHTML
      : operation.type === 'elementInsert'
        ? operation.insertedOuterHTML
        : '';
  return PART.test(html) ? [idOfMarkup(html) ?? ''] : [];
}

const PART = /^<[^>]* data-(?:lx-doc-tab|lx-sheet-tab|lumivex-slide)[\s=>]/;
