// How old live figures are.
import { type ReactNode, useEffect, useReducer } from 'react';
import { shortAge } from '../../kit/numbers.ts';
import type { PolledFetch } from '../../requests/polled-fetch.ts';
import './sheet.css';

const STALE_MS = 20_000;

/** `ageMs` is that of the last good answer, null before there is one; `stale` when the newest request has failed. */
export function Freshness({ ageMs, stale }: { ageMs: number | null; stale: boolean }): ReactNode {
  const isStale = stale || (ageMs !== null && ageMs > STALE_MS);
  const age = ageMs === null ? '' : shortAge(ageMs / 1000);
  const text = isStale ? `stale (${age} ago)` : `live · as of ${age} ago`;
  return (
    <span className="sh-fresh" data-stale={isStale || undefined}>
      <i aria-hidden="true" />
      {ageMs === null ? 'connecting…' : text}
    </span>
  );
}

/** The same for what is polled, from second to second. */
export function LiveFreshness({ live }: { live: PolledFetch<unknown> }): ReactNode {
  const [, tick] = useReducer((seconds: number) => seconds + 1, 0);
  useEffect(() => {
    const timer = setInterval(tick, 1000);
    return () => clearInterval(timer);
  }, []);
  return <Freshness ageMs={live.ageMs} stale={live.error !== null} />;
}
