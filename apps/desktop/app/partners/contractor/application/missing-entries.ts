// What an application still lacks, in the order of the form.
import { type ContractorApplication, MIN_SOCIAL_PROFILES } from '#shared/service/partners/contractors.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { phoneText } from '../../form/stored-phone.ts';
import { withTyped } from '../../form/url-list-editor.tsx';
import type { ApplicationDraft } from './application-draft.ts';
import { occupationCopy } from './occupation-copy.ts';

export type EntryKey =
  | 'orgName'
  | 'occupation'
  | 'contactEmail'
  | 'contactPhone'
  | 'country'
  | 'address'
  | 'idDoc'
  | 'social'
  | 'payout'
  | 'signature'
  | 'terms'
  | 'declaration';

export interface MissingEntry {
  key: EntryKey;
  label: string;
}

/** The papers of an application that is sent again count. */
export function missingEntries(
  draft: ApplicationDraft,
  existing: Pick<ContractorApplication, 'hasIdDocument' | 'hasPayoutQr'> | null,
  t: Translate,
): MissingEntry[] {
  const hasPayout = draft.payoutQr || existing?.hasPayoutQr || !Object.values(draft.payoutInfo).every(isBlank);
  const count = String(MIN_SOCIAL_PROFILES);
  const entries: [key: EntryKey, isMissing: boolean, label: string][] = [
    ['orgName', draft.type === 'ORGANIZATION' && isBlank(draft.orgName), t('contractor.form.orgName')],
    ['occupation', isBlank(draft.occupation), occupationCopy(draft.type, t).label],
    ['contactEmail', isBlank(draft.contactEmail), t('contractor.form.email')],
    ['contactPhone', isBlank(phoneText(draft.phone)), t('contractor.form.phone')],
    ['country', isBlank(draft.country), t('contractor.form.country')],
    ['address', isBlank(draft.address), t('contractor.form.address')],
    ['idDoc', !draft.idDocument && !existing?.hasIdDocument, t('contractor.form.idDocument')],
    [
      'social',
      withTyped(draft.portfolioUrls, draft.typedUrl).length < MIN_SOCIAL_PROFILES,
      t('contractor.form.socialMissing', { count }),
    ],
    ['payout', !hasPayout, t('contractor.form.getPaid')],
    ['signature', isBlank(draft.signatureName), t('contractor.form.signature')],
    ['terms', !draft.agreedToTerms, t('contractor.form.agreeTermsShort')],
    ['declaration', !draft.declarationAgreed, t('contractor.form.declarationShort')],
  ];
  return entries.flatMap(([key, isMissing, label]) => (isMissing ? [{ key, label }] : []));
}

function isBlank(text: string): boolean {
  return text.trim() === '';
}
