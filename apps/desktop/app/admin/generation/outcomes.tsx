// What has come of calls to a vendor.
import type { ReactNode } from 'react';
import { Pill } from '../kit/pieces.tsx';
import type { Tone } from '../kit/tones.ts';
import './generation.css';

/**
 * Shows outcomes as small coloured chips, either one around its own content or a row of them with
 * counts. The row is built from the single chip, so both take their colour from the same table,
 * and an outcome that the table lacks gets no tone.
 */
const TONES: Readonly<Record<string, Tone>> = { success: 'good', error: 'bad', rate_limit: 'warn' };
/**
 * "rate_limit" with 3 calls reads "rate 3"; the title keeps the whole name.
 */
const SHOWN_LETTERS = 4;

export function OutcomeChip(props: { outcome: string; title?: string; children: ReactNode }): ReactNode {
  const { outcome, title, children } = props;
  return (
    <Pill tone={TONES[outcome]} dot={false} title={title}>
      {children}
    </Pill>
  );
}

/** `outcomes` is how many calls had each. */
export function OutcomeChips({ outcomes }: { outcomes: Readonly<Record<string, number>> }): ReactNode {
  // Outcomes counted as 0 are dropped first, so a record of nothing but zeros shows the dash, as
  // an empty one does.
  const had = Object.entries(outcomes).filter(([, count]) => count > 0);
  if (had.length === 0) return <span className="sag-none">—</span>;
  return (
    <span className="sag-split">
      {had.map(([outcome, count]) => (
        <OutcomeChip key={outcome} outcome={outcome} title={`${outcome}: ${count}`}>
          {outcome.slice(0, SHOWN_LETTERS)} {count}
        </OutcomeChip>
      ))}
    </span>
  );
}
