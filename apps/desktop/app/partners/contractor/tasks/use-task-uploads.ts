// The files with which a task is delivered. Each is sent, and kept with the task, as soon as it is picked. That goes on while the
// person looks at something else, and until it is done nothing else changes the task: the one would undo the other.
import type { ContractorTask, TaskFile } from '#shared/service/partners/contractors.ts';
import { FILE_MAX_BYTES } from '#shared/service/partners/stored-files.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { sendFile } from '../../kit/send-file.ts';
import { changeTaskDraft, useTaskDraft } from './task-drafts.ts';
import { saveUploads, taskNow } from './task-requests.ts';

export interface TaskUploads {
  /** With the change that is under way; as the service has them once it was refused. */
  files: readonly TaskFile[];
  add(files: readonly File[]): Promise<boolean>;
  remove(file: TaskFile): Promise<boolean>;
  isBusy: boolean;
  failure: string | null;
}

export function useTaskUploads(task: ContractorTask, onKept: () => Promise<void>, tooBig: string): TaskUploads {
  const { uploads: next } = useTaskDraft(task.id);
  const setNext = (uploads?: readonly TaskFile[]) => changeTaskDraft(task.id, { uploads });
  const changing = useAction(
    'deliver files',
    async (change: () => Promise<void>) => {
      setNext(task.resultUploads);
      try {
        await change();
      } finally {
        await onKept();
        setNext();
      }
    },
    apiErr,
  );
  const keep = async (change: (files: readonly TaskFile[]) => TaskFile[]): Promise<void> => {
    const files = change((await taskNow(task)).resultUploads);
    setNext(files);
    await saveUploads(task.id, files);
  };
  return {
    files: next ?? task.resultUploads,
    isBusy: next !== undefined,
    failure: changing.failure,
    add: (picked) =>
      changing.run(async () => {
        for (const file of picked) {
          if (file.size > FILE_MAX_BYTES) throw new Error(tooBig);
          const kind = file.type.startsWith('video/') ? 'video' : 'screenshot';
          const { key, name } = await sendFile(file, kind);
          await keep((files) => [...files, { key, name, kind, contentType: file.type || null }]);
        }
      }),
    remove: ({ key }) => changing.run(() => keep((files) => files.filter((file) => file.key !== key))),
  };
}
