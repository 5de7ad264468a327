// What a person has put right in a plan stays in the tab: closing the stream, a reload and a build that fails take nothing away.
import type { DraftedPage } from '#shared/service/draft.ts';
import { answerOf, type BoardState, changedBefore, NO_DRAFT } from './board-model.ts';

const KEY_PREFIX = 'lx_changed_plan:';

/** Of the plan of this folder as it is now. */
export function keptPlan(folderPath: string, drafted: readonly DraftedPage[]): BoardState {
  try {
    const kept = sessionStorage.getItem(KEY_PREFIX + folderPath);
    return kept ? changedBefore(JSON.parse(kept), drafted) : NO_DRAFT;
  } catch {
    return NO_DRAFT;
  }
}

/** Whether something is put right there that the build may not know of yet. */
export function isPlanChanged(folderPath: string): boolean {
  try {
    return sessionStorage.getItem(KEY_PREFIX + folderPath) !== null;
  } catch {
    return false;
  }
}

export function keepPlan(folderPath: string, board: BoardState): void {
  try {
    if ('approve' in answerOf(board)) sessionStorage.removeItem(KEY_PREFIX + folderPath);
    else sessionStorage.setItem(KEY_PREFIX + folderPath, JSON.stringify(board));
  } catch {
    // It lasts as long as the plan is shown.
  }
}
