// Each country with its visitors and people. Pressing one shows the sheet for that country alone.
import type { ReactNode } from 'react';
import type { PlaceRow } from '#shared/service/admin/analytics/teammate-usage.ts';
import { SortHead } from '../../../../core/kit/table/sort-head.tsx';
import { TableScroll } from '../../../../core/kit/table/table-scroll.tsx';
import { fmtInt } from '../../sheet/numbers.ts';
import { kOfN, pct, rate } from '../../sheet/rates.ts';
import { Tag } from '../../sheet/step-rows.tsx';
import {
  nextSort,
  PLACE_COLUMNS,
  type PlaceColumn,
  parsePlaceSort,
  placeLabel,
  placeTotals,
  sortPlaces,
} from './places.ts';
import './usage.css';

/**
 * Record over PlaceColumn makes a column without a heading a type error, so adding one to
 * PLACE_COLUMNS leads here.
 */
const HEADINGS: Record<PlaceColumn, string> = {
  visitors: 'Visitors',
  downloads: 'Download clicks',
  started: 'Started',
  devices: 'Devices this week',
  people: 'People this week',
  cameBack: 'Back in week 1',
};

export interface TiravelPlacesProps {
  /**
   * Need not be sorted: the table puts them in order by the sort token.
   */
  places: readonly PlaceRow[];
  /** The only country that the sheet shows. */
  country: string | null;
  /**
   * A token as parsePlaceSort reads it, such as "started-up"; null gives visitors, most first.
   */
  sort: string | null;
  /**
   * Gets the whole next token, direction included, and not just the column pressed.
   */
  onSort(sort: string): void;
  /** The one that is picked already is left. */
  onPick(country: string): void;
}

/**
 * Holds no state: the order comes from `sort` and the marked row from `country`, so a press shows
 * only once the parent passes new values back.
 */
export function TiravelPlaces({ places, country, sort, onSort, onPick }: TiravelPlacesProps): ReactNode {
  const { known, unknown } = sortPlaces(places, sort);
  const { column, direction } = parsePlaceSort(sort);
  // Taken from all the places, so the row without a country counts in the foot as well.
  const totals = placeTotals(places);
  if (places.length === 0) return <p className="sh-empty">Nobody has been there in this range.</p>;
  // The row without a country comes last whatever the sort. In the foot, week 1 is the summed
  // people over the summed judged, not a mean of the countries' shares: 1 of 3 in one country and
  // 0 of 3 in another make 1 of 6.
  return (
    <TableScroll>
      <table className="ds-table tu-places">
        <thead>
          <tr>
            <th scope="col">Country</th>
            {PLACE_COLUMNS.map((one) => (
              <SortHead
                key={one}
                label={HEADINGS[one]}
                sorted={one === column ? direction : null}
                isNumeric
                onSort={() => onSort(nextSort(sort, one))}
              />
            ))}
          </tr>
        </thead>
        <tbody>
          {[...known, ...(unknown ? [unknown] : [])].map((row) => (
            <Place key={row.country} row={row} isPicked={row.country === country} onPick={onPick} />
          ))}
        </tbody>
        <tfoot>
          <tr>
            <th scope="row">All</th>
            <Figures
              {...totals}
              cameBack={rate(totals.kept, totals.of).pct}
              judged={kOfN(totals.kept, totals.of)}
            />
          </tr>
        </tfoot>
      </table>
    </TableScroll>
  );
}

interface PlaceProps {
  row: PlaceRow;
  isPicked: boolean;
  /**
   * Called for the picked row too; the parent has to tell a first press from one that undoes it.
   */
  onPick(country: string): void;
}

/**
 * The click is handled on the table row. The button has no handler of its own: its click, from the
 * keyboard too, bubbles up to the row. Giving the button the same handler would call onPick twice
 * for one press.
 */
function Place({ row, isPicked, onPick }: PlaceProps): ReactNode {
  const { country, week1, week1Of } = row;
  const name = placeLabel(country);
  // `|| undefined` leaves the data-chosen attribute out; a plain false would be written as
  // "false", and a style that asks only whether the attribute is there would match every row.
  return (
    <tr
      title={isPicked ? 'Show all countries' : `Show only ${name}`}
      data-chosen={isPicked || undefined}
      onClick={() => onPick(country)}
    >
      <th scope="row">
        <button type="button" aria-pressed={isPicked}>
          {name}
        </button>{' '}
        {isPicked && <Tag>Showing</Tag>}
      </th>
      <Figures
        {...row}
        cameBack={week1 === null ? null : pct(week1)}
        judged={`${fmtInt(week1Of)} could be judged`}
      />
    </tr>
  );
}

/**
 * Just the fields that PlaceRow and PlaceTotals have in common, so that a country and the foot can
 * both be spread into the same cells.
 */
type FiguresProps = Pick<PlaceRow, 'visitors' | 'downloads' | 'started' | 'devices7d' | 'active7d'> & {
  /**
   * Null when there is no share to show, which is drawn as a dash and not as 0%.
   */
  cameBack: string | null;
  judged: string;
};

/**
 * The cells stand in the order of PLACE_COLUMNS, from which the headings are made. Nothing ties
 * the two together, so a change of order there has to be made here as well.
 */
function Figures(props: FiguresProps): ReactNode {
  const { visitors, downloads, started, devices7d, active7d, cameBack, judged } = props;
  return (
    <>
      <td data-numeric>{fmtInt(visitors)}</td>
      <td data-numeric>{fmtInt(downloads)}</td>
      <td data-numeric>{fmtInt(started)}</td>
      <td data-numeric>{fmtInt(devices7d)}</td>
      <td data-numeric>{fmtInt(active7d)}</td>
      <td data-numeric title={judged}>
        {cameBack ?? '—'}
      </td>
    </>
  );
}
