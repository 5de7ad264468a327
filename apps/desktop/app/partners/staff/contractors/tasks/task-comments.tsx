// What contractor and staff have said about a task, and the staff's next comment.
import type { ReactNode } from 'react';
import type { OpenedTask } from '#shared/service/partners/contractor-staff.ts';
import { Button, IconButton } from '../../../../core/kit/controls/button.tsx';
import { isFirstPress } from '../../../../core/kit/controls/meant-press.ts';
import { apiErr } from '../../../../core/service/api-err.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAction } from '../../../../core/service/use-action.ts';
import { FilePickButton } from '../../../form/file-pick-button.tsx';
import { fmtDate } from '../../../kit/fmt-date.ts';
import { staffRequest } from '../../list/staff-requests.ts';
import { SeenFile } from '../seen-file.tsx';
import { ATTACHED_KINDS, attachFiles } from './attach-files.ts';
import { changeTaskDraft, forgetSentComment, type StagedFile, useTaskDraft } from './task-drafts.ts';

/**
 * Shows the comments in the order in which the task brings them. A sent comment isn't added here:
 * `onSent` tells the parent, and it appears once the task is read anew.
 */
export function TaskComments({ task, onSent }: { task: OpenedTask; onSent(): void }): ReactNode {
  return (
    <section>
      <h3>Comments</h3>
      <ul className="ctr-comments">
        {task.comments.map(({ id, by, body, attachments, createdAt }) => (
          <li key={id} data-by={by}>
            <small>
              {by === 'staff' ? 'Staff' : task.contractorName} · {fmtDate(createdAt)}
            </small>
            {body && <p dir="auto">{body}</p>}
            {attachments.length > 0 && (
              <div className="ctr-files">
                {attachments.map((file) => (
                  <SeenFile key={file.key} file={file} />
                ))}
              </div>
            )}
          </li>
        ))}
      </ul>
      <CommentForm taskId={task.id} onSent={onSent} />
    </section>
  );
}

/**
 * The draft lives in the shared store under the task's id, not in this component, so closing the
 * task or opening another one doesn't lose it.
 */
function CommentForm({ taskId, onSent }: { taskId: string; onSent(): void }): ReactNode {
  const draft = useTaskDraft(taskId);
  // The task's id is bound when the files are picked, so uploads that finish after another task
  // was opened still join the right draft. `attachFiles` reports its own failures file by file,
  // and one that fails doesn't stop the next.
  const attach = useAction('staff: attach', (files: readonly File[]) => attachFiles(taskId, files), apiErr);
  const send = useAction(
    'staff: comment',
    async () => {
      // The preview is the file's content as a data address, needed only for display here. The
      // files are already uploaded, so their key and description are enough.
      const attachments = draft.files.map(({ preview: _preview, ...file }) => file);
      const options = { ...staffRequest, body: { body: draft.comment.trim(), attachments } };
      await ask('POST /sys-admin/contractors/tasks/:task/comments', { task: taskId }, options);
      // `draft` is the one that was sent, from the render in which the button was pressed. If
      // "Hello" was sent and the field now says "Hello again", "again" stays. Files are matched by
      // identity, so one attached meanwhile stays too. A failed request never gets here and leaves
      // the draft whole.
      forgetSentComment(taskId, draft);
      onSent();
    },
    apiErr,
    { inNotice: true },
  );
  // Blanks alone count as nothing, in line with the trimming on sending. Files without a word are
  // enough for a comment.
  const isEmpty = !draft.comment.trim() && draft.files.length === 0;
  return (
    <div className="ctr-comment">
      <textarea
        aria-label="Comment"
        className="ds-field"
        rows={3}
        placeholder="Write to the contractor"
        dir="auto"
        value={draft.comment}
        onChange={({ target }) => changeTaskDraft(taskId, () => ({ comment: target.value }))}
      />
      {draft.files.length > 0 && (
        <ul className="ctr-staged">
          {draft.files.map((file) => (
            <Staged
              key={file.key}
              file={file}
              onRemove={() =>
                changeTaskDraft(taskId, ({ files }) => ({ files: files.filter((one) => one !== file) }))
              }
            />
          ))}
        </ul>
      )}
      <div className="pst-buttons">
        <Button look="outline" busy={send.isBusy} disabled={isEmpty} onClick={() => void send.run()}>
          Comment
        </Button>
        <FilePickButton
          label={attach.isBusy ? 'Attaching…' : 'Attach files'}
          accept={ATTACHED_KINDS}
          multiple
          disabled={attach.isBusy}
          onPick={attach.run}
        />
      </div>
    </div>
  );
}

/**
 * A picture shows its preview, while other kinds, and files whose type is unknown (null), show
 * only their name. Removing takes the file out of the draft and sends no request.
 */
function Staged({ file, onRemove }: { file: StagedFile; onRemove(): void }): ReactNode {
  const { name, contentType, preview } = file;
  return (
    <li>
      {contentType?.startsWith('image/') && <img src={preview} alt="" />}
      <span dir="auto">{name}</span>
      <IconButton label={`Remove ${name}`} onClick={(press) => isFirstPress(press) && onRemove()}>
        ✕
      </IconButton>
    </li>
  );
}
