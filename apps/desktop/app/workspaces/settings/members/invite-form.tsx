// Invites people by email: their addresses are typed, pasted, or taken from a file.
import { FileUp } from 'lucide-react';
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { chooseFiles } from '../../../core/host/choose-files.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietField } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { type InvitesSent, parseInviteEmails, piecesOf, sendWorkspaceInvites } from '../../invites.ts';
import { RoleSelect } from '../role-select.tsx';
import { useNoteUnsaved } from '../use-note-unsaved.ts';
import { emailsInText, withEmails } from './emails-in-text.ts';
import '../forms.css';

/**
 * Gathers addresses in one text field and sends them as a batch with a single role. Typing and
 * files both end in that field, so sending has only one source to read. After a batch of which
 * some went out, the field keeps just the addresses that failed, ready to be corrected and sent
 * again. The line below the buttons tells the outcome of the last step, good or bad, and is
 * emptied after a while when a batch was sent or a file was read.
 */
export const AFTER_SENDING_MS = 8000;
export const AFTER_LOADING_MS = 6000;

const log = createLogger('ws-invite');

interface Message {
  text: string;
  isGood: boolean;
}

export interface InviteFormProps {
  workspaceId: string;
  /** The first one is chosen. */
  roles: readonly WorkspaceRole[];
  /** Some may have gone out. */
  onSent(): void;
  /** Hears whether there are addresses in the field. */
  onUnsaved?(isUnsaved: boolean): void;
}

export function InviteForm({ workspaceId, roles, onSent, onUnsaved }: InviteFormProps): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  const [field, setField] = useState('');
  // Taken on the first render only, and it presumes that the list isn't empty.
  const [role, setRole] = useState(roles[0]!);
  const [busy, setBusy] = useState(false);
  const [message, setMessage] = useState<Message | null>(null);
  // Blanks alone don't count as something unsaved.
  useNoteUnsaved(field.trim() !== '', onUnsaved);
  const fail = (key: string) => setMessage({ text: t(key), isGood: false });

  const invite = async (event: FormEvent): Promise<void> => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // A second submit while the first is under way would send the same batch twice.
    if (busy) return;
    // Mail programs copy people as "Ada L. <ada@x.test>".
    const emails = /[<>]/.test(field) ? emailsInText(field) : parseInviteEmails(field);
    // The field stays as it is, so the person can correct it.
    if (emails.length === 0) return fail('workspaceSettings.noValidEmails');
    // The field is read-only from here on, so nothing typed in the meantime is lost when it is
    // rewritten below.
    setBusy(true);
    setMessage(null);
    const sent = await sendWorkspaceInvites(workspaceId, emails, role);
    onSent();
    // Mistyped ones, such as "ben@x", are people whom somebody waits for.
    const mistyped = piecesOf(field).filter(
      (piece) => piece.includes('@') && !emails.some((email) => piece.includes(email)),
    );
    sent.failed.push(...mistyped);
    setMessage(reportOf(sent, [...emails, ...mistyped], t));
    // Whom no invitation has reached stays to be looked at, and is nobody's to remember.
    if (sent.ok > 0) setField(sent.failed.join(', '));
    setBusy(false);
    setTimeout(() => setMessage(null), AFTER_SENDING_MS);
  };

  const load = async (): Promise<void> => {
    const [file] = await chooseFiles({ accept: '.csv,.txt,.tsv,.eml,.vcf,.md,.html,text/*' });
    // Without a chosen file, both the field and the message stay as they were.
    if (!file) return;
    try {
      const found = emailsInText(await file.text());
      if (found.length === 0) return fail('workspaceSettings.noEmailsInFile');
      // The updater gets the field as it is now, not as it was when the button was pressed,
      // because choosing and reading a file takes time.
      setField((now) => withEmails(now, found));
      // Counts what the file holds, including addresses that were in the field before.
      setMessage({ text: t('workspaceSettings.emailsLoaded', { n: found.length }), isGood: true });
      setTimeout(() => setMessage(null), AFTER_LOADING_MS);
    } catch (error) {
      log.warn('[ws-invite] reading the email list failed', error);
      fail('workspaceSettings.fileReadFailed');
    }
  };

  return (
    <form className="wss-form wss-invite" onSubmit={invite}>
      <QuietField label={t('wss.members.emails')} htmlFor={id}>
        <textarea
          id={id}
          className="ds-field"
          rows={2}
          dir="ltr"
          autoCapitalize="none"
          spellCheck={false}
          placeholder={t('wss.members.emailsPlaceholder')}
          readOnly={busy}
          value={field}
          onChange={(event) => setField(event.target.value)}
        />
      </QuietField>
      <div className="wss-buttons">
        <RoleSelect
          label={t('wss.members.inviteAs')}
          roles={roles}
          chosen={role}
          disabled={busy}
          onChoose={setRole}
        />
        <Button look="primary" type="submit" busy={busy}>
          {t('wss.members.invite')}
        </Button>
        <Button disabled={busy} onClick={() => void load()}>
          <FileUp size={16} aria-hidden="true" />
          {t('wss.members.fromFile')}
        </Button>
      </div>
      <p className={`wss-line ${message?.isGood ? 'ds-good' : 'ds-problem'}`} role="status">
        {message?.text}
      </p>
    </form>
  );
}

/** What people read of a batch. */
export function reportOf(
  { ok, failed, reason, isCutOff }: InvitesSent,
  emails: readonly string[],
  t: Translate,
): Message {
  const isGood = failed.length === 0;
  // A single address gets a sentence of its own; more are told in numbers.
  if (emails.length === 1) {
    if (isGood) return { text: t('workspaceSettings.inviteSent', { email: emails[0] }), isGood };
    // Used only when the service gave no reason: a connection that was cut off reads differently
    // from a refusal.
    const failure = isCutOff ? 'invitation.send.error.network' : 'workspaceSettings.failedToInvite';
    return { text: reason || t(failure), isGood };
  }
  // With five addresses of which one failed, this says 4 of 5, and the second sentence adds the 1.
  const summary = t('workspaceSettings.invitedSummary', { ok, total: emails.length });
  const rest = isGood ? '' : ` ${t('workspaceSettings.someFailed', { n: failed.length })}`;
  return { text: summary + rest, isGood };
}
