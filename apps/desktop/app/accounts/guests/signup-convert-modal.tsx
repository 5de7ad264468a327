// Turns a guest into an account where they are, so that nothing they made is lost.
import { type FormEvent, type ReactNode, type Ref, Suspense, useEffect, useId, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietField, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ChangeEmailInline } from '../codes/change-email-inline.tsx';
import { CodeForm } from '../codes/code-form.tsx';
import { suggestEmailCorrection } from '../codes/email-typos.ts';
import { OpenInboxButton } from '../codes/open-inbox-button.tsx';
import { ResendButton } from '../codes/resend-button.tsx';
import { HandoffOffer } from '../elsewhere/handoff-offer.tsx';
import { AuthStep } from '../frame/auth-page.tsx';
import { BenefitList } from '../frame/benefit-list.tsx';
import { ConsentLine } from '../frame/consent-line.tsx';
import { OrDivider, offeredProviders, ProviderButtons } from '../frame/provider-buttons.tsx';
import { EmailSentence } from '../frame/with-email.tsx';
import { fetchPhoneConfig, PHONE_OFF } from '../phone/phone-requests.ts';
import { useProviderSignIn } from '../providers/use-provider-sign-in.ts';
import { FormProblem } from '../sign-in/auth-form.tsx';
import { looksAutofilled } from '../sign-in/use-auth-attempt.ts';
import {
  type Conversion,
  type ConversionEnds,
  type ConversionMode,
  useConversion,
} from './conversion-steps.ts';

/**
 * The callbacks of ConversionEnds go to useConversion untouched; the other props shape the dialog.
 */
export interface SignupConvertModalProps extends ConversionEnds {
  mode: ConversionMode;
  /** What the guest wanted when they were asked, as the dialog has words for it: "publish". */
  moment: string;
  /** There is no way on without an account. */
  mandatory?: boolean;
  /** It comes up by itself. */
  isUnasked?: boolean;
  /** The person still has the keyboard somewhere else. */
  leavesKeyboard?: boolean;
  /** Gets what stands in the dialog. */
  inside?: Ref<HTMLDivElement>;
  onClose(): void;
}

/**
 * Imported on demand. Until it is there, the Suspense in FormPhase shows an empty waiting box.
 */
const PhoneForm = lazyNamed(() => import('../phone/phone-form.tsx'), 'PhoneForm');

/**
 * Keeps the conversion's state above both phases and shows one of them at a time. AuthStep is
 * keyed by the phase, so going from form to code and back mounts its content anew: what must
 * survive that belongs in useConversion, not in FormPhase or CodePhase.
 */
export function SignupConvertModal(props: SignupConvertModalProps): ReactNode {
  // What is left in options is the mode and the callbacks, which is what useConversion needs
  // besides the entry.
  const { moment, mandatory, isUnasked, leavesKeyboard, inside, onClose, ...options } = props;
  const { t } = useTranslation();
  // Only "save" has an entry of its own. Any other moment, such as "publish", is counted as
  // "app_gate".
  const steps = useConversion({ ...options, entry: moment === 'save' ? 'save' : 'app_gate' });
  const { phase, mode, email, phone } = steps;
  const isCode = phase === 'code';
  // Used in the form phase only. In the code phase the subtitle names where the code went: the
  // phone number if there is one, else the address.
  const words = mode === 'login' ? 'signupConvert.loginBody' : 'signupConvert.body';
  return (
    <QuietDialog
      title={isCode ? t('signupConvert.codeTitle') : t(`signupConvert.title.${moment}`)}
      subtitle={
        isCode ? (
          <EmailSentence sentence={t('signupConvert.codeBody')} email={phone?.e164 ?? email} />
        ) : (
          t(words)
        )
      }
      testId="sign-up"
      width={420}
      dismissible={!mandatory}
      isUnasked={isUnasked}
      leavesKeyboard={leavesKeyboard}
      onClose={onClose}
    >
      <div ref={inside}>
        <AuthStep key={phase} depth={isCode ? 2 : 1}>
          {isCode ? <CodePhase steps={steps} /> : <FormPhase steps={steps} />}
        </AuthStep>
      </div>
    </QuietDialog>
  );
}

/**
 * Offers the ways in: another device, a provider, a phone number or an email address. They share
 * steps.problem and the attempt, and each success ends in the state or the callbacks of
 * useConversion.
 */
