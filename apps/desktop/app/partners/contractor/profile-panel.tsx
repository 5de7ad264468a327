// How a contractor is reached and paid. They change it by themselves.
import { type ReactNode, useState } from 'react';
import type { Contractor, ContractorProfile, PayoutInfo } from '#shared/service/partners/contractors.ts';
import { useAskBeforeLeaving } from '../../core/form/ask-before-leaving.ts';
import { FormField } from '../../core/form/form-field.tsx';
import { Button } from '../../core/kit/controls/button.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { ask } from '../../core/service/ask.ts';
import { useAction } from '../../core/service/use-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { changesOf } from '../form/changes-of.ts';
import { usePaper } from '../form/paper-field.tsx';
import { TextField } from '../form/text-field.tsx';
import { isNoLink, UrlListEditor, withTyped } from '../form/url-list-editor.tsx';
import { partnerRequest } from '../kit/requests.ts';
import { type SentFile, sendFile } from '../kit/send-file.ts';
import { PayoutFields } from './application/payout-fields.tsx';
import { PartnerFile } from './partner-file.tsx';

/** What was changed and not saved yet. */
export interface ProfileDraft
  extends Partial<Omit<ContractorProfile, 'payoutInfo' | 'payoutQrKey' | 'payoutQrName'>> {
  /** Only the fields that were changed: the account may be another one by the time that they are saved. */
  payoutInfo?: Partial<PayoutInfo>;
  /** A link that wasn't added to the others yet. */
  typedUrl?: string;
  /**
   * The code's picture has been sent already when it gets here. Saving passes on its key and name.
   */
  qrFile?: SentFile;
}

/**
 * The draft belongs to the caller, so it can outlive this panel. The panel reads `typed` and asks
 * for changes through `onTyped`.
 */
export interface ProfilePanelProps {
  contractor: Contractor;
  typed: ProfileDraft;
  /**
   * Takes a function of the latest draft, so that changes shortly after one another don't
   * overwrite each other.
   */
  onTyped(change: (now: ProfileDraft) => ProfileDraft): void;
  onSaved(): Promise<void>;
}

