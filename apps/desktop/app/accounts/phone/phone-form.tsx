// Takes a phone number and has a code sent to it. The number is written the way its country does while it is typed.
import { type FormEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietField } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { apiBase } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PhoneField } from './phone-field.tsx';
import { e164If } from './phone-numbers.ts';
import { type PhoneConfig, sendPhoneCode } from './phone-requests.ts';
import '../codes/codes.css';

export interface PhoneFormProps {
  config: PhoneConfig;
  /** A guest's, whose work comes along. */
  token?: string | null;
  /** For the funnel: `phoneFunnelError` has its word for an error. */
  onStep(step: 'submit' | { error: string }): void;
  /** The code is on its way. */
  onSent(sent: { e164: string; country: string }): void;
}

export function PhoneForm({ config, token = null, onStep, onSent }: PhoneFormProps): ReactNode {
  const { t, locale } = useTranslation();
  // The configuration gives just the first value; a later change of `defaultCountry` doesn't move
  // the choice.
  const [country, setCountry] = useState(config.defaultCountry);
  const [number, setNumber] = useState('');
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  // A ref changes at once, whereas `isBusy` changes with the next render. Two submits in quick
  // succession could both see `isBusy` as false and have two codes sent.
  const isSending = useRef(false);
  const [fieldId, problemId] = [useId(), useId()];
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);

  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isSending.current) return;
    setProblem('');
    // Null for a number that is incomplete or has another country's code. It is turned down here,
    // without a request and before the funnel hears of a "submit".
    const phone = e164If(number, country);
    if (!phone) {
      onStep({ error: 'invalid_phone' });
      return setProblem(t('phoneSignIn.errors.invalid'));
    }
    isSending.current = true;
    setBusy(true);
    onStep('submit');
    // This never rejects, so the two lines below it run after a failure as well, and the form
    // can't stay locked.
    const sent = await sendPhoneCode(apiBase(), phone, country, locale, token);
    isSending.current = false;
    setBusy(false);
    // Passes on the number as the service answered it, not `phone`, since the check of the code
    // must name it that way.
    if (sent.ok) return onSent({ e164: sent.e164, country });
    // The last part of the text's key serves as the error: "phoneSignIn.errors.network" is
    // reported as "network", which `phoneFunnelError` knows.
    onStep({ error: sent.problem.split('.').at(-1)! });
    setProblem(t(sent.problem));
  };
  return (
    <form className="cd-form" onSubmit={(event) => void submit(event)} noValidate>
      <QuietField label={t('phoneSignIn.number')} htmlFor={fieldId}>
        <PhoneField
          ref={field}
          id={fieldId}
          describedBy={problemId}
          countries={config.countries}
          locale={locale}
          country={country}
          value={number}
          bad={problem !== ''}
          busy={isBusy}
          countryLabel={t('phoneSignIn.country')}
          onCountry={setCountry}
          onValue={(value) => {
            setNumber(value);
            // An edit takes back the complaint about the former number. Picking a country does so
            // too, because the field then calls `onValue` as well.
            setProblem('');
          }}
        />
      </QuietField>
      <p id={problemId} role="alert" className="cd-problem">
        {problem}
      </p>
      <Button type="submit" look="primary" busy={isBusy} testId="phone-submit">
        {t('phoneSignIn.sendCode')}
      </Button>
    </form>
  );
}
