// Whether the teams that use the teammate are safe, and come back to it.
import type { ReactNode } from 'react';
import type { PilotOverview, PilotTeams } from '#shared/service/admin/analytics/teammate-pilot.ts';
import { Segments } from '../../../../core/kit/controls/segments.tsx';
import { keepKeyboard } from '../../../kit/keyboard-back.ts';
import { enumCodec, idCodec, useUrlState } from '../../../requests/url-state.ts';
import { Card } from '../../sheet/figures.tsx';
import { fmtInt, plural } from '../../sheet/numbers.ts';
import { RangeControl } from '../../sheet/range-controls.tsx';
import { kOfN } from '../../sheet/rates.ts';
import { useFigures } from '../../sheet/read-figures.ts';
import { Sheet } from '../../sheet/sheet.tsx';
import { useSheetAddress } from '../../sheet/sheet-address.ts';
import { type StepRow, StepRows } from '../../sheet/step-rows.tsx';
import { filledOf } from '../../sheet/track.tsx';
import { flowRows } from './flow-rows.ts';
import './pilot.css';
import { useTeamNotes } from './team-notes.ts';
import { TeamTable } from './team-table.tsx';
import { lede, type Scope, speedFact } from './verdicts.ts';

/**
 * The ids are also the keys under which the answer keeps its overview and its flow.
 */
const SCOPES: { id: Scope; label: string }[] = [
  { id: 'pilot', label: 'Pilot teams' },
  { id: 'all', label: 'All teams' },
];
/**
 * Holds the same two ids as the control above; a new scope has to be added to both.
 */
const scopeCodec = enumCodec(['pilot', 'all'], 'pilot');

/**
 * Connects the range, the scope and the chosen team with the figures and lays out the cards. The
 * answer holds both scopes side by side, so the scope only picks which overview and flow are read,
 * while the table gets all teams either way.
 */
export function SysAdminTeammatePilot(): ReactNode {
  const address = useSheetAddress();
  const [scope, setScope] = useUrlState('scope', scopeCodec);
  // The chosen team is kept apart from the scope, so switching between pilot and all teams doesn't
  // let go of it.
  const [chosen, setChosen] = useUrlState('team', idCodec);
  const figures = useFigures('analytics/teammate-pilot', address.query);
  // Marking a team changes who counts as a pilot team, so the figures are asked for again once the
  // notes are saved. Until then only the table shows the new mark; the sentence and the bars still
  // follow the old answer.
  const notes = useTeamNotes(figures.again);
  const controls = (
    <>
      <RangeControl {...address} />
      <Segments name="Which teams" options={SCOPES} chosen={scope} onChoose={setScope} />
    </>
  );
  return (
    <Sheet
      question="Are the teams ready?"
      figures={figures}
      controls={controls}
      lede={(answer) => lede(answer.overview[scope], scope, answer)}
    >
      {(answer) => (
        <>
          <Bars overview={answer.overview[scope]} bars={answer.bars} />
          <Flow answer={answer} scope={scope} chosen={chosen} onLeave={() => setChosen(null)} />
          <Card
            title="All teams"
            count={answer.teams.length}
            subtitle="Press a name to see how that team’s asks went."
            pad={false}
            wide
            index={3}
          >
            <TeamTable
              answer={answer}
              notes={notes}
              chosen={chosen}
              onChoose={(team) => setChosen(team === chosen ? null : team)}
            />
          </Card>
          <small>
            Everybody in a team counts, our own people too, in whichever country. What a computer offers is
            sealed: an empty offer can’t be told from a full one.
          </small>
        </>
      )}
    </Sheet>
  );
}

/** What a team has to be, and how many are. */
function Bars({ overview, bars }: { overview: PilotOverview; bars: PilotTeams['bars'] }): ReactNode {
  // All counts are of the same scope, and each is set against its number of teams.
  const { teams, clearTeams, installedTeams, retainedTeams, safety } = overview;
  // Gives the text and the filled part of a bar from the same two numbers, so they can't disagree.
  const row = (key: string, label: string, passed: number): StepRow => ({
    key,
    label,
    value: kOfN(passed, teams),
    filled: filledOf(passed, teams),
  });
  // Safety has no bar of its own. Its counts are of deliveries, not of teams, so they are written
  // as a line under the bar for clearing everything, which they can keep a team from.
  return (
    <Card title="The bars" subtitle="Deliveries must all be safe, and looked at." index={1}>
      <StepRows
        rows={[
          row('installed', `${bars.minActiveComputers} computers in use`, installedTeams),
          row('retained', `Asks in ${bars.retainedWeeks} of the last 4 weeks`, retainedTeams),
          {
            ...row('clear', 'Clear every bar', clearTeams),
            lines: [
              `${plural(safety.unsafe, 'unsafe delivery', 'unsafe deliveries')}, ${fmtInt(safety.toCheck)} to look at`,
            ],
          },
        ]}
      />
    </Card>
  );
}

interface FlowProps {
  answer: PilotTeams;
  scope: Scope;
  /** The workspace of the only team whose asks it shows. */
  chosen: string | null;
  /**
   * Clears the chosen team, after which the flow is that of the scope again.
   */
  onLeave(): void;
}

function Flow({ answer, scope, chosen, onLeave }: FlowProps): ReactNode {
  // The id is kept in the address and may belong to no team in the answer. Then nothing is found,
  // and the card falls back to the scope just as if no team were chosen.
  const team = answer.teams.find(({ workspaceId }) => workspaceId === chosen);
  // A chosen team wins over the scope, even one that isn't in the pilot while the pilot teams are
  // shown. The loss can be null, which leaves that step without a line of its own.
  const rows = flowRows(team?.flow ?? answer.flow[scope]).map(({ key, label, n, width, share, drop }) => ({
    key,
    label,
    value: fmtInt(n),
    caption: share,
    filled: width,
    lines: [drop],
  }));
  // The order matters: the pressed button disappears once the choice is cleared, and the keyboard
  // focus would go with it. So keepKeyboard is called while the button is still there, and what it
  // returns is called after the change.
  const leave = (): void => {
    const goBack = keepKeyboard();
    onLeave();
    goBack();
  };
  // Stays undefined without a chosen team, so the card then has no action.
  const only = team && (
    <button type="button" className="ds-chip" aria-pressed="true" onClick={leave}>
      Only {team.name} <span aria-hidden="true">×</span>
      <span className="ds-hidden-text">, show all teams</span>
    </button>
  );
  // The speeds are known for a whole scope and not for one team, so the subtitle is left out when
  // the flow is of a single team.
  return (
    <Card
      title="From the ask to the file"
      subtitle={team ? undefined : speedFact(answer.overview[scope])}
      actions={only}
      index={2}
    >
      <StepRows rows={rows} />
    </Card>
  );
}
