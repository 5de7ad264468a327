// The application of an ambassador: what they have in mind, and where people know them.
import { type ReactNode, useState } from 'react';
import {
  type AmbassadorApplication,
  AUDIENCE_SIZE_BANDS,
  type AudienceSizeBand,
} from '#shared/service/partners/ambassadors.ts';
import type { CurrentTerms } from '#shared/service/partners/applications.ts';
import { FormField } from '../../core/form/form-field.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { ask } from '../../core/service/ask.ts';
import { useAction } from '../../core/service/use-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { CountrySelect } from '../form/country-select.tsx';
import { SendBar } from '../form/send-bar.tsx';
import { SignSection } from '../form/sign-section.tsx';
import { signatureImageOf } from '../form/signature-field.tsx';
import { TermsText } from '../form/terms-text.tsx';
import { TextField } from '../form/text-field.tsx';
import { partnerRequest } from '../kit/requests.ts';
import { type ApplicationDraft, applicationRequest, draftOf, missingLabels } from './application-request.ts';
import { SOCIALS } from './socials.ts';

export interface ApplicationFormProps {
  /** The one that was sent back. */
  existing: AmbassadorApplication | null;
  terms: CurrentTerms;
  typed: Partial<ApplicationDraft>;
  onTyped(part: Partial<ApplicationDraft>): void;
  /** It has arrived: the portal goes on from there. */
  onSent(): void;
}

export function ApplicationForm({ existing, terms, typed, onTyped, onSent }: ApplicationFormProps): ReactNode {
  const { t } = useTranslation();
  const [isSent, setIsSent] = useState(false);
  const draft = draftOf(existing, typed);
  const missing = missingLabels(draft, t);

  const sending = useAction(
    'apply as an ambassador',
    async () => {
      const signatureImage = await signatureImageOf(draft.signatureName);
      const body = applicationRequest(draft, { applicationId: existing?.id, signatureImage });
      await ask('POST /ambassador/apply', {}, { ...partnerRequest, noRetry: true, body });
      setIsSent(true);
      const said = existing ? 'ambassador.toast.resubmitted' : 'ambassador.toast.submitted';
      showToast(t(said), { kind: 'success' });
      onSent();
    },
    (failure) => apiErr(failure) || t('ambassador.toast.somethingWrong'),
    { inNotice: true },
  );

  return (
    <form
      className="pk-sections"
      noValidate
      aria-label={t('ambassador.form.title')}
      onSubmit={(event) => {
        event.preventDefault();
        if (!isSent) void sending.run();
      }}
    >
      <section className="pk-form">
        <h3>{t('ambassador.form.idea')}</h3>
        <TextField
          required
          wide
          rows={7}
          label={t('ambassador.form.plan')}
          hint={t('ambassador.form.planHint')}
          value={draft.plan}
          onChange={(plan) => onTyped({ plan })}
        />
        <FormField required label={t('ambassador.form.country')}>
          {(field) => (
            <CountrySelect {...field} value={draft.country} onChange={(country) => onTyped({ country })} />
          )}
        </FormField>
        <FormField label={t('ambassador.form.audienceSize')} hint={t('ambassador.form.audienceHint')}>
          {(field) => (
            <select
              {...field}
              className="ds-field"
              value={draft.audienceSizeBand}
              onChange={({ target }) => onTyped({ audienceSizeBand: target.value as AudienceSizeBand | '' })}
            >
              <option value="">—</option>
              {AUDIENCE_SIZE_BANDS.map((band) => (
                <option key={band} value={band}>
                  {t(`ambassador.band.${band}`)}
                </option>
              ))}
            </select>
          )}
        </FormField>
      </section>

      <section className="pk-form">
        <h3>{t('ambassador.form.audience')}</h3>
        {SOCIALS.map(({ key, name }) => (
          <TextField
            key={key}
            label={name}
            input={{ dir: 'ltr' }}
            value={draft.socialHandles[key] ?? ''}
            onChange={(handle) => onTyped({ socialHandles: { ...draft.socialHandles, [key]: handle } })}
          />
        ))}
        <TextField
          wide
          rows={2}
          label={t('ambassador.form.otherLinks')}
          value={draft.otherLinks}
          onChange={(otherLinks) => onTyped({ otherLinks })}
        />
      </section>

      <SignSection
        title={<h3>{t('ambassador.form.sign')}</h3>}
        terms={<TermsText summary={t('ambassador.form.readTerms')} markdown={terms.text} />}
        words={{
          agreedToTerms: t('ambassador.form.agreeTerms'),
          declarationAgreed: t('ambassador.form.declaration'),
          signatureName: t('ambassador.form.signature'),
        }}
        signing={draft}
        onChange={onTyped}
      />
      <SendBar
        label={t(existing ? 'ambassador.form.sendAgain' : 'ambassador.form.send')}
        missingLabel={t('ambassador.form.missing')}
        missing={missing}
        isBusy={sending.isBusy || isSent}
      />
    </form>
  );
}
