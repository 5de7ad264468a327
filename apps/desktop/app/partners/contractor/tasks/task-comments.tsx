// What a contractor and staff have said about a task, the oldest first.
import type { ReactNode } from 'react';
import type { TaskComment } from '#shared/service/partners/contractors.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { fmtDate } from '../../kit/fmt-date.ts';
import { PartnerFile } from '../partner-file.tsx';

export function TaskComments({ comments }: { comments: readonly TaskComment[] }): ReactNode {
  const { t } = useTranslation();
  if (comments.length === 0) return null;
  return (
    <ol className="ct-comments">
      {comments.map(({ id, by, body, attachments, createdAt }) => (
        <li key={id} data-by={by}>
          <header>
            <strong>{t(`contractor.comment.by.${by}`)}</strong>
            <time dateTime={createdAt}>{fmtDate(createdAt)}</time>
          </header>
          {body && <p dir="auto">{body}</p>}
          {attachments.length > 0 && (
            <div className="ct-files">
              {attachments.map((file) => (
                <PartnerFile key={file.key} file={file} />
              ))}
            </div>
          )}
        </li>
      ))}
    </ol>
  );
}
