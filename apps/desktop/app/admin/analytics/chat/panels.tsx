// The pieces of which the chat sheet is drawn. Each draws a part of the service's answer.
import type { ReactNode } from 'react';
import type { ChatStats, ShareRow } from '#shared/service/admin/analytics/chat.ts';
import { CHART_C } from '../../charts/palette.ts';
import { CountryBreakdown, type CountryColumn, ratePct, rateTone } from '../../countries/breakdown.tsx';
import { Tile, Tiles } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt, fmtUsd, plural } from '../sheet/numbers.ts';
import { measured, rangeLabel, rate } from '../sheet/rates.ts';
import { rise } from '../sheet/rise.ts';
import type { FunnelStep } from '../sheet/step-funnel.tsx';
import { type StepRow, StepRows } from '../sheet/step-rows.tsx';
import { filledOf, Track } from '../sheet/track.tsx';
import './chat.css';
import { INTENT_LABEL, scorecard } from './chat-figures.ts';

/**
 * Unlike a row of StepRows, this is a bar with free content beside it.
 */
export interface BarProps {
  value: number;
  /** The end of the scale. */
  top: number;
  color?: string;
  index?: number;
  /** Beside the bar. */
  children: ReactNode;
}

/**
 * The caller sets `top`, and bars can be compared by eye only where they were given the same one.
 */
export function Bar({ value, top, color = CHART_C.ink, index = 0, children }: BarProps): ReactNode {
  return (
    <span {...rise(index, 'ct-bar')}>
      <Track filled={filledOf(value, top, 1.5)} color={color} />
      <span>{children}</span>
    </span>
  );
}

/** Each step is a share of the first one. From the third on, it is also compared with the one before. */
export function Funnel({ steps }: { steps: readonly FunnelStep[] }): ReactNode {
  return <StepRows rows={funnelRows(steps)} />;
}

/**
 * Kept apart from Funnel so that it can be tested without drawing. The order of the steps matters,
 * as each one after the first is measured against its neighbour.
 */
export function funnelRows(steps: readonly FunnelStep[]): StepRow[] {
  const first = steps[0]?.value ?? 0;
  // At least 1, so that an empty funnel doesn't divide by 0.
  const top = Math.max(1, first);
  return steps.map(({ key, label, value }, index) => {
    const before = steps[index - 1]?.value ?? 0;
    // A step can be larger than the one before it, as when more people save than open; then
    // nothing is said of a loss.
    const lost = before > value ? `${fmtInt(before - value)} dropped here` : null;
    // Left out for the second step, where it would repeat the caption, since the step before is
    // the first one. After 200 and 100, a 40 has the caption 20% and the line "40% of the step
    // before".
    const share = index > 1 && before > 0 ? `${rate(value, before).pct} of the step before` : null;
    return {
      key,
      label,
      value: fmtInt(value),
      caption: index > 0 && rate(value, first).pct,
      filled: filledOf(value, top),
      opacity: 1 - 0.16 * index,
      lines: [[share, lost].filter((part) => part !== null).join(' · ')],
    };
  });
}

const MOST_SHARES = 8;

export interface SharesProps {
  rows: readonly ShareRow[];
  labels: Readonly<Record<string, string>>;
  color?: string;
}

/**
 * Text and bar have different scales: the per cent is of all messages, the length is relative to
 * the largest row. Rows of 60, 30 and 10 read 60%, 30% and 10%, but fill 100, 50 and about 17.
 */
export function Shares({ rows, labels, color = CHART_C.ink }: SharesProps): ReactNode {
  if (rows.length === 0) return <p className="sh-empty">Nothing labelled in this range yet.</p>;
  // Summed before the cut to MOST_SHARES, so hidden rows still count and the shown shares can add
  // up to less than 100%.
  const all = rows.reduce((sum, { turns }) => sum + turns, 0);
  // Starts at 1, which keeps the scale above 0 when no row has a message.
  const most = rows.reduce((top, { turns }) => Math.max(top, turns), 1);
  // Keeps the first eight as they come, so the service's order decides which are seen.
  const shown = rows.slice(0, MOST_SHARES).map(
    ({ key, turns, users }): StepRow => ({
      key,
      label: labelFor(labels, key),
      value: rate(turns, all).pct ?? '—',
      caption: `· ${plural(users, 'person', 'people')}`,
      filled: filledOf(turns, most),
      color,
    }),
  );
  return <StepRows rows={shown} />;
}

/** By what people came to chat for, whether they came back. All bars have one scale. */
export function FirstUses({ uses }: { uses: ChatStats['uses']['firstUses'] }): ReactNode {
  const rates = uses.map((use) => ({ ...use, rate: measured(use) }));
  // The best rate fills the track, not 100%: with 40% and 20%, the second bar is half as long. An
  // unknown rate counts as 0 here, and its row says so in words, which sets it apart from a true
  // 0%.
  const top = rates.reduce((most, { rate }) => Math.max(most, rate.value ?? 0), 0);
  if (uses.length === 0) return <p className="sh-empty">Nobody chatted for the first time in this range.</p>;
  return (
    <ul className="ct-firsts">
      {rates.map(({ key, people, rate: { value, pct, kOfN } }, index) => (
        <li key={key}>
          {labelFor(INTENT_LABEL, key)} <small>· {fmtInt(people)} started here</small>
          <Bar value={value ?? 0} top={top} index={index}>
            {pct === null ? (
              'not measurable yet'
            ) : (
              <>
                <b>{pct}</b> {kOfN}
              </>
            )}
          </Bar>
        </li>
      ))}
    </ul>
  );
}

/**
 * The section is named by its heading through the shared id, so the id can stand only once on a
 * page.
 */
export function Scorecard({ d }: { d: ChatStats }): ReactNode {
  return (
    <section className="ct-scores" aria-labelledby="ct-scores">
      <h2 id="ct-scores">The numbers to watch</h2>
      <Tiles>
        {scorecard(d).map(({ key, label, value, what }) => (
          <Tile key={key} label={label} value={value} sub={what} />
        ))}
      </Tiles>
    </section>
  );
}

type Country = ChatStats['byCountry'][number];

const COLUMNS: readonly CountryColumn<Country>[] = [
  { label: 'Messages', cell: ({ turns }) => fmtInt(turns) },
  {
    label: 'Kept something',
    hint: 'Of the people who chatted, those who opened or saved something that chat made',
    // Colour and text take the same pair, so the tone can't belong to another rate than the one
    // shown.
    cell: ({ kept, chatters }) => (
      <span style={{ color: rateTone(kept, chatters) }}>{ratePct(kept, chatters)}</span>
    ),
  },
  { label: 'Cost', cell: ({ costUsd }) => fmtUsd(costUsd) },
];

export interface ByCountryProps {
  d: ChatStats;
  /**
   * Null while no country is chosen.
   */
  country: string | null;
  onPick(country: string): void;
}

/**
 * The rows are for all countries even while one is chosen, so the table can be used to switch to
 * another. Only the mark on the selected row follows `country`.
 */
export function ByCountry({ d, country, onPick }: ByCountryProps): ReactNode {
  return (
    <CountryBreakdown
      rows={d.byCountry ?? []}
      measure={({ chatters }) => chatters}
      unit="people who chatted"
      unitOne="person who chatted"
      measureLabel="People"
      columns={COLUMNS}
      selected={country}
      onPick={onPick}
      sub={`Everyone who sent a message in ${rangeLabel(d.window.days)}, by their account's country — every country, whichever one is chosen. Pick a row to see only that country.`}
    />
  );
}
