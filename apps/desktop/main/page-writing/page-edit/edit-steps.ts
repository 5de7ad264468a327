// The steps of an edit that Vyr makes in a page, each of which may take seconds in a long one.
import { type SettleResult, settleDocumentOffline } from '../settle/settle-document.ts';
import { besideWriters } from './beside-writers.ts';
import type { PageEdit } from './edit-frame.ts';
import { type EditedPage, editedPageOf } from './edited-page.ts';

/** What each step is given, the page first, and what comes of it. */
export interface EditSteps {
  edit: { task: [source: string, edit: PageEdit, reply: string]; result: EditedPage };
  join: { task: [page: string, edited: string, now: string]; result: string | null };
  settle: { task: [before: string, after: string]; result: SettleResult };
}

export const EDIT_STEPS: {
  [Kind in keyof EditSteps]: (task: EditSteps[Kind]['task']) => Promise<EditSteps[Kind]['result']>;
} = {
  edit: (task) => editedPageOf(...task),
  join: (task) => besideWriters(...task),
  settle: (task) => settleDocumentOffline(...task),
};
