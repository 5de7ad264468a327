// How busy the machines are, with the last hour of each figure.
import type { ReactNode } from 'react';
import type { Compute, DbInstance, Utilization, UtilizationSample } from '#shared/service/admin/machines.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { Sparkline } from '../charts/sparkline.tsx';
import { LiveHead } from '../kit/live-head.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { Pill } from '../kit/pieces.tsx';
import { toned } from '../kit/tones.ts';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import '../../core/staff/staff.css';
import './machines.css';

/**
 * Polls the utilization of the database, the compute and the cache every 15 seconds and draws one
 * card for each. A table says which figures a card has and where their limits lie; the card takes
 * the newest sample for the figure and its tone, and the whole history for its small chart. Above
 * the figures stands a row about the instance itself, passed in as a child. A machine that
 * couldn't be reached shows its error in place of all of these.
 */
const AGAIN_MS = 15_000;

interface Measured {
  /** In the samples. */
  key: string;
  label: string;
  unit: string;
  /** From here on it is worth a look, and from there on it is too much. */
  warn?: number;
  err?: number;
}

/**
 * A share of a whole, of which 70 is worth a look and 90 too much.
 */
const percent = (key: string, label: string): Measured => ({ key, label, unit: '%', warn: 70, err: 90 });
/**
 * Typed by the keys of `Utilization`, so a kind added there doesn't compile until its figures are
 * listed here. "Requests" and "Found there" have no limits and so are never coloured as trouble.
 */
const METRICS: Readonly<Record<keyof Utilization, readonly Measured[]>> = {
  database: [
    percent('cpu', 'Processor'),
    { key: 'connections', label: 'Connections', unit: 'of 100', warn: 80, err: 95 },
    percent('storage', 'Storage'),
  ],
  compute: [
    percent('cpu', 'Processor'),
    percent('memory', 'Memory'),
    { key: 'requests', label: 'Requests', unit: 'a minute' },
  ],
  redis: [percent('memory', 'Memory'), { key: 'hits', label: 'Found there', unit: '%' }],
};

export function SysAdminUtilization(): ReactNode {
  const live = usePolledFetch<Utilization>('/api/v1/sys-admin/utilization', AGAIN_MS);
  const { data, loading } = live;
  return (
    <div className="pst-section">
      <LiveHead title="Utilization" live={live} />
      {!data && loading && <Skeleton h={320} r={10} />}
      {data && (
        <div className="sam-targets">
          <Target kind="database" data={data}>
            <DbInstanceRow {...data.database.instance} />
          </Target>
          <Target kind="compute" data={data}>
            <ComputeRow {...data.compute.instance} />
          </Target>
          <Target kind="redis" data={data}>
            <RedisTierRow tier={data.redis.tier} />
          </Target>
        </div>
      )}
    </div>
  );
}

/** `children` is what stands before its figures. */
function Target(props: { kind: keyof Utilization; data: Utilization; children: ReactNode }): ReactNode {
  const { kind, data, children } = props;
  // The kind picks both the data here and the list of figures below, so the two can't come from
  // different machines.
  const { ok, name, subtitle, error, history } = data[kind];
  return (
    <section className="sa-panel sam-target" aria-label={name}>
      <CardTitle ok={ok} name={name} subtitle={subtitle} />
      {ok ? (
        <div className="sam-metrics">
          {children}
          {METRICS[kind].map(({ key, label, unit, warn = Infinity, err = Infinity }) => {
            // The samples run from oldest to newest. This is undefined for an empty history, and
            // also when the newest sample lacks this figure; an older value isn't put in its
            // place.
            const value = history.at(-1)?.values[key];
            // The limits themselves count as reached: with 70 and 90, 69 is ok, 70 is warn and 90
            // is err. Missing limits are Infinity, which any finite value is below. A figure that
            // wasn't measured is ok and shows a dash.
            const tone = value === undefined || value < warn ? 'ok' : value < err ? 'warn' : 'err';
            return (
              <Metric
                key={key}
                label={label}
                value={value === undefined ? '—' : `${fmtNum(value)} ${unit}`}
                tone={tone}
                spark={sparkline(history, ({ values }) => values[key], {
                  valueLabel: unit,
                  format: fmtNum,
                })}
              />
            );
          })}
        </div>
      ) : (
        <Unreachable error={error} />
      )}
    </section>
  );
}

