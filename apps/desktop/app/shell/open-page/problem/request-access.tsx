// Somebody who may not open a page asks its owner. A request that was sent from this device is shown as sent.
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { ACCESS_MESSAGE_MAX, type AccessRole, type AccessWish } from '#shared/service/access-requests.ts';
import { sendAccessRequest } from '../../../accounts/access-requests.ts';
import { RoleChoice } from '../../../accounts/role-choice.tsx';
import { keepText, keepUnsentText, keptText, useUnsentText } from '../../../core/form/unsent-text.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { requireRealAccount } from '../../session/guests/sign-up-ask.ts';
import type { NoAccessContext } from '../../session/no-access.ts';
import { type ProblemCopy, ProblemSheet } from './problem-sheet.tsx';
import { markRequested, wasRequested } from './request-marks.ts';

export interface RequestAccessProps {
  context: NoAccessContext;
  copy: ProblemCopy;
  onRetry(): void;
  onGoToFiles(): void;
  /** What else the person can do here. */
  children?: ReactNode;
}

const log = createLogger('request-access');

/** For one person and one link: another pair has another `key`. */
export function RequestAccess({
  context,
  copy,
  onRetry,
  onGoToFiles,
  children,
}: RequestAccessProps): ReactNode {
  const { t } = useTranslation();
  const { state, error, send } = useAccessRequest(context);
  const [role, setRole] = useState<AccessRole>('VIEWER');
  const [message, setMessage] = useUnsentText(wordsFor(context.link));
  const messageId = useId();
  const askAs = (as: AccessRole) => void send({ role: as, message: message.trim() || undefined });
  const ask = () => askAs(role);
  // They have asked already, and had to log in first.
  useEffect(() => {
    const wished = context.isGuest ? '' : keptText(roleKeyOf(context.link));
    if (!wished) return;
    keepText(roleKeyOf(context.link), '');
    askAs(wished as AccessRole);
  });
  const toFiles = (
    <Button look="outline" onClick={onGoToFiles}>
      {t('openProblem.toFiles')}
    </Button>
  );

  if (state === 'sent') {
    const title = t('requestAccess.sentTitle');
    return (
      <ProblemSheet kind="sent" copy={{ title, banner: title, body: t('requestAccess.sentBody') }}>
        <div className="op-actions">
          <Button look="primary" onClick={onRetry} autoFocus>
            {t('requestAccess.checkAgain')}
          </Button>
          {toFiles}
        </div>
        {children}
        <SignedInAs context={context} />
      </ProblemSheet>
    );
  }
  return (
    <ProblemSheet kind="noaccess" copy={copy}>
      <form
        className="op-form"
        onSubmit={(event) => {
          event.preventDefault();
          // The owner must know who is asking.
          if (!requireRealAccount('request-access', ask, () => askAfterLogin(context.link, role))) ask();
        }}
      >
        <RoleChoice label={t('requestAccess.roleLabel')} role={role} onChoose={setRole} />
        <QuietField label={t('requestAccess.messageLabel')} htmlFor={messageId}>
          <textarea
            id={messageId}
            className={quietInputClass}
            rows={3}
            maxLength={ACCESS_MESSAGE_MAX}
            value={message}
            onChange={(event) => setMessage(event.target.value)}
          />
        </QuietField>
        {error && <p role="alert">{t(error)}</p>}
        <div className="op-actions">
          <Button type="submit" look="primary" busy={state === 'sending'}>
            {t('requestAccess.send')}
          </Button>
          {toFiles}
        </div>
      </form>
      {children}
      <SignedInAs context={context} />
    </ProblemSheet>
  );
}

function SignedInAs({ context: { email, onSwitchAccount } }: { context: NoAccessContext }): ReactNode {
  const { t } = useTranslation();
  return (
    <p className="op-account">
      {email ? t('requestAccess.signedInAs', { email }) : t('requestAccess.asGuest')}{' '}
      <button type="button" onClick={onSwitchAccount}>
        {t('requestAccess.switchAccount')}
      </button>
    </p>
  );
}

/** What they write to the owner waits under this name until it is sent. */
function wordsFor(link: string): string {
  return `access ${link}`;
}

/** No words that somebody would miss: whoever may open the page after all has nothing more to ask. */
function roleKeyOf(link: string): string {
  return `lx_access_role:${link}`;
}

/** The page loads anew in their own account. When that may not open it either, the request goes off by itself. */
function askAfterLogin(link: string, role: AccessRole): string {
  keepText(roleKeyOf(link), role);
  return location.pathname;
}

/** `error` is the key of its text. */
function useAccessRequest({ userId, link }: NoAccessContext) {
  const [state, setState] = useState<'form' | 'sending' | 'sent'>(() =>
    wasRequested(userId, link) ? 'sent' : 'form',
  );
  const [error, setError] = useState<string | null>(null);
  const isSending = useRef(false);

  async function send({ role, message }: Omit<AccessWish, 'link'>): Promise<void> {
    if (isSending.current) return;
    isSending.current = true;
    setState('sending');
    setError(null);
    try {
      await sendAccessRequest({ link, role, message });
      markRequested(userId, link);
      keepUnsentText(wordsFor(link), '');
      setState('sent');
      log.info('request sent', { role, hasMessage: Boolean(message) });
    } catch (failure) {
      const status = statusOf(failure) ?? 0;
      log.warn('request failed', status);
      setError(status === 429 ? 'requestAccess.tooMany' : 'requestAccess.error');
      setState('form');
    } finally {
      isSending.current = false;
    }
  }
  return { state, error, send };
}
