// How the saving of the open page stands, for everyone who shows it.
import { loadAhead } from '../../../core/boot/deploy-resilience.ts';
import { createStore } from '../../../core/store.ts';

export type SaveStatus = 'saved' | 'saving' | 'retrying' | 'error';

export interface SaveState {
  status: SaveStatus;
  /** With "error": the session has ended, so signing in again saves the page. */
  cause: 'signin' | null;
  /** When the page was last stored, in milliseconds since the epoch; null before that. */
  savedAt: number | null;
  /** Since when the person sees that it isn't stored; null while all is well. */
  failedAt: number | null;
}

export const NOT_SAVED_YET: SaveState = { status: 'saved', cause: null, savedAt: null, failedAt: null };

export const saveState = createStore<SaveState>(NOT_SAVED_YET);

export function setSaveStatus(status: SaveStatus, cause: SaveState['cause'] = null): void {
  const now = Date.now();
  const { savedAt, failedAt } = saveState.get();
  const isSaved = status === 'saved';
  if (isSaved && failedAt !== null) {
    const friction = { kind: 'save', msToResolve: now - failedAt, resolution: 'saved' };
    void loadAhead(async () => (await import('../../../core/engagement/friction.ts')).noteFriction(friction));
  }
  saveState.set({
    status,
    cause,
    savedAt: isSaved ? now : savedAt,
    failedAt: isSaved ? null : status === 'saving' ? failedAt : (failedAt ?? now),
  });
}
