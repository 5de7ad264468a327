// One ticket: what the person and support have written, the oldest first, and the way to go on.
import { type ReactNode, useState } from 'react';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { ago } from './ago.ts';
import { ReplyForm, type ReplyFormProps } from './reply-form.tsx';
import { StatusPill } from './status-pill.tsx';
import { MessageFiles } from './ticket-files.tsx';

/**
 * Renders a ticket's messages in the order they come, then a reply form or, once closed, a note.
 * ThreadView uses ticket and isNew and hands the other props on to ReplyForm, which is why its
 * props extend that form's. A file opened in a message puts its address into shown, and the dialog
 * stays until that is null again.
 */
export interface ThreadViewProps extends ReplyFormProps {
  /** It has just been sent. */
  isNew: boolean;
}

/**
 * The rest is spread after isGoingOn, so a caller that passes isGoingOn itself overrides isNew.
 */
export function ThreadView({ ticket, isNew, ...reply }: ThreadViewProps): ReactNode {
  const { t } = useTranslation();
  const [shown, setShown] = useState<string | null>(null);
  const { status, subject, messages, askedBy } = ticket;
  // When somebody else's ticket is read, the label names the person who is waited for; the
  // translated status is used in all other cases.
  const isWaitingForThem = askedBy !== undefined && status === 'waiting';
  return (
    <article className="hc-thread" data-testid="ticket-thread">
      <h1 className="mk-heading">{subject}</h1>
      <StatusPill
        status={status}
        label={isWaitingForThem ? `Waiting for ${askedBy}` : t(`support.status.${status}`)}
      />
      {isNew && <p role="status">{t('support.justFiled')}</p>}
      <ol>
        {messages.map((message) => (
          <li key={message.id} data-from={message.from}>
            <header>
              <strong>{(message.from === 'person' && askedBy) || t(`support.from.${message.from}`)}</strong>
              <time dateTime={message.createdAt}>{ago(message.createdAt, t)}</time>
            </header>
            {message.body && <p dir="auto">{message.body}</p>}
            <MessageFiles ticket={ticket} message={message} onOpen={setShown} />
          </li>
        ))}
      </ol>
      {status === 'closed' ? <ClosedNote /> : <ReplyForm ticket={ticket} isGoingOn={isNew} {...reply} />}
      {shown && (
        <QuietDialog title={t('support.attachment')} width={1100} onClose={() => setShown(null)}>
          <img className="hc-large" src={shown} alt="" />
        </QuietDialog>
      )}
    </article>
  );
}

/**
 * Takes the place of ReplyForm, so a closed ticket can be neither answered nor reopened from here.
 */
function ClosedNote(): ReactNode {
  const { t } = useTranslation();
  return <p className="hc-note">{t('support.closedNote')}</p>;
}
