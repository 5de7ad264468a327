// What the figures of the feed show, and what they leave out.
import type { ReactNode } from 'react';
import type { FeedFunnel } from '#shared/service/admin/analytics/feed-funnel.ts';
import { USUAL_DAYS } from '#shared/service/admin/analytics/window.ts';
import { type Tone, toned } from '../../kit/tones.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { pct } from '../sheet/rates.ts';
import './feed-funnel.css';

const DAY_MS = 86_400_000;
/**
 * Typed as plain strings so that `includes` takes whatever severity comes; `satisfies` still has
 * each entry checked against Tone.
 */
const TONES: readonly string[] = ['good', 'bad', 'warn'] satisfies Tone[];

export function PatternCard({ severity, headline, detail }: FeedFunnel['patterns'][number]): ReactNode {
  // The cast comes only after the membership check; a severity outside the three is shown 'muted'.
  const tone = TONES.includes(severity) ? (severity as Tone) : 'muted';
  return (
    <li className="ff-pattern" {...toned(tone)}>
      <b>{headline}</b>
      <span>{detail}</span>
    </li>
  );
}

export function Box({ tone, children }: { tone: 'bad' | 'warn'; children: ReactNode }): ReactNode {
  return (
    <p className="ff-box" {...toned(tone)}>
      {children}
    </p>
  );
}

interface CoverageProps {
  coverage: FeedFunnel['coverage'];
  days?: number;
}

export function CampaignCoverageNote({ coverage, days = USUAL_DAYS }: CoverageProps): ReactNode {
  // No coverage or no signups leaves here, so the share below is never divided by zero.
  if (!coverage?.signupsTotal) return null;
  const { signupsTotal, signupsAttributed, signupsSessionJoined, attributedSince } = coverage;
  const share = signupsAttributed / signupsTotal;
  const since = new Date(attributedSince);
  // True if capture began less than `days` days ago: with 7 days and a start 3 days back, the
  // sentence on uncaptured signups is added. An unreadable date gives NaN, which compares as
  // false, and adds nothing.
  const isNew = Date.now() - since.getTime() < days * DAY_MS;
  // Each limit belongs to the better tone: 70 of 100 is 'good', 30 is 'warn', 29 is 'bad'.
  return (
    <p {...toned(share >= 0.7 ? 'good' : share >= 0.3 ? 'warn' : 'bad')}>
      <b className="ff-toned">
        {fmtInt(signupsAttributed)} of {fmtInt(signupsTotal)}
      </b>{' '}
      signups in this window ({pct(share)}) carry a campaign. The old session join reached{' '}
      {fmtInt(signupsSessionJoined)}.
      {isNew &&
        ` Campaign capture starts ${since.toLocaleDateString()} — anything before that is uncaptured, not zero.`}
    </p>
  );
}
