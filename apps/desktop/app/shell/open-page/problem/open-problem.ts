// Why a page could not be opened, for the screen that stands in its place.
import { createStore } from '../../../core/store.ts';

export interface OpenProblem {
  kind: 'noaccess' | 'unbuilt' | 'notfound' | 'network';
  filePath: string;
  fileName: string;
  /** With "unbuilt": what the page can be built from. */
  request?: string;
}

export const openProblem = createStore<OpenProblem | null>(null);

/** What a refused or failed read says about the page. */
export function problemKind(status: number | undefined): OpenProblem['kind'] {
  if (status === 403) return 'noaccess';
  return status === 404 || status === 400 ? 'notfound' : 'network';
}