export function CardTitle(props: { ok: boolean; name: string; subtitle?: string }): ReactNode {
  const { ok, name, subtitle } = props;
  return (
    <header {...toned(ok ? 'good' : 'bad')}>
      <i aria-hidden="true" />
      <div>
        <h2>{name}</h2>
        {subtitle && <small title={subtitle}>{subtitle}</small>}
      </div>
      <b>{ok ? 'OK' : 'UNREACHABLE'}</b>
    </header>
  );
}

/**
 * `value`, `sub` and `spark` are nodes, so that the instance rows can put pills in the same box
 * that holds a plain figure.
 */
export interface MetricProps {
  label: string;
  value: ReactNode;
  /** Under the value. */
  sub?: ReactNode;
  tone?: 'ok' | 'warn' | 'err';
  spark?: ReactNode;
}

export function Metric({ label, value, sub, tone = 'ok', spark }: MetricProps): ReactNode {
  return (
    <div className="sam-metric" data-tone={tone}>
      <span>{label}</span>
      <div>
        <strong>{value}</strong>
        {sub && <small>{sub}</small>}
      </div>
      {spark}
    </div>
  );
}

/**
 * Sets words that stand for a missing value apart from real ones by their style.
 */
const unknown = (text: string): ReactNode => <span className="sam-unknown">{text}</span>;

export function DbInstanceRow({ instanceClass, multiAz, allocatedStorageGb }: DbInstance): ReactNode {
  // An undefined `multiAz` would come out as "Single-AZ" here, which is why the pill is drawn only
  // when the value is known. An undefined storage size likewise makes `sub` false, and `Metric`
  // leaves that line out.
  const zones = multiAz ? <Pill tone="good">Multi-AZ</Pill> : <Pill tone="warn">Single-AZ</Pill>;
  return (
    <Metric
      label="Instance class"
      value={
        <>
          {instanceClass ?? unknown('— unknown')} {multiAz !== undefined && zones}
        </>
      }
      sub={allocatedStorageGb !== undefined && `${allocatedStorageGb} GB allocated`}
    />
  );
}

export function ComputeRow({ instanceType, capacityProvider, provider }: Compute): ReactNode {
  // The capacity provider takes the main place when there is no instance type. It stands below
  // only when there is one, so it is never shown twice. With neither, the row says "local" and
  // leaves out the provider's pill.
  const known = instanceType ?? capacityProvider;
  return (
    <Metric
      label="Instance type"
      value={
        <>
          {known ?? unknown('local')} {known && provider && <Pill dot={false}>{provider}</Pill>}
        </>
      }
      sub={instanceType && capacityProvider}
    />
  );
}

/**
 * The pill needs a tier that is known and isn't "local"; a missing tier gets the dash alone.
 */
export function RedisTierRow({ tier }: { tier?: string }): ReactNode {
  return (
    <Metric
      label="Tier"
      value={
        <>
          {tier ?? unknown('—')} {tier && tier !== 'local' && <Pill dot={false}>ElastiCache</Pill>}
        </>
      }
    />
  );
}

export function Unreachable({ error }: { error?: string }): ReactNode {
  return (
    <div className="sam-unreachable">
      <strong>Target unreachable</strong>
      {error && <pre>{error}</pre>}
    </div>
  );
}

/** Nothing for a single sample. What couldn't be measured leaves a gap. */
export function sparkline(
  hist: readonly UtilizationSample[],
  pick: (sample: UtilizationSample) => number | undefined,
  opts: { valueLabel?: string; format?(value: number): string } = {},
): ReactNode {
  // A line needs two points.
  if (hist.length < 2) return null;
  const points = hist.map((sample) => {
    const value = pick(sample);
    // Undefined and NaN both become null and keep their place, so that every point still has the
    // label of the same index. Dropping them would shift the later times and close the gap.
    return Number.isFinite(value) ? value : null;
  });
  const labels = hist.map(({ sampledAt }) => new Date(sampledAt).toLocaleTimeString());
  return <Sparkline points={points} labels={labels} w={110} h={26} {...opts} />;
}
