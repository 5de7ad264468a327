// The screen on which people sign in or make an account: a page of its own, or a dialog over the page that they are on.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { hasPriorRealSession } from '../../core/account/prior-session.ts';
import { addressQuery } from '../../core/address/address-bar.ts';
import { pendingInvite } from '../../core/asks/invite-stash.ts';
import { isElectron } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { apiBase } from '../../core/service/api-address.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import { authEntryFromLocation } from '../../core/sign-in/entry.ts';
import { sameSitePath } from '../../core/sign-in/same-site-path.ts';
import { clearSignUpEnd, useSignUpEndOwed } from '../../core/sign-in/sign-up-end.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ChangeEmailInline } from '../codes/change-email-inline.tsx';
import { HandoffOffer } from '../elsewhere/handoff-offer.tsx';
import { AuthPage, AuthStep } from '../frame/auth-page.tsx';
import { BenefitList } from '../frame/benefit-list.tsx';
import { ConsentLine } from '../frame/consent-line.tsx';
import { OrDivider, offeredProviders, ProviderButtons } from '../frame/provider-buttons.tsx';
import { EmailSentence } from '../frame/with-email.tsx';
import { GateSubtitle, GateTitle } from '../gates/gate-shell.tsx';
import { type AuthMethod, AuthMethodSwitch } from '../phone/auth-method-switch.tsx';
import { fetchPhoneConfig, PHONE_OFF, phoneFunnelError } from '../phone/phone-requests.ts';
import { ProfileStep } from '../profile/profile-step.tsx';
import { useProviderSignIn } from '../providers/use-provider-sign-in.ts';
import { EmailForm, FormProblem, LoginWays, TabChoice } from './auth-form.tsx';
import { detectFeedSignupIntent, initialAuthTab } from './first-tab.ts';
import { PasswordReset } from './password-reset.tsx';
import { type SignInStep, type SignInSteps, useSignInSteps } from './sign-in-steps.ts';
import { useAuthAttempt } from './use-auth-attempt.ts';
import { VerifyEmailStep } from './verify-step.tsx';
import '../codes/codes.css';
import '../frame/frame.css';
import './auth-screen.css';

export interface AuthScreenProps {
  /** The person is in. `next`: the path of this site that the address names for afterwards. */
  onAuth(token: string, user: CurrentUser, more: { next?: string }): void;
  /** The screen stands in the app, at an address that needs an account. */
  inApp?: boolean;
  /** Only for people who have an account. */
  loginOnly?: boolean;
  /** It is a dialog then. */
  onClose?(): void;
  /** Plays beside the form of somebody who comes to sign up. */
  showcase?: ReactNode;
}

/**
 * Made once, outside the component: made anew at each render it would be another component to
 * React, which would drop the number typed so far.
 */
const PhoneForm = lazyNamed(() => import('../phone/phone-form.tsx'), 'PhoneForm');

/**
 * Holds the tab, the choice between mail and phone, and the phone settings; `useSignInSteps` holds
 * the step that is shown. The form, the providers and the codes all report to `steps`, which moves
 * on to another step or calls `finish`. The frame around it is chosen by `StepFrame`.
 */
