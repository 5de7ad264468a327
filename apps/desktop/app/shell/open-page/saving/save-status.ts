// How the saving of the open page stands, for everyone who shows it.
import { createStore } from '../../../core/store.ts';

export type SaveStatus = 'saved' | 'saving' | 'retrying' | 'error';

export interface SaveState {
  status: SaveStatus;
  /** With "error": the session has ended, so signing in again saves the page. */
  cause: 'signin' | null;
  /** When the page was last stored, in milliseconds since the epoch; null before that. */
  savedAt: number | null;
}

export const NOT_SAVED_YET: SaveState = { status: 'saved', cause: null, savedAt: null };

export const saveState = createStore<SaveState>(NOT_SAVED_YET);

export function setSaveStatus(status: SaveStatus, cause: SaveState['cause'] = null): void {
  saveState.update((state) => ({
    status,
    cause,
    savedAt: status === 'saved' ? Date.now() : state.savedAt,
  }));
}
