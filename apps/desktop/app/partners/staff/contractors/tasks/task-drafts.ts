// What staff have written about a task and not sent: its comment, the files that go with it, and the reference of its payment.
// Each stays with its own task, whichever one is open.
import type { TaskFile } from '#shared/service/partners/contractors.ts';
import { createStore, useStore } from '../../../../core/store.ts';

export interface StagedFile extends TaskFile {
  /** The file as a data address. */
  preview: string;
}

export interface TaskDraft {
  comment: string;
  files: readonly StagedFile[];
  reference: string;
}

const EMPTY: TaskDraft = { comment: '', files: [], reference: '' };

const drafts = createStore<Readonly<Record<string, TaskDraft>>>({});

export function useTaskDraft(taskId: string): TaskDraft {
  return useStore(drafts, (all) => all[taskId] ?? EMPTY);
}

/** Whether anything would be lost with the page. */
export function useHasTaskDrafts(): boolean {
  return useStore(drafts, (all) => Object.values(all).some(({ comment, files }) => comment || files.length));
}

export function changeTaskDraft(taskId: string, change: (draft: TaskDraft) => Partial<TaskDraft>): void {
  drafts.update((all) => {
    const draft = all[taskId] ?? EMPTY;
    return { ...all, [taskId]: { ...draft, ...change(draft) } };
  });
}

/** What was written or added while it was sent stays. */
export function forgetSentComment(taskId: string, sent: TaskDraft): void {
  changeTaskDraft(taskId, ({ comment, files }) => ({
    comment: comment.startsWith(sent.comment) ? comment.slice(sent.comment.length).trimStart() : comment,
    files: files.filter((file) => !sent.files.includes(file)),
  }));
}
