// What is added to the prompts of some calls, and whether calls with it fail less often.
import type { ReactNode } from 'react';
import type { AugmentationRow } from '#shared/service/admin/switches.ts';
import { Choice } from '../../core/kit/controls/choice.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { pct } from '../charts/numbers.ts';
import { DAYS } from '../generation/days.ts';
import { LiveHead } from '../kit/live-head.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { Panel, StatTile } from '../kit/pieces.tsx';
import { VendorPill } from '../kit/vendor-pill.tsx';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import { enumCodec, useUrlState } from '../requests/url-state.ts';
import '../../core/staff/staff.css';
import '../generation/generation.css';

/**
 * Milliseconds from one reading to the next.
 */
const AGAIN_MS = 30_000;
/**
 * The periods offered are the keys of `DAYS`. Seven days is the fallback, for an unknown value in
 * the address, too, and is left out of the address when chosen.
 */
const daysCodec = enumCodec(Object.keys(DAYS), '7');

/**
 * The chosen period is part of the URL that is polled, so choosing another drops the old figures
 * and shows the skeleton until the first answer for it. A poll that fails later leaves the rows in
 * place, since the hook keeps its last good answer.
 */
export function SysAdminPromptAugmentation(): ReactNode {
  const [days, setDays] = useUrlState('days', daysCodec);
  const live = usePolledFetch<{ rows?: AugmentationRow[] }>(
    `/api/v1/sys-admin/prompt-augmentation?days=${days}`,
    AGAIN_MS,
  );
  // An answer without `rows` is treated like an empty list, and so is the time before the first
  // answer; the note about nothing added therefore also asks for `live.data`.
  const rows = live.data?.rows ?? [];
  return (
    <div className="pst-section">
      <LiveHead title="Prompt augmentation" live={live} />
      <div className="pst-bar">
        <Choice showsLabel label="Time" options={DAYS} chosen={days} onChoose={setDays} />
      </div>
      {!live.data && live.loading && <Skeleton h={320} r={10} />}
      {live.data && rows.length === 0 && <EmptyNote title="Nothing was added to any prompt." />}
      {rows.length > 0 && (
        <>
          <Totals rows={rows} />
          <Versions rows={rows} />
        </>
      )}
    </div>
  );
}

/**
 * Shares are taken from sums over all rows, not averaged from the shares of each row. With 1 of 10
 * calls failed in one row and 9 of 990 in another, that is 10 of 1,000, or 1 %, where the mean of
 * both shares would be over 5 %.
 */
function Totals({ rows }: { rows: readonly AugmentationRow[] }): ReactNode {
  const sum = (of: (row: AugmentationRow) => number) => rows.reduce((total, row) => total + of(row), 0);
  const augmented = sum((row) => row.augmented.calls);
  const plain = sum((row) => row.plain.calls);
  // Weighted by calls: 100 calls with 50 added tokens and 300 with 10 make 8,000 tokens over 400
  // calls, so 20 on average and not 30. Without any such call the tile shows a dash, which avoids
  // dividing by zero.
  const tokens = sum((row) => row.augmented.calls * row.addedTokens);
  const failed = sum((row) => row.augmented.failed);
  const failedPlain = sum((row) => row.plain.failed);
  return (
    <div className="sag-tiles">
      <StatTile
        label="With additions"
        value={fmtNum(augmented)}
        sub={`${pct(augmented, augmented + plain)} of the calls`}
      />
      <StatTile
        label="Added on average"
        value={augmented > 0 ? fmtNum(Math.round(tokens / augmented)) : '—'}
        unit={augmented > 0 ? 'tokens' : undefined}
      />
      <StatTile label="Failed with them" value={pct(failed, augmented)} sub={`${fmtNum(failed)} calls`} />
      <StatTile label="Failed without" value={pct(failedPlain, plain)} sub={`${fmtNum(failedPlain)} calls`} />
    </div>
  );
}

/**
 * The order has to match the four numeric cells of each row in `Versions`. Each text is also the
 * React key of its column, so no two may be the same.
 */
const FIGURES = ['With it', 'Adds', 'Failed with it', 'Failed without'];

/**
 * Rows stand in the order in which they came. Call, version and vendor together are the key of a
 * row, so that combination must occur only once in the answer.
 */
function Versions({ rows }: { rows: readonly AugmentationRow[] }): ReactNode {
  return (
    <Panel pad={false}>
      <TableScroll>
        <table className="ds-table sag-table" aria-label="Versions of what is added">
          <thead>
            <tr>
              {['Call', 'Version', 'Vendor'].map((head) => (
                <th key={head} scope="col">
                  {head}
                </th>
              ))}
              {FIGURES.map((head) => (
                <th key={head} scope="col" data-numeric="">
                  {head}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.map(({ callId, version, vendor, addedTokens, augmented, plain }) => (
              <tr key={`${callId} ${version} ${vendor}`}>
                <td>{callId}</td>
                <td>
                  <code>{version}</code>
                </td>
                <td>
                  <VendorPill vendor={vendor} />
                </td>
                <td data-numeric="">{fmtNum(augmented.calls)}</td>
                <td data-numeric="">{fmtNum(addedTokens)} tokens</td>
                <td data-numeric="">{pct(augmented.failed, augmented.calls)}</td>
                <td data-numeric="">{pct(plain.failed, plain.calls)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </TableScroll>
    </Panel>
  );
}
