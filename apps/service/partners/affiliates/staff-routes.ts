// What staff do about affiliates and distributors: they decide about applications, follow partners and payouts, and say
// afterwards whom a partner has brought.
import type {
  AffiliatePartnerRow,
  AffiliateStaffRoutes,
  PayoutRow,
} from '#shared/service/partners/affiliates.ts';
import { staff } from '../../admin/staff-route.ts';
import type { RoutesFor } from '../../serving/area.ts';
import { ofStaff } from '../../serving/of-staff.ts';
import { refusal } from '../../serving/refusal.ts';
import { wholeText } from '../../serving/whole-text.ts';
import { afterAction } from '../accepted.ts';
import { newestFirst, pageOf } from '../list-pages.ts';
import type { PartnerMail } from '../partner-mail.ts';
import { decided, sentAnew } from '../sent-application.ts';
import type { StoredFiles } from '../stored-files.ts';
import { applicationAnswer, figuresOf, owedIn, paidOutIn, statusOf } from './affiliate-answers.ts';
import type {
  AffiliateRecords,
  KeptAffiliateApplication,
  KeptPartner,
  KeptPayout,
} from './affiliate-records.ts';
import { candidatesFor } from './retro.ts';

/**
 * The limit holds for invitation codes and for user ids alike, as both go through codesIn. What
 * comes after the 500th entry is dropped without an error.
 */
const MOST_CODES = 500;

