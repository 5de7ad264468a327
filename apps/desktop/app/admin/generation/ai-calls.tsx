// How often the AI vendors are asked, what comes of it, and what it costs.
import type { ReactNode } from 'react';
import type { AiCallBucket, AiCallFigures, AiCallGroup } from '#shared/service/admin/generation.ts';
import { Choice, namedOptions } from '../../core/kit/controls/choice.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { MultiSeriesTrend, type TrendPanel } from '../charts/multi-series-trend.tsx';
import { pct } from '../charts/numbers.ts';
import { Filter } from '../kit/filter.tsx';
import { LiveHead } from '../kit/live-head.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { Panel, StatTile } from '../kit/pieces.tsx';
import { VendorPill } from '../kit/vendor-pill.tsx';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import { enumCodec, idCodec, useUrlState } from '../requests/url-state.ts';
import '../../core/staff/staff.css';
import { DAYS, daysCodec } from './days.ts';
import './generation.css';
import { OutcomeChips } from './outcomes.tsx';
import { billedLabel, fmtUsd } from './usage.ts';

const AGAIN_MS = 30_000;
/**
 * The keys also serve as the list of vendors: they fill the filter, limit what the URL may name,
 * and set the order of the series in the chart. A vendor without an entry here still gets its row
 * in the table but no series.
 */
const VENDOR_COLORS = {
  local: 'var(--ds-good)',
  anthropic: 'light-dark(#b5561a, #f0a878)',
  openai: 'light-dark(#1f5aa8, #8fbdf0)',
  google: 'light-dark(#a87412, #e7b765)',
  elevenlabs: 'light-dark(#6b3fa0, #c3a1ec)',
} as const;
const VENDORS = Object.keys(VENDOR_COLORS);

/**
 * Except for `failed`, these are fields of `AiCallGroup`, which lets `figureOf` read them by key.
 */
type SortKey = 'calls' | 'failed' | 'fellBack' | 'ms' | 'billed' | 'costUsd';
/**
 * The order of the keys is the order of the column heads. The cells in `CallTable` are written out
 * by hand and have to follow it.
 */
const COLUMNS: Readonly<Record<SortKey, string>> = {
  calls: 'Calls',
  failed: 'Failed',
  fellBack: 'Fell back',
  ms: 'Time',
  billed: 'Billed',
  costUsd: 'Cost',
};

/**
 * The empty text stands for every vendor and is left out of the query.
 */
const vendorCodec = enumCodec(['', ...VENDORS], '');
const sortCodec = enumCodec(Object.keys(COLUMNS) as SortKey[], 'calls');
const dirCodec = enumCodec(['desc', 'asc'], 'desc');

export function SysAdminAICalls(): ReactNode {
  const [days, setDays] = useUrlState('days', daysCodec);
  const [vendor, setVendor] = useUrlState('vendor', vendorCodec);
  const [callId, setCallId] = useUrlState('call', idCodec);
  // The time and the vendor go to the service, so changing one of them asks anew. The call isn't
  // sent: it only picks from the groups that are already here.
  const query = new URLSearchParams({ days, ...(vendor && { vendor }) });
  const live = usePolledFetch<AiCallFigures>(`/api/v1/sys-admin/ai-calls?${query}`, AGAIN_MS);
  const { data, loading } = live;
  // The chosen call is added even if the answer has no group for it, for example after a change of
  // vendor. Otherwise the filter would lack the option that is in force. The Set drops duplicates,
  // since one call can have a group for each vendor.
  const callIds = [...new Set([...(data?.groups.map((group) => group.callId) ?? []), callId ?? ''])];
  const groups = data?.groups.filter((group) => !callId || group.callId === callId) ?? [];
  // The buckets aren't split by call, so the chart is shown only while no call is chosen; beside
  // the figures of a single call it would show those of all. The Billed column appears only once a
  // vendor is chosen.
  return (
    <div className="pst-section">
      <LiveHead title="AI calls" live={live} />
      <div className="pst-bar">
        <Choice showsLabel label="Time" options={DAYS} chosen={days} onChoose={setDays} />
        <Filter label="Vendor" options={namedOptions(VENDORS, String)} chosen={vendor} onChoose={setVendor} />
        <Filter
          label="Call"
          options={namedOptions(callIds.filter(Boolean).sort(), String)}
          chosen={callId ?? ''}
          onChoose={(next) => setCallId(next || null)}
        />
      </div>
      {!data && loading && <Skeleton h={320} r={10} />}
      {data && groups.length === 0 && <EmptyNote title="There were no such calls." />}
      {data && groups.length > 0 && (
        <>
          <Totals groups={groups} />
          {!callId && (
            <Panel title="Over time">
              <Trend buckets={data.buckets} isByHour={days === '1'} />
            </Panel>
          )}
          <CallTable groups={groups} hidden={vendor ? [] : ['billed']} />
        </>
      )}
    </div>
  );
}

