// Turns a guest into an account: an email address is enough, and all that they made comes along.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { reportSignupConfirmed, reportSignupConversion } from '../../../core/ads/conversions.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietDialog, QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { ApiError, NO_ANSWER } from '../../../core/service/api-client.ts';
import { setAuthToken } from '../../../core/session/auth-token.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { onConverted } from '../guests/became-account.ts';
import { type Converted, signInWithCode, signUpGuest } from '../guests/convert-guest.ts';
import { closeSignUpAsk, type SignUpAsk, signupMoment } from '../guests/sign-up-ask.ts';
import { CodeForm } from './code-form.tsx';
import { serviceWords } from './sign-in-form.tsx';
import './sign-in.css';

/**
 * One dialog with two steps, and `taken` decides between them. While it is null the address form
 * is shown: a new address converts the guest at once, and one that has an account is put into
 * `taken`, which brings up the code form. Both ways end in `finish`.
 */
export function SignupConvertModal({ ask }: { ask: SignUpAsk }): ReactNode {
  const { t } = useTranslation();
  /** The address has an account: its owner gets in with a code. */
  const [taken, setTaken] = useState<string | null>(null);
  // The token is set before `onConverted`, so that whatever this sets off finds the new one in
  // place.
  const finish = ({ token, user, pending, renames }: Converted): void => {
    setAuthToken(token);
    onConverted(user, pending, renames);
  };
  return (
    <QuietDialog
      title={taken ? t('signupConvert.codeTitle') : t(`signupConvert.title.${signupMoment(ask.reason)}`)}
      subtitle={taken ? t('signupConvert.codeBody', { email: taken }) : t('signupConvert.body')}
      testId="sign-up"
      width={420}
      dismissible={!ask.mandatory}
      onClose={closeSignUpAsk}
    >
      {taken ? (
        <>
          <CodeForm
            check={async (code) => {
              // A refused code rejects here, so nothing is reported and the guest stays a guest;
              // the rejection goes to `CodeForm`, which called this.
              const converted = await signInWithCode(taken, code);
              reportSignupConfirmed();
              finish(converted);
            }}
          />
          <div className="si-others">
            <Button onClick={() => setTaken(null)}>{t('signupConvert.otherAddress')}</Button>
          </div>
        </>
      ) : (
        <AddressForm
          onTaken={setTaken}
          onConverted={(converted) => {
            // This way reports a conversion and the way by code a confirmation, so a run through
            // the dialog reports one of the two.
            reportSignupConversion();
            finish(converted);
          }}
        />
      )}
    </QuietDialog>
  );
}

/**
 * Leaves both good outcomes to its parent and keeps only the failures, which it shows under the
 * field.
 */
function AddressForm(props: {
  onTaken(email: string): void;
  onConverted(converted: Converted): void;
}): ReactNode {
  const { t, locale } = useTranslation();
  const [email, setEmail] = useState('');
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [fieldId, problemId] = [useId(), useId()];

  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isBusy) return;
    const address = email.trim();
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address)) return setProblem(t('signupConvert.error.invalidEmail'));
    setProblem('');
    setBusy(true);
    try {
      const converted = await signUpGuest(address, locale);
      // An address with an account is a result, not an error. The trimmed address is handed up,
      // since the code step shows it and signs in with it. The parent then puts the code form in
      // this one's place, so busy needn't be cleared; coming back mounts a new form with an empty
      // field.
      if (converted === 'taken') props.onTaken(address);
      else props.onConverted(converted);
    } catch (error) {
      // Asked before the service's words, because a request without an answer has a text of its
      // own about the network.
      const isAway = error instanceof ApiError && error.status === NO_ANSWER;
      setProblem(
        isAway ? t('signupConvert.error.network') : (serviceWords(error) ?? t('auth.somethingWentWrong')),
      );
      setBusy(false);
    }
  };
  return (
    <form className="si-form" onSubmit={(event) => void submit(event)} noValidate>
      <QuietField label={t('auth.email')} htmlFor={fieldId}>
        <input
          id={fieldId}
          type="email"
          autoComplete="email"
          className={quietInputClass}
          data-autofocus=""
          value={email}
          aria-invalid={problem ? true : undefined}
          aria-describedby={problemId}
          onChange={(event) => setEmail(event.target.value)}
        />
      </QuietField>
      <p id={problemId} role="alert" className="si-problem">
        {problem}
      </p>
      <Button type="submit" look="primary" busy={isBusy} testId="sign-up-continue">
        {t('signupConvert.continue')}
      </Button>
      <p className="si-small">{t('signupConvert.terms')}</p>
    </form>
  );
}
