// Where closing the full-screen preview leads: into the editor of the page that is shown, or back to where the person
// came from.
import { placeState } from '../../../core/address/address-bar.ts';
import { createStore } from '../../../core/store.ts';

export interface ReturnPoint {
  /** Path, query and fragment; empty when there is nowhere to return to. */
  url: string;
  /** What the history held there. */
  state: unknown;
  /** The page that was being edited there, if any. */
  filePath: string | null;
}

export type CloseAction = { kind: 'editor' } | { kind: 'place'; url: string; state: unknown };

export const NO_RETURN: ReturnPoint = { url: '', state: null, filePath: null };

export const returnPoint = createStore(NO_RETURN);

/** Where the person is at this moment. */
export function returnPointHere(filePath: string | null): ReturnPoint {
  return { url: location.pathname + location.search + location.hash, state: placeState(), filePath };
}

/** Whoever followed links from the previewed page comes back to the page that they were editing. */
export function closeAction({ url, state, filePath }: ReturnPoint, shownPath: string | null): CloseAction {
  const isThere = filePath !== null && filePath === shownPath;
  return !url || isThere ? { kind: 'editor' } : { kind: 'place', url, state };
}