function FormPhase({ steps }: { steps: Conversion }): ReactNode {
  const { t } = useTranslation();
  const { mode, busy, noAccount } = steps;
  // Phones count as off until the configuration has arrived, so the choice between phone and email
  // appears only after that.
  const [phones, setPhones] = useState(PHONE_OFF);
  // Local to this phase: whoever comes back from the code starts at the email form again.
  const [usesPhone, setUsesPhone] = useState(false);
  // Runs once for each mount. The void makes the effect return undefined, because React would take
  // a returned promise for a cleanup function.
  useEffect(() => void fetchPhoneConfig(apiBase()).then(setPhones), []);
  // A provider sign-in doesn't pass through submitEmail, so it gets saveFirst itself. Its result
  // goes to takeProvider, and its errors land in the same problem text that the forms show.
  const providers = useProviderSignIn({
    attempt: steps.attempt,
    saveFirst: steps.saveFirst,
    oneTap: true,
    authToken: getAuthToken(),
    mode: mode === 'login' ? 'signin' : 'signup',
    next: location.pathname + location.search,
    onError: steps.setProblem,
    onResult: steps.takeProvider,
  });
  const isSignup = mode === 'signup';
  // Both forms show the same problem text, so a message about the address would otherwise reappear
  // above the phone form.
  const chooseForm = () => {
    steps.setProblem('');
    setUsesPhone(!usesPhone);
  };
  // Names the form to change to, not the one that is open: while the phone form shows, this is
  // "email".
  const to = usesPhone ? 'email' : 'phone';
  // Undefined takes the choice away. If no provider is offered either, the divider goes too.
  const alt = phones.enabled ? ({ to, onPick: chooseForm } as const) : undefined;
  return (
    <>
      {isSignup && <BenefitList />}
      <HandoffOffer
        attempt={steps.attempt}
        isGuest
        terms={isSignup}
        next={location.pathname + location.search}
      />
      <ProviderButtons busy={providers.busy} disabled={busy} onPick={providers.pick} alt={alt} />
      {(alt || offeredProviders().length > 0) && <OrDivider />}
      {usesPhone ? (
        <Suspense fallback={<div className="sc-wait" />}>
          <FormProblem text={steps.problem} />
          <PhoneForm config={phones} token={getAuthToken()} onStep={steps.phoneStep} onSent={steps.phoneSent} />
        </Suspense>
      ) : (
        <EmailForm steps={steps} />
      )}
      <div className="cd-others">
        <Button
          disabled={busy}
          look={noAccount ? 'outline' : 'plain'}
          testId="sign-up-mode"
          onClick={() => steps.setMode(isSignup ? 'login' : 'signup')}
        >
          {t(isSignup ? 'signupConvert.toLogin' : 'signupConvert.toSignup')}
        </Button>
      </div>
      {isSignup && <ConsentLine className="au-small" />}
    </>
  );
}

/**
 * The address itself lives in useConversion, so it is still there after a visit to the phone form
 * or the code phase.
 */
function EmailForm({ steps }: { steps: Conversion }): ReactNode {
  const { t } = useTranslation();
  // noAccount has its own sentence, which takes the place of problem in the alert below the field.
  const { email, noAccount, problem, busy } = steps;
  // The second id ties the alert to the field through aria-describedby.
  const [fieldId, problemId] = [useId(), useId()];
  // Worked out anew from the address at each render. Picking the suggestion passes false for
  // autofill, which leaves an earlier autofill mark standing.
  const meant = suggestEmailCorrection(email);
  const submit = (event: FormEvent): void => {
    // Without this the browser would submit the form itself and load a page. The form is
    // noValidate, so the check of the address is left to submitEmail.
    event.preventDefault();
    void steps.submitEmail();
  };
  return (
    <form className="cd-form" onSubmit={submit} noValidate>
      <QuietField label={t('auth.email')} htmlFor={fieldId}>
        <input
          id={fieldId}
          type="email"
          dir="ltr"
          autoComplete="email"
          className={quietInputClass}
          data-autofocus=""
          value={email}
          readOnly={busy}
          aria-invalid={problem || noAccount ? true : undefined}
          aria-describedby={problemId}
          onChange={({ target, nativeEvent }) => {
            const { inputType } = nativeEvent as InputEvent;
            // `email` is still the value from before this change, so old and new can be compared
            // along with the kind of input.
            steps.typeEmail(target.value, looksAutofilled(inputType, email, target.value));
          }}
        />
        {meant && (
          <button type="button" className="cd-link" onClick={() => steps.typeEmail(meant, false)}>
            {t('auth.didYouMean', { email: meant })}
          </button>
        )}
      </QuietField>
      <p id={problemId} role="alert" className="cd-problem">
        {noAccount ? t('auth.changeEmail.noAccount') : problem}
      </p>
      <Button type="submit" look="primary" busy={busy} testId="sign-up-continue">
        {t('signupConvert.continue')}
      </Button>
    </form>
  );
}

/**
 * Opening the inbox and changing the address are offered only for a mailed code. ChangeEmailInline
 * is keyed by the address, so after a successful change it starts afresh with the new one. Sending
 * again and going back are there for both.
 */
function CodePhase({ steps }: { steps: Conversion }): ReactNode {
  const { t } = useTranslation();
  // resendIn counts the seconds until another code may be asked for; at 0 resendCode goes ahead.
  const { email, phone, code, problem, busy, resendIn } = steps;
  return (
    <>
      <CodeForm
        code={code}
        onCode={steps.setCode}
        onSubmit={() => void steps.submitCode()}
        busy={busy}
        problem={problem}
      />
      {!phone && <OpenInboxButton email={email} />}
      {!phone && <ChangeEmailInline key={email} email={email} onChange={steps.changeEmail} disabled={busy} />}
      <div className="cd-others">
        <ResendButton wait={resendIn} disabled={busy} onResend={() => void steps.resendCode()} />
        <Button disabled={busy} onClick={steps.backToForm}>
          {t('signupConvert.back')}
        </Button>
      </div>
    </>
  );
}
