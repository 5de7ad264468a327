import type { ReactNode } from 'react';
import type { FieldProps } from '../../core/form/form-field.tsx';
import { COUNTRIES } from '../kit/countries.ts';

export interface CountrySelectProps extends Partial<FieldProps> {
  /** A country's code, or nothing. */
  value: string;
  onChange(code: string): void;
  /** What stands there before a choice. */
  empty?: string;
}

export function CountrySelect({ value, onChange, empty = '—', ...field }: CountrySelectProps): ReactNode {
  return (
    <select
      {...field}
      className="ds-field"
      autoComplete="country"
      value={value}
      onChange={({ target }) => onChange(target.value)}
    >
      <option value="">{empty}</option>
      {COUNTRIES.map(({ code, name }) => (
        <option key={code} value={code}>
          {name}
        </option>
      ))}
    </select>
  );
}
