// A contractor writes to staff about a task. What was typed stays until it has arrived.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { apiErr } from '../../../core/service/api-err.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { changeTaskDraft, forgetSent, useTaskDraft } from './task-drafts.ts';
import { sendComment } from './task-requests.ts';

export function CommentForm({ taskId, onSent }: { taskId: string; onSent(): Promise<void> }): ReactNode {
  const { t } = useTranslation();
  const { note = '' } = useTaskDraft(taskId);
  const sending = useAction(
    'comment on a task',
    async () => {
      await sendComment(taskId, note.trim());
      forgetSent(taskId, { note });
      await onSent();
    },
    apiErr,
  );
  return (
    <form
      className="ct-note"
      onSubmit={(event) => {
        event.preventDefault();
        if (note.trim()) void sending.run();
      }}
    >
      <textarea
        className="ds-field"
        rows={2}
        maxLength={5000}
        dir="auto"
        aria-label={t('contractor.comment.label')}
        placeholder={t('contractor.comment.label')}
        value={note}
        onChange={({ target }) => changeTaskDraft(taskId, { note: target.value })}
      />
      <Button type="submit" look="outline" busy={sending.isBusy} disabled={!note.trim()}>
        {t('contractor.comment.send')}
      </Button>
      {sending.failure && (
        <p role="alert" className="pk-failure">
          {sending.failure}
        </p>
      )}
    </form>
  );
}
