// A list of bars on one scale, each with its name and its figure.
import { type CSSProperties, type KeyboardEvent, type ReactNode, useState } from 'react';
import './charts.css';
import { fmtExact, topOf } from './numbers.ts';
import { CHART_C } from './palette.ts';
import { type Reading, Readout } from './readout.tsx';
import { TrackBar } from './track-bar.tsx';

export interface TrackRow {
  label: ReactNode;
  /** The label as plain text, where it isn't that itself. */
  labelText?: string;
  sub?: string;
  /** With 0 there is no bar. */
  value: number;
  /** In place of the formatted value. */
  valueText?: string;
  /** A part of the value, and its name. */
  secondary?: number;
  secondaryLabel?: string;
  color?: string;
  /** Shown beside the row that somebody points at. */
  details?: readonly { label: string; value: string }[];
}

export interface TrackRowsProps {
  rows: readonly TrackRow[];
  color?: string;
  /** Most rows that are shown. */
  limit: number;
  emptyHint: string;
  /** In pixels. */
  labelWidth: number;
  /** What the values are, as in "12 pages". */
  valueLabel?: string;
  format(value: number): string;
  /** The top of the scale; without it, the largest value. */
  max?: number;
}

export function TrackRows(props: TrackRowsProps): ReactNode {
  const { rows, color = CHART_C.teal, limit, emptyHint, labelWidth, valueLabel = '', format, max } = props;
  const [shown, setShown] = useState<number | null>(null);
  if (rows.length === 0) return emptyHint && <p className="sac-empty">{emptyHint}</p>;
  const top = topOf(
    rows.map(({ value }) => value),
    max,
  );
  const left = rows.length - limit;
  return (
    <div className="sac-rows" style={{ '--sac-label': `${labelWidth}px` } as CSSProperties}>
      <ul onKeyDown={goToRow}>
        {rows.slice(0, limit).map((row, index) => {
          const reading = readingOf(row, valueLabel, format);
          return (
            <li
              key={index}
              tabIndex={index === 0 ? 0 : -1}
              onPointerEnter={() => setShown(index)}
              onPointerLeave={() => setShown(null)}
              onFocus={() => setShown(index)}
              onBlur={() => setShown(null)}
            >
              <span className="sac-label">
                <span>{row.label}</span>
                {row.sub && <small>{row.sub}</small>}
              </span>
              <TrackBar
                value={row.value}
                max={top}
                secondary={row.secondary}
                color={row.color ?? color}
                dim={shown !== null && shown !== index}
              />
              <span className="sac-value">{row.valueText ?? format(row.value)}</span>
              <span className="ds-hidden-text">{spoken(reading)}</span>
              {shown === index && <Readout {...reading} />}
            </li>
          );
        })}
      </ul>
      {left > 0 && <p className="sac-empty">and {fmtExact(left)} more</p>}
    </div>
  );
}

type RankRowsProps = Pick<TrackRowsProps, 'rows'> & Partial<TrackRowsProps>;

export function RankRows(props: RankRowsProps): ReactNode {
  return <TrackRows limit={8} emptyHint="—" labelWidth={118} format={fmtExact} {...props} />;
}

function readingOf(row: TrackRow, valueLabel: string, format: (value: number) => string): Reading {
  const { label, labelText, sub, value, valueText, secondary, secondaryLabel, details = [] } = row;
  const part = secondary === undefined ? [] : [{ name: secondaryLabel, text: format(secondary) }];
  return {
    title: labelText ?? (typeof label === 'string' ? label : ''),
    sub,
    values: [
      { text: valueText ?? `${format(value)} ${valueLabel}`.trim() },
      ...part,
      ...details.map((detail) => ({ name: detail.label, text: detail.value })),
    ],
  };
}

/** What isn't in the row itself. */
const spoken = ({ values }: Reading): string =>
  values
    .slice(1)
    .map(({ name = '', text }) => `, ${name} ${text}`)
    .join('');

function goToRow(event: KeyboardEvent<HTMLElement>): void {
  const rows = [...event.currentTarget.children] as HTMLElement[];
  const at = rows.indexOf(document.activeElement as HTMLElement);
  const to = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: rows.length - 1 }[event.key];
  if (to === undefined || at < 0) return;
  event.preventDefault();
  rows[to]?.focus();
}
