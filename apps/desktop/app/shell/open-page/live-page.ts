// The open page as the person has it at this moment. Each opening of a page is one such record; it stays whole after
// the page is closed, so that whatever still has to be written can be. A page that was left before its words were in
// its file counts until they are, or until it is opened again.
import { isInside } from '#shared/files/drive-path.ts';
import type { Otherwise } from '#shared/page/merging/merge-pieces.ts';
import type { WorkspaceRole } from '../../core/workspace/active-workspace.ts';
import { giveUpTexts } from '../../drive/viewer/text/open-texts.ts';
import { setOpenedPage } from '../../editor/frame/page-opening.ts';

export interface LivePage {
  /** Where the page is saved. It follows a rename. */
  filePath: string;
  /** Leads to the page on the service, also when another one has its name by now. */
  lastingId?: string;
  effectiveRole: WorkspaceRole | null;
  /** Grows with every change that the person makes. */
  edition: number;
  /** The edition that the saved file holds. */
  savedEdition: number;
  /** The saved text that the person's changes stand on, as it was last read or written. */
  saved: SavedText;
  /** What the next save replaces stays among the page's versions: the person never saw it. */
  keepsReplaced?: boolean;
  /** The whole page, written from the shell's copy of it. */
  text(): string;
  /**
   * The same with what is being typed into a cell of a sheet, the notes of a slide or the name of a tab, which is no part of the page until it is done
   * with. Null while nothing is.
   */
  textWithTyped(): string | null;
  /** Whether there is such a thing. */
  isBeingTypedIn(): boolean;
  /** Nobody will be there to be done with it: it becomes a part of the page, and an unsaved change. */
  takeTyped(): void;
  /** What brings the page together with other changes. Its code may still have to come: rejects when that can't be had. */
  merging(): Promise<Merging>;
  /** Puts another text in the page's place, here and in its frame. What is being typed there at this moment stays. */
  take(text: string, why: string): void;
  /** The same with a text of the person's own: it is an unsaved change, and what its save replaces stays among the versions. */
  continueFrom(text: string): void;
}

/**
 * The page, as it is then, brought together with what another program made of `base`; null when both changed the same words, unless `otherwise`
 * tells what is to stand then. Nothing of the page changes yet.
 */
export type Merging = (base: string, theirs: string, otherwise?: Otherwise) => string | null;

export interface SavedText {
  text: string;
  /** Null when the place that keeps the page gives none. */
  revision: string | null;
}

let current: LivePage | null = null;
let left: readonly LivePage[] = [];

export function livePage(): LivePage | null {
  return current;
}

export function setLivePage(page: LivePage | null): void {
  if (current && current !== page) left = [...left, current];
  // Opened again, it goes on from its file and its draft.
  left = left.filter((one) => isUnsaved(one) && one !== page && one.filePath !== page?.filePath);
  current = page;
  setOpenedPage(page);
}

/** The pages that were left with words that their files don't hold yet. */
export function pagesLeft(): readonly LivePage[] {
  left = left.filter(isUnsaved);
  return left;
}

/** The open page and those that were left unsaved, as far as they lie in the item. */
export function pagesIn(path: string): LivePage[] {
  return [current, ...pagesLeft()].filter(
    (page) => page !== null && isInside(page.filePath, path),
  ) as LivePage[];
}

/** Nothing more is written of a page that was left. What it held is a draft, or was given up. */
export function giveUpPage(page: LivePage): void {
  if (page !== current) page.savedEdition = page.edition;
}

/** The same for all pages and texts: the person has signed out, or their pages lie elsewhere. */
export function giveUpPages(): void {
  giveUpTexts();
  left.forEach(giveUpPage);
  if (current) current.savedEdition = current.edition;
}

export function isUnsaved(page: LivePage): boolean {
  return page.edition !== page.savedEdition;
}
