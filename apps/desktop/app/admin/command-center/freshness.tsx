// How old is what somebody looks at.
import { type ReactNode, useEffect, useState } from 'react';
import { shortAge } from '../kit/numbers.ts';
import './command-center.css';
import type { PolledFetch } from '../requests/polled-fetch.ts';

const STALE_MS = 13_000;

/** `ageMs` is that of the last good answer; null before there is one. */
export function Freshness({ ageMs, stale }: { ageMs: number | null; stale: boolean }): ReactNode {
  const isStale = stale || (ageMs !== null && ageMs > STALE_MS);
  const age = ageMs === null ? '' : shortAge(ageMs / 1000);
  const text = isStale ? `stale (${age} ago)` : `as of ${age} ago`;
  return (
    <span className="cc-fresh" data-stale={isStale || undefined}>
      <i aria-hidden="true" />
      {ageMs === null ? 'connecting…' : text}
    </span>
  );
}

/** The same for what is polled, from second to second. */
export function PollFreshness({ polled }: { polled: PolledFetch<unknown> }): ReactNode {
  const [, tick] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => tick((count) => count + 1), 1000);
    return () => clearInterval(timer);
  }, []);
  return <Freshness ageMs={polled.ageMs} stale={polled.error !== null} />;
}
