// Invites one person to the app by email, and says how many invitations are left.
import { type FormEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { QuietDialog, QuietGhost, QuietPrimary, quietInputClass } from '../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../core/log/logger.ts';
import { apiBase } from '../core/service/api-address.ts';
import { useTranslation } from '../core/words/provider.tsx';
import type { Translate } from '../core/words/translate.ts';
import './send-invitation.css';

export interface InvitationQuota {
  remaining?: number;
  used: number;
  unlimited?: boolean;
}

export type InviteError = 'badEmail' | 'notAllowed' | 'quota' | 'network';

export interface SendInvitationOverlayProps {
  token: string | null;
  /** The app lets people in without invitation codes. */
  codeless: boolean;
  onClose(): void;
}

/**
 * Exported because the browser test recognises the closing timer by this delay.
 */
export const CLOSES_AFTER_MS = 900;
const log = createLogger('invite');

/**
 * `state` goes from typing to sending, and then to sent or back to typing. The field stays
 * editable while a request runs, so the next address can be typed meanwhile; a success then
 * neither empties the field nor closes the dialog.
 */
export function SendInvitationOverlay({ token, codeless, onClose }: SendInvitationOverlayProps): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  const [email, setEmail] = useState('');
  const [quota, setQuota] = useState<InvitationQuota | null>(null);
  const [state, setState] = useState<'typing' | 'sending' | 'sent'>('typing');
  const [error, setError] = useState<InviteError | null>(null);
  // Kept apart from `state`, because the confirmation must also show when `state` has gone back to
  // typing for the next address.
  const [hasSent, setHasSent] = useState(false);
  // Gives `submit` the text that stands in the field after the wait; its own `email` is still that
  // of the render in which it started.
  const field = useRef<HTMLInputElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    let isOpen = true;
    // Without a usable answer the quota stays null and its line stays empty; inviting works all
    // the same.
    fetch(`${apiBase()}/invitations/quota`, { headers: tokenHeader(token), credentials: 'include' })
      .then((response) => (response.ok ? response.json() : null))
      .then(
        (answer) => isOpen && setQuota(answer),
        () => {},
      );
    // Clearing the timer keeps a dialog that is already gone from calling `onClose` later.
    return () => {
      isOpen = false;
      clearTimeout(timer.current);
    };
  }, [token]);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (state === 'sending') return;
    const address = email.trim();
    // Only a rough check, since the form has `noValidate`; a finer judgement comes back from the
    // service as `badEmail`.
    if (!address.includes('@')) return setError('badEmail');
    setState('sending');
    setHasSent(false);
    setError(null);
    const result = await sendInvitation(address, { token, codeless });
    // A string is the reason for a failure, an object is a success. After a failure the address
    // stays in the field to be corrected.
    if (typeof result === 'string') {
      setState('typing');
      return setError(result);
    }
    // Works on the current quota, because the first read may have ended while the invitation was
    // being sent.
    setQuota((now) => quotaAfter(now, result.remaining));
    setHasSent(true);
    // Somebody has typed the next address meanwhile.
    if (field.current?.value.trim() !== address) return setState('typing');
    setState('sent');
    setEmail('');
    timer.current = setTimeout(onClose, CLOSES_AFTER_MS);
  }

  const left = remainingText(quota, t);
  return (
    <QuietDialog
      title={t('invitation.send.title')}
      subtitle={t('invitation.send.lede')}
      testId="send-invitation"
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary type="submit" form={`${id}-form`} disabled={state !== 'typing'}>
            {t(`invitation.send.${state}`)}
          </QuietPrimary>
        </>
      }
    >
      <form id={`${id}-form`} onSubmit={submit} noValidate>
        <div className="qd-field">
          <label htmlFor={id}>{t('invitation.send.email')}</label>
          <input
            ref={field}
            id={id}
            className={quietInputClass}
            type="email"
            dir="ltr"
            autoComplete="email"
            data-autofocus=""
            value={email}
            aria-invalid={error !== null}
            aria-describedby={`${id}-said`}
            onChange={(event) => {
              // Somebody invites the next one: the dialog stays.
              clearTimeout(timer.current);
              // Only "sent" goes back to typing. While a request is running the state must stay,
              // or the button would allow a second one.
              if (state === 'sent') setState('typing');
              setHasSent(false);
              setEmail(event.target.value);
            }}
          />
        </div>
        <p id={`${id}-said`} className="si-said" data-failed={error !== null || undefined} role="status">
          {error ? t(`invitation.send.error.${error}`) : hasSent ? t('invitation.send.isSent') : left}
        </p>
      </form>
    </QuietDialog>
  );
}

/** What is left after a success, or why it failed. */
export async function sendInvitation(
  email: string,
  { token, codeless }: Pick<SendInvitationOverlayProps, 'token' | 'codeless'>,
): Promise<InviteError | { remaining?: unknown }> {
  // Failures come back as values, a broken connection included, so `submit` needs no `try` and
  // can't be left in "sending" by a rejected request.
  try {
    const response = await fetch(`${apiBase()}/invitations/${codeless ? 'invite' : 'send'}`, {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json', ...tokenHeader(token) },
      body: JSON.stringify({ email }),
    });
    // A body that isn't JSON becomes null. With a good status that still counts as a success, with
    // nothing said about what remains.
    const answer = await response.json().catch(() => null);
    if (response.ok) return answer ?? {};
    // The code may stand at the top or within `message` or `error`: `{ message: { code: 'QUOTA' }
    // }` gives QUOTA.
    const code = answer?.code ?? answer?.message?.code ?? answer?.error?.code;
    log.warn('[invite-send] refused:', response.status, ...(code ? [code] : []));
    // The first match wins, by status or by code: a 403 that carries QUOTA is still `notAllowed`.
    if (response.status === 403 || code === 'NOT_ALLOWED') return 'notAllowed';
    if (response.status === 429 || code === 'QUOTA') return 'quota';
    if (response.status === 400 || code === 'BAD_EMAIL') return 'badEmail';
  } catch {
    log.warn('[invite-send] network error');
  }
  // Also the answer for refusals that match none of the above, such as a 500.
  return 'network';
}

/** The service tells what remains as a number, or as "unlimited". */
export function quotaAfter(quota: InvitationQuota | null, remaining: unknown): InvitationQuota | null {
  // Without a number, or before the quota is known, nothing is counted. Otherwise `{ used: 3,
  // remaining: 2 }` with a new remainder of 1 becomes `{ used: 4, remaining: 1 }`.
  if (!quota || typeof remaining !== 'number') return quota;
  return { ...quota, remaining, used: quota.used + 1 };
}

export function remainingText(quota: InvitationQuota | null, t: Translate): string {
  if (!quota) return '';
  // Has to come before the count: an unlimited quota may lack `remaining`, which would be taken as
  // 0 below and read as used up.
  if (quota.unlimited) return t('invitation.send.unlimited') || 'You have unlimited invitations.*';
  const { remaining = 0 } = quota;
  if (remaining <= 0) return t('invitation.send.exhausted') || "You've used all your invitations.";
  return t('invitation.send.remaining', { count: remaining }) || `${remaining} invitations remaining`;
}

/**
 * Without a token the object is empty, so spreading it adds no header and the request relies on
 * its cookies.
 */
export function tokenHeader(token: string | null): Record<string, string> {
  return token ? { Authorization: `Bearer ${token}` } : {};
}
