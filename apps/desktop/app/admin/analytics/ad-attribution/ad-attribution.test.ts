/*
 * Checks the sentence above the ad figures by calling lede directly, without drawing the sheet.
 * Short texts are turned into sources with a fixed cost, and the cases lie on both sides of the
 * smallest number of accounts that may be compared.
 */
import { expect, test } from 'vitest';
import type { AdAttribution } from '#shared/service/admin/analytics/ad-attribution.ts';
import { lede } from './ad-attribution.tsx';

/** "google 24/35": 24 of 35 accounts have made something. */
const ledeOf = (...ads: string[]): string =>
  lede({
    window: { days: 30 } as AdAttribution['window'],
    sources: ads.map((ad) => {
      // Splits at the space and the slash: "google 24/35" gives "google", "24" and "35".
      const [source, returned, eligible] = ad.split(/[ /]/) as [
        AdAttribution['sources'][number]['source'],
        string,
        string,
      ];
      const activated = { eligible: Number(eligible), returned: Number(returned) };
      return { source, visits: 99, signups: Number(eligible), activated, costUsd: 10 };
    }),
  });

test('an ad is only called the best when there are others to compare it with', () => {
  // The sign-ups are 35 + 27 = 62 at $10 for each ad. Meta's 27 accounts are under 30, which
  // leaves Google with nothing to be compared with.
  expect(ledeOf('google 24/35', 'meta 20/27')).toBe('Ads brought 62 accounts in the last 30 days, for $20.00.');
  // TikTok has 9 of 9 but too few accounts. Meta's 27 of 30 is 90% and just enough, against about
  // 69% for Google.
  expect(ledeOf('google 24/35', 'meta 27/30', 'tiktok 9/9')).toMatch(
    /Of the ads with enough accounts to compare, Meta ads bring people who .* most often: 90%\.$/,
  );
});
