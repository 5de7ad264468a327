// What is said of affiliates' records. Tax ids, licences and signatures stay where they are.
import type {
  AffiliateApplication,
  AffiliateFigures,
  AffiliatePartner,
  PartnerStatus,
  Payout,
  PayoutStatus,
} from '#shared/service/partners/affiliates.ts';
import { type Money, sumByCurrency } from '#shared/service/partners/sums.ts';
import {
  type AffiliateRecords,
  type KeptAffiliateApplication,
  type KeptPartner,
  type KeptPayout,
  PAID_OUT,
} from './affiliate-records.ts';

/** From this day on everybody who signs up is counted. */
const COUNTS = { countsSince: '2026-02-01', source: 'everyone' };

export function applicationAnswer(kept: KeptAffiliateApplication): AffiliateApplication {
  const { owner, taxId, businessLicenseKey, signatureImage, ...application } = kept;
  return {
    ...application,
    taxIdEnd: taxId?.slice(-3) ?? null,
    hasLicense: businessLicenseKey !== undefined,
  };
}

export function partnerAnswer(kept: KeptPartner, records: AffiliateRecords): AffiliatePartner {
  const { taxId, ...partner } = kept;
  return { ...partner, status: statusOf(kept, records), taxIdEnd: taxId?.slice(-3) ?? null };
}

/** Whoever has brought somebody who pays is paid for it. */
export function statusOf({ id, status }: KeptPartner, { signUps }: AffiliateRecords): PartnerStatus {
  const isEligible = signUps.all.some(({ partnerId, isPaying }) => partnerId === id && isPaying);
  return status === 'APPROVED' && isEligible ? 'ELIGIBLE' : status;
}

/** Each to the cent the sum of the payouts as they are kept. */
export function figuresOf({ id }: KeptPartner, { signUps, payouts }: AffiliateRecords): AffiliateFigures {
  const brought = signUps.all.filter(({ partnerId }) => partnerId === id);
  const own = payouts.all.filter(({ partnerId }) => partnerId === id);
  return {
    signUps: brought.length,
    paying: brought.filter(({ isPaying }) => isPaying).length,
    earned: earnedIn(own),
    paidOut: paidOutIn(own),
    counts: COUNTS,
  };
}

/** What was taken back wasn't earned. */
function earnedIn(payouts: readonly KeptPayout[]): Money[] {
  return sumOf(payouts.filter(({ status }) => status !== 'CLAWED_BACK'));
}

export function paidOutIn(payouts: readonly KeptPayout[]): Money[] {
  return sumOf(payouts.filter(({ status }) => PAID_OUT.includes(status)));
}

const OWED: readonly PayoutStatus[] = ['PENDING', 'COMPUTED'];

export function owedIn(payouts: readonly KeptPayout[]): Money[] {
  return sumOf(payouts.filter(({ status }) => OWED.includes(status)));
}

function sumOf(payouts: readonly Payout[]): Money[] {
  return sumByCurrency(payouts.map(({ amountCents, currency }) => ({ cents: amountCents, currency })));
}
