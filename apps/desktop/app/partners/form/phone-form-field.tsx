// A phone number in a form, with its country before it.
import type { ReactNode } from 'react';
import { PhoneField } from '../../accounts/phone/phone-field.tsx';
import { FormField, type FormFieldProps } from '../../core/form/form-field.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { CALLED_COUNTRIES, type Phone } from './stored-phone.ts';

export interface PhoneFormFieldProps extends Omit<FormFieldProps, 'children'> {
  /** For whoever only hears the list of countries. */
  countryLabel: string;
  phone: Phone;
  onChange(phone: Phone): void;
}

export function PhoneFormField({ countryLabel, phone, onChange, ...field }: PhoneFormFieldProps): ReactNode {
  const { locale } = useTranslation();
  // One key may change the country and the number, with a call for each.
  let next = phone;
  const change = (part: Partial<Phone>): void => onChange((next = { ...next, ...part }));
  return (
    <FormField {...field}>
      {({ id, 'aria-describedby': describedBy }) => (
        <PhoneField
          id={id}
          describedBy={describedBy}
          countries={CALLED_COUNTRIES}
          locale={locale}
          country={phone.country}
          countryLabel={countryLabel}
          value={phone.number}
          bad={field.invalid ?? false}
          onCountry={(country) => change({ country })}
          onValue={(number) => change({ number })}
        />
      )}
    </FormField>
  );
}
