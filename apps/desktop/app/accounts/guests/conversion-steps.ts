// How a guest becomes an account: by a new one, which all that they made belongs to, or by logging in to one that they
// have, which their work is moved into. The screen shows the state that is kept here.
import { useRef, useState } from 'react';
import type { AuthError } from '#shared/telemetry/auth-flow.ts';
import type { SlugRename } from '../../core/account/announcements.ts';
import { reportSignupConfirmed, reportSignupConversion } from '../../core/ads/conversions.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import { type AuthAttempt, authErrorFromStatus, codeErrorFromStatus } from '../../core/sign-in/auth-attempt.ts';
import { INVITATION_REQUIRED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { readAuthResult, type VerifyFailure } from '../codes/auth-outcome.ts';
import type { EmailChanged } from '../codes/change-email-inline.tsx';
import { digitsOf } from '../codes/code-complete.ts';
import { type Adopted, postSignIn, sendSignInCode, signInWithCode } from '../codes/code-requests.ts';
import { useCountdown } from '../codes/use-countdown.ts';
import { EMAIL_SHAPE } from '../frame/email-shape.ts';
import { phoneFunnelError, sendPhoneCode, signInWithPhoneCode } from '../phone/phone-requests.ts';
import type { ProviderAnswer } from '../providers/provider-answer.ts';
import { keepSignIn } from '../sign-in/keep-sign-in.ts';
import { useAuthAttempt } from '../sign-in/use-auth-attempt.ts';

/**
 * Decides what submitEmail does: "signup" posts the address to /auth/signup, "login" asks for a
 * mailed code at once.
 */
export type ConversionMode = 'signup' | 'login';

/** The new account's address has still to be confirmed. */
export interface PendingConfirmation {
  /**
   * The emailVerifyToken of the signup answer. signUp builds this object only when that is a
   * string with something in it.
   */
  verifyToken: string;
  email: string;
  /**
   * What attempt.current() gave just before signUp handed the attempt off, so that the
   * confirmation can go on with it.
   */
  flowAttempt?: AuthAttempt;
}

export interface ConversionEnds {
  /** The guest is an account now. */
  onConverted(
    token: string,
    user: CurrentUser,
    pending: PendingConfirmation | null,
    renames: SlugRename[] | null,
  ): void;
  /** The person logged in, and the guest's work is in that account. Without it, `onConverted` is called. */
  onAdopted?(token: string, user: CurrentUser, adopted: Adopted | null, how?: 'new-account' | 'login'): void;
  /** Awaited before each request that can sign in: afterwards, the guest's pages may lie elsewhere. */
  saveFirst?(): Promise<unknown>;
}

export interface ConversionOptions extends ConversionEnds {
  mode: ConversionMode;
  /** The funnel's word for what led here. */
  entry: string;
}

/** A number that a code was sent to. */
export interface PendingPhone {
  e164: string;
  country: string;
}

/** Seconds between two mails, and between two text messages. */
export const EMAIL_RESEND_S = 3;
export const PHONE_RESEND_S = 30;

/**
 * Holds the whole conversion as state and returns it with the operations on it. An address goes
 * from submitEmail to signUp or startCode. A code sent by mail or text sets phase to "code", and
 * submitCode ends in checkCode. Success calls keepSignIn first and then exactly one of onConverted
 * and onAdopted.
 */
export function useConversion(options: ConversionOptions) {
  const { onConverted, onAdopted, saveFirst = async () => {} } = options;
  const { t, locale } = useTranslation();
  // options.mode is only the first value. Later changes go through the returned setMode or
  // changeEmail, not through the option.
  const [mode, setMode] = useState(options.mode);
  const [phase, setPhase] = useState<'form' | 'code'>('form');
  const [email, setEmail] = useState('');
  const [isAutofilled, setAutofilled] = useState(false);
  const [noAccount, setNoAccount] = useState(false);
  // Null means that codes go by mail. When it is set, it switches the funnel's method, the request
  // that checks a code and the way a code is sent again.
  const [phone, setPhone] = useState<PendingPhone | null>(null);
  // Kept so that a resend or a changed address asks for a code with the same reason as the first
  // one.
  const [codeWhy, setCodeWhy] = useState<'login' | 'taken'>('login');
  const [code, setCode] = useState('');
  const [problem, setProblem] = useState('');
  const [busy, showBusy] = useState(false);
  const [resendIn, startWait] = useCountdown();
  // A ref, because two presses before the next render would both still read busy as false. The
  // state beside it is only for showing.
  const isBusy = useRef(false);
  const attempt = useAuthAttempt('modal', mode === 'login' ? 'signin' : 'signup', options.entry);
  // Follows phone as of this render. Steps taken before phone is set have to name their method
  // themselves, as phoneStep and phoneSent do.
  const method = { method: phone ? 'phone' : 'email' };

  /** One thing at a time, whatever is pressed meanwhile. */
  const alone = async (work: () => Promise<void>): Promise<void> => {
    // A press during other work is dropped, not queued.
    if (isBusy.current) return;
    isBusy.current = true;
    showBusy(true);
    setProblem('');
    try {
      await work();
    } finally {
      // Released in finally, so work that throws doesn't leave the dialog busy for good.
      isBusy.current = false;
      showBusy(false);
    }
  };
  // Records the error in the funnel and shows the message. It returns nothing, so "return
  // fail(...)" both reports and ends the caller.
  const fail = (error: AuthError, message: string): void => {
    attempt.step('error', { ...method, error });
    setProblem(message);
  };

  // Sends a code by mail and moves to the code phase only if one went out. changeEmail passes `to`
  // because the new address isn't in the state yet.
  async function startCode(why: 'login' | 'taken', to = email): Promise<'sent' | 'no-account' | 'failed'> {
    setProblem('');
    setNoAccount(false);
    try {
      const reason = why === 'taken' ? 'signup' : null;
      const sent = await sendSignInCode(apiBase(), to, locale, getAuthToken(), reason);
      if (!sent.ok) {
        fail(sent.status === 429 ? 'rate_limited' : 'server', t('auth.verifyResendFailed'));
        return 'failed';
      }
      // This comes with an ok answer, so it isn't a failure: the phase stays as it is, and the
      // caller decides what follows.
      if (sent.noAccount) {
        attempt.step('error', { ...method, error: 'invalid_credentials' });
        setNoAccount(true);
        return 'no-account';
      }
    } catch {
      fail('network', t('signupConvert.error.network'));
      return 'failed';
    }
    attempt.step('verify_shown', method);
    setCodeWhy(why);
    // Digits typed for an earlier code must not be sent with the new one.
    setCode('');
    startWait(EMAIL_RESEND_S);
    setPhase('code');
    return 'sent';
  }

  async function signUp(address: string): Promise<void> {
    // A save that fails is ignored, and the request is made all the same. checkCode does likewise.
    await saveFirst().catch(() => {});
    const body = { email: address, locale, acceptedTerms: true } as const;
    // A request that throws becomes null, which keeps "no answer" apart from an answer with an
    // error status.
    const answer = await postSignIn(apiBase(), 'POST /auth/signup', body, getAuthToken()).catch(() => null);
    if (!answer) return fail('network', t('signupConvert.error.network'));
    const outcome = readAuthResult({ statusCode: answer.status, ...answer.data });
    // There is no return here: the outcome still isn't "ok", so the message below is shown as
    // well.
    if (outcome.kind === 'invitation-required') sendWindowEvent(INVITATION_REQUIRED_EVENT);
    // A code proves that the address is theirs, and confirms it.
    if (outcome.kind === 'email-taken' || outcome.kind === 'email-not-verified') {
      attempt.step('error', { ...method, error: 'email_taken' });
      await startCode('taken', address);
      return;
    }
    // Only an "error" outcome carries a message. The general words stand in for the other kinds,
    // and for an empty message.
    if (outcome.kind !== 'ok') {
      const message = outcome.kind === 'error' ? outcome.message : null;
      return fail(authErrorFromStatus(answer.status), message || t('auth.somethingWentWrong'));
    }
    const { token, user, body: fields } = outcome;
    const verifyToken = fields.emailVerifyToken;
    keepSignIn(token);
    reportSignupConversion();
    attempt.step('account_created', method);
    let pending: PendingConfirmation | null = null;
    // With a token the address is still open: the attempt is handed off and "completed" isn't
    // recorded here. Without one, the sign-up is confirmed and completed at once.
    if (typeof verifyToken === 'string' && verifyToken) {
      pending = { verifyToken, email: address, flowAttempt: attempt.current() };
      attempt.handOff();
    } else {
      reportSignupConfirmed();
      attempt.step('completed', method);
    }
    const renames = (fields.workspaceSlugRenames as SlugRename[] | undefined) ?? null;
    onConverted(token, user as unknown as CurrentUser, pending, renames);
  }

  // A phone number goes with its country, locale and accepted terms; a mailed code needs only the
  // address. Both take the guest's current token.
  const askWithCode = (code: string) =>
    phone
      ? signInWithPhoneCode(
          apiBase(),
          { phone: phone.e164, country: phone.country, code, acceptedTerms: true, locale },
          getAuthToken(),
        )
      : signInWithCode(apiBase(), email, code, getAuthToken());

  async function checkCode(digits: string): Promise<void> {
    await saveFirst().catch(() => {});
    const checked = await askWithCode(digits).catch(() => null);
    if (!checked) return fail('network', t('auth.verifyNetworkError'));
    if (!checked.ok) return fail(codeErrorFromStatus(checked.status), failureText(checked.failure));
    const { token, user, firstSignIn, adopted = null } = checked.result;
    keepSignIn(token);
    // A first sign-in by phone has made the account, so the conversion and "account_created" are
    // reported too. By mail only the confirmation is, since signUp reports the conversion itself.
    if (firstSignIn) {
      if (phone) reportSignupConversion();
      reportSignupConfirmed();
      if (phone) attempt.step('account_created', method);
    }
    attempt.step('verified', method);
    attempt.step('completed', method);
    // Only phone sign-ins pass the fourth argument, which tells a new account from a login.
    if (onAdopted && phone) onAdopted(token, user, adopted, firstSignIn ? 'new-account' : 'login');
    else if (onAdopted) onAdopted(token, user, adopted);
    else onConverted(token, user, null, adopted?.renames ?? null);
  }

  // The wait starts only when a message went out, so after a failure the person can try again at
  // once.
  async function resendPhoneCode({ e164, country }: PendingPhone): Promise<void> {
    const sent = await sendPhoneCode(apiBase(), e164, country, locale, getAuthToken());
    if (sent.ok) startWait(PHONE_RESEND_S);
    else setProblem(t(sent.problem));
  }

  // A key to translate wins over the server's message, and the general words come last.
  const failureText = ({ key, message }: VerifyFailure): string =>
    key ? t(key) : message || t('auth.verifyFailed');

  return {
    mode,
    phase,
    email,
    phone,
    noAccount,
    code,
    problem,
    busy,
    resendIn,
    attempt,
    saveFirst,
    setCode,
    setProblem,
    // The call inside reaches the state's setter, not this method, because a shorthand method's
    // name isn't in scope in its own body.
    setMode(next: ConversionMode) {
      setMode(next);
      setProblem('');
      setNoAccount(false);
    },
    typeEmail(next: string, looksAutofilled: boolean) {
      setEmail(next);
      setNoAccount(false);
      // Once set, the mark outlasts later edits and goes only when the field is emptied. An
      // autofilled address with one letter corrected still counts as autofilled.
      if (looksAutofilled || !next) setAutofilled(looksAutofilled);
    },
    submitEmail: () =>
      alone(async () => {
        // "method" is recorded even for a malformed address, "submitted" only once the shape has
        // passed.
        attempt.step('method', method);
        const address = email.trim();
        if (!EMAIL_SHAPE.test(address)) return fail('invalid_email', t('signupConvert.error.invalidEmail'));
        attempt.step('submitted', { ...method, ...(isAutofilled && { autofill: true }) });
        if (mode === 'signup') await signUp(address);
        else await startCode('login', address);
      }),
    // digitsOf turns "123 456" into "123456". "12345" gives nothing to send, and for a mailed code
    // the format message appears instead.
    submitCode: () =>
      alone(async () => {
        const digits = digitsOf(code);
        if (digits) await checkCode(digits);
        else if (!phone) setProblem(t('auth.verifyCodeFormat'));
      }),
    resendCode: () =>
      alone(async () => {
        // Checked here too, so a call during the countdown sends nothing, whatever the button
        // shows.
        if (resendIn > 0) return;
        setCode('');
        if (phone) await resendPhoneCode(phone);
        else await startCode(codeWhy);
      }),
    phoneStep(step: 'submit' | { error: string }) {
      // phone is still null while its form is open, so the shared method would say "email".
      const way = { method: 'phone' };
      setProblem('');
      if (step === 'submit') {
        attempt.step('method', way);
        attempt.step('submitted', way);
      } else attempt.step('error', { ...way, error: phoneFunnelError(step.error) });
    },
    phoneSent(to: PendingPhone) {
      attempt.step('verify_shown', { method: 'phone' });
      setPhone(to);
      setCode('');
      setProblem('');
      setPhase('code');
    },
    takeProvider(answer: ProviderAnswer, provider: string) {
      attempt.step('completed', { method: provider });
      keepSignIn(answer.token);
      // Somebody who logs in to an account they already had is no conversion, so nothing is
      // reported for them.
      if (answer.isNewUser || answer.guestConverted) {
        reportSignupConversion();
        reportSignupConfirmed();
      }
      onConverted(answer.token, answer.user, null, answer.workspaceSlugRenames ?? null);
    },
    // Sends a code to the new address before taking it over. After a failure the old address
    // stays. An address without an account leads back to the form, in sign-up mode with the
    // address filled in, and still counts as changed.
    async changeEmail(next: string): Promise<EmailChanged> {
      const sent = await startCode(codeWhy, next);
      if (sent === 'failed') {
        // startCode has set the message already. It is cleared because the inline form gets its
        // own in the returned value.
        setProblem('');
        return { ok: false, message: t('auth.verifyResendFailed') };
      }
      setEmail(next);
      if (sent === 'sent') attempt.step('email_changed', method);
      else {
        // They can sign up with it.
        setNoAccount(false);
        setMode('signup');
        setPhase('form');
      }
      return { ok: true, email: next };
    },
    backToForm() {
      // Without this, a code mailed later would be checked against the phone number. The email and
      // the mode are kept, so the form comes back filled in.
      setPhone(null);
      setPhase('form');
      setProblem('');
    },
  };
}

export type Conversion = ReturnType<typeof useConversion>;
