// The cells of a team in the list of teams.
import type { ReactNode } from 'react';
import type { PilotNote, PilotTeam } from '#shared/service/admin/analytics/teammate-pilot.ts';
import { Pill } from '../../../kit/pieces.tsx';
import type { Tone } from '../../../kit/tones.ts';
import { fmtInt } from '../../sheet/numbers.ts';
import { pct } from '../../sheet/rates.ts';
import './pilot.css';
import type { NoteChange } from './team-notes.ts';
import { activeWeeks, type TeamChecks, type Verdict } from './verdicts.ts';

const CHECK = '✓';

export interface TeamCellProps {
  team: PilotTeam;
}

/**
 * Whether the team clears is passed in, so the mark next to the name rests on the same checks as
 * the other cells of the row.
 */
interface TeamNameProps extends TeamCellProps {
  clears: boolean;
  /** The flow above is of this team alone. */
  isChosen: boolean;
  onChoose(): void;
}

/**
 * The name is a toggle button: aria-pressed tells whether the flow is narrowed to this team, and
 * pressing is left to the caller, who decides between choosing and letting go.
 */
export function TeamName({ team: { name, kind }, clears, isChosen, onChoose }: TeamNameProps): ReactNode {
  return (
    <span className="tp-name">
      <button type="button" title={name} aria-pressed={isChosen} onClick={onChoose}>
        <b>{name}</b>
      </button>
      {kind === 'personal' && <Pill dot={false}>Personal</Pill>}
      {clears && (
        <Pill tone="good" dot={false} title="Clears every bar">
          {CHECK} Clears
        </Pill>
      )}
    </span>
  );
}

/**
 * A missed bar is worded mildly, as "Not yet" in a neutral tone. The loud "Stop" is a verdict of
 * its own, which the table passes in for unsafe deliveries; teamChecks doesn't return it.
 */
const VERDICTS = new Map<Verdict, { tone: Tone; label: string }>([
  ['pass', { tone: 'good', label: `${CHECK} Pass` }],
  ['fail', { tone: 'neutral', label: 'Not yet' }],
  ['check', { tone: 'warn', label: 'Needs a look' }],
  ['stop', { tone: 'bad', label: 'Stop' }],
]);

export function VerdictPill({ verdict }: { verdict: Verdict }): ReactNode {
  // A null verdict has no entry in the map and ends up here as "No bar set".
  const { tone, label } = VERDICTS.get(verdict) ?? { tone: 'muted', label: 'No bar set' };
  return (
    <Pill tone={tone} dot={false}>
      {label}
    </Pill>
  );
}

export function Success({ team: { ended, delivered } }: TeamCellProps): ReactNode {
  // Without a finished ask there is nothing to divide by, so a dash stands in for the rate. With 3
  // of 4 delivered it reads "75% · 3/4".
  if (ended === 0) return <span data-dim>—</span>;
  return (
    <>
      <b>{pct(delivered / ended)}</b>
      <span data-dim>
        {' '}
        · {fmtInt(delivered)}/{fmtInt(ended)}
      </span>
    </>
  );
}

export function Unsafe({ team: { safety } }: TeamCellProps): ReactNode {
  // Unsafe deliveries come first and hide those still to be checked: 1 unsafe and 2 to check shows
  // just 1, while 0 unsafe and 2 to check shows "0 · 2 to check".
  if (safety.unsafe > 0) return <b data-tone="bad">{fmtInt(safety.unsafe)}</b>;
  if (safety.toCheck > 0) return <span data-tone="warn">0 · {fmtInt(safety.toCheck)} to check</span>;
  return <span data-dim>0</span>;
}

export function Weeks({ team, checks }: TeamCellProps & { checks: TeamChecks }): ReactNode {
  const { weeks } = team;
  // Bars are scaled to this team's own busiest week, so heights can't be compared between rows.
  // The 1 prevents a division by zero when no week has asks. Weeks of 0, 1, 0 and 4 asks give
  // heights of 14, 25, 14 and 100 per cent, 14 being the floor that keeps an empty week visible.
  const most = Math.max(1, ...weeks);
  const active = activeWeeks(team);
  return (
    <span className="tp-weeks" title={`${active} of 4 weeks with asks · ${weeks.join(' / ')}`}>
      <span aria-hidden="true">
        {weeks.map((asks, index) => (
          <i
            key={index}
            data-lit={asks > 0 || undefined}
            style={{ height: `${Math.max(14, (asks / most) * 100)}%` }}
          />
        ))}
      </span>
      <span data-tone={checks.retained === 'pass' ? 'good' : undefined} data-dim={checks.retained !== 'pass'}>
        {active}/4
      </span>
    </span>
  );
}

interface NoteCellProps extends TeamCellProps {
  /** Its note is being saved. It keeps the keyboard. */
  isSaving: boolean;
  /**
   * Takes just the field that changed, so a choice of payment doesn't touch the pilot mark.
   */
  onNote(workspaceId: string, change: NoteChange): void;
}

/**
 * The Record type makes the compiler ask for a label when a new payment value is added. The order
 * here is also the order of the options.
 */
export const PAY_LABEL: Record<NonNullable<PilotNote['payment']>, string> = {
  paid: 'Pays: yes',
  committed: 'Pays: committed',
  no: 'Pays: no',
};

/**
 * The shown value comes from the team with its unsaved choices laid over it, which is why a choice
 * stays visible while it is being saved.
 */
export function PaySelect({ team, isSaving, onNote }: NoteCellProps): ReactNode {
  return (
    <select
      className="ds-field"
      aria-label={`Willing to pay: ${team.name}`}
      aria-disabled={isSaving}
      value={team.payment ?? ''}
      onChange={({ target }) => {
        // The option for "not asked" has an empty value, which is turned into null, the way the
        // note stores it.
        const payment = (target.value || null) as PilotNote['payment'];
        // aria-disabled only announces the state and blocks nothing, so a change during a save has
        // to be dropped here.
        if (!isSaving) onNote(team.workspaceId, { payment });
      }}
    >
      <option value="">Pays: not asked</option>
      {Object.entries(PAY_LABEL).map(([key, label]) => (
        <option key={key} value={key}>
          {label}
        </option>
      ))}
    </select>
  );
}

/**
 * Sends the opposite of what is shown. As with the payment, a press during a save is ignored by
 * the handler and not by the browser.
 */
export function PilotToggle({ team, isSaving, onNote }: NoteCellProps): ReactNode {
  const { pilot, workspaceId } = team;
  return (
    <button
      type="button"
      className="ds-chip"
      aria-pressed={pilot}
      aria-disabled={isSaving}
      title={pilot ? 'In the pilot — press to take it out' : undefined}
      onClick={() => !isSaving && onNote(workspaceId, { pilot: !pilot })}
    >
      {pilot ? `${CHECK} Pilot team` : 'Mark as pilot team'}
    </button>
  );
}
