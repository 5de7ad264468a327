// Whom a partner has brought, though nobody noticed when they signed up: they had clicked on the partner's link before, or they
// came with one of the invitation codes.
import type { RetroCandidate } from '#shared/service/partners/affiliates.ts';
import type { AffiliateRecords, KeptPartner, KeptSignUp } from './affiliate-records.ts';

/** Without a window, a click counts however long ago it was. */
export function candidatesFor(
  { referralCode }: KeptPartner,
  { signUps }: AffiliateRecords,
  inviteCodes: readonly string[],
  windowMinutes = Number.POSITIVE_INFINITY,
): RetroCandidate[] {
  const codes = new Set(inviteCodes.map((code) => code.toUpperCase()));
  return signUps.all.flatMap((signUp) => {
    if (signUp.partnerId !== null) return [];
    const { id: userId, name, signedUpAt, inviteCode } = signUp;
    const minutes = minutesAfterClick(signUp, referralCode);
    const minutesWithin = minutes !== null && minutes <= windowMinutes ? minutes : null;
    const code = inviteCode && codes.has(inviteCode.toUpperCase()) ? inviteCode : null;
    if (code === null && minutesWithin === null) return [];
    return [{ userId, name, signedUpAt, inviteCode: code, minutesAfterClick: minutesWithin }];
  });
}

function minutesAfterClick({ click, signedUpAt }: KeptSignUp, referralCode: string): number | null {
  if (click?.referralCode !== referralCode) return null;
  const minutes = (Date.parse(signedUpAt) - Date.parse(click.at)) / 60_000;
  return minutes >= 0 ? Math.ceil(minutes) : null;
}
