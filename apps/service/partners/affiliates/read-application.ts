// An application as an affiliate sends it: what has to be in it, and what it keeps of the one that was sent back.
import type { AffiliateApplicationRequest, AffiliateProfile } from '#shared/service/partners/affiliates.ts';
import type { Filed } from '#shared/service/partners/applications.ts';
import type { Person } from '../../accounts/people.ts';
import { refusal } from '../../serving/refusal.ts';
import { wholeText } from '../../serving/whole-text.ts';
import { readSigned } from '../sent-application.ts';
import type { StoredFiles } from '../stored-files.ts';
import type { KeptAffiliateApplication } from './affiliate-records.ts';

type Sent<Fields> = Partial<Record<keyof Fields, unknown>>;

/** Refused with the first thing that is missing. What is left out and was there `before` stays. */
export function readApplication(
  person: Person,
  given: Sent<AffiliateApplicationRequest>,
  before: KeptAffiliateApplication | null,
  files: StoredFiles,
): Omit<KeptAffiliateApplication, keyof Filed> | Response {
  const type = given.type === 'ORGANIZATION' ? 'ORGANIZATION' : 'INDIVIDUAL';
  const contact = readContact(given, type === 'ORGANIZATION');
  if (contact instanceof Response) return contact;
  const license = given.businessLicenseKey === undefined ? null : files.own(person, given.businessLicenseKey);
  if (given.businessLicenseKey !== undefined && !license)
    return refusal(400, 'The business license isn’t there any more: choose it again.');
  const businessLicenseKey = license?.key ?? before?.businessLicenseKey;
  if (type === 'ORGANIZATION' && !businessLicenseKey) return refusal(400, 'Add your business license.');
  const signed = readSigned(given);
  if (signed instanceof Response) return signed;
  return {
    owner: person.id,
    type,
    // One application is for one programme.
    programKind: before?.programKind ?? (given.programKind === 'DISTRIBUTOR' ? 'DISTRIBUTOR' : 'AFFILIATE'),
    ...contact,
    responsiblePersonTitle: wholeText(given.responsiblePersonTitle, 200) || undefined,
    taxId: wholeText(given.taxId, 60) || before?.taxId,
    businessLicenseKey,
    businessLicenseName: license?.name ?? before?.businessLicenseName,
    signatureImage: undefined,
    ...signed,
  };
}

/** How a partner is reached. They can change it by themselves later on. */
export function readContact(
  given: Sent<AffiliateProfile>,
  isOrganization: boolean,
): Omit<AffiliateProfile, 'taxId'> | Response {
  const contactEmail = wholeText(given.contactEmail, 200);
  const country = wholeText(given.country, 2);
  const address = wholeText(given.address, 500);
  const orgName = isOrganization ? wholeText(given.orgName, 200) : undefined;
  if (!/^[^\s@]+@[^\s@]+$/.test(contactEmail)) return refusal(400, 'This email address can’t be right.');
  if (!/^[A-Z]{2}$/.test(country)) return refusal(400, 'Choose your country.');
  if (!address) return refusal(400, 'Your address is needed.');
  if (orgName === '') return refusal(400, 'Say what your organisation is called.');
  return {
    country,
    address,
    contactEmail,
    orgName,
    responsiblePerson: wholeText(given.responsiblePerson, 200),
    contactPhone: wholeText(given.contactPhone, 60),
  };
}
