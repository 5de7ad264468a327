// Every country of a section's answer with its figures. Picking one shows the whole section for that country alone.
import type { CSSProperties, ReactNode } from 'react';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { fmtExact, pct } from '../charts/numbers.ts';
import { CHART_C } from '../charts/palette.ts';
import { TrackBar } from '../charts/track-bar.tsx';
import { Panel } from '../kit/pieces.tsx';
import './countries.css';
import { flaggedName, isRegionCode, UNKNOWN_COUNTRIES as UNKNOWN } from './names.ts';

/**
 * Passed on from "names.ts" under a shorter name; it is the same set, so both names agree on what
 * counts as unknown.
 */
export { UNKNOWN };

/**
 * A test of form, not of existence: "DE" passes, "de" and "DEU" don't. A row without a country
 * arrives here as an empty string, which the set holds.
 */
export const isKnown = (country: string): boolean => !UNKNOWN.has(country) && isRegionCode(country);

/** A part's share of the whole: "34%", "<1%", and a dash where there is no whole. */
export const ratePct = pct;

/** The colour of a rate: good from 70 %, a warning from 40 %, bad below. */
export function rateTone(part: number, whole: number): string {
  // Written as a negation so that a NaN whole ends here too. Nothing to measure is faint rather
  // than bad.
  if (!(whole > 0)) return CHART_C.faint;
  // Both bounds belong to the better side: 7 of 10 is good, 4 of 10 a warning, 39 of 100 bad.
  const rate = part / whole;
  if (rate >= 0.7) return 'var(--ds-good)';
  return rate >= 0.4 ? 'var(--ds-warn)' : 'var(--ds-danger)';
}

/**
 * The label is also the React key of the heading and of the cells below it, so no two columns of
 * one table may share it.
 */
export interface CountryColumn<Row> {
  label: string;
  /** What the heading means, for whoever points at it. */
  hint?: string;
  cell(row: Row): ReactNode;
}

export interface CountryBreakdownProps<Row> {
  rows: readonly Row[];
  /** The main figure of a row. */
  measure(row: Row): number;
  /** What that counts: "makers", and "maker" for one. */
  unit: string;
  unitOne: string;
  /** The heading of its column. */
  measureLabel: string;
  columns: readonly CountryColumn<Row>[];
  /**
   * Compared with the row's country, where a missing one counts as an empty string. Null therefore
   * marks no row, while an empty string marks the row without a country.
   */
  selected: string | null;
  /**
   * Gets an empty string, never null, for a row that has no country.
   */
  onPick(country: string): void;
  sub: ReactNode;
  className?: string;
  style?: CSSProperties;
}

export function CountryBreakdown<Row extends { country: string | null }>(
  props: CountryBreakdownProps<Row>,
): ReactNode {
  const { rows, measure, unit, unitOne, measureLabel, columns, selected, onPick, sub } = props;
  // Sorted in a copy, since `sort` works in place and the rows belong to the caller. Rows of equal
  // measure keep the order they came in.
  const sorted = [...rows].sort((a, b) => measure(b) - measure(a));
  const all = sorted.reduce((sum, row) => sum + measure(row), 0);
  // The bar is measured against the largest row, the text beside it against the sum. With rows of
  // 60, 30 and 10, the second hands its bar 30 of 60 but reads "30%".
  const most = sorted[0] ? measure(sorted[0]) : 0;
  return (
    <div className={`sac-breakdown ${props.className ?? ''}`.trim()} style={props.style}>
      <Panel title="By country" subtitle={sub} pad={false}>
        {sorted.length === 0 && <p className="sac-none">No {unit} in this range.</p>}
        {sorted.length > 0 && (
          <TableScroll>
            <table className="ds-table">
              <thead>
                <tr>
                  <th scope="col">Country</th>
                  <th scope="col" data-numeric>
                    {measureLabel}
                  </th>
                  <th scope="col">Share</th>
                  {columns.map(({ label, hint }) => (
                    <th key={label} scope="col" title={hint} data-numeric>
                      {label}
                    </th>
                  ))}
                </tr>
              </thead>
              <tbody>
                {sorted.map((row) => {
                  const country = row.country ?? '';
                  const count = measure(row);
                  const title = `${fmtExact(count)} ${count === 1 ? unitOne : unit}`;
                  // The button has no handler of its own: its click, from the keyboard too,
                  // bubbles up to the row, which picks. A second handler on the button would pick
                  // twice.
                  return (
                    <tr
                      key={country}
                      data-chosen={country === selected || undefined}
                      onClick={() => onPick(country)}
                    >
                      <th scope="row">
                        <button type="button" aria-pressed={country === selected}>
                          {isKnown(country) ? flaggedName(country) : 'No country on record'}
                        </button>
                      </th>
                      <td title={title} data-numeric>
                        {fmtExact(count)}
                      </td>
                      <td>
                        <span className="sac-share">
                          <TrackBar value={count} max={most} height={6} />
                          {ratePct(count, all)}
                        </span>
                      </td>
                      {columns.map(({ label, cell }) => (
                        <td key={label} data-numeric>
                          {cell(row)}
                        </td>
                      ))}
                    </tr>
                  );
                })}
              </tbody>
            </table>
          </TableScroll>
        )}
      </Panel>
    </div>
  );
}
