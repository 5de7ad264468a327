// The countries of a day or of a whole span of time: bars, chips, a legend, and a choice of one.

import type { ReactNode } from 'react';
import type { CountryCount } from '#shared/service/admin/analytics/window.ts';
import '../../core/kit/controls/controls.css';
import { fmt, pct } from '../charts/numbers.ts';
import './countries.css';
import { type ColourOf, hasOwnColour, type MixDay, mixSegments, OTHER_COLOUR, sumOf } from './mix.ts';
import { countryFlag, countryName, flaggedName, isRegionCode, UNKNOWN_COUNTRIES } from './names.ts';
import { Picker } from './picker.tsx';

/**
 * Within this module the name hides TypeScript's built-in `Pick`. Undefined means that the chips
 * can't be pressed.
 */
type Pick = ((country: string) => void) | undefined;

/**
 * Hidden from screen readers, because the name next to it already says what the colour stands for.
 */
const Mark = ({ colour }: { colour: string }): ReactNode => (
  <i className="sac-mark" aria-hidden="true" style={{ background: colour }} />
);

/** "Germany: 12 (34%)" */
const inWords = (name: string, count: number, of: number): string =>
  `${name}: ${fmt(count)} (${pct(count, of)})`;

export interface CountryMixBarProps {
  day: MixDay;
  colourOf: ColourOf;
  /** How much of the track the day takes, from 0 to 1. */
  width: number;
  dim?: boolean;
}

export function CountryMixBar({ day, colourOf, width, dim = false }: CountryMixBarProps): ReactNode {
  // The lumped segment has the key "other", which isn't a country's code, so it needs a name of
  // its own here. The words are made once and serve both as the title of each part and, joined, as
  // the label of the whole picture.
  const segments = mixSegments(day, colourOf).map((segment) => {
    const name = segment.key === 'other' ? 'Other countries' : countryName(segment.key);
    return { ...segment, words: inWords(name, segment.count, day.total) };
  });
  // Held between 0 and 1, so 1.2 fills the track and no more. The parts are percentages of this
  // inner length: at a width of 0.5, a share of 0.3 covers 15% of the track.
  const length = `${Math.max(0, Math.min(width, 1)) * 100}%`;
  return (
    <div className="sac-mix" role="img" aria-label={segments.map(({ words }) => words).join(', ')}>
      <div style={{ width: length, opacity: dim ? 0.45 : 1 }}>
        {segments.map(({ key, colour, share, words }) => (
          <span key={key} title={words} style={{ width: `${share * 100}%`, background: colour }} />
        ))}
      </div>
    </div>
  );
}

export function CountryTop(props: { day: MixDay; n?: number; colourOf: ColourOf }): ReactNode {
  const { day, n = 3, colourOf } = props;
  // Counts countries, not what was counted in them: of five countries with `n` at 3, the rest
  // reads "+2". It is zero or negative when all fit, and then nothing is added. The slice below
  // gives the top ones only because a day's countries come sorted, largest first.
  const others = day.countries.length - n;
  return (
    <span className="sac-countries">
      {day.countries.slice(0, n).map(({ country, count }) => (
        <span key={country} title={inWords(countryName(country), count, day.total)}>
          <Mark colour={colourOf(country)} />
          {isRegionCode(country) ? `${countryFlag(country)} ${country}` : countryName(country)}{' '}
          <b>{fmt(count)}</b>
        </span>
      ))}
      {others > 0 && <span>+{others}</span>}
    </span>
  );
}

/**
 * Shows all countries of the day, those without a region code too; the chip itself decides whether
 * it can be pressed.
 */
export function CountryDayDetail(props: { day: MixDay; colourOf: ColourOf; onPick?: Pick }): ReactNode {
  const { day, colourOf, onPick } = props;
  return (
    <div className="sac-countries">
      {day.countries.map(({ country, count }) => (
        <CountryChip
          key={country}
          country={country}
          count={count}
          of={day.total}
          colour={colourOf(country)}
          onPick={onPick}
        />
      ))}
    </div>
  );
}

