/** What the undo history keeps of an AI edit: the elements that it changed, or the whole page before and after it. */
import type { AiEditEntry, ElementReplaceEntry } from '#shared/page/edit-operation.ts';

/** An edit of several elements keeps one step for each. */
export interface AiEditSteps extends AiEditEntry {
  steps?: ElementReplaceEntry[];
}

/** The elements that an AI edit changed, each as a replacement. None for an edit of the whole page. */
export function stepsOf(entry: AiEditEntry): ElementReplaceEntry[] {
  const { steps } = entry as AiEditSteps;
  if (steps) return steps;
  const { elementId, previousOuterHTML, newOuterHTML, timestamp } = entry;
  if (!elementId || previousOuterHTML === undefined || newOuterHTML === undefined) return [];
  const place = { domPath: [], cssSelector: '' };
  return [{ type: 'elementReplace', timestamp, elementId, previousOuterHTML, newOuterHTML, ...place }];
}
