// Types the code that was sent: it confirms the address of an account, or lets the person in.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { readVerifyFailure, type VerifyFailure } from '../codes/auth-outcome.ts';
import { digitsOf } from '../codes/code-complete.ts';
import { CodeForm } from '../codes/code-form.tsx';
import { postSignIn } from '../codes/code-requests.ts';
import { OpenInboxButton } from '../codes/open-inbox-button.tsx';
import { ResendButton } from '../codes/resend-button.tsx';
import { useCountdown } from '../codes/use-countdown.ts';

/** A code that signs in, in place of one that confirms an address. */
export interface CodeChannel {
  /** True when a new code has gone out. */
  resend(): Promise<boolean>;
  /** Null when the code is right. */
  submit(code: string): Promise<VerifyFailure | null>;
}

export interface VerifyEmailStepProps {
  email: string;
  locale: string;
  /** The session of the account, if there is one yet. */
  token: string | null;
  /** Names the confirmation to the service. */
  verifyToken: string | null;
  /**
   * Asked after a public resend, whose own reply is not read for a token. When it is missing or
   * gives null, the token already held stays in use.
   */
  refreshVerifyToken?(): Promise<string | null>;
  /**
   * Awaited inside `submit`, so a rejection here shows the network error and the same code can be
   * sent again. With `signIn` it isn't called.
   */
  onVerified?(): unknown;
  /**
   * When given, it takes over both sending and checking: no verify token is needed then, and
   * nothing goes out on open.
   */
  signIn?: CodeChannel;
  /** The code came by text message. */
  byText?: boolean;
  /** Beside the button for another code. */
  children?: ReactNode;
}

/** Seconds between two codes. Without a session each wait is twice as long as the one before, up to the longest. */
export const RESEND_COOLDOWN_S = 15;
/**
 * Without a session the waits run 15, 30, 60, 120 seconds, and stay at 120 from there on.
 */
export const RESEND_COOLDOWN_MAX_S = 120;

const log = createLogger('AuthScreen');

