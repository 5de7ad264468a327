// The way through the sign-in screen: the form, then a code or a new password, then the profile of a new person. The
// screen shows the state that is kept here; what was typed stays until the person is in.
import { useRef, useState } from 'react';
import type { AuthError } from '#shared/telemetry/auth-flow.ts';
import { currentCampaign } from '../../core/ads/campaign.ts';
import { reportSignupConfirmed, reportSignupConversion } from '../../core/ads/conversions.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import { authErrorFromStatus, codeErrorFromStatus } from '../../core/sign-in/auth-attempt.ts';
import { readAcquisition } from '../../core/sign-in/visit-source.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { EmailChanged } from '../codes/change-email-inline.tsx';
import { type CodeChecked, sendSignInCode, signInWithCode } from '../codes/code-requests.ts';
import { CHANGE_PROBLEMS, changePendingEmail } from '../confirm/confirm-requests.ts';
import { validateSignupEmail } from '../frame/email-shape.ts';
import { sendPhoneCode, signInWithPhoneCode } from '../phone/phone-requests.ts';
import { type ProviderAnswer, suggestedName } from '../providers/provider-answer.ts';
import { type AuthTab, detectFeedSignupIntent } from './first-tab.ts';
import { PASSWORD_MIN, type ResetPhase } from './password-reset.tsx';
import { attemptLogin, attemptSignup } from './sign-in-requests.ts';
import type { AuthAttemptHandle } from './use-auth-attempt.ts';
import type { CodeChannel } from './verify-step.tsx';

/** The address of a new account waits for its code. */
export interface PendingVerification {
  at: 'verify';
  email: string;
  /** Null while there is no session. */
  token: string | null;
  verifyToken: string | null;
  origin: 'login' | 'signup' | 'signup-again';
  user: CurrentUser | null;
}

export type SignInStep =
  | { at: 'form' }
  | PendingVerification
  /** "taken": they signed up with an address that has an account. */
  | { at: 'code'; email: string; why: 'login' | 'taken' }
  | { at: 'phone'; e164: string; country: string }
  | { at: 'profile'; token: string; user: CurrentUser; displayName: string }
  | { at: 'reset'; phase: ResetPhase };

export interface SignInProblem {
  /** The field that it lies under; null: below all of them. */
  field: 'email' | 'password' | null;
  text: string;
}

export interface SignInOptions {
  attempt: AuthAttemptHandle;
  tab: AuthTab;
  setTab(tab: AuthTab): void;
  /** From the link in a mail. */
  firstStep: SignInStep;
  firstEmail: string;
  /** The person is in. */
  finish(token: string, user: CurrentUser): void;
}

const EMAIL = { method: 'email' };
const log = createLogger('AuthScreen');

