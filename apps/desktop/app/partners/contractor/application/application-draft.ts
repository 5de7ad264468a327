// An application as it stands in the form. What wasn't touched yet is as the service keeps it.
import type { ApplicantType } from '#shared/service/partners/applications.ts';
import type {
  Contractor,
  ContractorApplication,
  ContractorApplicationRequest,
  PayoutInfo,
} from '#shared/service/partners/contractors.ts';
import { type Signing, UNSIGNED } from '../../form/sign-section.tsx';
import { type Phone, phoneText, readPhone } from '../../form/stored-phone.ts';
import { withTyped } from '../../form/url-list-editor.tsx';
import type { SentFile } from '../../kit/send-file.ts';

export interface ApplicationDraft extends Signing {
  type: ApplicantType;
  orgName: string;
  occupation: string;
  contactEmail: string;
  phone: Phone;
  country: string;
  address: string;
  taxId: string;
  portfolioUrls: readonly string[];
  /** A link that wasn't added to the others yet. */
  typedUrl: string;
  payoutInfo: PayoutInfo;
  idDocument: SentFile | null;
  payoutQr: SentFile | null;
}

const EMPTY: ApplicationDraft = {
  type: 'INDIVIDUAL',
  orgName: '',
  occupation: '',
  contactEmail: '',
  phone: { country: 'US', number: '' },
  country: '',
  address: '',
  taxId: '',
  portfolioUrls: [],
  typedUrl: '',
  payoutInfo: { accountName: '', accountEmail: '', accountPhone: '', note: '' },
  idDocument: null,
  payoutQr: null,
  ...UNSIGNED,
};

/** Each application is signed anew. A contractor may have changed their profile since the last one was decided. */
export function draftOf(
  existing: ContractorApplication | null,
  contractor: Contractor | null,
  typed: Partial<ApplicationDraft>,
): ApplicationDraft {
  if (!existing) return { ...EMPTY, ...typed };
  const { type, orgName, country, status } = existing;
  const profile = status === 'CHANGES_REQUESTED' ? existing : (contractor ?? existing);
  const { occupation, contactEmail, contactPhone, address, portfolioUrls, payoutInfo } = profile;
  return {
    ...EMPTY,
    type,
    orgName,
    country,
    occupation,
    contactEmail,
    phone: readPhone(contactPhone, country),
    address,
    portfolioUrls,
    payoutInfo,
    ...typed,
  };
}

/** All but the picture of the signature. `jobId` is the job that they apply for, if it is another one than before. */
export function requestOf(
  draft: ApplicationDraft,
  existing: ContractorApplication | null,
  jobId: string | null,
): ContractorApplicationRequest {
  const { idDocument, payoutQr } = draft;
  return {
    applicationId: existing?.id,
    jobId: jobId ?? existing?.jobId,
    type: draft.type,
    orgName: draft.orgName,
    country: draft.country,
    address: draft.address,
    contactEmail: draft.contactEmail,
    contactPhone: phoneText(draft.phone),
    taxId: draft.taxId || undefined,
    idDocumentKey: idDocument?.key,
    idDocumentName: idDocument?.name,
    portfolioUrls: withTyped(draft.portfolioUrls, draft.typedUrl),
    occupation: draft.occupation,
    payoutInfo: draft.payoutInfo,
    payoutQrKey: payoutQr?.key,
    payoutQrName: payoutQr?.name,
    agreedToTerms: draft.agreedToTerms,
    declarationAgreed: draft.declarationAgreed,
    signatureName: draft.signatureName,
  };
}
