// Invitation codes that the staff have made, many at a time. Each lets one browser in.
import { randomInt } from 'node:crypto';
import { join } from 'node:path';
import type { InvitationBatch } from '#shared/service/admin/accounts.ts';
import { affiliatesOf } from '../../partners/affiliates/affiliates-of.ts';
import type { Routes, World } from '../../serving/area.ts';
import { KeptList } from '../../serving/kept-list.ts';
import { oneForEach } from '../../serving/one-for-each.ts';
import { refusal } from '../../serving/refusal.ts';
import { staff } from '../staff-route.ts';

/**
 * One invitation as it is kept in the list. It begins without usedAt, gets it when it is redeemed,
 * and stays until a later batch clears it out after its expiry.
 */
interface Code {
  /** As it is typed, without its dashes. */
  id: string;
  /**
   * An ISO time in UTC as toISOString writes it, so comparing two of them as strings compares the
   * times.
   */
  expiresAt: string;
  affiliateCode: string | null;
  usedAt?: string;
}

const MOST = 500;
const GOOD_FOR_MS = 30 * 86_400_000;
/**
 * Has to stay a multiple of four: asShown cuts groups of four and would drop a rest.
 */
const LENGTH = 12;
/** Without those that look alike. */
const LETTERS = '23456789ABCDEFGHJKLMNPQRSTVWXYZ';

/**
 * Keeps the codes in one list under the admin folder. make fills it, redeem marks a code as used,
 * and used reads that mark later.
 */
class InvitationCodes {
  readonly #codes: KeptList<Code>;

  constructor(folder: string) {
    this.#codes = new KeptList(join(folder, 'admin', 'invitation-codes.json'));
  }

  make(count: number, affiliateCode: string | null): InvitationBatch {
    // Expired codes go whenever a new batch is made, used ones among them.
    this.#codes.removeWhere((code) => code.expiresAt < new Date().toISOString());
    const expiresAt = new Date(Date.now() + GOOD_FOR_MS).toISOString();
    // randomInt gives an index from 0 up to, but not including, the number of letters, so it can't
    // point past the end.
    const ids = Array.from({ length: count }, () =>
      Array.from({ length: LENGTH }, () => LETTERS[randomInt(LETTERS.length)]).join(''),
    );
    this.#codes.add(...ids.map((id) => ({ id, expiresAt, affiliateCode })));
    const codes = ids.map((code) => ({ code, display: asShown(code) }));
    return { codes, expiresAt, affiliateCode };
  }

  /**
   * The expiry is looked at before the use. A code that was used and has since expired is
   * therefore “unknown”, not “used”.
   */
  redeem(given: unknown): 'good' | 'used' | 'unknown' {
    const code = this.#codes.find(given);
    if (!code || code.expiresAt < new Date().toISOString()) return 'unknown';
    if (code.usedAt) return 'used';
    // The code is marked and not removed, so that a second try can be told “used”.
    this.#codes.change(code, { usedAt: new Date().toISOString() });
    return 'good';
  }

  /** A code that has let somebody in. */
  used(id: unknown): (Pick<Code, 'affiliateCode'> & { display: string }) | null {
    // The expiry doesn't matter here: a used code is still recognised after it, for as long as it
    // is in the list.
    const code = this.#codes.find(id);
    return code?.usedAt ? { affiliateCode: code.affiliateCode, display: asShown(code.id) } : null;
  }
}

/**
 * “ABCD2345EFGH” becomes “ABCD-2345-EFGH”.
 */
const asShown = (code: string): string => code.match(/.{4}/g)!.join('-');

export const invitationCodesOf = oneForEach(({ options }: World) => new InvitationCodes(options.folder));

export function invitationStaffRoutes(world: World): Routes {
  return {
    'POST /sys-admin/invitations/bulk': staff('admin', async ({ json }) => {
      const { count, affiliateCode } = await json();
      // isInteger refuses strings as well, so “5” gets a 400 just like 0, 2.5 or 501. The Number
      // calls only satisfy the type checker.
      if (!Number.isInteger(count) || Number(count) < 1 || Number(count) > MOST)
        return refusal(400, `Between 1 and ${MOST} codes can be made at a time.`);
      if (affiliateCode === undefined) return invitationCodesOf(world).make(Number(count), null);
      const partner = (await affiliatesOf(world)).partnerOfCode(affiliateCode);
      if (!partner) return refusal(404, 'No partner has this code.');
      // The partner's own spelling of the code is stored, not what was sent in.
      return invitationCodesOf(world).make(Number(count), partner.referralCode);
    }),
  };
}
