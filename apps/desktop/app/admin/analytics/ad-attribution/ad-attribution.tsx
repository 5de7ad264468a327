// Which ads bring people who find out what the program is for, and what they cost.
import type { ReactNode } from 'react';
import type { AdAttribution, AdSource } from '#shared/service/admin/analytics/ad-attribution.ts';
import { fmtNum } from '../../kit/numbers.ts';
import { Card } from '../sheet/figures.tsx';
import { fmtUsd, plural } from '../sheet/numbers.ts';
import { kOfN, measured, rangeLabel } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { WindowControl } from '../sheet/window-control.tsx';
import { Bars, HUE } from './source-bars.tsx';

type Source = AdAttribution['sources'][number];

/**
 * Typed by AdSource, so a source added there doesn't compile until it has a label here.
 */
const SOURCE_LABEL: Readonly<Record<AdSource, string>> = {
  google: 'Google ads',
  meta: 'Meta ads',
  'meta-organic': 'Posts on Meta',
  microsoft: 'Microsoft ads',
  tiktok: 'TikTok ads',
  other: 'Other ads',
  unattributed: 'No ad on record',
};
/** A share of fewer accounts is no reason to call one the best. */
const MIN_BASE = 30;

/**
 * The number of days comes from useSheetAddress and goes into the query for the figures. Sheet is
 * given lede and the function below as they are, to call with the figures.
 */
export function SysAdminAdAttribution(): ReactNode {
  const { days, setDays } = useSheetAddress();
  const figures = useFigures('analytics/ad-attribution', `days=${days}`);
  return (
    <Sheet
      question="Which ads bring people who make something?"
      figures={figures}
      controls={<WindowControl days={days} setDays={setDays} />}
      lede={lede}
    >
      {({ sources }) => (
        <>
          <Cards sources={sources} />
          <small>
            Accounts are those of real people, without tests and our team. Of visitors, most have none.
          </small>
        </>
      )}
    </Sheet>
  );
}

/**
 * A source counts as an ad when it has a cost, and a cost of 0 is one; null leaves it out of the
 * sums and of the comparison. All such ads are in the first sentence, however few accounts they
 * have.
 */
export function lede({ sources, window }: AdAttribution): string {
  const ads = sources.filter(({ costUsd }) => costUsd !== null);
  const sum = (of: (source: Source) => number): number => ads.reduce((total, source) => total + of(source), 0);
  const signUps = sum(({ signups }) => signups);
  const brought = `Ads brought ${plural(signUps, 'account', 'accounts')} in ${rangeLabel(window.days)}, for ${fmtUsd(sum(({ costUsd }) => costUsd ?? 0))}.`;
  // The filter makes a new array, so sorting doesn't disturb the order of the sources that the
  // cards use. The highest share comes first, a missing one counts as 0, and equal shares stay in
  // the order in which they came.
  const [best, ...others] = ads
    .filter(({ activated }) => activated.eligible >= MIN_BASE)
    .sort((a, b) => (measured(b.activated).value ?? 0) - (measured(a.activated).value ?? 0));
  // With one ad left there is nothing to compare it with, and with none there is no best, so the
  // first sentence stands alone.
  if (!best || others.length === 0) return brought;
  return `${brought} Of the ads with enough accounts to compare, ${SOURCE_LABEL[best.source]} bring people who make something in their first week most often: ${measured(best.activated).pct}.`;
}

/** "1,234 visits"; a dash for what nobody counts. */
export const num = (count: number | null, suffix = ''): string =>
  count === null ? '—' : fmtNum(count) + suffix;

/**
 * Each entry becomes a card. Its function gives the number behind a source's bar and the text
 * beside it; where there is no figure the number is null and the text a dash.
 */
const FIGURES: readonly {
  title: string;
  subtitle: string;
  of(source: Source): { value: number | null; right: string };
}[] = [
  {
    title: 'New accounts',
    subtitle: 'All of them, each by what has brought it.',
    of: ({ signups }) => ({ value: signups, right: num(signups) }),
  },
  {
    title: 'Made something in their first week',
    subtitle: 'Of the accounts whose first week has ended in this range.',
    // The share is of the accounts in `eligible`, not of all sign-ups, so its base can differ from
    // the number in the first card.
    of: ({ activated }) => {
      const { value, pct } = measured(activated);
      return { value, right: pct === null ? '—' : `${pct} · ${kOfN(activated.returned, activated.eligible)}` };
    },
  },
  {
    title: 'Visits',
    subtitle: 'How often somebody has followed an ad.',
    of: ({ visits }) => ({ value: visits, right: num(visits) }),
  },
  {
    title: 'Cost of an account',
    subtitle: 'All that its ads have cost, over the accounts that they have brought.',
    of: ({ costUsd, signups }) => {
      // Without a known cost or without sign-ups there is no price, which also avoids dividing by
      // 0. A cost of $10 and 35 sign-ups give about $0.29.
      const each = costUsd !== null && signups > 0 ? costUsd / signups : null;
      return { value: each, right: each === null ? '—' : `${fmtUsd(each)} · ${fmtUsd(costUsd)} in all` };
    },
  },
];

/**
 * The sources keep the order they came in, so a source stands at the same place in the rows given
 * to each card. Without sources one sentence takes the place of all the cards.
 */
function Cards({ sources }: Pick<AdAttribution, 'sources'>): ReactNode {
  if (sources.length === 0) return <p className="sh-empty">Nobody came or signed up in this range.</p>;
  return FIGURES.map(({ title, subtitle, of }, index) => (
    <Card key={title} title={title} subtitle={subtitle} index={index}>
      <Bars
        rows={sources.map((source) => ({
          key: source.source,
          label: SOURCE_LABEL[source.source],
          color: HUE[source.source],
          ...of(source),
        }))}
      />
    </Card>
  ));
}
