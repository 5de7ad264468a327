// The field for a phone number, with its country before it. The number is written the way its country does while it is typed.
import { ChevronDown } from 'lucide-react';
import { type ChangeEvent, type ReactNode, type Ref, useMemo } from 'react';
import { quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { countryAfterTyping, countryOptions, dialCodeOf, flagOf, formatAsTyped } from './phone-numbers.ts';
import './phone.css';

export interface PhoneFieldProps {
  /** The number's input. */
  ref?: Ref<HTMLInputElement>;
  id?: string;
  describedBy?: string;
  /** Whose numbers are taken. */
  countries: readonly string[];
  locale: string;
  country: string;
  value: string;
  /**
   * Marks the input as invalid for assistive technology; the text that says why is the parent's,
   * named by `describedBy`.
   */
  bad: boolean;
  busy?: boolean;
  countryLabel: string;
  /** Where no label names its `id`. */
  numberLabel?: string;
  /**
   * May be called just before `onValue` in the same event, so the parent has to take both.
   */
  onCountry(country: string): void;
  onValue(value: string): void;
  onBlur?(): void;
}

export function PhoneField(props: PhoneFieldProps): ReactNode {
  const { countries, locale, country, value, busy, onCountry, onValue } = props;
  // Naming and sorting the countries is repeated when `countries` is another array, even one with
  // the same codes, so the parent should pass a stable one.
  const options = useMemo(() => countryOptions(countries, locale), [countries, locale]);
  const type = ({ target }: ChangeEvent<HTMLInputElement>): void => {
    const typed = target.value;
    // With "US" chosen, typing "+49" gives "DE" if Germany is among the countries; a number
    // without "+" or "00" leaves the choice alone.
    const next = countryAfterTyping(typed, country, countries);
    if (next !== country) onCountry(next);
    // Whoever corrects the middle of a number keeps the caret there.
    const isAppended = typed.length > value.length && target.selectionStart === typed.length;
    // Formats with `next`, because `country` keeps its old value until the next render. For "US",
    // a "1" added to "(415) 555-267" gives "(415) 555-2671". A deletion makes the text shorter and
    // is passed on as it is, or the formatting could put back the very character that was removed.
    onValue(isAppended ? formatAsTyped(typed, next) : typed);
  };
  return (
    <div className="ph-number" dir="ltr">
      <span className="ph-country">
        <span aria-hidden="true">
          {flagOf(country)} {dialCodeOf(country)}
        </span>
        <ChevronDown size={14} aria-hidden="true" />
        <select
          aria-label={props.countryLabel}
          value={country}
          disabled={busy}
          onChange={({ target }) => {
            onCountry(target.value);
            // The same digits are written anew in the way of the country just picked, which
            // `country` doesn't name yet.
            onValue(formatAsTyped(value, target.value));
          }}
        >
          {options.map(({ code, label }) => (
            <option key={code} value={code}>
              {label}
            </option>
          ))}
        </select>
      </span>
      <input
        ref={props.ref}
        id={props.id}
        type="tel"
        autoComplete="tel-national"
        className={quietInputClass}
        data-autofocus=""
        value={value}
        readOnly={busy}
        aria-label={props.numberLabel}
        aria-invalid={props.bad || undefined}
        aria-describedby={props.describedBy}
        onChange={type}
        onBlur={props.onBlur}
      />
    </div>
  );
}
