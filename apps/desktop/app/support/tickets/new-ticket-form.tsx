// Somebody writes to support. What they have written stays until it has arrived.

import { ImagePlus } from 'lucide-react';
import { type ReactNode, useId, useRef } from 'react';
import { type NewTicket, TICKET_CATEGORIES } from '#shared/service/support.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietField } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useAction } from '../../core/service/use-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Tick } from '../tick.tsx';
import { addScreenshots, takeChosen } from './add-files.ts';
import { buildDiagnostics } from './diagnostics.ts';
import { fileFailure } from './failures.ts';
import { GuideList } from './guide-list.tsx';
import { changeDraft, forgetSent, type TicketDraft, useTicketDraft } from './ticket-drafts.ts';
import { DraftFiles } from './ticket-files.tsx';

/**
 * Edits a stored draft and files it as a ticket. Each field writes to the store through
 * changeDraft and is rendered from it, so the words survive an unmount. On sending, the ticket is
 * built from the rendered draft, onFile has to succeed, forgetSent then takes out what was sent,
 * and onFiled comes last. The value here stands in for a category nobody has chosen, both in the
 * select and in the ticket.
 */
const OTHER = 'other';

export interface NewTicketFormProps {
  /** The name of its draft. */
  draft: string;
  /**
   * Without it buildDiagnostics leaves the version out, and the ticket can still be filed.
   */
  appVersion?: string;
  /** Answers the ticket's id. Rejects when it has not arrived. */
  onFile(ticket: NewTicket): Promise<string>;
  /** It has left the draft. */
  onFiled(ticket: string): void;
}

/**
 * The prop is only the draft's key, so it becomes name here, and draft below is the content found
 * under it.
 */
export function NewTicketForm({ draft: name, appVersion, onFile, onFiled }: NewTicketFormProps): ReactNode {
  const { t } = useTranslation();
  const draft = useTicketDraft(name);
  // The file input is hidden; the visible button reaches it through this ref and clicks it.
  const picker = useRef<HTMLInputElement>(null);
  const ids = { category: useId(), subject: useId(), text: useId() };
  // Merges one part into the draft as the store holds it at that moment. Fields that aren't named
  // keep their value, even one newer than this render.
  const change = (part: Partial<TicketDraft>) => changeDraft(name, () => part);
  // Blanks alone don't count: a subject of three spaces trims to an empty string and keeps the
  // button disabled. Category, consent and screenshots are not required.
  const maySend = draft.subject.trim() !== '' && draft.text.trim() !== '';
  const filing = useAction(
    'file a ticket',
    async () => {
      // If this rejects, the two steps below are skipped and the draft stays whole for another
      // try.
      const ticket = await onFile({
        category: draft.category || OTHER,
        subject: draft.subject.trim(),
        description: draft.text.trim(),
        accessConsent: draft.mayAccess,
        url: location.href,
        userAgent: navigator.userAgent,
        screenshots: [...draft.files],
        diagnostics: buildDiagnostics(appVersion),
      });
      // Has to come before onFiled: goOnInReply moves nothing while the draft still has a subject.
      // It is given the untrimmed draft, since it compares with the stored text. If "It hangs" was
      // sent and the field now holds "It hangs Again", "Again" stays.
      forgetSent(name, draft);
      onFiled(ticket);
    },
    (failure) => fileFailure('support.fileFailed', failure, t),
    { inNotice: true },
  );
  return (
    <form
      className="hc-form"
      data-testid="new-ticket"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a page, ending the request.
        event.preventDefault();
        if (maySend) void filing.run();
      }}
    >
      <QuietField label={t('support.category')} htmlFor={ids.category}>
        <select
          id={ids.category}
          className="ds-field"
          value={draft.category || OTHER}
          onChange={(event) => change({ category: event.target.value })}
        >
          {TICKET_CATEGORIES.map((one) => (
            <option key={one} value={one}>
              {t(`support.categories.${one}`)}
            </option>
          ))}
        </select>
      </QuietField>
      <QuietField label={t('support.subject')} htmlFor={ids.subject}>
        <input
          id={ids.subject}
          className="ds-field"
          maxLength={200}
          value={draft.subject}
          onChange={(event) => change({ subject: event.target.value })}
        />
      </QuietField>
      <GuideList question={draft.subject} />
      <QuietField label={t('support.description')} htmlFor={ids.text}>
        <textarea
          id={ids.text}
          className="ds-field"
          rows={6}
          maxLength={20_000}
          value={draft.text}
          onChange={(event) => change({ text: event.target.value })}
        />
      </QuietField>
      <DraftFiles
        files={draft.files}
        onRemove={(gone) => change({ files: draft.files.filter((file) => file !== gone) })}
      />
      <div className="hc-acts">
        <input
          ref={picker}
          type="file"
          accept="image/*"
          multiple
          hidden
          data-testid="ticket-screenshots"
          onChange={(event) => void addScreenshots(name, takeChosen(event.currentTarget), t)}
        />
        <Button look="outline" onClick={() => picker.current?.click()}>
          <ImagePlus size={16} aria-hidden="true" />
          {t('support.addScreenshots')}
        </Button>
      </div>
      <Tick
        isOn={draft.mayAccess}
        onChange={(mayAccess) => change({ mayAccess })}
        words={t('support.accessConsent')}
      />
      <p className="hc-note">{t('support.sentAlong')}</p>
      <div className="hc-acts">
        <Button type="submit" look="primary" disabled={!maySend} busy={filing.isBusy}>
          {t('support.file')}
        </Button>
      </div>
    </form>
  );
}
