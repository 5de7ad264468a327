// The service's health in figures, each with its course over the last hour.
import type { ReactNode } from 'react';
import type { ServiceOverview, TileSample } from '#shared/service/admin/command-center.ts';
import { formatTime } from '../../core/words/dates.ts';
import { detectLocale } from '../../core/words/translate.ts';
import { fmtExact } from '../charts/numbers.ts';
import { Sparkline } from '../charts/sparkline.tsx';
import { StatTile } from '../kit/pieces.tsx';
import type { Tone } from '../kit/tones.ts';
import { CountPill, RedStat } from './badges.tsx';
import './command-center.css';
import { PATH_LABEL, pathSeverity, rate429Severity, TONE_OF, tileAlerts } from './severity.ts';

/**
 * Shared by the drawn line and by the blank block that stands in for it, so a tile keeps its
 * height while the history is still too short.
 */
const LINE_HEIGHT = 26;
/**
 * Takes a value already on a scale of 0 to 100, not a fraction: 41.6 gives "42%", while 0.4 would
 * give "0%".
 */
const PERCENT = (value: number): string => `${Math.round(value)}%`;

/** The line under a tile; a sample without the figure leaves a gap. */
export function spark(
  history: readonly TileSample[],
  figure: (sample: TileSample) => number | undefined,
  { valueLabel, format }: { valueLabel: string; format?(value: number): string },
): ReactNode {
  // One sample makes no course, so below two there is only an empty block of the same height.
  if (history.length < 2) return <div style={{ height: LINE_HEIGHT }} />;
  const locale = detectLocale();
  return (
    <Sparkline
      points={history.map((sample) => {
        // `Number.isFinite` is false for undefined as well as for NaN, and both become null, the
        // gap in the line. A real 0 passes and stays a point. The `!` is there for the type
        // checker alone, which doesn't narrow on this test.
        const value = figure(sample);
        return Number.isFinite(value) ? value! : null;
      })}
      labels={history.map(({ sampledAt }) => formatTime(sampledAt, locale))}
      h={LINE_HEIGHT}
      valueLabel={valueLabel}
      {...(format && { format })}
    />
  );
}

export function HealthTiles({ overview }: { overview: ServiceOverview }): ReactNode {
  const { infra, inference, gen, history } = overview;
  const { postgres, redis, s3 } = infra;
  // A tile is as bad as the alerts that come of it.
  const found = new Map(tileAlerts(overview).map(({ id, severity }) => [id, severity]));
  // The order of the ids decides, not how bad each alert is: ids without an alert flatten away and
  // the first one left gives the tone. With alerts for both "postgres" and "connections", the tile
  // takes that of "postgres". No alert at all means neutral.
  const toneOf = (...ids: string[]): Tone => {
    const [severity] = ids.flatMap((id) => found.get(id) ?? []);
    return severity ? TONE_OF[severity] : 'neutral';
  };
  // Built from the samples, whereas the figure above it comes from `infra`. Both go through
  // `PERCENT`, so they read on the same scale.
  const connections = spark(history, (sample) => sample.connections, {
    valueLabel: 'of the connections',
    format: PERCENT,
  });
  const memory = spark(history, (sample) => sample.cacheMemory, {
    valueLabel: 'of the memory',
    format: PERCENT,
  });
  return (
    <>
      <div className="cc-tiles">
        <StatTile
          label="Database"
          value={inState(postgres.status, postgres.pct)}
          tone={toneOf('postgres', 'connections')}
          hint="How many of its connections are taken"
          sub={connections}
        />
        <StatTile
          label="Cache"
          value={inState(redis.status, redis.pct)}
          tone={toneOf('redis')}
          hint="How much of its memory is taken"
          sub={memory}
        />
        <StatTile label="File storage" value={s3.status} tone={toneOf('s3')} />
        <StatTile
          label="Inference server"
          value={found.has('inference') ? 'no answer' : (inference?.state ?? 'off')}
          tone={toneOf('inference')}
        />
        <StatTile
          label="Failed generations"
          value={fmtExact(gen.failed15m)}
          tone={toneOf('gen-failed')}
          hint="In the last 15 minutes"
          sub={spark(history, ({ failed }) => failed, { valueLabel: 'failed' })}
        />
      </div>
      <div className="cc-counts">
        <CountPill label="running" value={gen.running} severity="ok" />
        <CountPill label="waiting" value={gen.waiting} severity="ok" />
        <CountPill label="stale" value={gen.stale} severity={found.get('gen-stale') ?? 'ok'} />
      </div>
    </>
  );
}

/**
 * "down" wins over a percentage that may still be there, and a missing percentage falls back to
 * the status word. A percentage of 0 is a figure like any other and shows as "0%".
 */
const inState = (status: string, pct: number | undefined): string =>
  status === 'down' || pct === undefined ? status : PERCENT(pct);

export function PathStats({ paths }: Pick<ServiceOverview, 'paths'>): ReactNode {
  const { count } = paths.rate429;
  return (
    <div className="cc-tiles">
      {(['save', 'submit', 'auth'] as const).map((name) => {
        // Without tries the division would give NaN, hence the plain 0. With 40 tries and 3 failed
        // the card says "7.5% fail" over "3 of 40". The severity is judged from the whole entry,
        // not from this rounded text.
        const { tries, failed } = paths[name];
        return (
          <RedStat
            key={name}
            label={PATH_LABEL[name]}
            value={`${tries > 0 ? ((failed / tries) * 100).toFixed(1) : 0}% fail`}
            sub={`${fmtExact(failed)} of ${fmtExact(tries)}`}
            severity={pathSeverity(name, paths[name])}
          />
        );
      })}
      <RedStat
        label="Too many requests"
        value={fmtExact(count)}
        sub="answers with 429"
        severity={rate429Severity(count)}
      />
    </div>
  );
}

/** Where the counters come from. */
export function scopeBadgeTitle({ isFleetWide, pods = 0 }: ServiceOverview['scope']): string {
  // `pods` is worded only in the fleet-wide case, where 1 gives "1 live pod" and any other number,
  // 0 included, the plural.
  return isFleetWide
    ? `Cluster-wide truth: every replica increments SHARED durable Redis counters (minute/hour buckets, ~25h retention), so these figures cover all ${pods} live pod${pods === 1 ? '' : 's'} and survive rollouts. A zero here means the FLEET saw no traffic.`
    : "Honest degraded mode: the Redis fleet-counter read FAILED, so this is one pod's in-memory slice only (last ≤60 min, wiped on restart) — not a cluster-wide figure. Check Redis health.";
}
