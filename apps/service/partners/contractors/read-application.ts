// An application as a contractor sends it: what has to be in it, and what it keeps of the one that it goes on from.
import {
  type ContractorApplicationRequest,
  type ContractorProfile,
  MIN_SOCIAL_PROFILES,
  type PayoutInfo,
} from '#shared/service/partners/contractors.ts';
import type { Person } from '../../accounts/people.ts';
import { refusal } from '../../serving/refusal.ts';
import { TooLong, wholeText } from '../../serving/whole-text.ts';
import { readSigned } from '../sent-application.ts';
import type { KeptPaper, StoredFiles } from '../stored-files.ts';
import type { KeptApplication } from './contractor-records.ts';

/**
 * Turns the unchecked body of a request into the fields that are kept of an application or a
 * profile. `readApplication` takes the profile from `readProfile`, which also serves alone when
 * contractors change their details, and adds the ID, the signature and what it carries over from
 * before. Both return either the fields or a refusal, so callers have to test for a `Response`
 * before using the result. Too many links are thrown as `TooLong` instead. Nothing is stored here.
 */
const MOST_LINKS = 50;

/**
 * Any field may be missing or of any type, so each has to be read through a check.
 */
type Sent<Fields> = Partial<Record<keyof Fields, unknown>>;

/** Refused with the first thing that is missing. What is left out and was there `before` stays. */
export function readApplication(
  person: Person,
  given: Sent<ContractorApplicationRequest>,
  before: KeptApplication | null,
  files: StoredFiles,
): Omit<KeptApplication, 'id' | 'status' | 'reason' | 'createdAt' | 'jobId'> | Response {
  const profile = readProfile(person, given, files);
  if (profile instanceof Response) return profile;
  const idDocument = sentFile(person, given.idDocumentKey, files);
  if (idDocument instanceof Response) return idDocument;
  const signed = readSigned(given);
  if (signed instanceof Response) return signed;
  // The order matters: the QR picture from before comes first, so that a new one in `profile`
  // replaces it and none leaves it. An empty tax id falls back to the earlier one too.
  const application = {
    owner: person.id,
    type: given.type === 'ORGANIZATION' ? ('ORGANIZATION' as const) : ('INDIVIDUAL' as const),
    orgName: given.type === 'ORGANIZATION' ? wholeText(given.orgName, 200) : '',
    country: wholeText(given.country, 2),
    taxId: wholeText(given.taxId, 60) || before?.taxId,
    idDocumentKey: idDocument?.key ?? before?.idDocumentKey,
    idDocumentName: idDocument?.name ?? before?.idDocumentName,
    payoutQrKey: before?.payoutQrKey,
    payoutQrName: before?.payoutQrName,
    ...profile,
    signatureImage: undefined,
    ...signed,
  };
  // The checks look at the merged result, so an ID that was sent earlier is enough.
  const { type, orgName, country, idDocumentKey, portfolioUrls, payoutQrKey, payoutInfo } = application;
  if (type === 'ORGANIZATION' && !orgName) return refusal(400, 'Say what your company is called.');
  // Checks the form alone: `IT` passes, `it` doesn't.
  if (!/^[A-Z]{2}$/.test(country)) return refusal(400, 'Choose your country.');
  if (!idDocumentKey) return refusal(400, 'Add your ID or business license.');
  // Counted after the filtering, so links that aren't web addresses don't help to reach the
  // number.
  if (portfolioUrls.length < MIN_SOCIAL_PROFILES)
    return refusal(400, `Add at least ${MIN_SOCIAL_PROFILES} social media profiles.`);
  // One filled field is enough, or a QR picture, even one from before.
  if (!payoutQrKey && !Object.values(payoutInfo).some(Boolean)) return refusal(400, 'Say how you get paid.');
  return application;
}

/** What contractors can change by themselves later on. */
export function readProfile(
  person: Person,
  given: Sent<ContractorProfile>,
  files: StoredFiles,
): ContractorProfile | Response {
  const payoutQr = sentFile(person, given.payoutQrKey, files);
  if (payoutQr instanceof Response) return payoutQr;
  const contactEmail = wholeText(given.contactEmail, 200);
  const contactPhone = wholeText(given.contactPhone, 60);
  const address = wholeText(given.address, 500);
  const occupation = wholeText(given.occupation, 500);
  // Loose on purpose of form: something on each side of a single @, without blanks.
  if (!/^[^\s@]+@[^\s@]+$/.test(contactEmail)) return refusal(400, 'This email address can’t be right.');
  if (!contactPhone || !address || !occupation)
    return refusal(400, 'Your phone number, address and occupation are needed.');
  // `Object` turns a missing or null value into an empty object, so its fields can be read without
  // throwing.
  const payout = Object(given.payoutInfo) as Sent<PayoutInfo>;
  // Without a new picture the QR keys are absent rather than undefined. Those who merge this over
  // an older record rely on that to keep the old picture.
  return {
    contactEmail,
    contactPhone,
    address,
    occupation,
    portfolioUrls: webAddresses(given.portfolioUrls),
    payoutInfo: {
      accountName: wholeText(payout.accountName, 200),
      accountEmail: wholeText(payout.accountEmail, 200),
      accountPhone: wholeText(payout.accountPhone, 60),
      note: wholeText(payout.note, 2000),
    },
    ...(payoutQr && { payoutQrKey: payoutQr.key, payoutQrName: payoutQr.name }),
  };
}

/** Of a list that may hold anything, the addresses of web pages. */
export function webAddresses(given: unknown): string[] {
  const texts = Array.isArray(given) ? given : [];
  // Counts the entries before any are filtered out: 51 are too many even if none is a web address.
  if (texts.length > MOST_LINKS) throw new TooLong(`At most ${MOST_LINKS} links can be kept.`);
  return texts.map((text) => wholeText(text, 2000)).filter((text) => /^https?:\/\/[^\s/]/i.test(text));
}

/** Null where none was sent; refused when it is somebody else's. */
function sentFile(person: Person, key: unknown, files: StoredFiles): KeptPaper | null | Response {
  // Not sending a file is no fault here; the caller decides whether it can do without.
  if (key === undefined || key === null) return null;
  return files.own(person, key) ?? refusal(400, 'One of the files isn’t there any more: choose it again.');
}
