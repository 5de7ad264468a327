// What the service keeps of affiliates and distributors: their applications, who was accepted, whom they have brought, and what
// they are paid for it. Both the portal's routes and the staff's work upon these.
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import type {
  AffiliateApplicationRequest,
  AffiliatePartner,
  Payout,
  ProgramKind,
} from '#shared/service/partners/affiliates.ts';
import type { Filed } from '#shared/service/partners/applications.ts';
import type { Person } from '../../accounts/people.ts';
import { KeptList } from '../../serving/kept-list.ts';

/** As it was sent. What a resubmission leaves out is as it was before. */
export interface KeptAffiliateApplication extends Omit<AffiliateApplicationRequest, 'applicationId'>, Filed {
  /** The id of the person. */
  owner: string;
  programKind: ProgramKind;
}

/** With the id of the person. */
export interface KeptPartner extends Omit<AffiliatePartner, 'status' | 'taxIdEnd'> {
  status: 'APPROVED' | 'SUSPENDED' | 'REVOKED';
  taxId?: string;
}

/** Somebody who has signed up, with what leads to a partner. */
export interface KeptSignUp {
  id: string;
  name: string;
  signedUpAt: string;
  isPaying: boolean;
  /** Whoever has brought them; null for nobody yet. */
  partnerId: string | null;
  inviteCode: string | null;
  /** On a partner's link, before they signed up. */
  click: { referralCode: string; at: string } | null;
}

export interface KeptPayout extends Payout {
  partnerId: string;
}

export interface AffiliateSamples {
  applications: KeptAffiliateApplication[];
  partners: KeptPartner[];
  signUps: KeptSignUp[];
  payouts: KeptPayout[];
}

export class AffiliateRecords {
  readonly applications: KeptList<KeptAffiliateApplication>;
  readonly partners: KeptList<KeptPartner>;
  readonly signUps: KeptList<KeptSignUp>;
  readonly payouts: KeptList<KeptPayout>;

  constructor(folder: string, samples?: AffiliateSamples) {
    const listOf = <Item extends { id: string }>(name: string, items?: Item[]) =>
      new KeptList<Item>(join(folder, `${name}.json`), items);
    this.applications = listOf('affiliate-applications', samples?.applications);
    this.partners = listOf('affiliates', samples?.partners);
    this.signUps = listOf('sign-ups', samples?.signUps);
    this.payouts = listOf('payouts', samples?.payouts);
  }

  partnerOfCode(code: unknown): KeptPartner | null {
    const wanted = String(code).trim().toUpperCase();
    return this.partners.all.find(({ referralCode }) => referralCode === wanted) ?? null;
  }

  /** The name can be read in it, and nobody else has it: "CHIARA-3F9A". */
  newReferralCode(name: string): string {
    const letters = name.normalize('NFD').replace(/[^a-z\d ]/gi, '');
    const word = letters.trim().split(' ')[0]!.slice(0, 10).toUpperCase() || 'PARTNER';
    const code = `${word}-${randomBytes(2).toString('hex').toUpperCase()}`;
    return this.partnerOfCode(code) ? this.newReferralCode(name) : code;
  }

  /** Somebody has come with a code, which counts once. Whoever has no partner yet may get one from the staff. */
  addSignUp({ id, displayName: name }: Person, inviteCode: string, referralCode: string | null): void {
    if (this.signUps.all.some((signUp) => signUp.inviteCode === inviteCode)) return;
    const partner = referralCode && this.partnerOfCode(referralCode);
    const partnerId = partner && partner.status === 'APPROVED' ? partner.id : null;
    const signedUpAt = new Date().toISOString();
    this.signUps.add({ id, name, signedUpAt, isPaying: false, partnerId, inviteCode, click: null });
  }

  /** Whoever has deleted their account leaves nothing but the sums that they were paid, and that they had come. */
  forget({ id }: Person): void {
    const own = this.signUps.find(id);
    if (own) this.signUps.change(own, { name: 'Somebody who has left' });
    this.applications.removeWhere(({ owner }) => owner === id);
    this.partners.removeWhere((partner) => partner.id === id);
    this.payouts.removeWhere((payout) => payout.partnerId === id && !PAID_OUT.includes(payout.status));
  }
}

export const PAID_OUT: readonly string[] = ['PAID', 'COMPLETED'] satisfies Payout['status'][];
