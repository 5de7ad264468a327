// The application of a contractor. What was typed belongs to the portal, so it stays while they look at a job in between.
import { type ReactNode, useRef, useState } from 'react';
import type { CurrentTerms } from '#shared/service/partners/applications.ts';
import {
  type Contractor,
  type ContractorApplication,
  type Job,
  MIN_SOCIAL_PROFILES,
} from '#shared/service/partners/contractors.ts';
import { FormField } from '../../../core/form/form-field.tsx';
import { Button } from '../../../core/kit/controls/button.tsx';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { ask } from '../../../core/service/ask.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { PaperField, usePaper } from '../../form/paper-field.tsx';
import { SignSection } from '../../form/sign-section.tsx';
import { signatureImageOf } from '../../form/signature-field.tsx';
import { TermsText } from '../../form/terms-text.tsx';
import { TextField } from '../../form/text-field.tsx';
import { isNoLink, UrlListEditor } from '../../form/url-list-editor.tsx';
import { partnerRequest } from '../../kit/requests.ts';
import { sendFile } from '../../kit/send-file.ts';
import { type ApplicationDraft, draftOf, requestOf } from './application-draft.ts';
import { type EntryKey, missingEntries } from './missing-entries.ts';
import { Outcome } from './outcome.tsx';
import { PayoutFields } from './payout-fields.tsx';
import { PersonFields } from './person-fields.tsx';

const PAPERS = 'application/pdf,image/png,image/jpeg,image/webp';

const SIGNED_BY = {
  agreedToTerms: 'terms',
  declarationAgreed: 'declaration',
  signatureName: 'signature',
} as const;

export interface ApplicationFormProps {
  /** The one that is sent again, or that this one goes on from. */
  existing: ContractorApplication | null;
  contractor: Contractor | null;
  /** The one that they apply for. */
  job: Pick<Job, 'id' | 'title'> | null;
  terms: CurrentTerms;
  typed: Partial<ApplicationDraft>;
  onTyped(part: Partial<ApplicationDraft>): void;
  /** It has arrived. */
  onDone(): Promise<void>;
}

export function ApplicationForm(props: ApplicationFormProps): ReactNode {
  const { existing, contractor, job, terms, typed, onTyped, onDone } = props;
  const { t } = useTranslation();
  const [isAttempted, setIsAttempted] = useState(false);
  const [isSent, setIsSent] = useState(false);
  const outcome = useRef<HTMLDivElement>(null);
  const draft = draftOf(existing, contractor, typed);
  const missing = missingEntries(draft, existing, t);
  const isMissing = (key: EntryKey) => isAttempted && missing.some((entry) => entry.key === key);
  const tooBig = t('contractor.form.tooBig');
  const idDocument = usePaper(
    (file) => sendFile(file, 'id'),
    (file) => onTyped({ idDocument: file }),
    tooBig,
  );
  const payoutQr = usePaper(
    (file) => sendFile(file, 'qr'),
    (file) => onTyped({ payoutQr: file }),
    tooBig,
  );

  const sending = useAction(
    'apply as a contractor',
    async () => {
      if (isNoLink(draft.typedUrl)) throw new Error(t('contractor.form.noLink'));
      const signatureImage = await signatureImageOf(draft.signatureName);
      const body = {
        ...requestOf(draft, existing, job?.id ?? null),
        ...(signatureImage && { signatureImage }),
      };
      await ask('POST /contractor/apply', {}, { ...partnerRequest, noRetry: true, body });
      setIsSent(true);
      await onDone();
    },
    apiErr,
  );
  const submit = (): void => {
    setIsAttempted(true);
    if (missing.length === 0) void sending.run();
    else
      outcome.current?.scrollIntoView({
        block: 'center',
        behavior: prefersReducedMotion() ? 'auto' : 'smooth',
      });
  };

  return (
    <form
      className="pk-sections"
      noValidate
      aria-label={t('contractor.apply.title')}
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      <section className="pk-form">
        <PersonFields draft={draft} onChange={onTyped} isMissing={isMissing} />
        <TextField
          label={t('contractor.form.taxId')}
          hint={
            existing?.taxIdEnd
              ? t('contractor.form.taxIdKept', { end: existing.taxIdEnd })
              : t('contractor.form.taxIdHint')
          }
          value={draft.taxId}
          onChange={(taxId) => onTyped({ taxId })}
        />
        <PaperField
          required
          label={t('contractor.form.idDocument')}
          hint={t('contractor.form.idDocumentHint')}
          invalid={isMissing('idDoc')}
          paper={idDocument}
          file={draft.idDocument}
          kept={existing?.hasIdDocument && <span>{t('contractor.form.fileKept')}</span>}
          pickLabel={t('contractor.form.chooseFile')}
          accept={PAPERS}
        />
      </section>

      <section className="pk-form">
        <h3>{t('contractor.form.social')}</h3>
        <FormField
          wide
          required
          label={t('contractor.form.socialLinks')}
          hint={t('contractor.form.socialHint', { count: String(MIN_SOCIAL_PROFILES) })}
          invalid={isMissing('social')}
        >
          {(field) => (
            <UrlListEditor
              {...field}
              urls={draft.portfolioUrls}
              onChange={(portfolioUrls) => onTyped({ portfolioUrls })}
              placeholder={t('contractor.form.socialPlaceholder')}
              addLabel={t('contractor.form.addLink')}
              typed={draft.typedUrl}
              onTyped={(typedUrl) => onTyped({ typedUrl })}
            />
          )}
        </FormField>
      </section>

      <section className="pk-form">
        <h3>{t('contractor.form.getPaid')}</h3>
        <PayoutFields
          info={draft.payoutInfo}
          onChange={(payoutInfo) => onTyped({ payoutInfo })}
          qr={payoutQr}
          qrFile={draft.payoutQr}
          keptQr={existing?.hasPayoutQr && <span>{t('contractor.form.fileKept')}</span>}
          invalid={isMissing('payout')}
        />
      </section>

      <SignSection
        title={<h3>{t('contractor.form.sign')}</h3>}
        terms={<TermsText summary={t('contractor.form.readTerms')} markdown={terms.text} />}
        words={{
          agreedToTerms: t('contractor.form.agreeTerms'),
          declarationAgreed: t('contractor.form.declaration'),
          signatureName: t('contractor.form.signature'),
        }}
        signing={draft}
        onChange={onTyped}
        isMissing={(part) => isMissing(SIGNED_BY[part])}
      />

      <Outcome ref={outcome} missing={isAttempted ? missing : []} failure={sending.failure} />
      <Button
        type="submit"
        look="primary"
        busy={sending.isBusy || isSent}
        disabled={idDocument.isBusy || payoutQr.isBusy}
      >
        {t(existing?.status === 'CHANGES_REQUESTED' ? 'contractor.form.sendAgain' : 'contractor.form.send')}
      </Button>
    </form>
  );
}
