// Who applies, and how they are reached.
import type { ReactNode } from 'react';
import { FormField } from '../../core/form/form-field.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { CountrySelect } from '../form/country-select.tsx';
import { PhoneFormField } from '../form/phone-form-field.tsx';
import { CALLED_COUNTRIES } from '../form/stored-phone.ts';
import { TextField } from '../form/text-field.tsx';
import { type ApplicationDraft, responsibleLabel } from './application-request.ts';

export interface ContactFieldsProps {
  draft: ApplicationDraft;
  onTyped(part: Partial<ApplicationDraft>): void;
}

export function ContactFields({ draft, onTyped }: ContactFieldsProps): ReactNode {
  const { t } = useTranslation();
  const { type, phone } = draft;
  const isOrganization = type === 'ORGANIZATION';
  return (
    <>
      {isOrganization && (
        <TextField
          required
          wide
          label={t('affiliate.form.orgName')}
          input={{ autoComplete: 'organization' }}
          value={draft.orgName}
          onChange={(orgName) => onTyped({ orgName })}
        />
      )}
      <TextField
        required
        label={responsibleLabel(type, t)}
        input={{ autoComplete: 'name' }}
        value={draft.responsiblePerson}
        onChange={(responsiblePerson) => onTyped({ responsiblePerson })}
      />
      {isOrganization && (
        <TextField
          label={t('affiliate.form.responsibleTitle')}
          input={{ autoComplete: 'organization-title' }}
          value={draft.responsiblePersonTitle}
          onChange={(responsiblePersonTitle) => onTyped({ responsiblePersonTitle })}
        />
      )}
      <TextField
        required
        label={t('affiliate.form.email')}
        input={{ type: 'email', autoComplete: 'email', dir: 'ltr' }}
        value={draft.contactEmail}
        onChange={(contactEmail) => onTyped({ contactEmail })}
      />
      <FormField required label={t('affiliate.form.country')}>
        {(field) => (
          <CountrySelect
            {...field}
            empty={t('affiliate.form.countryPlaceholder')}
            value={draft.country}
            onChange={(country) => {
              const isCalledThere = !phone.number && CALLED_COUNTRIES.includes(country);
              onTyped({ country, ...(isCalledThere && { phone: { country, number: '' } }) });
            }}
          />
        )}
      </FormField>
      <PhoneFormField
        label={t('affiliate.form.phone')}
        countryLabel={t('affiliate.form.phoneCountry')}
        phone={phone}
        onChange={(next) => onTyped({ phone: next })}
      />
      <TextField
        required
        label={t('affiliate.form.address')}
        rows={2}
        input={{ autoComplete: 'street-address' }}
        value={draft.address}
        onChange={(address) => onTyped({ address })}
      />
    </>
  );
}
