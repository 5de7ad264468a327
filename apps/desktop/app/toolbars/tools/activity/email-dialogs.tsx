// Sends the open document by mail: to anybody as a link, or as a word to those who work on it.
import { type ReactNode, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import {
  QuietDialog,
  QuietField,
  QuietPrimary,
  quietInputClass,
} from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { apiFetch } from '../../../core/service/api-client.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import { documentTitle } from './document-title.ts';

interface Mail {
  to: string;
  subject: string;
  message: string;
}

export function EmailFileDialog(props: DocumentToolProps): ReactNode {
  return <MailDialog {...props} route="file" />;
}

export function EmailPeopleDialog(props: DocumentToolProps): ReactNode {
  return <MailDialog {...props} route="collaborators" />;
}

function MailDialog(props: DocumentToolProps & { route: 'file' | 'collaborators' }): ReactNode {
  const { page, doors, onClose, route } = props;
  const { t } = useTranslation();
  useKeyboardReturn();
  const [title] = useState(() => documentTitle(page.readText(), leafOf(page.filePath)));
  const [mail, setMail] = useState<Mail>({ to: '', subject: title, message: '' });
  const [isBusy, setBusy] = useState(false);
  const pageId = doors.pageId();
  if (!pageId) return null;
  const isToAnybody = route === 'file';
  const { to, ...said } = mail;
  const send = async () => {
    setBusy(true);
    try {
      const body = { ...(isToAnybody ? { to: addressesIn(to) } : {}), ...said, title };
      await apiFetch('POST', `/pages/${encodeURIComponent(pageId)}/email/${route}`, body, { noRetry: true });
      showToast(t('activity.sent'), { kind: 'success' });
      onClose();
    } catch {
      showToast(t('activity.notSent'), { kind: 'error' });
      setBusy(false);
    }
  };
  const field = (name: keyof Mail, more: { type?: string } = {}) => (
    <QuietField label={t(`activity.${name}`)} htmlFor={`mail-${name}`}>
      <input
        id={`mail-${name}`}
        className={quietInputClass}
        value={mail[name]}
        data-testid={`mail-${name}`}
        onChange={(event) => setMail({ ...mail, [name]: event.target.value })}
        {...more}
      />
    </QuietField>
  );
  return (
    <QuietDialog
      title={t(isToAnybody ? 'activity.emailFile' : 'activity.emailPeople')}
      subtitle={t(isToAnybody ? 'activity.emailFileLede' : 'activity.emailPeopleLede')}
      onClose={onClose}
      testId={`email-${route}`}
      footer={
        <QuietPrimary
          disabled={isBusy || (isToAnybody && addressesIn(to).length === 0)}
          data-testid="send-mail"
          onClick={() => void send()}
        >
          {t('activity.send')}
        </QuietPrimary>
      }
    >
      {isToAnybody && field('to', { type: 'email' })}
      {field('subject')}
      <QuietField label={t('activity.message')} htmlFor="mail-message">
        <textarea
          id="mail-message"
          className={quietInputClass}
          rows={4}
          value={mail.message}
          onChange={(event) => setMail({ ...mail, message: event.target.value })}
        />
      </QuietField>
    </QuietDialog>
  );
}

function addressesIn(text: string): string[] {
  return text.split(/[\s,;]+/).filter((each) => /^[^@\s]+@[^@\s]+$/.test(each));
}
