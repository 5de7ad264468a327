// How well the repair works, by call, model and version of the prompt.
import type { ReactNode } from 'react';
import type { RepairRow } from '#shared/service/admin/analytics/data-quality.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { MeterBar } from '../../charts/meter-bar.tsx';
import { fmtInt } from '../sheet/numbers.ts';
import { BLUE, MAGENTA } from './pieces.tsx';
import { inPercent, percentText } from './rates.ts';
import { type MayBeWithheld, SuppressedOrEmpty } from './suppressed-or-empty.tsx';

/**
 * Has to keep the order of the cells in the rows below. The headings are also the keys of their
 * columns, so no two may be the same.
 */
const COLUMNS = ['callId', 'model', 'prompt ver', 'gens', 'clean', 'repair-success', 'rates'];
/**
 * Shortens only what is shown. The key of a row has the whole hash, so two versions that begin
 * alike stay two rows.
 */
const HASH_LETTERS = 8;

/**
 * One row for each call, model and version of the prompt. An empty hash is shown as a dash, and so
 * is a rate that isn't there.
 */
export function RepairScorecard({ rows, kAnon }: MayBeWithheld & { rows: readonly RepairRow[] }): ReactNode {
  // The card around this has no padding, so that the table can reach its edges; the notice has to
  // bring its own.
  if (rows.length === 0)
    return (
      <div className="dq-padded">
        <SuppressedOrEmpty kAnon={kAnon} />
      </div>
    );
  // Columns 3 to 5, from "gens" to "repair-success", are numeric. The `|| undefined` matters:
  // React writes false into a data attribute as the word "false", and a style that asks only
  // whether the attribute is there would match every heading.
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            {COLUMNS.map((column, index) => (
              <th key={column} scope="col" data-numeric={(index > 2 && index < 6) || undefined}>
                {column}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(({ callId, model, promptAugHash, generations, cleanRate, repairSuccessRate }) => (
            <tr key={`${callId} ${model} ${promptAugHash}`}>
              <td>
                <code>{callId}</code>
              </td>
              <td>
                <code>{model}</code>
              </td>
              <td>
                <code>{promptAugHash.slice(0, HASH_LETTERS) || '—'}</code>
              </td>
              <td data-numeric>{fmtInt(generations)}</td>
              <td data-numeric>{percentText(inPercent(cleanRate))}</td>
              <td data-numeric>{percentText(inPercent(repairSuccessRate))}</td>
              <td className="dq-meters">
                <RateMeters cleanRate={cleanRate} repairSuccessRate={repairSuccessRate} />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroll>
  );
}

/**
 * Draws the two percentages of the row again as bars, in the colours that the daily trend gives to
 * the same rates: blue for clean on arrival, magenta for repair success.
 */
export function RateMeters({
  cleanRate,
  repairSuccessRate,
}: Pick<RepairRow, 'cleanRate' | 'repairSuccessRate'>): ReactNode {
  // What both bars share. The maximum is 100 because the values have already been turned into per
  // cent: 0.5 fills half.
  const thin = { max: 100, height: 4, format: percentText };
  return (
    <>
      <MeterBar {...thin} label="clean on arrival" value={inPercent(cleanRate)} color={BLUE} />
      <MeterBar {...thin} label="repair success" value={inPercent(repairSuccessRate)} color={MAGENTA} />
    </>
  );
}
