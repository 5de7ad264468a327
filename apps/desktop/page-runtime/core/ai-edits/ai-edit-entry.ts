/** What the undo history keeps of an AI edit: the elements that it changed, or the whole page before and after it. */
import type { AiEditEntry, UndoEntry } from '#shared/page/edit-operation.ts';

/** An edit that changed more than one element keeps a step for each. */
export interface AiEditSteps extends AiEditEntry {
  steps?: UndoEntry[];
}

/** What a step is called that Vyr has made. */
export const AI_EDIT_LABEL = 'AI edit';

export function isByVyr(entry: UndoEntry): boolean {
  if (entry.type === 'pageDesign') return entry.isByVyr === true;
  return entry.type === 'aiEdit' || ('label' in entry && entry.label === AI_EDIT_LABEL);
}

/** The elements that an AI edit changed, each as a step. None for an edit of the whole page. */
export function stepsOf(entry: AiEditEntry): UndoEntry[] {
  const { steps } = entry as AiEditSteps;
  if (steps) return steps;
  const { elementId, previousOuterHTML, newOuterHTML, timestamp } = entry;
  if (!elementId || previousOuterHTML === undefined || newOuterHTML === undefined) return [];
  const place = { domPath: [], cssSelector: '' };
  return [{ type: 'elementReplace', timestamp, elementId, previousOuterHTML, newOuterHTML, ...place }];
}
