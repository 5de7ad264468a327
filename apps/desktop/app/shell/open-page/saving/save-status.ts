// How the saving of the open page stands, for everyone who shows it.
import { createStore } from '../../store.ts';

export type SaveStatus = 'saved' | 'saving' | 'retrying' | 'error';

export interface SaveState {
  status: SaveStatus;
  /** With "error": the session has ended, so signing in again saves the page. */
  cause: 'signin' | null;
}

export const saveState = createStore<SaveState>({ status: 'saved', cause: null });
