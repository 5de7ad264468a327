// What contractors have typed for their tasks and not sent yet. It stays while the list is read anew, and while they look at
// something else in between; all but files on their way outlives a reload.
import type { TaskFile } from '#shared/service/partners/contractors.ts';
import { unsentDrafts } from '../../../core/form/unsent-drafts.ts';
import { useStore } from '../../../core/store.ts';

/** A list of links as it was changed here, with what the service had then: whatever has come since belongs to it, too. */
export interface ChangedLinks {
  urls: readonly string[];
  seen: readonly string[];
}

export interface TaskDraft {
  results?: ChangedLinks;
  posts?: ChangedLinks;
  /** Links that weren't added to the others yet. */
  typedResult?: string;
  typedPost?: string;
  /** A comment. */
  note?: string;
  /** All files, with the change that is under way. */
  uploads?: readonly TaskFile[];
}

const NOTHING: TaskDraft = {};
const drafts = unsentDrafts<TaskDraft>('tasks', ['uploads']);
takeOldLists();

export function useTaskDraft(taskId: string): TaskDraft {
  return useStore(drafts, (all) => all[taskId]) ?? NOTHING;
}

export function useHasTaskDrafts(): boolean {
  return useStore(drafts, (all) => Object.values(all).some((draft) => Object.values(draft).some(Boolean)));
}

export function changeTaskDraft(taskId: string, part: TaskDraft): void {
  drafts.update((all) => ({ ...all, [taskId]: { ...all[taskId], ...part } }));
}

/** These parts have arrived. What was typed since they were sent stays. */
export function forgetSent(taskId: string, sent: TaskDraft): void {
  drafts.update((all) => {
    const left = Object.entries(all[taskId] ?? {}).filter(([part, value]) => {
      const isSent = Object.hasOwn(sent, part) && sent[part as keyof TaskDraft] === value;
      return !isSent;
    });
    return { ...all, [taskId]: Object.fromEntries(left) };
  });
}

/** Before the program was updated, the tab kept the lists of links alone. */
function takeOldLists(): void {
  type OldLists = Record<'resultUrls' | 'postUrls', readonly string[] | undefined>;
  for (const [taskId, draft] of Object.entries(drafts.get())) {
    const { resultUrls, postUrls, ...others } = draft as TaskDraft & OldLists;
    if (!resultUrls && !postUrls) continue;
    const lists = {
      ...(resultUrls && { results: { urls: resultUrls, seen: [] } }),
      ...(postUrls && { posts: { urls: postUrls, seen: [] } }),
    };
    drafts.update((all) => ({ ...all, [taskId]: { ...lists, ...others } }));
  }
}