export function ProfilePanel({ contractor, typed, onTyped, onSaved }: ProfilePanelProps): ReactNode {
  const { t } = useTranslation();
  const [isSaved, setIsSaved] = useState(false);
  const { typedUrl = '', qrFile } = typed;
  // Merges one level deep and always makes a new object. `payoutInfo` is replaced as a whole, so
  // its caller has to pass all its changed fields; saving relies on the new object to notice later
  // typing.
  const change = (part: ProfileDraft) => onTyped((now) => ({ ...now, ...part }));
  // What was typed lies over the service's values, so an untouched field follows the service when
  // a newer record comes in.
  const { contactEmail, contactPhone, address, occupation, portfolioUrls } = { ...contractor, ...typed };
  // Merged apart, because the draft has just the changed fields of the account and would otherwise
  // hide the rest.
  const payoutInfo = { ...contractor.payoutInfo, ...typed.payoutInfo };
  // The first function sends the picture, the second puts the result into the draft. The profile
  // itself changes when the form is saved.
  const qr = usePaper(
    (file) => sendFile(file, 'qr', 'image/png'),
    (file) => change({ qrFile: file }),
  );
  const isChanged = Object.values(typed).some(Boolean);
  // Whoever isn't ACTIVE can read their profile, but the fields are disabled and the save button
  // is left out.
  const isReadOnly = contractor.status !== 'ACTIVE';
  useAskBeforeLeaving(isChanged);

  const saving = useAction(
    'save a profile',
    async () => {
      // Stops before the first request, and the message appears as the failure below the form.
      if (isNoLink(typedUrl)) throw new Error(t('contractor.form.noLink'));
      // The whole profile is sent. What wasn't changed here may be another one by now, such as the account that is paid.
      const now = (await ask('GET /contractor/me', {}, partnerRequest)).contractor ?? contractor;
      // Fresh values first, typed ones over them. If the phone changed the address and the
      // occupation was typed here, both changes are sent.
      const profile = { ...now, ...typed };
      // The fields are named one by one, so that what belongs to the record or the draft alone,
      // such as `status` or `typedUrl`, stays out of the request. A link still in the field joins
      // the list, the account is merged by field, and the code's keys are sent just when a new
      // picture was chosen.
      const body: ContractorProfile = {
        contactEmail: profile.contactEmail,
        contactPhone: profile.contactPhone,
        address: profile.address,
        occupation: profile.occupation,
        portfolioUrls: withTyped(profile.portfolioUrls, typedUrl),
        payoutInfo: { ...now.payoutInfo, ...typed.payoutInfo },
        ...(qrFile && { payoutQrKey: qrFile.key, payoutQrName: qrFile.name }),
      };
      await ask('PATCH /contractor/me', {}, { ...partnerRequest, body });
      // The record is fetched anew before the draft is dropped. The other way round, the fields
      // would fall back to the old values until the answer came. If either request fails, the
      // draft isn't dropped at all.
      await onSaved();
      // What was typed meanwhile stays.
      onTyped((now) => (now === typed ? {} : now));
    },
    apiErr,
  );

  return (
    <form
      className="pk-sections"
      noValidate
      aria-label={t('contractor.profile.title')}
      onSubmit={async (event) => {
        // Keeps the browser from sending the form and loading the page anew.
        event.preventDefault();
        // The note about an earlier save goes at once, and returns if this one succeeds.
        setIsSaved(false);
        setIsSaved(await saving.run());
      }}
    >
      <fieldset disabled={isReadOnly}>
        <section className="pk-form">
          <TextField
            label={t('contractor.form.email')}
            input={{ type: 'email', autoComplete: 'email', dir: 'ltr' }}
            value={contactEmail}
            onChange={(text) => change({ contactEmail: text })}
          />
          <TextField
            label={t('contractor.form.phone')}
            input={{ type: 'tel', autoComplete: 'tel', dir: 'ltr' }}
            value={contactPhone}
            onChange={(text) => change({ contactPhone: text })}
          />
          <TextField
            label={t('contractor.form.occupation')}
            value={occupation}
            onChange={(text) => change({ occupation: text })}
          />
          <TextField
            label={t('contractor.form.address')}
            rows={2}
            input={{ autoComplete: 'street-address' }}
            value={address}
            onChange={(text) => change({ address: text })}
          />
          <FormField wide label={t('contractor.form.socialLinks')}>
            {(field) => (
              <UrlListEditor
                {...field}
                urls={portfolioUrls}
                onChange={(urls) => change({ portfolioUrls: urls })}
                placeholder={t('contractor.form.socialPlaceholder')}
                addLabel={t('contractor.form.addLink')}
                disabled={isReadOnly}
                typed={typedUrl}
                onTyped={(text) => change({ typedUrl: text })}
              />
            )}
          </FormField>
        </section>
        <section className="pk-form">
          <h3>{t('contractor.form.getPaid')}</h3>
          <PayoutFields
            info={payoutInfo}
            onChange={(info) => change({ payoutInfo: changesOf(info, contractor.payoutInfo) })}
            qr={qr}
            qrFile={qrFile ?? null}
            keptQr={
              contractor.payoutQr && <PartnerFile file={{ ...contractor.payoutQr, contentType: 'image/png' }} />
            }
          />
        </section>
      </fieldset>
      {saving.failure && (
        <p role="alert" className="pk-failure">
          {saving.failure}
        </p>
      )}
      {!isReadOnly && (
        <div className="ct-acts">
          <Button type="submit" look="primary" busy={saving.isBusy} disabled={qr.isBusy}>
            {t('contractor.profile.save')}
          </Button>
          {isSaved && !isChanged && <span role="status">{t('contractor.profile.saved')}</span>}
        </div>
      )}
    </form>
  );
}