/**
 * Whatever isn't a success counts as failed. With 12 calls and 9 successes that is 3, and with no
 * success recorded it is all 12.
 */
const failedOf = ({ calls, outcomes }: AiCallGroup): number => calls - (outcomes.success ?? 0);

function Totals({ groups }: { groups: readonly AiCallGroup[] }): ReactNode {
  // Adds up the groups that are shown, so the tiles follow the call filter as well. Shares are
  // taken from the sums and not averaged: 1 failure in 2 calls and 1 in 98 make 2 in 100, not the
  // mean of both shares.
  const sum = (of: (group: AiCallGroup) => number) => groups.reduce((total, group) => total + of(group), 0);
  const calls = sum((group) => group.calls);
  const failed = sum(failedOf);
  const fellBack = sum((group) => group.fellBack);
  return (
    <div className="sag-tiles">
      <StatTile label="Calls" value={fmtNum(calls)} />
      <StatTile label="Failed" value={pct(failed, calls)} sub={`${fmtNum(failed)} calls`} />
      <StatTile label="Fell back" value={pct(fellBack, calls)} sub={`${fmtNum(fellBack)} calls`} />
      {/* The sheets of figures leave out guests and tests. */}
      <StatTile
        label="Cost"
        value={fmtUsd(sum((group) => group.costUsd))}
        sub="of everybody, also guests and tests"
      />
    </div>
  );
}

/**
 * All three panels share one axis: every `values` has one number for each bucket, in the order of
 * `buckets`.
 */
function Trend({ buckets, isByHour }: { buckets: readonly AiCallBucket[]; isByHour: boolean }): ReactNode {
  const label = ({ from }: AiCallBucket): string => {
    const time = new Date(from);
    // Days are named in UTC. A bucket that begins at midnight UTC on 5 March would otherwise read
    // 4 March for somebody in New York. Hours, below, are given in the viewer's own time.
    if (!isByHour)
      return time.toLocaleDateString(undefined, { timeZone: 'UTC', day: 'numeric', month: 'short' });
    return time.toLocaleString(undefined, { weekday: 'short', hour: 'numeric', minute: '2-digit' });
  };
  // A vendor with no calls in any bucket gets no series. One that was asked in some buckets only
  // gets a 0 for the others.
  const asked = Object.entries(VENDOR_COLORS).filter(([vendor]) => buckets.some(({ calls }) => calls[vendor]));
  const panels: TrendPanel[] = [
    {
      kind: 'stacked',
      height: 120,
      caption: 'Calls',
      series: asked.map(([vendor, color]) => ({
        key: vendor,
        label: vendor,
        color,
        values: buckets.map(({ calls }) => calls[vendor] ?? 0),
      })),
    },
    {
      kind: 'line',
      height: 48,
      caption: 'Failed',
      series: [
        {
          key: 'failed',
          label: 'Failed',
          color: 'var(--ds-danger)',
          values: buckets.map(({ failed }) => failed),
        },
      ],
    },
    {
      kind: 'line',
      height: 48,
      caption: 'Cost',
      series: [
        {
          key: 'cost',
          label: 'Cost',
          color: 'var(--ds-accent)',
          values: buckets.map(({ costUsd }) => costUsd),
          format: fmtUsd,
        },
      ],
    },
  ];
  return <MultiSeriesTrend buckets={buckets.map((bucket) => ({ label: label(bucket) }))} panels={panels} />;
}

