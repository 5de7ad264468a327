// People and organisations who recommend the program, or distribute it, for a share of what it earns. What they see themselves
// stands first, what staff see after it.
import type { ApplicantType, DecisionWords, Filed, Signed, TermsVersion } from './applications.ts';
import type { ListPage, ListQuery } from './staff-lists.ts';
import type { Money } from './sums.ts';

export type ProgramKind = 'AFFILIATE' | 'DISTRIBUTOR';

export interface AffiliateApplicationRequest extends Signed {
  type: ApplicantType;
  country: string;
  contactEmail: string;
  programKind?: ProgramKind;
  /** Of the one that is sent again. */
  applicationId?: string;
  orgName?: string;
  address: string;
  responsiblePerson?: string;
  responsiblePersonTitle?: string;
  /** The dial code, a blank and the number. */
  contactPhone?: string;
  taxId?: string;
  businessLicenseKey?: string;
  businessLicenseName?: string;
}

export interface AffiliateApplication
  extends Omit<
      AffiliateApplicationRequest,
      'applicationId' | 'taxId' | 'businessLicenseKey' | 'signatureImage'
    >,
    Filed {
  programKind: ProgramKind;
  /** Its last three characters. */
  taxIdEnd: string | null;
  hasLicense: boolean;
}

export type PartnerStatus = 'APPROVED' | 'ELIGIBLE' | 'SUSPENDED' | 'REVOKED';

export interface AffiliatePartner {
  id: string;
  status: PartnerStatus;
  programKind: ProgramKind;
  type: ApplicantType;
  /** Stands in their links. */
  referralCode: string;
  orgName?: string;
  country: string;
  address: string;
  responsiblePerson: string;
  contactEmail: string;
  contactPhone: string;
  taxIdEnd: string | null;
}

export interface AffiliateProfile {
  country: string;
  address: string;
  responsiblePerson: string;
  contactEmail: string;
  contactPhone: string;
  orgName?: string;
  taxId?: string;
}

export interface AffiliateFigures {
  signUps: number;
  paying: number;
  earned: Money[];
  paidOut: Money[];
  /** Since which day, and of whom, sign-ups are counted. */
  counts: CountsMeta;
}

export interface CountsMeta {
  countsSince?: string;
  source?: string;
}

export type PayoutStatus = 'PENDING' | 'COMPUTED' | 'PAID' | 'COMPLETED' | 'CLAWED_BACK';

export interface Payout {
  id: string;
  status: PayoutStatus;
  /** The month that it is for, as "2026-11". */
  month: string;
  amountCents: number;
  currency: string;
}

export interface AffiliateMe {
  /** Whoever asks. */
  personId?: string;
  application: AffiliateApplication | null;
  partner: AffiliatePartner | null;
  figures: AffiliateFigures | null;
}

export interface AffiliateRoutes {
  'GET /affiliate/me': { answer: AffiliateMe };
  'PATCH /affiliate/me': { body: AffiliateProfile; answer: unknown };
  'POST /affiliate/apply': { body: AffiliateApplicationRequest; answer: unknown };
  'GET /affiliate/terms/versions': {
    query: { programKind: ProgramKind };
    answer: { versions: TermsVersion[] };
  };
  /** A plain link leads there. */
  'GET /affiliate/terms/:version/pdf': { query: { programKind: ProgramKind }; answer: Blob };
}

/** A row of staff's list. */
export interface AffiliateApplicationRow
  extends Pick<AffiliateApplication, 'id' | 'status' | 'type' | 'programKind' | 'country' | 'createdAt'> {
  /** Of the organisation, else of the person. */
  name: string;
}

export interface AffiliatePartnerRow
  extends Pick<AffiliatePartner, 'id' | 'status' | 'programKind' | 'referralCode'> {
  name: string;
  signUps: number;
  earned: Money[];
  paidOut: Money[];
}

export interface PayoutRow extends Payout {
  partnerId: string;
  partnerName: string;
}

/** Somebody who signed up, and whom no partner has brought yet. */
export interface RetroCandidate {
  userId: string;
  name: string;
  signedUpAt: string;
  /** The invitation code that they came with; null for a click on the partner's link. */
  inviteCode: string | null;
  /** So long after the click. */
  minutesAfterClick: number | null;
}

/** Over everything that is kept. */
export interface AffiliateTotals {
  /** Applications that wait for staff. */
  waiting: number;
  partners: number;
  owed: Money[];
  paidOut: Money[];
}

export interface AffiliateStaffRoutes {
  'GET /sys-admin/affiliates/totals': { answer: AffiliateTotals };
  'GET /sys-admin/affiliates/applications': { query: ListQuery; answer: ListPage<AffiliateApplicationRow> };
  'GET /sys-admin/affiliates/applications/:application': { answer: AffiliateApplication & { name: string } };
  'GET /sys-admin/affiliates/applications/:application/license': { answer: Blob };
  /** `action` is an `ApplicationAction`. */
  'POST /sys-admin/affiliates/applications/:application/:action': { body: DecisionWords; answer: unknown };
  'GET /sys-admin/affiliates/partners': { query: ListQuery; answer: ListPage<AffiliatePartnerRow> };
  /** `action` is a `PartnerAction`. */
  'POST /sys-admin/affiliates/partners/:partner/:action': { answer: unknown };
  'GET /sys-admin/affiliates/payouts': { query: ListQuery; answer: ListPage<PayoutRow> };
  'POST /sys-admin/affiliates/retro/candidates': {
    body: { referralCode: string; inviteCodes: string[]; windowMinutes: number };
    answer: { candidates: RetroCandidate[] };
  };
  'POST /sys-admin/affiliates/retro/attribute': {
    body: { referralCode: string; userIds: string[]; inviteCodes: string[] };
    answer: { attributed: number; total: number; referralCode: string };
  };
}
