// One aid of the editor: what became of its offers, and what it has asked the AI.
import type { ReactNode } from 'react';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { Card } from '../sheet/figures.tsx';
import { fmtUsd, plural } from '../sheet/numbers.ts';
import { rate } from '../sheet/rates.ts';
import { fmtCell, fmtMs, fmtRate, PE_COLS } from './cells.ts';
import './page-editing.css';
import type { SectionView } from './sections.ts';

/**
 * The heads and the cells run over the same `PE_COLS`, which keeps each figure under its label. A
 * column that a row does not define shows a dash, while a counted zero shows as a number. Without
 * `any` one line replaces the table and the note is left out, but the facts about the AI calls
 * stay in the subtitle.
 */
export function SectionCard({ section, index }: { section: SectionView; index: number }): ReactNode {
  const { title, calls, rows, any, note } = section;
  return (
    <Card title={title} subtitle={calls && callFacts(calls)} pad={false} wide index={index}>
      {!any && <p className="sh-empty">Nothing in this range.</p>}
      {any && (
        <TableScroll>
          <table className="ds-table">
            <thead>
              <tr>
                <th scope="col">Offer</th>
                {PE_COLS.map(([column, label]) => (
                  <th key={column} scope="col" data-numeric>
                    {label}
                  </th>
                ))}
                <th scope="col" data-numeric>
                  Rate
                </th>
              </tr>
            </thead>
            <tbody>
              {rows.map((row) => (
                <tr key={row.key} data-sub={row.sub || undefined}>
                  <th scope="row">{row.label}</th>
                  {PE_COLS.map(([column]) => (
                    <td key={column} data-numeric>
                      {fmtCell(row.cells[column])}
                    </td>
                  ))}
                  <td data-numeric title={row.rate?.title}>
                    {fmtRate(row.rate)}
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
        </TableScroll>
      )}
      {any && note && <small className="pe-note">{note}</small>}
    </Card>
  );
}

/** "872 AI calls, half of them within 3.3 s, 4% failed, $8.13" */
function callFacts({ calls, failed, p50Ms, costUsd }: NonNullable<SectionView['calls']>): string {
  // Null when no time is known. A time of 0 is still said, because it comes back as the text "0
  // ms".
  const time = fmtMs(p50Ms);
  // Parts that do not apply become null or false and are filtered out before joining, so no empty
  // place is left between commas. Without calls the failed share is dropped, as there is nothing
  // to take it of.
  return [
    plural(calls, 'AI call', 'AI calls'),
    time && `half of them within ${time}`,
    calls > 0 && `${rate(failed, calls).pct} failed`,
    fmtUsd(costUsd),
  ]
    .filter(Boolean)
    .join(', ');
}
