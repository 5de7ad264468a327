// Makes edits of long pages, and what follows from them, beside the program's own thread.
import { answerAsks } from '../../threads/asked-thread.ts';
import { type SettleResult, settleDocumentOffline } from '../settle/settle-document.ts';
import { besideWriters } from './beside-writers.ts';
import type { PageEdit } from './edit-frame.ts';
import { type EditedPage, editedPageOf } from './edited-page.ts';

export interface EditTasks {
  edit: { task: [source: string, edit: PageEdit, reply: string]; result: EditedPage };
  join: { task: [page: string, edited: string, now: string]; result: string | null };
  settle: { task: [before: string, after: string]; result: SettleResult };
}

answerAsks<EditTasks>({
  edit: (task) => editedPageOf(...task),
  join: (task) => besideWriters(...task),
  settle: (task) => settleDocumentOffline(...task),
});
