// An AI's edit of a page as a job: what begins it, what is told about it while it runs, and the steps by which the AI on
// the device drives it.

export const PAGE_EDIT_ROUTE = '/ai/page-edit-inline';
/** The template that tells the model how to answer. */
export const PAGE_EDIT_PROMPT = 'page-edit/inline';

/** One slide of a deck, counted from 1. */
export interface EditScope {
  slide: number;
  slideId?: string;
}

/** The elements that the person had selected, and the words if it was only some of them. */
export interface EditSelection {
  ids: string[];
  /** At most `SELECTED_WORDS_MAX` characters: longer ones are cut. */
  words?: string;
  /** Which words they are: they may be long, or stand in the element twice. */
  place?: WordsPlace;
}

/** Offsets in the text of the selection's one element, in UTF-16 code units, and all that stands between them. */
export interface WordsPlace {
  start: number;
  end: number;
  text: string;
}

export const SELECTED_WORDS_MAX = 500;

export interface InlineEditStart {
  pagePath: string;
  prompt: string;
  scope?: EditScope;
  selection?: EditSelection;
  /** Files that the person gave along. */
  materials?: string[];
}

/** What the device gets to tell its model. */
export interface PageEditBegun {
  jobId: string;
  vars: Record<string, unknown>;
  user: string;
}

export interface PageEditProgress {
  edits: number;
  phase: string;
}

/** The model's whole reply, or why there is none. */
export type PageEditFinish = { reply: string } | { error: string };

export type PageEditFinished =
  /** The job was stopped meanwhile. */
  | { running: false }
  /** There is nothing to save. */
  | { ended: true }
  /** To be written to the page's file, together with the job's id. */
  | { save: { pagePath: string; content: string } };

export type InlineEditJobState = { jobId: string; startedAt?: number; estimateMs?: number } & (
  | { status: 'queued'; phase: 'starting' }
  | { status: 'running'; phase: string; edits?: number }
  | ({ status: 'done'; edits: number; changed: string[]; note?: string } & EditCounts)
  | { status: 'stopped' }
  | { status: 'failed'; error: string }
);

/** What followed from the edit elsewhere in the page. */
export interface EditCounts {
  updatedPlaces?: number;
  translated?: number;
  recalculatedCells?: number;
  linkFailed?: number;
}
