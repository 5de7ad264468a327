// A change of the whole open page that the person asked for in words. A job edits the page's file; this window follows it.
// There is at most one at a time: a new one, or taking the old one away, ends every step that the old one had still to do.
import type { EditScope, InlineEditJobState } from '#shared/page/making/page-edit-job.ts';
import { createStore, type Store } from '../../core/store.ts';
import type { SendToFrame } from '../../editor/frame/frame-target.ts';
import { forgetRecord } from './resume-record.ts';

/** How an edited file came into the open page. */
export type Landing =
  | 'shown'
  /** Together with what the person had typed meanwhile. */
  | 'merged'
  /** Both had changed the same words: the person's page stands, and the change is among its versions. */
  | 'outvoted'
  /** The page isn't open any more, or can't be read. */
  | 'elsewhere';

/** What the shell does for a change. */
export interface PageEditHost {
  current(): { filePath: string; content: string } | null;
  /** Saves what was typed, and answers the file's text with the elements of these ids in it; null when that fails. */
  prepare(ids: readonly string[]): Promise<string | null>;
  readServer(pagePath: string): Promise<string | null>;
  reloadFromServer(pagePath: string): Promise<Landing>;
  sendToFrame: SendToFrame;
  /** The page isn't saved by itself until the function that this answers is called. */
  holdSaving(pagePath: string): () => void;
  /** What has just come into that page, in these elements, can be undone like an edit. Call it before saving goes on. */
  keepStep(changed: readonly string[]): void;
  /** The path that the page of the last `holdSaving` has now. */
  heldPath(): string | null;
  /** Null when no deck is open. */
  slideOnStage(): EditScope | null;
  /** The id of the one element that the request names; null when it may be about more. */
  partNamed(request: string): string | null;
  /** Whether an edited file comes into the open page by itself. */
  bringsEdits(): boolean;
}

export interface PageEditOptions {
  /** The caller shows the outcome. */
  quiet?: boolean;
  /** The caller shows a job's note itself. */
  callerShowsNote?: boolean;
}

export type PageEditOutcome =
  { ok: true; pagePath: string; before: string; after: string } | { ok: false; note?: string };

export interface PageEditRun {
  jobId: string;
  pagePath: string;
  prompt: string;
  /** Empty when it isn't known any more. */
  before: string;
  opts: PageEditOptions;
  /** Hears how it has ended, once. */
  settle(outcome: PageEditOutcome): void;
}

/** What is to be seen of a change. */
export interface ShownEdit {
  pagePath: string;
  prompt: string;
  view: InlineEditJobState;
  scan: 'running' | 'done' | null;
  sawLookup: boolean;
  /** The only slide that is changed, counted from 1. */
  slide?: number;
  landing?: Landing;
}

export interface PageEdits {
  host: PageEditHost;
  shown: Store<ShownEdit | null>;
  run: PageEditRun | null;
  generation: number;
  endHold(): void;
}

/** A request whose change didn't come about: the bar takes it back. */
export const returnedRequest = createStore<{ pagePath: string; prompt: string } | null>(null);

export function createPageEdits(host: PageEditHost): PageEdits {
  return { host, shown: createStore<ShownEdit | null>(null), run: null, generation: 0, endHold() {} };
}

/** Nothing of the change is left on screen, and none of its steps is taken any more. */
export function clearEdit(edits: PageEdits): void {
  edits.generation++;
  if (edits.run) settle(edits.run, { ok: false });
  edits.run = null;
  letSave(edits);
  edits.shown.set(null);
}

export function settle(run: PageEditRun, outcome: PageEditOutcome): void {
  const hear = run.settle;
  run.settle = () => {};
  hear(outcome);
}

export function letSave(edits: PageEdits): void {
  const { endHold } = edits;
  edits.endHold = () => {};
  endHold();
}

/** The change won't come: the page is the person's alone, and the request is theirs to send again. */
export function giveUp(edits: PageEdits, view: InlineEditJobState): void {
  letSave(edits);
  const shown = edits.shown.get();
  if (!shown) return;
  const { pagePath, prompt } = shown;
  forgetRecord(pagePath);
  if (!edits.run?.opts.quiet) returnedRequest.set({ pagePath, prompt });
  edits.shown.set({ ...shown, view, scan: null });
}
