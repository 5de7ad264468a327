// Typing the code that confirms an address, and asking for another one: the same in the dialog after a sign-up and on the
// page that its mail opens.
import { useRef, useState } from 'react';
import { reportSignupConfirmed } from '../../core/ads/conversions.ts';
import type { Logger } from '../../core/log/logger.ts';
import { type AuthAttempt, codeErrorFromStatus } from '../../core/sign-in/auth-attempt.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { digitsOf } from '../codes/code-complete.ts';
import { useCountdown } from '../codes/use-countdown.ts';
import { confirmAddress, type Resent, resendConfirmation } from './confirm-requests.ts';

/** Seconds between two codes. */
export const RESEND_AFTER_S = 3;

export interface ConfirmationOptions {
  verifyToken: string;
  /** The new account's, for another code. */
  bearer: string | null;
  attempt?: AuthAttempt;
  onConfirmed(recentToken: string | null): void;
  onToken?(verifyToken: string): void;
  log: Logger;
  /** Say nothing when the request for another code gets no answer. */
  quiet?: boolean;
}

export interface Confirmation {
  code: string;
  problem: string;
  busy: boolean;
  /** Seconds until another code may be asked for. */
  wait: number;
  setCode(code: string): void;
  /** A new address has another token: what was typed belongs to the old one. */
  replaceToken(verifyToken: string): void;
  confirm(): Promise<void>;
  /** True once another code is on its way. */
  resend(): Promise<boolean>;
}

export function useConfirmation(options: ConfirmationOptions): Confirmation {
  const { t, locale } = useTranslation();
  const { bearer, attempt, onConfirmed, onToken, log, quiet } = options;
  const newest = useRef<string>(undefined);
  const [code, setCode] = useState('');
  const [problem, setProblem] = useState('');
  const [busy, setBusy] = useState(false);
  const [wait, startWait] = useCountdown();
  const isSending = useRef(false);

  const check = async (token: string, digits: string): Promise<void> => {
    const confirmed = await confirmAddress(token, digits);
    if (confirmed.ok) {
      attempt?.step('verified', { method: 'email' });
      attempt?.step('completed', { method: 'email' });
      reportSignupConfirmed();
      onConfirmed(confirmed.recentToken);
      return;
    }
    attempt?.step('error', { method: 'email', error: codeErrorFromStatus(confirmed.status) });
    setProblem(confirmed.message || t('verify.failed'));
  };

  return {
    code,
    problem,
    busy,
    wait,
    setCode,
    replaceToken(verifyToken) {
      newest.current = verifyToken;
      setCode('');
      setProblem('');
    },
    async confirm() {
      if (busy) return;
      setProblem('');
      const token = newest.current ?? options.verifyToken;
      if (!token) return setProblem(t('verify.missingToken'));
      const digits = digitsOf(code);
      if (!digits) return setProblem(t('verify.codeFormat'));
      setBusy(true);
      try {
        await check(token, digits);
      } catch {
        // What browsers say of a lost request is meant for developers.
        attempt?.step('error', { method: 'email', error: 'network' });
        setProblem(t('verify.networkError'));
      } finally {
        setBusy(false);
      }
    },
    async resend() {
      if (wait > 0 || isSending.current) return false;
      isSending.current = true;
      setProblem('');
      let sent: Resent;
      try {
        sent = await resendConfirmation(locale, bearer);
      } catch (error) {
        log.warn('[verify-resend] failed', error);
        if (!quiet) setProblem(t('verify.resendFailed'));
        return false;
      } finally {
        isSending.current = false;
      }
      if (!sent.ok) {
        setProblem(sent.message || t('verify.resendFailed'));
        return false;
      }
      if (sent.verifyToken) {
        newest.current = sent.verifyToken;
        onToken?.(sent.verifyToken);
      }
      setCode('');
      startWait(RESEND_AFTER_S);
      return true;
    },
  };
}
