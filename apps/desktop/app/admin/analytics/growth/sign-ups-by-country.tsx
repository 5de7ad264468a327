// Where new people come from, day by day. A day opens to all of its countries.
import { type ReactNode, useState } from 'react';
import type { GrowthOverview } from '#shared/service/admin/analytics/growth.ts';
import {
  type ColourOf,
  type MixDay,
  OTHER_COLOUR,
  pivotDayCountry,
  windowTotals,
} from '../../countries/mix.ts';
import { CountryDayDetail, CountryLegend, CountryMixBar, CountryTop } from '../../countries/mix-pieces.tsx';
import { UNKNOWN_COUNTRIES } from '../../countries/names.ts';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { fmtInt, shortDay } from '../sheet/numbers.ts';
import './growth.css';

/** As many days as have room one below the other. */
const MOST_DAYS = 14;
/**
 * Must not exceed the number of SERIES_COLORS: the lookup below asserts that a colour exists for
 * each of these places.
 */
const MOST_COLOURS = 6;

export interface SignUpsByCountryProps {
  rows: GrowthOverview['signupsByCountry'];
  onPick(country: string): void;
}

/**
 * Colours and legend come from the totals of the whole range, the bars from the last days only. A
 * country thus keeps its colour from one day to the next, even on a day when it ranks differently.
 */
export function SignUpsByCountry({ rows, onPick }: SignUpsByCountryProps): ReactNode {
  // Holds the key of the one open day, not its object, so it still matches after new rows are
  // pivoted into new objects. Opening another day closes the first.
  const [openDay, setOpenDay] = useState<string | null>(null);
  const totals = windowTotals(rows);
  // Unknown countries are taken out before the cut, so they don't use up one of the six colours.
  // They and the countries past the sixth share OTHER_COLOUR.
  const own = totals.filter(({ country }) => !UNKNOWN_COUNTRIES.has(country)).slice(0, MOST_COLOURS);
  const colours = new Map(own.map(({ country }, index) => [country, SERIES_COLORS[index]!]));
  const colourOf: ColourOf = (country) => colours.get(country) ?? OTHER_COLOUR;
  const all = pivotDayCountry(rows);
  const days = all.slice(-MOST_DAYS);
  // The longest bar is that of the busiest shown day: with days of 10 and 4 the widths are 1 and
  // 0.4. The 1 keeps the divisor above zero.
  const most = Math.max(1, ...days.map(({ total }) => total));
  // Stands after useState, since hooks have to run in each render, the empty one included.
  if (days.length === 0) return <p className="sh-empty">Nobody signed up in this range.</p>;
  const isOpen = ({ dayKey }: MixDay): boolean => dayKey === openDay;
  // The detail sits beside the button of its day, not inside it, so picking a country doesn't fold
  // the day. Other days are dimmed only if the open one is among those shown; a key that has left
  // the range dims nothing.
  return (
    <>
      <CountryLegend totals={totals} colourOf={colourOf} onPick={onPick} />
      <ul className="gr-days">
        {days.map((day) => (
          <li key={day.dayKey}>
            <button
              type="button"
              aria-expanded={isOpen(day)}
              onClick={() => setOpenDay(isOpen(day) ? null : day.dayKey)}
            >
              <span>{shortDay(day.dayKey)}</span>
              <CountryMixBar
                day={day}
                colourOf={colourOf}
                width={day.total / most}
                dim={days.some(isOpen) && !isOpen(day)}
              />
              <CountryTop day={day} colourOf={colourOf} />
              <b>{fmtInt(day.total)}</b>
            </button>
            {isOpen(day) && <CountryDayDetail day={day} colourOf={colourOf} onPick={onPick} />}
          </li>
        ))}
      </ul>
      {all.length > days.length && (
        <small>The countries are of the whole range, the days its last {MOST_DAYS}.</small>
      )}
    </>
  );
}