/** Characters and tokens can't be put in one order. */
function CallTable(props: { groups: readonly AiCallGroup[]; hidden: readonly SortKey[] }): ReactNode {
  const { groups, hidden } = props;
  // The sort key comes from the URL, so it can name a column that is hidden at the moment. It
  // isn't overwritten, and holds again once that column is shown.
  const [asked, setSortKey] = useUrlState('sort', sortCodec);
  // Nobody could see by what the rows are sorted.
  const sortKey = hidden.includes(asked) ? 'calls' : asked;
  const [dir, setDir] = useUrlState('dir', dirCodec);
  const sort = (key: SortKey): void => {
    // Pressing the active column while it is descending turns it round; any other press begins
    // with the largest. The comparison uses `sortKey`, the column that is marked as active, and
    // not the one named in the URL.
    setDir(key === sortKey && dir === 'desc' ? 'asc' : 'desc');
    setSortKey(key);
  };
  // The failed calls aren't a field of the group and have to be worked out.
  const figureOf = (group: AiCallGroup): number => (sortKey === 'failed' ? failedOf(group) : group[sortKey]);
  // With "desc", figures of 5 and 9 give -1 × (5 - 9) = 4, a positive number, which puts the 9
  // first.
  const sign = dir === 'desc' ? -1 : 1;
  // Sorts a copy, as the groups belong to the answer. The sort is stable: groups with equal
  // figures keep the order of the answer in both directions.
  const sorted = groups.toSorted((a, b) => sign * (figureOf(a) - figureOf(b)));
  // The head and the cell of Billed must be left out together, or the figures after them would
  // stand under the wrong heads. A row's key needs the vendor too, since a call can appear once
  // for each vendor.
  return (
    <Panel pad={false}>
      <TableScroll>
        <table className="ds-table sag-table" aria-label="Calls">
          <thead>
            <tr>
              <th scope="col">Call</th>
              <th scope="col">Vendor</th>
              <th scope="col">Outcomes</th>
              {(Object.keys(COLUMNS) as SortKey[]).map((key) => (
                <SortableTh
                  key={key}
                  label={COLUMNS[key]}
                  sortKey={key}
                  active={sortKey}
                  dir={dir}
                  onSort={sort}
                  hidden={hidden.includes(key)}
                />
              ))}
            </tr>
          </thead>
          <tbody>
            {sorted.map((group) => (
              <tr key={`${group.callId} ${group.vendor}`}>
                <td>{group.callId}</td>
                <td>
                  <VendorPill vendor={group.vendor} />
                </td>
                <td>
                  <OutcomeChips outcomes={group.outcomes} />
                </td>
                <td data-numeric="">{fmtNum(group.calls)}</td>
                <td data-numeric="">{pct(failedOf(group), group.calls)}</td>
                <td data-numeric="">{fmtNum(group.fellBack)}</td>
                <td data-numeric="">{(group.ms / 1000).toFixed(1)} s</td>
                {!hidden.includes('billed') && <td data-numeric="">{billedLabel(group.billed, group.unit)}</td>}
                <td data-numeric="">{fmtUsd(group.costUsd)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </TableScroll>
    </Panel>
  );
}

export interface SortableThProps<Key extends string> {
  label: string;
  sortKey: Key;
  /**
   * A plain string, unlike `sortKey`, so it may name something that is no column of this type;
   * then no head is marked.
   */
  active: string;
  /**
   * "desc" means descending, and any other text counts as ascending.
   */
  dir: string;
  onSort(key: Key): void;
  hidden?: boolean;
}

export function SortableTh<Key extends string>(props: SortableThProps<Key>): ReactNode {
  const { label, sortKey, active, dir, onSort, hidden = false } = props;
  // Returning nothing here lets a table go through all its columns and only flag the hidden ones.
  if (hidden) return null;
  // Only the active head carries `aria-sort` and the arrow, so that screen readers and eyes are
  // told of the same single column.
  const isActive = sortKey === active;
  const order = dir === 'desc' ? 'descending' : 'ascending';
  return (
    <th scope="col" data-numeric="" className="sag-sortable" aria-sort={isActive ? order : undefined}>
      <button type="button" onClick={() => onSort(sortKey)}>
        {label}
        {isActive && (dir === 'desc' ? ' ▾' : ' ▴')}
      </button>
    </th>
  );
}