export function useSignInSteps({ attempt, tab, setTab, firstStep, firstEmail, finish }: SignInOptions) {
  const { t, locale } = useTranslation();
  const [step, setStep] = useState(firstStep);
  const [usesPassword, setUsesPassword] = useState(false);
  const [email, setEmail] = useState(firstEmail);
  const [password, setPassword] = useState('');
  const [problem, setProblem] = useState<SignInProblem | null>(null);
  const [noAccount, setNoAccount] = useState(false);
  const [isVerified, setVerified] = useState(false);
  const [isAutofilled, setAutofilled] = useState(false);
  const [busy, showBusy] = useState(false);
  const isBusy = useRef(false);
  const toForm = (): void => setStep({ at: 'form' });

  const alone = async (work: () => Promise<unknown>): Promise<void> => {
    if (isBusy.current) return;
    isBusy.current = true;
    showBusy(true);
    try {
      await work();
    } finally {
      isBusy.current = false;
      showBusy(false);
    }
  };
  const fail = (error: AuthError, text: string, field: SignInProblem['field'] = null): void => {
    attempt.step('error', { ...EMAIL, error });
    setProblem({ field, text });
  };
  const clear = (): void => {
    setProblem(null);
    setNoAccount(false);
    setVerified(false);
  };
  const submitted = (): void =>
    attempt.step('submitted', { ...EMAIL, ...(isAutofilled && { autofill: true }) });
  /** Says what is wrong with the address, if anything. */
  const checkEmail = (): boolean => {
    const wrong = validateSignupEmail(email);
    if (wrong) fail(email.trim() ? 'invalid_email' : 'missing_fields', t(wrong.key), 'email');
    return !wrong;
  };
  /** The account is there, whatever becomes of its profile. */
  const greet = (token: string, user: CurrentUser, displayName = user.displayName ?? ''): void => {
    attempt.step('completed');
    setStep({ at: 'profile', token, user, displayName });
  };

  /** Answers why no code went out; null when one did. */
  async function startSignInCode(why: 'login' | 'taken', to: string): Promise<string | null> {
    const reason = why === 'taken' ? 'signup' : null;
    const sent = await sendSignInCode(apiBase(), to, locale, null, reason).catch(() => null);
    if (!sent?.ok) {
      const error = !sent ? 'network' : sent.status === 429 ? 'rate_limited' : 'server';
      const text = t(sent ? 'auth.verifyResendFailed' : 'auth.verifyNetworkError');
      fail(error, text);
      return text;
    }
    if (sent.noAccount) {
      attempt.step('error', { ...EMAIL, error: 'invalid_credentials' });
      setNoAccount(true);
      return t('auth.changeEmail.noAccount');
    }
    attempt.step('verify_shown', EMAIL);
    setStep({ at: 'code', email: to, why });
    return null;
  }

  async function logIn(): Promise<void> {
    attempt.step('method', EMAIL);
    if (!usesPassword) {
      if (!checkEmail()) return;
      submitted();
      await startSignInCode('login', email.trim());
      return;
    }
    if (!email.trim() || !password) return fail('missing_fields', t('auth.loginCredentialsRequired'));
    submitted();
    const outcome = await attemptLogin(email.trim(), password);
    if (outcome.kind === 'ok') return finish(outcome.token, outcome.user as unknown as CurrentUser);
    if (outcome.kind === 'email-not-verified') {
      attempt.step('verify_shown', EMAIL);
      const { verifyToken } = outcome;
      const to = outcome.email ?? email.trim();
      return setStep({ at: 'verify', email: to, token: null, verifyToken, origin: 'login', user: null });
    }
    const isError = outcome.kind === 'error';
    const lost = isError && outcome.status === null && t('auth.verifyNetworkError');
    const words = (isError && outcome.message) || lost || t('auth.somethingWentWrong');
    fail(isError ? authErrorFromStatus(outcome.status) : 'other', words);
  }

  /** Answers why there is no account; null when the next step is on screen. */
  async function runSignup(address: string): Promise<string | null> {
    const outcome = await attemptSignup(address, password, locale);
    if (outcome.kind === 'email-taken') {
      attempt.step('error', { ...EMAIL, error: 'email_taken' });
      return startSignInCode('taken', address);
    }
    if (outcome.kind === 'email-not-verified') {
      attempt.step('verify_shown', EMAIL);
      const { verifyToken } = outcome;
      setStep({
        at: 'verify',
        email: address,
        token: null,
        verifyToken,
        origin: 'signup-again',
        user: null,
      });
      return null;
    }
    if (outcome.kind !== 'ok') {
      const isError = outcome.kind === 'error';
      const status = isError ? outcome.status : 403;
      const lost = isError && status === null && t('auth.verifyNetworkError');
      const words = (isError && outcome.message) || lost || t('auth.somethingWentWrong');
      fail(isError ? authErrorFromStatus(status) : 'other', words);
      return words;
    }
    reportSignupConversion();
    attempt.step('account_created', EMAIL);
    const { token, body } = outcome;
    const user = outcome.user as unknown as CurrentUser;
    const { emailVerifyToken } = body;
    if (typeof emailVerifyToken === 'string' && emailVerifyToken) {
      attempt.step('verify_shown', EMAIL);
      const pending = { email: address, token, verifyToken: emailVerifyToken, user };
      setStep({ at: 'verify', origin: 'signup', ...pending });
    } else {
      reportSignupConfirmed();
      greet(token, user);
    }
    return null;
  }

  async function signUp(): Promise<void> {
    attempt.step('method', EMAIL);
    if (!checkEmail()) return;
    if (password.length < PASSWORD_MIN) {
      return fail(password ? 'other' : 'missing_fields', t('auth.passwordMinLength'), 'password');
    }
    submitted();
    await runSignup(email.trim());
  }

  /** The address of `pending` is confirmed. */
  async function confirmed({ email: address, token, origin, user }: PendingVerification): Promise<void> {
    attempt.step('verified', EMAIL);
    reportSignupConfirmed();
    if (token) {
      if (user) greet(token, { ...user, emailVerified: true });
      else finish(token, { emailVerified: true } as CurrentUser);
      return;
    }
    const outcome = await attemptLogin(address, password);
    if (outcome.kind === 'ok') {
      const known = outcome.user as unknown as CurrentUser;
      if (origin === 'signup-again') greet(outcome.token, known);
      else finish(outcome.token, known);
      return;
    }
    log.warn('[verify] confirmed, but the follow-up log-in failed', outcome.kind);
    toForm();
    setEmail(address);
    setPassword('');
    setTab('login');
    setVerified(true);
  }

  async function refreshVerifyToken(address: string): Promise<string | null> {
    const outcome = await attemptLogin(address, password);
    return outcome.kind === 'email-not-verified' ? outcome.verifyToken : null;
  }

  /** For whoever typed a code that signs in; answers the failure to show, if any. */
  function takeCode(checked: CodeChecked, method: 'email' | 'phone') {
    if (!checked.ok) {
      attempt.step('error', { method, error: codeErrorFromStatus(checked.status) });
      return checked.failure;
    }
    const { token, user, firstSignIn } = checked.result;
    if (firstSignIn && method === 'phone') {
      reportSignupConversion();
      attempt.step('account_created', { method });
    }
    if (firstSignIn) reportSignupConfirmed();
    attempt.step('verified', { method });
    if (firstSignIn) greet(token, user);
    else finish(token, user);
    return null;
  }

  function signInChannel({ email: to, why }: Extract<SignInStep, { at: 'code' }>): CodeChannel {
    return {
      async resend() {
        const sent = await sendSignInCode(apiBase(), to, locale, null, why === 'taken' ? 'signup' : null);
        return sent.ok && !sent.noAccount;
      },
      submit: async (code) => takeCode(await signInWithCode(apiBase(), to, code), 'email'),
    };
  }

  function phoneChannel({ e164, country }: Extract<SignInStep, { at: 'phone' }>): CodeChannel {
    return {
      resend: async () => (await sendPhoneCode(apiBase(), e164, country, locale)).ok,
      async submit(code) {
        const [campaign, acquisition] = [currentCampaign(), readAcquisition()];
        const signupIntent = detectFeedSignupIntent();
        const visit = { signupIntent, campaign, acquisition, locale };
        const input = { phone: e164, country, code, acceptedTerms: true, ...visit } as const;
        return takeCode(await signInWithPhoneCode(apiBase(), input), 'phone');
      },
    };
  }

  /** Puts the address right while its code is awaited. */
  async function changeEmail(typed: string): Promise<EmailChanged> {
    const next = typed.trim();
    if (step.at === 'verify' && step.token) {
      const changed = await changePendingEmail(apiBase(), next, locale, step.token);
      if (!changed.ok) return { ok: false, message: changed.message || t(CHANGE_PROBLEMS[changed.reason]) };
      attempt.step('email_changed', EMAIL);
      setEmail(changed.email);
      const user = step.user && { ...step.user, email: changed.email };
      const verifyToken = changed.verifyToken ?? step.verifyToken;
      setStep({ ...step, email: changed.email, verifyToken, user });
      return { ok: true, email: changed.email };
    }
    if (step.at !== 'code') return { ok: false, message: t('auth.changeEmail.failed') };
    if (step.why === 'taken') {
      if (validateSignupEmail(next)) return { ok: false, message: t('auth.emailInvalid') };
      attempt.step('email_changed', EMAIL);
      setEmail(next);
      toForm();
      const refused = await runSignup(next);
      return refused ? { ok: false, message: refused } : { ok: true, email: next };
    }
    const sent = await sendSignInCode(apiBase(), next, locale).catch(() => null);
    if (!sent) return { ok: false, message: t('auth.verifyNetworkError') };
    if (!sent.ok) return { ok: false, message: t('auth.verifyResendFailed') };
    if (sent.noAccount) return { ok: false, message: t('auth.changeEmail.noAccount') };
    attempt.step('email_changed', EMAIL);
    setEmail(next);
    setStep({ ...step, email: next });
    return { ok: true, email: next };
  }

  return {
    step,
    email,
    password,
    problem,
    noAccount,
    isVerified,
    busy,
    usesPassword,
    toForm,
    confirmed,
    refreshVerifyToken,
    signInChannel,
    phoneChannel,
    changeEmail,
    setPassword,
    submit() {
      void alone(async () => {
        clear();
        await (tab === 'signup' ? signUp() : logIn());
      });
    },
    typeEmail(next: string, looksAutofilled: boolean) {
      setEmail(next);
      setNoAccount(false);
      if (looksAutofilled || !next) setAutofilled(looksAutofilled);
    },
    choosePassword(uses: boolean) {
      setUsesPassword(uses);
      clear();
    },
    chooseTab(next: AuthTab) {
      setTab(next);
      clear();
    },
    say: (text: string) => setProblem({ field: null, text }),
    showPhoneCode(sent: { e164: string; country: string }) {
      attempt.step('verify_shown', { method: 'phone' });
      setStep({ at: 'phone', ...sent });
    },
    showReset: (phase: ResetPhase) => setStep({ at: 'reset', phase }),
    endReset(hasNewPassword: boolean) {
      clear();
      setPassword('');
      setTab('login');
      setUsesPassword(hasNewPassword || usesPassword);
      toForm();
    },
    /** Through an account elsewhere. */
    takeProvider(answer: ProviderAnswer) {
      const { token, user, isNewUser } = answer;
      if (!isNewUser) return finish(token, user);
      reportSignupConversion();
      reportSignupConfirmed();
      greet(token, user, suggestedName(answer));
    },
  };
}

export type SignInSteps = ReturnType<typeof useSignInSteps>;