export function AuthScreen(props: AuthScreenProps): ReactNode {
  const { onAuth, inApp, loginOnly, onClose, showcase } = props;
  const { pathname, search } = location;
  // The initializer runs at the first render alone; after that, the tab changes through `setTab`,
  // which `steps` is given.
  const [tab, setTab] = useState(() =>
    initialAuthTab({ loginOnly, pathname, search, inApp, hadAccount: hasPriorRealSession() }),
  );
  // It stays as long as the page does: the form doesn't move as one looks at the other tab.
  const [hasShowcase] = useState(tab === 'signup');
  const mode = tab === 'signup' ? 'signup' : 'signin';
  const attempt = useAuthAttempt(onClose ? 'modal' : 'page', mode, authEntryFromLocation(pathname, search));
  const [method, setMethod] = useState<AuthMethod>('email');
  // Starts as off, so the way by phone appears once the settings have arrived and never has to be
  // taken back while they load.
  const [phone, setPhone] = useState(PHONE_OFF);
  useEffect(() => {
    void fetchPhoneConfig(apiBase()).then(setPhone);
  }, []);

  const next = nextPath();
  // Both ways out end here: `finish` for people who are in at once, and the profile step for
  // newcomers. The note of the unfinished sign-up goes first, because `onAuth` may lead away from
  // this page.
  const goOn = (token: string, user: CurrentUser): void => {
    clearSignUpEnd();
    onAuth(token, user, { next });
  };
  const steps = useSignInSteps({
    attempt,
    tab,
    setTab,
    firstStep: stepIn(pathname),
    firstEmail: addressQuery().get('email') ?? '',
    // The profile step calls `goOn` directly instead, so answering or skipping the name doesn't
    // report `completed` from here.
    finish(token, user) {
      attempt.step('completed');
      goOn(token, user);
    },
  });
  // `next` has to name a place even when the address gives none: in the app that is the present
  // one, so `/app/x?y=1` leads back to `/app/x?y=1`, and elsewhere it is `/app`. `oneTap` holds at
  // the form alone, so it can't come up over a code that somebody is typing.
  const provider = useProviderSignIn({
    attempt,
    mode,
    next: next ?? (inApp ? pathname + search : '/app'),
    oneTap: steps.step.at === 'form',
    signupIntent: detectFeedSignupIntent(),
    onError: steps.say,
    onResult: steps.takeProvider,
  });

  const { step } = steps;
  // Gets the id of a new account as long as its confirmation or its profile is still open, and
  // null at the other steps.
  useSignUpEndOwed(newcomerAt(step));
  // The message belongs to the way that was tried, so it is wiped when the other one is chosen.
  const chooseMethod = (chosen: AuthMethod): void => {
    setMethod(chosen);
    steps.say('');
  };
  // Decides where the switch between mail and phone stands: among the provider buttons when there
  // are some, otherwise as an `AuthMethodSwitch` of its own. With the phone off, neither appears.
  const hasProviders = offeredProviders().length > 0;
  // These are only descriptions for React; nothing of them is mounted unless the step is `form`,
  // as chosen at the end. `steps` lives outside them, so what it holds survives a visit to a later
  // step.
  const form = (
    <>
      {!loginOnly && <TabChoice tab={tab} onChoose={steps.chooseTab} />}
      {tab === 'signup' && <BenefitList />}
      <HandoffOffer attempt={attempt} terms={tab === 'signup'} next={pathname + search} />
      {isElectron() ? (
        <BrowserWay provider={provider} />
      ) : (
        <ProviderButtons
          busy={provider.busy}
          disabled={steps.busy}
          onPick={provider.pick}
          alt={
            phone.enabled && hasProviders
              ? {
                  to: method === 'email' ? 'phone' : 'email',
                  onPick: () => chooseMethod(method === 'email' ? 'phone' : 'email'),
                }
              : undefined
          }
        />
      )}
      {(hasProviders || isElectron()) && <OrDivider />}
      {phone.enabled && !hasProviders && <AuthMethodSwitch method={method} onChoose={chooseMethod} />}
      {method === 'phone' ? (
        <>
          <FormProblem text={steps.problem?.text} />
          <PhoneForm
            config={phone}
            onSent={steps.showPhoneCode}
            onStep={(told) => {
              steps.say('');
              // `told` is either the text `submit` or an object with the error, and only the
              // latter is translated for the attempt. Any message on the screen is gone by then,
              // in both cases.
              if (told !== 'submit') {
                attempt.step('error', { method: 'phone', error: phoneFunnelError(told.error) });
                return;
              }
              // One press of the button tells two things: that the phone was chosen and that a
              // number was sent, in this order.
              attempt.step('method', { method: 'phone' });
              attempt.step('submitted', { method: 'phone' });
            }}
          />
        </>
      ) : (
        <>
          <EmailForm steps={steps} tab={tab} />
          {tab === 'login' && <LoginWays steps={steps} />}
        </>
      )}
      {(tab === 'signup' || method === 'phone') && <ConsentLine className="au-small" />}
    </>
  );
  return (
    <StepFrame step={step} isSignup={tab === 'signup'} showcase={hasShowcase && showcase} onClose={onClose}>
      {step.at === 'form' ? form : <LaterStep steps={steps} onAuth={goOn} />}
    </StepFrame>
  );
}