export interface CountryChipProps extends CountryCount {
  /** The whole that the count is a part of. */
  of: number;
  colour: string;
  onPick?: Pick;
}

export function CountryChip({ country, count, of, colour, onPick }: CountryChipProps): ReactNode {
  // Only a region's code can be picked. For "?" and its like the handler is dropped, which
  // disables the button and leaves it without a title.
  const pick = isRegionCode(country) ? onPick : undefined;
  return (
    <button
      type="button"
      className="sac-chip"
      disabled={!pick}
      title={pick && `Show only ${countryName(country)}`}
      onClick={(event) => {
        // The row around it has a press of its own.
        event.stopPropagation();
        pick?.(country);
      }}
    >
      <Mark colour={colour} />
      {flaggedName(country)} <b>{fmt(count)}</b> <small>{pct(count, of)}</small>
    </button>
  );
}

export interface CountryLegendProps {
  /** Of the whole span of time. */
  totals: readonly CountryCount[];
  colourOf: ColourOf;
  onPick?: Pick;
}

export function CountryLegend({ totals, colourOf, onPick }: CountryLegendProps): ReactNode {
  const all = sumOf(totals);
  // Leaves before any share is worked out, so nothing below divides by zero.
  if (all === 0) return null;
  // `hasOwnColour` is false for the unknown ones, so no country is counted both here and in
  // `unknown`. The subtraction for the other countries rests on that.
  const own = totals.filter(({ country }) => hasOwnColour(country, colourOf));
  const unknown = sumOf(totals.filter(({ country }) => UNKNOWN_COUNTRIES.has(country)));
  const lump = (name: string, count: number): ReactNode =>
    count > 0 && (
      <span>
        <Mark colour={OTHER_COLOUR} />
        {name} <b>{fmt(count)}</b> <small>{pct(count, all)}</small>
      </span>
    );
  // Say DE has 50 and a colour, FR 20 and none, and "?" 30. Then DE gets a chip, "Other countries"
  // 100 - 30 - 50 = 20, and "Unknown" 30. A lump of zero isn't shown.
  return (
    <div className="sac-countries">
      {own.map(({ country, count }) => (
        <CountryChip
          key={country}
          country={country}
          count={count}
          of={all}
          colour={colourOf(country)}
          onPick={onPick}
        />
      ))}
      {lump('Other countries', all - unknown - sumOf(own))}
      {lump('Unknown', unknown)}
    </div>
  );
}

export interface CountryPickerProps {
  /** Empty for all countries. */
  value: string;
  /** `note` is shown in place of the count. */
  options: readonly (CountryCount & { note?: string })[];
  onChange(country: string): void;
}

export function CountryPicker({ value, options, onChange }: CountryPickerProps): ReactNode {
  const known = options.filter(({ country }) => !UNKNOWN_COUNTRIES.has(country));
  // An empty value is the "All countries" option, which is there in any case.
  const isListed = !value || known.some(({ country }) => country === value);
  // A chosen country that the options lack is put first with a count of 0. Otherwise the select
  // would hold a value that none of its options has, and couldn't show what the figures are
  // narrowed to.
  const shown: CountryPickerProps['options'] = isListed ? known : [{ country: value, count: 0 }, ...known];
  // A note that isn't empty takes the place of the count. A count of 0 without a note yields
  // false, which the filter drops, so the label is the bare name without a dot.
  const countries = shown.map(({ country, count, note }) => ({
    id: country,
    label: [flaggedName(country), note || (count !== 0 && fmt(count))].filter(Boolean).join(' · '),
  }));
  return (
    <Picker
      name="Country"
      options={[{ id: '', label: 'All countries' }, ...countries]}
      chosen={value}
      isNarrowed={value !== ''}
      onChoose={onChange}
    />
  );
}