export function affiliateStaffRoutes(
  records: AffiliateRecords,
  files: StoredFiles,
  { nameOf, tell }: PartnerMail,
): RoutesFor<AffiliateStaffRoutes> {
  const { applications, partners, payouts, signUps } = records;
  // An empty organisation name counts as none, so the person's own name stands in for it.
  const applicantName = ({ orgName, owner }: KeptAffiliateApplication) => orgName || nameOf(owner);
  // It asks for no more than the two fields, so that the payouts can pass a bare id when the
  // partner's record is gone.
  const partnerName = ({ orgName, id }: Pick<KeptPartner, 'orgName' | 'id'>) => orgName || nameOf(id);

  return {
    'GET /sys-admin/affiliates/totals': ofStaff(() => ({
      waiting: applications.all.filter(({ status }) => status === 'PENDING').length,
      partners: partners.all.filter(({ status }) => status === 'APPROVED').length,
      owed: owedIn(payouts.all),
      paidOut: paidOutIn(payouts.all),
    })),

    'GET /sys-admin/affiliates/applications': ofStaff(({ query }) =>
      pageOf(newestFirst(applications.all), query, (application) => {
        // The fields are picked one by one, so the list doesn't carry the address, tax id or
        // contact details that an application also holds.
        const { id, status, type, programKind, country, createdAt } = application;
        return { id, status, type, programKind, country, createdAt, name: applicantName(application) };
      }),
    ),

    'GET /sys-admin/affiliates/applications/:application': ofStaff(({ param }) => {
      const application = applications.find(param('application'));
      return application ? { ...applicationAnswer(application), name: applicantName(application) } : nowhere();
    }),

    'GET /sys-admin/affiliates/applications/:application/license': staff('admin', ({ param, request }) => {
      // An unknown application and one without a license end in the same 404, because the missing
      // key is passed on as undefined.
      const file = files.find(applications.find(param('application'))?.businessLicenseKey);
      return file ? files.answer(file, request) : refusal(404, 'There is no license with this application');
    }),

    'POST /sys-admin/affiliates/applications/:application/:action': ofStaff(async ({ param, json }) => {
      const given = await json();
      const reason = wholeText(given.reason, 2000);
      const application = applications.find(param('application'));
      if (!application) return nowhere();
      // If sentAnew has something to say, that stands and decided isn't asked. Either may give a
      // refusal, so the outcome is checked before anything is written.
      const outcome = sentAnew(application, given.seen) ?? decided(application.status, param('action'), reason);
      if (outcome instanceof Response) return outcome;
      // The partner is added before the application changes. If the service ends between the two,
      // the application is still undecided and can be approved again, and accept then finds the
      // partner there. The other way round, an approved application could be left without a
      // partner.
      if (outcome.status === 'APPROVED') accept(application);
      applications.change(application, outcome);
      tell(application.owner, 'There is an answer to your application as a partner.', '/affiliate');
    }),

    'GET /sys-admin/affiliates/partners': ofStaff(({ query }) => {
      // The status is worked out for each partner before the paging, since pageOf filters by the
      // status of what it is given, and statusOf works from the other records as well as from the
      // partner.
      const standing = partners.all.map((kept) => ({ kept, status: statusOf(kept, records) }));
      return pageOf(standing, query, ({ kept, status }): AffiliatePartnerRow => {
        const { id, programKind, referralCode } = kept;
        const { signUps: brought, earned, paidOut } = figuresOf(kept, records);
        const row = { id, status, programKind, referralCode, name: partnerName(kept) };
        return { ...row, signUps: brought, earned, paidOut };
      });
    }),

    'POST /sys-admin/affiliates/partners/:partner/:action': ofStaff(({ param }) => {
      const own = partners.find(param('partner'));
      if (!own) return nowhere();
      // APPROVED is the word for a partner in good standing here, where ambassadors have ACTIVE.
      const status = afterAction(own.status, param('action'), 'APPROVED');
      if (status instanceof Response) return status;
      partners.change(own, { status });
      const application = applications.all.find(({ owner }) => owner === own.id);
      // The application follows the partnership: REVOKED is copied, and after any other outcome it
      // reads APPROVED, which also undoes an earlier REVOKED.
      if (application) applications.change(application, { status: status === 'REVOKED' ? status : 'APPROVED' });
      tell(own.id, 'There is news about your partnership.', '/affiliate');
    }),

    'GET /sys-admin/affiliates/payouts': ofStaff(({ query }) =>
      pageOf(payouts.all.toSorted(byMonth), query, (payout): PayoutRow => {
        const { partnerId } = payout;
        // A payout can name a partner who is no longer kept. The bare id then stands in, and
        // partnerName falls through to nameOf.
        return { ...payout, partnerName: partnerName(partners.find(partnerId) ?? { id: partnerId }) };
      }),
    ),

    'POST /sys-admin/affiliates/retro/candidates': ofStaff(async ({ json }) => {
      const { referralCode, inviteCodes, windowMinutes } = await json();
      const own = records.partnerOfCode(referralCode);
      if (!own) return refusal(404, 'No partner has this referral code.');
      // Missing, empty, zero or unreadable minutes become undefined, so that the default of
      // candidatesFor applies and there is no window. '90' becomes 90.
      const minutes = Number(windowMinutes) || undefined;
      return { candidates: candidatesFor(own, records, codesIn(inviteCodes), minutes) };
    }),

    'POST /sys-admin/affiliates/retro/attribute': ofStaff(async ({ json }) => {
      const { referralCode, inviteCodes, userIds } = await json();
      const own = records.partnerOfCode(referralCode);
      if (!own) return refusal(404, 'No partner has this referral code.');
      const wanted = new Set(codesIn(userIds));
      // The candidates are worked out again here, so an id in the request counts only if that
      // person is a candidate now. Whoever has a partner already drops out. No window is passed,
      // so a click of any age before the sign-up will do.
      const candidates = candidatesFor(own, records, codesIn(inviteCodes));
      const chosen = candidates.filter(({ userId }) => wanted.has(userId));
      // The lookup can't miss: the ids come from this same list, and nothing is awaited since they
      // were read.
      signUps.change(
        chosen.map(({ userId }) => signUps.find(userId)!),
        { partnerId: own.id },
      );
      // The total counts the different ids asked for. With four different ids, one of whom has a
      // partner already, it says 3 of 4.
      return { attributed: chosen.length, total: wanted.size, referralCode: own.referralCode };
    }),
  };

  // Makes the partner out of the application, under the id of the person, which is how later
  // lookups by owner find it. Calling it twice adds nobody twice.
  function accept(application: KeptAffiliateApplication): void {
    // The service may have ended between this and the application.
    if (partners.find(application.owner)) return;
    const { owner: id, type, programKind, orgName, country, address, taxId } = application;
    // A missing phone number becomes an empty text. Further down, whoever signed counts as the
    // responsible person if none was named.
    const { contactEmail, contactPhone = '', responsiblePerson, signatureName } = application;
    partners.add({
      id,
      status: 'APPROVED',
      type,
      programKind,
      referralCode: records.newReferralCode(applicantName(application)),
      orgName,
      country,
      address,
      contactEmail,
      contactPhone,
      responsiblePerson: responsiblePerson || signatureName,
      taxId,
    });
  }
}

/** The newest first. */
function byMonth(a: KeptPayout, b: KeptPayout): number {
  // Months are compared as text, which gives the right order as long as they are written like
  // 2026-10, with the year first and two digits for the month.
  return b.month.localeCompare(a.month);
}

/**
 * Anything but an array counts as an empty list, and each entry is turned into text, so a number
 * 12 in the request matches the id '12'.
 */
function codesIn(given: unknown): string[] {
  return Array.isArray(given) ? given.slice(0, MOST_CODES).map(String) : [];
}

/**
 * A function rather than a constant, because the body of a Response can be read only once.
 */
function nowhere(): Response {
  return refusal(404, 'There is no such record');
}