/** Everything after the form. */
function LaterStep({
  steps,
  onAuth,
}: {
  steps: SignInSteps;
  onAuth(token: string, user: CurrentUser): void;
}): ReactNode {
  const { t, locale } = useTranslation();
  const { step } = steps;
  // Shared by the steps that ask for a code. The profile step doesn't get it, because the account
  // exists by then and there is no form to go back to.
  const back = <Button onClick={steps.toForm}>{t('signupConvert.back')}</Button>;
  // The person isn't handed over through `onAuth` yet, so the step gets the token as a header of
  // its own. An empty name keeps the one that the account has.
  if (step.at === 'profile') {
    const { token, user, displayName } = step;
    return (
      <ProfileStep
        apiRoot={apiBase()}
        headers={{ Authorization: `Bearer ${token}` }}
        displayName={displayName}
        handle={null}
        // Nobody has chosen a language for a new account yet: the person goes on in the one that they read here.
        onDone={({ name }) => onAuth(token, { ...user, locale: null, displayName: name || user.displayName })}
      />
    );
  }
  // `endReset` is told whether the password was really changed: true when leaving from `done`,
  // false when leaving from `ask` or `code`.
  if (step.at === 'reset') {
    const { phase } = step;
    return (
      <PasswordReset
        phase={phase}
        email={steps.email}
        onEmail={(email) => steps.typeEmail(email, false)}
        onPhase={steps.showReset}
        onEnd={() => steps.endReset(phase === 'done')}
      />
    );
  }
  // The phone channel does the sending and checking here, so there is neither an address nor a
  // token to confirm one with.
  if (step.at === 'phone') {
    return (
      <VerifyEmailStep
        byText
        email={''}
        locale={locale}
        token={null}
        verifyToken={null}
        signIn={steps.phoneChannel(step)}
      >
        {back}
      </VerifyEmailStep>
    );
  }
  // Can't be reached from `AuthScreen`, which draws the form itself; it narrows the type, so that
  // below the step is `verify` or `code`, both with an address.
  if (step.at === 'form') return null;
  // Set while an address is being confirmed, null while a code signs somebody in. The `key` below
  // starts the step afresh, without the old digits, when the address or the token changes. Another
  // address can be given when signing in by code or right after signing up; after a refused log-in
  // there is no `token`, and the choice is left out.
  const pending = step.at === 'verify' ? step : null;
  return (
    <VerifyEmailStep
      key={`${step.email} ${pending?.verifyToken}`}
      email={step.email}
      locale={locale}
      token={pending?.token ?? null}
      verifyToken={pending?.verifyToken ?? null}
      refreshVerifyToken={() => steps.refreshVerifyToken(step.email)}
      onVerified={() => pending && steps.confirmed(pending)}
      signIn={step.at === 'code' ? steps.signInChannel(step) : undefined}
    >
      {(!pending || pending.token) && <ChangeEmailInline email={step.email} onChange={steps.changeEmail} />}
      {back}
    </VerifyEmailStep>
  );
}

/** From the desktop program. */
function BrowserWay({ provider }: { provider: ReturnType<typeof useProviderSignIn> }): ReactNode {
  const { t } = useTranslation();
  // `busy` holds something while the browser is being waited for. An answer from there may never
  // come, so a button to give up stands beside the waiting one.
  const isWaiting = provider.busy !== null;
  return (
    <div className="au-providers">
      <Button
        look="outline"
        busy={isWaiting}
        testId="sign-in-with-browser"
        onClick={() => provider.pick('google')}
      >
        {t(isWaiting ? 'signIn.waitingForBrowser' : 'signIn.withBrowser')}
      </Button>
      {isWaiting && <Button onClick={provider.cancel}>{t('common.cancel')}</Button>}
    </div>
  );
}

interface StepFrameProps {
  step: SignInStep;
  isSignup: boolean;
  showcase: ReactNode;
  onClose?(): void;
  children: ReactNode;
}

/**
 * Puts the same content into a dialog when `onClose` is given and into a page of its own
 * otherwise, and moves the focus as the steps change.
 */
