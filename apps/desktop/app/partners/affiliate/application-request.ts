// An application as it stands in the form, and as it is sent. What wasn't touched yet is as the service keeps it.
import type { AffiliateApplication, AffiliateApplicationRequest } from '#shared/service/partners/affiliates.ts';
import type { ApplicantType } from '#shared/service/partners/applications.ts';
import { EMAIL_SHAPE } from '../../accounts/frame/email-shape.ts';
import type { Translate } from '../../core/words/translate.ts';
import { type Signing, UNSIGNED } from '../form/sign-section.tsx';
import { type Phone, phoneText, readPhone } from '../form/stored-phone.ts';
import type { SentFile } from '../kit/send-file.ts';

/**
 * Carries an application from the stored record to the form and on to the service. draftOf fills a
 * complete draft from the record and what was typed, missingLabels tells what still stops it, and
 * applicationRequest trims it and leaves out what is blank or doesn't fit the applicant. The
 * functions keep no state, and the request doesn't check the draft, so callers have to ask
 * missingLabels first.
 */
export interface ApplicationDraft extends Signing {
  type: ApplicantType;
  orgName: string;
  country: string;
  address: string;
  contactEmail: string;
  /**
   * Country and number are held apart for the form and joined into one text for the request.
   */
  phone: Phone;
  responsiblePerson: string;
  responsiblePersonTitle: string;
  /**
   * A new number, or empty when there is none; the record gives back just the end of the old one.
   */
  taxId: string;
  /**
   * Null means that no new file was uploaded, not that the service has none; hasLicense tells
   * that.
   */
  license: SentFile | null;
}

/** Each application is signed anew. */
export function draftOf(
  existing: AffiliateApplication | null,
  typed: Partial<ApplicationDraft>,
): ApplicationDraft {
  // The order of the spreads is the rule: UNSIGNED comes after the stored values, so an old
  // signature is never taken over, and typed comes last, so a field emptied by hand stays empty.
  // Without a stored country the phone starts at US while the country field stays blank.
  return {
    type: existing?.type ?? 'INDIVIDUAL',
    orgName: existing?.orgName ?? '',
    country: existing?.country ?? '',
    address: existing?.address ?? '',
    contactEmail: existing?.contactEmail ?? '',
    phone: readPhone(existing?.contactPhone, existing?.country ?? 'US'),
    responsiblePerson: existing?.responsiblePerson ?? '',
    responsiblePersonTitle: existing?.responsiblePersonTitle ?? '',
    taxId: '',
    license: null,
    ...UNSIGNED,
    ...typed,
  };
}

export interface RequestOptions {
  /**
   * When it is false or missing, the request names no programme.
   */
  isDistributor?: boolean;
  /** Of the one that is sent again. */
  applicationId?: string;
  signatureImage?: string;
}

export function applicationRequest(
  draft: ApplicationDraft,
  { isDistributor, applicationId, signatureImage }: RequestOptions,
): AffiliateApplicationRequest {
  const { type, license } = draft;
  const isOrganization = type === 'ORGANIZATION';
  const responsiblePerson = draft.responsiblePerson.trim();
  // False for a person alone and empty when blank; either way nothing is sent. A title typed
  // before switching to a person stays in the draft but not in the request.
  const responsiblePersonTitle = isOrganization && draft.responsiblePersonTitle.trim();
  const contactPhone = phoneText(draft.phone);
  const taxId = draft.taxId.trim();
  // Spreading false, undefined or an empty string adds no key, so blanks are absent rather than
  // empty. The keys are written in this order in the JSON, which the tests compare as text. For
  // IT, " 02 1234 " goes out as "+39 02 1234".
  return {
    type,
    country: draft.country.trim(),
    contactEmail: draft.contactEmail.trim(),
    agreedToTerms: draft.agreedToTerms,
    ...(isDistributor && { programKind: 'DISTRIBUTOR' }),
    ...(applicationId && { applicationId }),
    ...(isOrganization && { orgName: draft.orgName.trim() }),
    address: draft.address.trim(),
    ...(responsiblePerson && { responsiblePerson }),
    ...(responsiblePersonTitle && { responsiblePersonTitle }),
    ...(contactPhone && { contactPhone }),
    ...(taxId && { taxId }),
    ...(license && { businessLicenseKey: license.key, businessLicenseName: license.name }),
    declarationAgreed: draft.declarationAgreed,
    signatureName: draft.signatureName.trim(),
    ...(signatureImage && { signatureImage }),
  };
}

/** What the form still lacks, in its order. A license that was sent before counts. */
export function missingLabels(
  draft: ApplicationDraft,
  existing: Pick<AffiliateApplication, 'hasLicense'> | null,
  t: Translate,
): string[] {
  const isOrganization = draft.type === 'ORGANIZATION';
  // The order of the pairs is the order in which the labels are listed. An organisation needs a
  // name and a license, new or kept; the phone, title and tax number never hold an application
  // back.
  const entries: [isMissing: boolean, label: string][] = [
    [isOrganization && isBlank(draft.orgName), t('affiliate.form.orgName')],
    [isBlank(draft.responsiblePerson), responsibleLabel(draft.type, t)],
    [!EMAIL_SHAPE.test(draft.contactEmail.trim()), t('affiliate.form.email')],
    [isBlank(draft.country), t('affiliate.form.country')],
    [isBlank(draft.address), t('affiliate.form.address')],
    [isOrganization && !draft.license && !existing?.hasLicense, t('affiliate.form.license')],
    [!draft.agreedToTerms, t('affiliate.form.agreeTermsShort')],
    [!draft.declarationAgreed, t('affiliate.form.declarationShort')],
    [isBlank(draft.signatureName), t('affiliate.form.signatureShort')],
  ];
  // A missing entry gives one label and the others give none, so an empty list means ready to
  // send.
  return entries.flatMap(([isMissing, label]) => (isMissing ? [label] : []));
}

/** Somebody who applies alone is responsible themselves. */
export function responsibleLabel(type: ApplicantType, t: Translate): string {
  return t(type === 'ORGANIZATION' ? 'affiliate.form.responsible' : 'affiliate.form.fullName');
}

function isBlank(text: string): boolean {
  // Spaces alone count as blank because the request trims them: " " would otherwise pass here and
  // be sent as an empty text.
  return text.trim() === '';
}
