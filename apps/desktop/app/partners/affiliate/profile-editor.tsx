// How a partner is reached. They keep it up to date by themselves.
import { type ReactNode, useState } from 'react';
import type { AffiliatePartner, AffiliateProfile } from '#shared/service/partners/affiliates.ts';
import { EMAIL_SHAPE } from '../../accounts/frame/email-shape.ts';
import { useAskBeforeLeaving } from '../../core/form/ask-before-leaving.ts';
import { FormField } from '../../core/form/form-field.tsx';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { ask } from '../../core/service/ask.ts';
import { useAction } from '../../core/service/use-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { CountrySelect } from '../form/country-select.tsx';
import { TextField } from '../form/text-field.tsx';
import { partnerRequest } from '../kit/requests.ts';
import { responsibleLabel } from './application-request.ts';

export interface ProfileEditorProps {
  partner: AffiliatePartner;
  /** Nothing can be changed any more. */
  isReadOnly: boolean;
  /** Reads the partner's record anew. */
  onSaved(): Promise<void>;
}

type ProfileDraft = Required<AffiliateProfile>;

export function ProfileEditor({ partner, isReadOnly, onSaved }: ProfileEditorProps): ReactNode {
  const { t } = useTranslation();
  const [typed, setTyped] = useState<Partial<ProfileDraft>>({});
  useAskBeforeLeaving(Object.keys(typed).length > 0);
  const draft = draftOf(partner, typed);
  const fieldOf = (name: keyof ProfileDraft) => ({
    value: draft[name],
    onChange: (text: string) => setTyped((now) => ({ ...now, [name]: text })),
  });

  const saving = useAction(
    'save an affiliate’s profile',
    async () => {
      const sent = typed;
      // The whole profile is sent. What wasn't changed here may be another one by now.
      const now = (await ask('GET /affiliate/me', {}, partnerRequest)).partner ?? partner;
      const body = profileUpdate(draftOf(now, sent), now);
      await ask('PATCH /affiliate/me', {}, { ...partnerRequest, body });
      setTyped((now) => withoutSent(now, { taxId: sent.taxId }));
      showToast(t('affiliate.profile.updatedToast'), { kind: 'success' });
      await onSaved();
      // What was typed meanwhile stays.
      setTyped((now) => withoutSent(now, sent));
    },
    apiErr,
    { inNotice: true },
  );
  const save = (): void => {
    const problem = profileProblem(draft);
    if (problem) showToast(t(problem), { kind: 'error' });
    else void saving.run();
  };

  return (
    <form
      className="pk-sections"
      noValidate
      aria-label={t('affiliate.profile.title')}
      onSubmit={(event) => {
        event.preventDefault();
        save();
      }}
    >
      <fieldset disabled={isReadOnly}>
        <section className="pk-form">
          {partner.type === 'ORGANIZATION' && (
            <TextField wide label={t('affiliate.form.orgName')} {...fieldOf('orgName')} />
          )}
          <TextField label={responsibleLabel(partner.type, t)} {...fieldOf('responsiblePerson')} />
          <TextField
            label={t('affiliate.form.email')}
            input={{ type: 'email', autoComplete: 'email', dir: 'ltr' }}
            {...fieldOf('contactEmail')}
          />
          <TextField
            label={t('affiliate.form.phone')}
            input={{ type: 'tel', autoComplete: 'tel', dir: 'ltr' }}
            {...fieldOf('contactPhone')}
          />
          <FormField label={t('affiliate.form.country')}>
            {(field) => (
              <CountrySelect
                {...field}
                empty={t('affiliate.form.countryPlaceholder')}
                {...fieldOf('country')}
              />
            )}
          </FormField>
          <TextField label={t('affiliate.form.address')} rows={2} {...fieldOf('address')} />
          <TextField
            label={t('affiliate.profile.newTaxId')}
            hint={partner.taxIdEnd ? t('affiliate.form.taxIdKept', { end: partner.taxIdEnd }) : undefined}
            {...fieldOf('taxId')}
          />
        </section>
      </fieldset>
      {!isReadOnly && (
        <Button type="submit" look="primary" busy={saving.isBusy}>
          {t('affiliate.profile.save')}
        </Button>
      )}
    </form>
  );
}

function draftOf(partner: AffiliatePartner, typed: Partial<ProfileDraft>): ProfileDraft {
  return { ...partner, orgName: partner.orgName ?? '', taxId: '', ...typed };
}

/** The text for the first entry that can't be as it is. */
export function profileProblem(draft: Omit<AffiliateProfile, 'orgName' | 'taxId'>): string | null {
  if (!EMAIL_SHAPE.test(draft.contactEmail.trim())) return 'affiliate.validation.email';
  if (!/\p{L}/u.test(draft.responsiblePerson)) return 'affiliate.validation.rep';
  if (!draft.country.trim()) return 'affiliate.validation.country';
  return draft.address.trim() ? null : 'affiliate.validation.address';
}

/** The tax number is known by its end alone, and sent only to be another one. */
export function profileUpdate(draft: ProfileDraft, { type }: Pick<AffiliatePartner, 'type'>): AffiliateProfile {
  const taxId = draft.taxId.trim();
  return {
    country: draft.country.trim(),
    address: draft.address.trim(),
    responsiblePerson: draft.responsiblePerson.trim(),
    contactEmail: draft.contactEmail.trim(),
    contactPhone: draft.contactPhone.trim(),
    ...(type === 'ORGANIZATION' && { orgName: draft.orgName.trim() }),
    ...(taxId && { taxId }),
  };
}

function withoutSent(now: Partial<ProfileDraft>, sent: Partial<ProfileDraft>): Partial<ProfileDraft> {
  const left = Object.entries(now).filter(([name, text]) => sent[name as keyof ProfileDraft] !== text);
  return Object.fromEntries(left);
}
