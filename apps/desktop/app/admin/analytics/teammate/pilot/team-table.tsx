/*
 * Draws one row per team and joins three sources in it: the figures from the answer, the staff's
 * choices that may not be saved yet, and the verdicts worked out from the bars. Each row first
 * lays the choices over the team, then checks it, and hands the result to the cells. It keeps no
 * state itself; a press on a name or a changed note goes up through the callbacks.
 */
import type { ReactNode } from 'react';
import type { PilotTeams } from '#shared/service/admin/analytics/teammate-pilot.ts';
import { TableScroll } from '../../../../core/kit/table/table-scroll.tsx';
import { fmtInt } from '../../sheet/numbers.ts';
import { PaySelect, PilotToggle, Success, TeamName, Unsafe, VerdictPill, Weeks } from './team-cells.tsx';
import type { TeamNotes } from './team-notes.ts';
import { teamChecks } from './verdicts.ts';

/**
 * The headings are matched to the cells by position alone, so a column has to be added or moved in
 * both places.
 */
const HEADINGS = ['Team', 'Computers', 'Unsafe files', 'Weeks', 'Got a file', 'Payment', 'Pilot'];

export interface TeamTableProps {
  answer: PilotTeams;
  notes: TeamNotes;
  /** The id of a workspace. */
  chosen: string | null;
  onChoose(workspaceId: string): void;
}

/** All teams whatever the scope is: who is taken out of the pilot doesn't vanish under the pointer. */
export function TeamTable({ answer, notes, chosen, onChoose }: TeamTableProps): ReactNode {
  if (answer.teams.length === 0) return <p className="sh-empty">No team yet.</p>;
  return (
    <TableScroll>
      <table className="ds-table tp-table">
        <thead>
          <tr>
            {HEADINGS.map((heading) => (
              <th key={heading} scope="col">
                {heading}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {answer.teams.map((one) => {
            // From here on the row uses this copy and not the fetched team, otherwise a new pilot
            // mark or payment would show only after the reload.
            const team = notes.noted(one);
            const id = team.workspaceId;
            // Worked out once, so that the name, the pills and the weeks agree. A failed safety
            // check is drawn as "Stop" beside the count; one still to be checked gets no pill,
            // since the count says so.
            const checks = teamChecks(team, answer.bars);
            // Both note cells of a team are locked while either is being saved; the other rows
            // stay usable.
            const note = { team, isSaving: notes.saving.has(id), onNote: notes.onNote };
            return (
              <tr key={id}>
                <th scope="row">
                  <TeamName
                    team={team}
                    clears={checks.clears}
                    isChosen={id === chosen}
                    onChoose={() => onChoose(id)}
                  />
                </th>
                <td>
                  <span className="tp-computers">
                    {fmtInt(team.installed.activeComputers)} <VerdictPill verdict={checks.installed} />
                  </span>
                </td>
                <td>
                  <span className="tp-computers">
                    <Unsafe team={team} />
                    {checks.safety === 'fail' && <VerdictPill verdict="stop" />}
                  </span>
                </td>
                <td>
                  <Weeks team={team} checks={checks} />
                </td>
                <td>
                  <Success team={team} />
                </td>
                <td>
                  <PaySelect {...note} />
                </td>
                <td>
                  <PilotToggle {...note} />
                </td>
              </tr>
            );
          })}
        </tbody>
      </table>
    </TableScroll>
  );
}
