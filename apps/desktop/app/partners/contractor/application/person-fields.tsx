// Who applies, and how they are reached.
import type { ReactNode } from 'react';
import { FormField } from '../../../core/form/form-field.tsx';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { CountrySelect } from '../../form/country-select.tsx';
import { PhoneFormField } from '../../form/phone-form-field.tsx';
import { CALLED_COUNTRIES } from '../../form/stored-phone.ts';
import { TextField } from '../../form/text-field.tsx';
import type { ApplicationDraft } from './application-draft.ts';
import type { EntryKey } from './missing-entries.ts';
import { occupationCopy } from './occupation-copy.ts';

export interface ApplicationPartProps {
  draft: ApplicationDraft;
  onChange(part: Partial<ApplicationDraft>): void;
  /** To be marked. */
  isMissing(key: EntryKey): boolean;
}

export function PersonFields({ draft, onChange, isMissing }: ApplicationPartProps): ReactNode {
  const { t } = useTranslation();
  const { type, phone } = draft;
  const occupation = occupationCopy(type, t);
  return (
    <>
      <div className="pk-wide">
        <Segments
          name={t('contractor.form.type')}
          options={[
            { id: 'INDIVIDUAL', label: t('contractor.form.typePerson') },
            { id: 'ORGANIZATION', label: t('contractor.form.typeBusiness') },
          ]}
          chosen={type}
          onChoose={(chosen) => onChange({ type: chosen })}
        />
      </div>
      {type === 'ORGANIZATION' && (
        <TextField
          required
          label={t('contractor.form.orgName')}
          invalid={isMissing('orgName')}
          input={{ autoComplete: 'organization' }}
          value={draft.orgName}
          onChange={(orgName) => onChange({ orgName })}
        />
      )}
      <TextField
        required
        label={occupation.label}
        hint={occupation.hint}
        invalid={isMissing('occupation')}
        value={draft.occupation}
        onChange={(text) => onChange({ occupation: text })}
      />
      <TextField
        required
        label={t('contractor.form.email')}
        invalid={isMissing('contactEmail')}
        input={{ type: 'email', autoComplete: 'email', dir: 'ltr' }}
        value={draft.contactEmail}
        onChange={(contactEmail) => onChange({ contactEmail })}
      />
      <FormField required label={t('contractor.form.country')} invalid={isMissing('country')}>
        {(field) => (
          <CountrySelect
            {...field}
            value={draft.country}
            onChange={(country) => {
              const isCalledFirst = !phone.number && CALLED_COUNTRIES.includes(country);
              onChange({ country, ...(isCalledFirst && { phone: { country, number: '' } }) });
            }}
          />
        )}
      </FormField>
      <PhoneFormField
        required
        label={t('contractor.form.phone')}
        countryLabel={t('contractor.form.phoneCountry')}
        invalid={isMissing('contactPhone')}
        phone={phone}
        onChange={(next) => onChange({ phone: next })}
      />
      <TextField
        required
        label={t('contractor.form.address')}
        invalid={isMissing('address')}
        rows={2}
        input={{ autoComplete: 'street-address' }}
        value={draft.address}
        onChange={(address) => onChange({ address })}
      />
    </>
  );
}
