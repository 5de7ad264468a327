// The person answers support, or says why a resolved ticket has to be looked at again.
import { Paperclip } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { type SupportTicket, TICKET_FILES } from '#shared/service/support.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useAction } from '../../core/service/use-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { addReplyFiles, takeChosen } from './add-files.ts';
import { fileFailure } from './failures.ts';
import { changeDraft, forgetSent, useTicketDraft } from './ticket-drafts.ts';
import { DraftFiles } from './ticket-files.tsx';
import { reopenTicket, resolveTicket, sendReply } from './ticket-requests.ts';

/**
 * Sends a reply, or reopens a resolved ticket with a reason, from one and the same draft; an
 * unresolved ticket can also be resolved here. The status picks the request, the words and whether
 * files are offered. After a request has succeeded the sent part leaves the draft, and onChanged
 * then has the ticket read again, which brings the new status back in through the props. The list
 * here joins the types of all the groups in TICKET_FILES for the file picker.
 */
const TYPES = Object.values(TICKET_FILES).flatMap(({ types }) => types);

export interface ReplyFormProps {
  ticket: SupportTicket;
  /** The name of its draft. */
  draft: string;
  /** Something has changed: the ticket is read anew. */
  onChanged(): Promise<void>;
  /** The person has come here while they were writing. */
  isGoingOn?: boolean;
}

export function ReplyForm({ ticket, draft: name, onChanged, isGoingOn }: ReplyFormProps): ReactNode {
  const { t } = useTranslation();
  const draft = useTicketDraft(name);
  const picker = useRef<HTMLInputElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: as it comes, and never again.
  useEffect(() => {
    // An ordinary visit doesn't take the focus. After filing, goOnInReply has stored the words
    // before this form mounts, so the first render already has them.
    if (!isGoingOn || !draft.text) return;
    field.current?.focus();
    // Start and end are both the length, so the caret stands after the last letter and typing goes
    // on there.
    field.current?.setSelectionRange(draft.text.length, draft.text.length);
  }, []);
  const { publicId, status } = ticket;
  const isResolved = status === 'resolved';
  const words = draft.text.trim();
  const sending = useAction(
    'reply to support',
    async () => {
      // Reopening takes words only. Files that already lie in the draft are not sent with them.
      if (isResolved) await reopenTicket(publicId, words);
      else await sendReply(publicId, words, [...draft.files]);
      // Says what was really sent: with an empty list, forgetSent keeps the draft's files after a
      // reopening. It needs the draft's own text, not the trimmed words, because it looks for that
      // text at the start of what is stored now.
      forgetSent(name, isResolved ? { ...draft, files: [] } : draft);
      if (isResolved) showToast(t('support.reopenedToast'), { kind: 'success' });
      // Last, so that the sent words are out of the field before the ticket is read again.
      await onChanged();
    },
    (failure) => fileFailure(isResolved ? 'support.reopenFailed' : 'support.replyFailed', failure, t),
    { inNotice: true },
  );
  // Leaves the draft alone: a half-written reply stays in the field and stands there as the reason
  // once the ticket shows as resolved.
  const resolving = useAction(
    'resolve a ticket',
    async () => {
      await resolveTicket(publicId);
      showToast(t('support.resolvedToast'), { kind: 'success' });
      await onChanged();
    },
    (failure) => fileFailure('support.resolveFailed', failure, t),
    { inNotice: true },
  );
  // Two files and no words may be sent as a reply, but don't make a reopening, which needs a
  // reason.
  const maySend = words !== '' || (!isResolved && draft.files.length > 0);
  const label = t(isResolved ? 'support.reopenReason' : 'support.reply');
  return (
    <form
      className="hc-form"
      data-testid="ticket-reply"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form by loading a page.
        event.preventDefault();
        if (maySend) void sending.run();
      }}
    >
      <textarea
        ref={field}
        className="ds-field"
        rows={4}
        maxLength={20_000}
        aria-label={label}
        placeholder={label}
        value={draft.text}
        onChange={(event) => changeDraft(name, () => ({ text: event.target.value }))}
      />
      {!isResolved && (
        <DraftFiles
          files={draft.files}
          onRemove={(gone) =>
            changeDraft(name, ({ files }) => ({ files: files.filter((one) => one !== gone) }))
          }
        />
      )}
      <div className="hc-acts">
        <Button type="submit" look="primary" disabled={!maySend} busy={sending.isBusy}>
          {t(isResolved ? 'support.reopen' : 'support.send')}
        </Button>
        {!isResolved && (
          <>
            <input
              ref={picker}
              type="file"
              accept={TYPES.join()}
              multiple
              hidden
              data-testid="reply-files"
              onChange={(event) => void addReplyFiles(name, takeChosen(event.currentTarget), t)}
            />
            <Button look="outline" onClick={() => picker.current?.click()}>
              <Paperclip size={16} aria-hidden="true" />
              {t('support.attach')}
            </Button>
            <Button className="hc-last" busy={resolving.isBusy} onClick={() => void resolving.run()}>
              {t('support.resolve')}
            </Button>
          </>
        )}
      </div>
    </form>
  );
}
