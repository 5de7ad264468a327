import { type ReactNode, useMemo } from 'react';
import type { FieldProps } from '../../core/form/form-field.tsx';
import { countriesIn } from '../../core/words/countries.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { COUNTRIES } from '../kit/countries.ts';

export interface CountrySelectProps extends Partial<FieldProps> {
  /** A country's code, or nothing. */
  value: string;
  onChange(code: string): void;
  /** What stands there before a choice. */
  empty?: string;
}

const ALL = COUNTRIES.map(({ code }) => code);

export function CountrySelect({ value, onChange, empty = '—', ...field }: CountrySelectProps): ReactNode {
  const { locale } = useTranslation();
  const countries = useMemo(() => countriesIn(locale, ALL), [locale]);
  return (
    <select
      {...field}
      className="ds-field"
      autoComplete="country"
      value={value}
      onChange={({ target }) => onChange(target.value)}
    >
      <option value="">{empty}</option>
      {countries.map(({ code, name }) => (
        <option key={code} value={code}>
          {name}
        </option>
      ))}
    </select>
  );
}
