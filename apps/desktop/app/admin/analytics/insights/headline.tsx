// The four shares by which one sees how new people, regular ones and paying ones are doing.
import type { ReactNode } from 'react';
import type { HeadlineKey, InsightAnswers, WeeklyShare } from '#shared/service/admin/analytics/insights.ts';
import { Tiles } from '../sheet/figures.tsx';
import { fixed, shortDay } from '../sheet/numbers.ts';
import { kOfN } from '../sheet/rates.ts';
import { Tag } from '../sheet/step-rows.tsx';
import { KpiTile } from './kpi-tile.tsx';

/** A share of fewer people says little. */
const MIN_BASE = 30;
/** What has lost as much of itself since the week before needs to be looked at. */
const FALLEN_BY = 0.25;

/**
 * The type asks for words for every headline key, so a new one can't be left out. The second text
 * continues a count, as in "10 of 50 people of the week before were there again".
 */
const WORDS: Readonly<Record<HeadlineKey, { title: string; of: string }>> = {
  activated: { title: 'Activated', of: 'new accounts made something in their first week' },
  came_back: { title: 'Came back', of: 'new accounts were there again the week after' },
  stayed: { title: 'Stayed', of: 'people of the week before were there again' },
  paid: { title: 'Paying', of: 'accounts have become paid ones' },
};

export function Headline({ tiles }: InsightAnswers['headline']): ReactNode {
  return (
    <Tiles>
      {tiles.map(({ key, trend }) => {
        // The figure comes from the measured weeks alone, while the line below gets the whole
        // trend, with null for a week without anybody, so that its points still match their
        // labels.
        const { value, sub, isFew, hasFallen } = latestOf(trend, WORDS[key].of);
        return (
          <KpiTile
            key={key}
            title={WORDS[key].title}
            value={value}
            sub={sub}
            trend={trend.map(percentOf)}
            trendLabels={trend.map(({ week }) => `Week of ${shortDay(week)}`)}
            trendValueLabel={WORDS[key].title.toLowerCase()}
            badge={isFew && <Tag>few people</Tag>}
            danger={hasFallen}
          />
        );
      })}
    </Tiles>
  );
}

/**
 * Expects the weeks oldest first, and judges the last one that had anybody to measure.
 */
export function latestOf(trend: readonly WeeklyShare[], of: string) {
  // The two undefined in front make sure that the cut gives two entries, with the newest second.
  // One measured week gives undefined and that week; none gives undefined twice, which the next
  // line catches.
  const [before, latest] = [undefined, undefined, ...trend.filter(({ eligible }) => eligible > 0)].slice(-2);
  if (!latest) return { value: '—', sub: 'nobody measured yet', isFew: false, hasFallen: false };
  // Neither share can be null here, as the filter has left only weeks with somebody in them.
  const [now, then] = [percentOf(latest)!, before ? percentOf(before)! : null];
  const isFew = latest.eligible < MIN_BASE;
  // With 50% the week before, the limit is 50 × 0.75 = 37.5%, and a share at or below it has
  // fallen. A latest week of few people is never marked so, as one person more or less would move
  // it too far.
  return {
    value: `${fixed(now, 1)}%`,
    sub: `${kOfN(latest.returned, latest.eligible)} ${of}${then === null ? '' : `; ${fixed(then, 1)}% a week earlier`}`,
    isFew,
    hasFallen: !isFew && then !== null && now <= then * (1 - FALLEN_BY),
  };
}

/**
 * Nobody eligible gives null rather than a division by zero, so that it isn't mistaken for a share
 * of 0.
 */
const percentOf = ({ eligible, returned }: WeeklyShare): number | null =>
  eligible > 0 ? (returned / eligible) * 100 : null;
