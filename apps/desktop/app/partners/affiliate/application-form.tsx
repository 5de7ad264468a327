// The application of an affiliate or a distributor, for a person alone or for an organisation.
import type { ReactNode } from 'react';
import type { AffiliateApplication, ProgramKind } from '#shared/service/partners/affiliates.ts';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { ask } from '../../core/service/ask.ts';
import { useAction } from '../../core/service/use-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PaperField } from '../form/paper-field.tsx';
import { SendBar } from '../form/send-bar.tsx';
import { SignSection } from '../form/sign-section.tsx';
import { signatureImageOf } from '../form/signature-field.tsx';
import { TextField } from '../form/text-field.tsx';
import { partnerRequest } from '../kit/requests.ts';
import { type ApplicationDraft, applicationRequest, draftOf, missingLabels } from './application-request.ts';
import { ContactFields } from './contact-fields.tsx';
import { SectionLabel } from './section-label.tsx';
import { TermsHistory } from './terms-history.tsx';
import { LICENSE_TYPES, useLicense } from './upload-license.ts';

/**
 * Draws the application from a draft it doesn't own: what was typed is laid over what the service
 * keeps, and changes go up through onTyped to come back as typed. The same draft gives the list of
 * what is missing, which decides whether it may be sent. A license is uploaded by itself when it
 * is picked, so the application carries its key and name, not the file. Sending posts the request,
 * tells the user, and then waits for onSent.
 */
export interface ApplicationFormProps {
  programKind: ProgramKind;
  /** The one that was sent back. */
  existing: AffiliateApplication | null;
  /**
   * Holds just the fields that were touched; for the others the draft falls back to the existing
   * application or to its defaults.
   */
  typed: Partial<ApplicationDraft>;
  /**
   * Gets the changed fields alone, such as { taxId: 'IT1' }, so the receiver has to merge them
   * into what it has.
   */
  onTyped(part: Partial<ApplicationDraft>): void;
  /** It has arrived. */
  onSent(): Promise<void>;
}

export function ApplicationForm(props: ApplicationFormProps): ReactNode {
  const { programKind, existing, typed, onTyped, onSent } = props;
  const { t } = useTranslation();
  // Worked out anew on each render and never stored, so there is no second copy that could drift
  // from typed.
  const draft = draftOf(existing, typed);
  // The file enters the draft once its upload has succeeded; after a refused one the earlier
  // license still counts.
  const license = useLicense((file) => onTyped({ license: file }));
  const missing = missingLabels(draft, existing, t);
  // An upload under way has to hold the form back by itself: with a license kept from before
  // nothing is missing, and sending now would go without the new one.
  const canSubmit = missing.length === 0 && !license.isBusy;
  const isOrganization = draft.type === 'ORGANIZATION';

  const sending = useAction(
    'apply as an affiliate',
    async () => {
      // The body is complete before anything is sent. If drawing the signature fails, no request
      // goes out.
      const body = applicationRequest(draft, {
        isDistributor: programKind === 'DISTRIBUTOR',
        applicationId: existing?.id,
        signatureImage: await signatureImageOf(draft.signatureName),
      });
      // Retries are off because repeating this POST could hand in the application twice.
      await ask('POST /affiliate/apply', {}, { ...partnerRequest, noRetry: true, body });
      // Told before the record is read again: the application has arrived by now, whatever becomes
      // of that reading.
      showToast(t(existing ? 'affiliate.toast.resubmitted' : 'affiliate.toast.submitted'), { kind: 'success' });
      // Awaited so that the action isn't over until the dashboard has dealt with the arrival.
      await onSent();
    },
    apiErr,
    { inNotice: true },
  );

  // The browser's own checks are switched off by noValidate, so the list of missing fields is what
  // speaks. The stored tax number isn't put into its field; a hint shows its end, such as 417, and
  // leaving the field empty sends none.
  return (
    <form
      className="pk-sections"
      noValidate
      aria-label={t('affiliate.form.title')}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew, losing its
        // state.
        event.preventDefault();
        // Checked here as well as at the button, since the form can also be submitted with the
        // Enter key.
        if (canSubmit) void sending.run();
      }}
    >
      <section className="pk-form">
        <SectionLabel title={t('affiliate.form.who')} hint={t('affiliate.form.whoHint')} />
        <div className="pk-wide">
          <Segments
            name={t('affiliate.form.who')}
            options={[
              { id: 'INDIVIDUAL', label: t('affiliate.form.typePerson') },
              { id: 'ORGANIZATION', label: t('affiliate.form.typeOrganization') },
            ]}
            chosen={draft.type}
            onChoose={(type) => onTyped({ type })}
          />
        </div>
        <ContactFields draft={draft} onTyped={onTyped} />
      </section>

      <section className="pk-form">
        <SectionLabel title={t('affiliate.form.papers')} hint={t('affiliate.form.papersHint')} />
        <PaperField
          required={isOrganization}
          label={t('affiliate.form.license')}
          hint={t('affiliate.form.licenseHint')}
          paper={license}
          file={draft.license}
          kept={existing?.hasLicense && <span>📎 {existing.businessLicenseName}</span>}
          pickLabel={t('affiliate.form.chooseFile')}
          accept={['.pdf', '.png', '.jpg', '.jpeg', ...LICENSE_TYPES].join()}
        />
        <TextField
          label={t('affiliate.form.taxId')}
          hint={
            existing?.taxIdEnd
              ? t('affiliate.form.taxIdKept', { end: existing.taxIdEnd })
              : t('affiliate.form.taxIdHint')
          }
          value={draft.taxId}
          onChange={(taxId) => onTyped({ taxId })}
        />
      </section>

      <SignSection
        title={<SectionLabel title={t('affiliate.form.sign')} />}
        terms={<TermsHistory programKind={programKind} />}
        words={{
          agreedToTerms: t('affiliate.form.agreeTerms'),
          declarationAgreed: t('affiliate.form.declaration'),
          signatureName: t('affiliate.form.signature'),
        }}
        signing={draft}
        onChange={onTyped}
      />
      <SendBar
        label={t(existing ? 'affiliate.form.sendAgain' : 'affiliate.form.send')}
        missingLabel={t('affiliate.form.missing')}
        missing={missing}
        isBusy={sending.isBusy}
        isWaiting={license.isBusy}
      />
    </form>
  );
}
