// Files for a comment on a task. They are sent at once, one after another, and go out with the comment.
import { FILE_MAX_BYTES } from '#shared/service/partners/stored-files.ts';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { ApiError } from '../../../../core/service/api-client.ts';
import { sendFile } from '../../../kit/send-file.ts';
import { messageOr } from '../../list/staff-requests.ts';
import { changeTaskDraft } from './task-drafts.ts';

export const ATTACHED_KINDS =
  'image/png,image/jpeg,image/webp,image/gif,application/pdf,video/mp4,video/quicktime,video/webm';

const MOST_AT_ONCE = 4;

/** Takes the first four. Each joins the task for which it was chosen, however late it arrives. Never fails. */
export async function attachFiles(taskId: string, chosen: readonly File[]): Promise<void> {
  for (const file of chosen.slice(0, MOST_AT_ONCE)) {
    const kind = file.type.startsWith('video/') ? 'video' : 'screenshot';
    try {
      if (file.size > FILE_MAX_BYTES) throw new Error('That file is larger than 10 MB.');
      const { key, preview } = await sendFile(file, kind);
      const staged = { key, name: file.name, kind, contentType: file.type || null, preview } as const;
      changeTaskDraft(taskId, ({ files }) => ({ files: [...files, staged] }));
    } catch (failure) {
      showToast(wordsFor(failure), { kind: 'error' });
    }
  }
}

function wordsFor(failure: unknown): string {
  // A file that has moved since it was chosen.
  const isUnread = !(failure instanceof ApiError) && failure instanceof DOMException;
  return isUnread ? 'Could not read the file' : messageOr('Upload failed')(failure);
}