function StepFrame({ step, isSignup, showcase, onClose, children }: StepFrameProps): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  const content = useRef<HTMLDivElement>(null);
  // The phases of a reset count as places of their own, so going from `reset ask` to `reset code`
  // moves the focus again. A new address within `verify` keeps the place, and the focus is left
  // alone.
  const place = step.at === 'reset' ? `${step.at} ${step.phase}` : step.at;
  // The dialog comes while somebody is writing: what they write is no address, and their Enter sends none.
  const isUnasked = useRef(onClose !== undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step begins at its first field.
  useEffect(() => {
    // A dialog skips this at its first step only: the flag is lowered right after, so the steps
    // that the person reaches by their own doing focus their first field like those of a page.
    if (!isUnasked.current) content.current?.querySelector<HTMLElement>('[data-autofocus]')?.focus();
    isUnasked.current = false;
  }, [place]);
  // How far a step lies from the form: 1 for the form, 3 for the profile, 2 for the codes and the
  // reset between them.
  const depth = step.at === 'form' ? 1 : step.at === 'profile' ? 3 : 2;
  const { title, body } = wordsOf(step, isSignup);
  // `EmailSentence` fills in `{email}`, so a sentence about a phone has its `{phone}` renamed
  // first and then gets the number in that place. Steps with neither an address nor a number pass
  // an empty text.
  const sentence = body && (
    <EmailSentence
      sentence={t(body).replace('{phone}', '{email}')}
      email={step.at === 'phone' ? step.e164 : 'email' in step ? step.email : ''}
    />
  );
  const inside = (
    <div ref={content} className="as-content">
      {children}
    </div>
  );
  // The form has words of its own here, about signing in again; later steps use the same title and
  // sentence as the page does.
  if (onClose) {
    return (
      <QuietDialog
        title={t(step.at === 'form' ? 'account.signInAgainTitle' : title, { brand: name })}
        subtitle={step.at === 'form' ? t('account.signInAgainBody') : sentence}
        testId="sign-in-again"
        width={420}
        isUnasked
        onClose={onClose}
      >
        <AuthStep key={place} depth={depth}>
          {inside}
        </AuthStep>
      </QuietDialog>
    );
  }
  return (
    <AuthPage step={place} depth={depth} testId="signed-out" showcase={showcase}>
      <header className="as-head">
        <GateTitle>{t(title, { brand: name })}</GateTitle>
        {sentence && <GateSubtitle>{sentence}</GateSubtitle>}
      </header>
      {inside}
    </AuthPage>
  );
}

/**
 * Gives keys of texts, not the texts, and the caller translates them. Without a `body` no sentence
 * is drawn, as on the form when no invitation is waiting.
 */
function wordsOf(step: SignInStep, isSignup: boolean): { title: string; body?: string } {
  switch (step.at) {
    case 'form':
      return {
        title: isSignup ? 'signIn.signUpTitle' : 'auth.title',
        body: pendingInvite() ? 'auth.invited' : undefined,
      };
    case 'verify':
      return { title: 'verify.title', body: 'signupConvert.codeBody' };
    case 'code':
      // `taken` is a sign-up whose address has an account already, so the words explain why a code
      // is asked for instead of simply announcing it.
      return step.why === 'taken'
        ? { title: 'signIn.takenTitle', body: 'signIn.takenBody' }
        : { title: 'signupConvert.codeTitle', body: 'signupConvert.codeBody' };
    case 'phone':
      return { title: 'signupConvert.codeTitle', body: 'signIn.phoneBody' };
    case 'profile':
      return { title: 'profileStep.title', body: 'profileStep.body' };
    case 'reset':
      // Builds all three entries and picks one by phase, so a new phase needs an entry here.
      return {
        ask: { title: 'signIn.forgotTitle', body: 'signIn.forgotBody' },
        code: { title: 'signIn.newPasswordTitle', body: 'signIn.newPasswordBody' },
        done: { title: 'signIn.passwordChangedTitle', body: 'signIn.passwordChangedBody' },
      }[step.phase];
  }
}

/** Whose account has just been made; null at every other step. */
function newcomerAt(step: SignInStep): string | null {
  if (step.at === 'profile') return step.user.id;
  // A `verify` step with a token comes from a sign-up and gives the id of its user. One without a
  // token comes from a log-in refused for an unconfirmed address; that account isn't new, so it
  // gives null.
  return step.at === 'verify' && step.token ? (step.user?.id ?? null) : null;
}

/** The link in a mail leads straight to the new password. */
function stepIn(pathname: string): SignInStep {
  // `/reset-password?token=old` opens at the code, while `/reset-password` alone first asks for
  // the address. Any other path begins at the form.
  if (pathname !== '/reset-password') return { at: 'form' };
  return { at: 'reset', phase: addressQuery().has('token') ? 'code' : 'ask' };
}

/** Undefined when the address names none, or one that leads elsewhere. */
function nextPath(): string | undefined {
  const next = addressQuery().get('next');
  // A `next` in the address is only ever used after passing through `sameSitePath`, so a link
  // can't send somebody elsewhere once they are in.
  return next === null ? undefined : sameSitePath(next);
}