export function VerifyEmailStep(props: VerifyEmailStepProps): ReactNode {
  const { email, locale, token, refreshVerifyToken, onVerified, signIn, byText, children } = props;
  const { t } = useTranslation();
  const [code, setCode] = useState('');
  // The prop is just the first value. A later change of it doesn't reach this state; new tokens
  // come in through `send`.
  const [verifyToken, setVerifyToken] = useState(props.verifyToken);
  const [problem, setProblem] = useState('');
  const [notice, setNotice] = useState<'sent' | 'resumed' | null>(null);
  const [isBusy, setBusy] = useState(false);
  const [wait, startWait] = useCountdown();
  const root = useRef<HTMLDivElement>(null);
  // A ref and not state, because the guards must hold at once: two presses before the next render
  // would both read the old state. `sends` counts the codes that went out.
  const now = useRef({ isSending: false, isVerifying: false, isAccepted: false, sends: 0 });

  /** Undefined when no code went out; else the token of the new one, if it has another. */
  const requestCode = async (): Promise<string | null | undefined> => {
    // The three answers differ: undefined is a failure, null is a code sent with the token
    // unchanged, and a string is a token that replaces the old one.
    if (signIn) return (await signIn.resend()) ? null : undefined;
    const { ok, status, data } = await (token
      ? postSignIn(apiBase(), 'POST /auth/resend-verification', { locale }, token)
      : postSignIn(apiBase(), 'POST /auth/resend-verification-public', { email, locale }, null));
    if (!ok) {
      log.warn(`[verify-resend] ${token ? 'session' : 'public'} resend refused`, status);
      return undefined;
    }
    // The public request names the account by its email, so the token for the new code has to be
    // fetched separately.
    if (!token) return (await refreshVerifyToken?.()) ?? null;
    return typeof data.emailVerifyToken === 'string' ? data.emailVerifyToken : null;
  };
  const send = async (reason: 'on-open' | 'press'): Promise<void> => {
    if (now.current.isSending) return;
    now.current.isSending = true;
    setProblem('');
    setNotice(null);
    // The field is emptied before the request, so it stays empty even when the resend is refused.
    setCode('');
    try {
      const fresh = await requestCode();
      // Compared with undefined on purpose: null also means that a code went out. The `finally`
      // below still frees the guard after this return.
      if (fresh === undefined) return setProblem(t('auth.verifyResendFailed'));
      if (fresh) setVerifyToken(fresh);
      setNotice(reason === 'on-open' ? 'resumed' : 'sent');
      // The counter is read before it rises: the first send gives 15 * 2^0 = 15, the fourth 15 *
      // 2^3 = 120, and the fifth 240, which is cut to 120. A refused send doesn't get here, so it
      // neither starts a wait nor lengthens the next one.
      const doubled = RESEND_COOLDOWN_S * 2 ** now.current.sends++;
      startWait(token ? RESEND_COOLDOWN_S : Math.min(doubled, RESEND_COOLDOWN_MAX_S));
      root.current?.querySelector('input')?.focus();
    } catch (error) {
      log.warn('[verify-resend] failed', error);
      setProblem(t('auth.verifyResendFailed'));
    } finally {
      now.current.isSending = false;
    }
  };

  // A wrong code that came by text message has its own wording. Otherwise a key wins over the
  // plain message, and the general text stands in when both are empty.
  const textOf = ({ key, message }: VerifyFailure): string => {
    if (byText && key === 'auth.verifyWrongCode') return t('phoneSignIn.errors.wrongCode');
    return key ? t(key) : message || t('auth.verifyFailed');
  };
  const check = async (digits: string): Promise<VerifyFailure | null> => {
    if (signIn) return signIn.submit(digits);
    const answer = await postSignIn(
      apiBase(),
      'POST /auth/verify-email-confirm',
      { token: verifyToken!, code: digits },
      token,
    );
    // A good status isn't enough: without `verified` being exactly true, the answer is read as a
    // failure.
    if (answer.ok && answer.data.verified === true) return null;
    const failure = readVerifyFailure(answer.status, answer.data);
    log.debug('[verify] refused', answer.status, failure.key);
    return failure;
  };
  const submit = async (): Promise<void> => {
    const { isSending, isVerifying, isAccepted } = now.current;
    // A token is needed unless `signIn` does the check, which is what lets `check` use
    // `verifyToken!`. `isAccepted` stays true after success, so a right code isn't submitted
    // twice.
    if ((!verifyToken && !signIn) || isSending || isVerifying || isAccepted) return;
    const digits = digitsOf(code);
    if (!digits) return setProblem(t('auth.verifyCodeFormat'));
    now.current.isVerifying = true;
    setBusy(true);
    setProblem('');
    try {
      const failure = await check(digits);
      now.current.isAccepted = failure === null;
      if (failure) setProblem(textOf(failure));
      else if (!signIn) await onVerified?.();
    } catch (error) {
      log.warn(signIn ? '[sign-in-code] request failed' : '[verify] request failed', error);
      // Acceptance may already be set when `onVerified` throws. Left true, it would make the guard
      // above drop each later try.
      now.current.isAccepted = false;
      setProblem(t('auth.verifyNetworkError'));
    } finally {
      now.current.isVerifying = false;
      setBusy(false);
    }
  };

  useEffect(() => root.current?.querySelector('input')?.focus(), []);
  // Fixed at the first render: a session that goes away later doesn't start a send.
  const sendOnOpen = useRef(!token && !signIn);
  // There is no dependency list, so this runs after each render. The flag goes down before the
  // send, which keeps it to one code, also when React runs effects twice in development.
  useEffect(() => {
    if (!sendOnOpen.current) return;
    sendOnOpen.current = false;
    void send('on-open');
  });

  return (
    <div ref={root} className="as-verify">
      <CodeForm code={code} onCode={setCode} onSubmit={() => void submit()} busy={isBusy} problem={problem} />
      {email && <OpenInboxButton email={email} />}
      <div className="cd-others">
        <ResendButton wait={wait} disabled={isBusy} onResend={() => void send('press')} />
        {children}
      </div>
      <p className="au-small" role="status">
        {notice && t(notice === 'sent' ? 'signupConvert.codeSent' : 'signIn.codeResumed')}
      </p>
    </div>
  );
}
