// What became of an offer, in columns. Each column adds up some of the census's actions.
import type { EditorAiCensusRow } from '#shared/telemetry/editor-ai.ts';
import { fixed, fmtInt, roundHalfUp } from '../sheet/numbers.ts';

export const PE_COLS = [
  ['shown', 'Shown'],
  ['clicked', 'Clicked'],
  ['accepted', 'Accepted'],
  ['run', 'Run'],
  ['dismissed', 'Dismissed'],
  ['ignored', 'Ignored'],
  ['undone', 'Undone'],
] as const;
export type PeColumn = (typeof PE_COLS)[number][0];

/** An action of the row's own part, or a part and its action; "*" is any part. */
export type ActionSpec = string | readonly [part: string, action: string];
export type CellDef = Partial<Record<PeColumn, readonly ActionSpec[]>>;
export type Cells = Partial<Record<PeColumn, number>>;

export interface RateDef {
  num: readonly PeColumn[];
  den: PeColumn;
}

export interface CellRate {
  value: number | null;
  /** What it is made of. */
  title: string;
}

/** `sub` null counts all of them together. A column that the definition leaves out has no cell. */
export function cellsFor(
  totals: readonly EditorAiCensusRow[],
  part: string,
  sub: string | null,
  def: CellDef,
): Cells {
  const count = (spec: ActionSpec): number => {
    const [own, action] = typeof spec === 'string' ? [part, spec] : spec;
    return totals.reduce((sum, row) => {
      const isMeant = (own === '*' || row.part === own) && row.action === action;
      return isMeant && (sub === null || row.sub === sub) ? sum + row.n : sum;
    }, 0);
  };
  return Object.fromEntries(
    PE_COLS.flatMap(([column]) => {
      const specs = def[column];
      return specs ? [[column, specs.reduce((sum, spec) => sum + count(spec), 0)]] : [];
    }),
  );
}

export function rateFor(cells: Cells, rate: RateDef | undefined): CellRate | null {
  if (!rate) return null;
  const whole = cells[rate.den] ?? 0;
  const part = rate.num.reduce((sum, column) => sum + (cells[column] ?? 0), 0);
  return {
    value: whole > 0 ? Math.min(1, part / whole) : null,
    title: `${rate.num.join(' + ')} ÷ ${rate.den}`,
  };
}

export const fmtCell = (count: number | undefined): string => (count === undefined ? '—' : fmtInt(count));

export const fmtRate = (rate: CellRate | null): string =>
  rate === null || rate.value === null ? '—' : `${roundHalfUp(rate.value * 100)}%`;

/** "840 ms", "1.2 s"; null for no time. */
export function fmtMs(ms: number | null | undefined): string | null {
  if (ms === null || ms === undefined) return null;
  return ms < 1000 ? `${ms} ms` : `${fixed(ms / 1000, 1)} s`;
}
