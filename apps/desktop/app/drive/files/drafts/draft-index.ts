// The list of pages that have a draft, and why each could not be saved. Both lie in local storage, where every
// window of the application sees a change at once.
import { deviceStorage } from '../../../core/host/device-storage.ts';
import type { DraftCause } from './draft-shelf.ts';

const INDEX_KEY = 'lx_draft_index';
export const DRAFT_CAUSE_PREFIX = 'lx_draft_cause:';

/** The paths that have a draft, in the order in which they were first kept. */
export function readIndex(): string[] {
  try {
    const paths: unknown = JSON.parse(deviceStorage()?.getItem(INDEX_KEY) ?? '[]');
    return Array.isArray(paths) ? paths.filter((path) => typeof path === 'string') : [];
  } catch {
    return [];
  }
}

export function writeIndex(paths: string[]): void {
  try {
    if (paths.length > 0) deviceStorage()?.setItem(INDEX_KEY, JSON.stringify([...new Set(paths)]));
    else deviceStorage()?.removeItem(INDEX_KEY);
  } catch {
    // The drafts themselves lie elsewhere; the index is made anew at the next start.
  }
}

export function readDraftCause(filePath: string): DraftCause | undefined {
  try {
    const cause = deviceStorage()?.getItem(DRAFT_CAUSE_PREFIX + filePath);
    return cause === 'network' || cause === 'signin' ? cause : undefined;
  } catch {
    return undefined;
  }
}

/** Notes why the page could not be saved; null forgets it. */
export function noteDraftCause(filePath: string, cause: DraftCause | null): void {
  try {
    if (cause) deviceStorage()?.setItem(DRAFT_CAUSE_PREFIX + filePath, cause);
    else deviceStorage()?.removeItem(DRAFT_CAUSE_PREFIX + filePath);
  } catch {
    // The draft is offered without its cause.
  }
}
