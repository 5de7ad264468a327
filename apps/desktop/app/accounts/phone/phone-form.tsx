// Takes a phone number and has a code sent to it. The number is written the way its country does while it is typed.
import { ChevronDown } from 'lucide-react';
import {
  type ChangeEvent,
  type FormEvent,
  type ReactNode,
  useEffect,
  useId,
  useMemo,
  useRef,
  useState,
} from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { apiBase } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { countryOptions, dialCodeOf, e164If, flagOf, formatAsTyped } from './phone-numbers.ts';
import { type PhoneConfig, sendPhoneCode } from './phone-requests.ts';
import '../codes/codes.css';
import './phone.css';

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
  const [country, setCountry] = useState(config.defaultCountry);
  const [number, setNumber] = useState('');
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  const isSending = useRef(false);
  const [fieldId, problemId] = [useId(), useId()];
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);
  const countries = useMemo(() => countryOptions(config.countries, locale), [config.countries, locale]);

  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isSending.current) return;
    setProblem('');
    const phone = e164If(number, country);
    if (!phone) {
      onStep({ error: 'invalid_phone' });
      return setProblem(t('phoneSignIn.errors.invalid'));
    }
    isSending.current = true;
    setBusy(true);
    onStep('submit');
    const sent = await sendPhoneCode(apiBase(), phone, country, locale, token);
    isSending.current = false;
    setBusy(false);
    if (sent.ok) return onSent({ e164: sent.e164, country });
    onStep({ error: sent.problem.split('.').at(-1)! });
    setProblem(t(sent.problem));
  };
  const type = ({ target }: ChangeEvent<HTMLInputElement>): void => {
    const { value, selectionStart } = target;
    const isAppended = value.length > number.length && selectionStart === value.length;
    setNumber(isAppended ? formatAsTyped(value, country) : value);
    setProblem('');
  };

  return (
    <form className="cd-form" onSubmit={(event) => void submit(event)} noValidate>
      <QuietField label={t('phoneSignIn.number')} htmlFor={fieldId}>
        <div className="ph-number" dir="ltr">
          <span className="ph-country">
            <span aria-hidden="true">
              {flagOf(country)} {dialCodeOf(country)}
            </span>
            <ChevronDown size={14} aria-hidden="true" />
            <select
              aria-label={t('phoneSignIn.country')}
              value={country}
              disabled={isBusy}
              onChange={({ target }) => {
                setCountry(target.value);
                setNumber(formatAsTyped(number, target.value));
              }}
            >
              {countries.map(({ code, label }) => (
                <option key={code} value={code}>
                  {label}
                </option>
              ))}
            </select>
          </span>
          <input
            ref={field}
            id={fieldId}
            type="tel"
            autoComplete="tel-national"
            className={quietInputClass}
            data-autofocus=""
            value={number}
            readOnly={isBusy}
            aria-invalid={problem ? true : undefined}
            aria-describedby={problemId}
            onChange={type}
          />
        </div>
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
