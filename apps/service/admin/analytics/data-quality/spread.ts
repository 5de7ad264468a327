// Nobody's own pages are to be known by a figure: it is only told once it spans some workspaces.
import type { CheckedPage } from '../../history/product-events.ts';
import { peopleOf } from '../measures/counted.ts';

export const MIN_WORKSPACES = 5;

/** People make their pages in workspaces of their own. */
export const workspacesOf = (pages: readonly CheckedPage[]): number => peopleOf(pages).size;
export const isShown = (pages: readonly CheckedPage[]): boolean => workspacesOf(pages) >= MIN_WORKSPACES;
