// How deeply people use the platform: what they have made, and how far it travels.
import type { ReactNode } from 'react';
import type { GenDepth } from '#shared/service/admin/analytics/platform-depth.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { Card, Kpi, Tiles } from '../sheet/figures.tsx';
import { fixed, fmtInt, plural } from '../sheet/numbers.ts';
import { ChosenCountry, PeopleNote, RangeControls } from '../sheet/range-controls.tsx';
import { rangeLabel } from '../sheet/rates.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { type CheckedFlywheel, parseFlywheel } from './flywheel.ts';
import { FlywheelCards } from './flywheel-cards.tsx';
import { parseGenDepth } from './gen-depth.ts';
import {
  HeaviestGenerators,
  NewVsReturning,
  RunsPerUserBars,
  RunsUsersTable,
  RunsVsUsers,
} from './generators.tsx';
import { GroupHeader } from './group-header.tsx';
import { Degraded } from './notes.tsx';
import { fmtPct } from './rates.ts';
import { usePanel } from './use-panel.ts';

const DAY_MS = 86_400_000;

/**
 * Asks for two answers over the same query, each with its own loading and failure, so one group
 * can be read while the other is still waiting or has failed.
 */
export function SysAdminPlatformDepth(): ReactNode {
  const address = useSheetAddress();
  const depth = usePanel('gen-depth', address.query, parseGenDepth);
  const flywheel = usePanel('flywheel-funnel', address.query, parseFlywheel);
  // The answer is an object from the first render on, even while both payloads are undefined, and
  // neither a failure nor a busy state is handed to the sheet. The window is taken from the depth
  // answer alone, so it is missing until that one has come.
  const figures = {
    // Each group says for itself how it stands.
    answer: { depth: depth.data, flywheel: flywheel.data, window: depth.data && windowOf(depth.data) },
    failure: null,
    isBusy: false,
    // Asks for both again, also for the one that is already there.
    again() {
      depth.refresh();
      flywheel.refresh();
    },
  };
  const controls = (
    <>
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  // The opening sentence waits for the depth totals but not for the flywheel, whose part is added
  // when it is known. The sheet's child takes no argument: the groups read the two panels
  // directly.
  return (
    <Sheet
      question="How deeply do people use the AI?"
      figures={figures}
      controls={controls}
      lede={depth.data?.totals ? lede : undefined}
    >
      {() => (
        <>
          <GroupHeader
            title="Generation depth"
            subtitle="How many generations there are, and how few or many people are behind them."
            panel={depth}
          >
            {(data) => <DepthCards of={data} />}
          </GroupHeader>
          <GroupHeader
            title="The flywheel"
            subtitle="What is made is published, answered, and its answers are read."
            panel={flywheel}
          >
            {(data) => <FlywheelCards of={data} />}
          </GroupHeader>
          <small>
            <PeopleNote people={address.people} /> Changes to what there was already are no generations.
          </small>
        </>
      )}
    </Sheet>
  );
}

interface Answers {
  depth: GenDepth | undefined;
  flywheel: CheckedFlywheel | undefined;
}

/**
 * With 120 runs by 8 people and a published rate of 37.5 it says that 8 people asked for 120
 * things and that 37.5% of them published something. Without a rate it ends after the first
 * sentence.
 */
function lede({ depth, flywheel }: Answers): string {
  const { runs = null, distinctUsers = null } = depth?.totals ?? {};
  if (!depth || runs === null || distinctUsers === null) return '';
  const made = `${plural(distinctUsers, 'person', 'people')} asked the AI for ${plural(runs, 'thing', 'things')} in ${rangeLabel(depth.windowDays)}`;
  // No flywheel answer, stages that are null, no published rung and a null rate all end as null
  // here. A rate of 0 is kept, and the sentence then says 0%.
  const published = flywheel?.stages?.find(({ key }) => key === 'published')?.stepConversionPct ?? null;
  return published === null ? `${made}.` : `${made}. ${fmtPct(published)} of them published something.`;
}

/**
 * Both ends are days inside the window, hence the one day less: 7 days since 1 March end on 7
 * March. A `since` that can't be parsed makes toISOString throw.
 */
const windowOf = ({ windowDays: days, since }: GenDepth) => ({
  days,
  since,
  until: new Date(Date.parse(since) + (days - 1) * DAY_MS).toISOString(),
});

/**
 * Each part can be null by itself. Its place is then taken by a note, while the other cards are
 * drawn as usual.
 */
function DepthCards({ of }: { of: GenDepth }): ReactNode {
  const { totals, series, concentration, runsPerUserHistogram, newVsReturning, byActorType, byCallId } = of;
  // `field` has to be spelled as in the payload, since it is looked up in `degraded` and decides
  // between the two wordings of the note. `part` opens that note's sentence, so it is written with
  // a capital.
  const lacks = (field: keyof GenDepth, part: string) => (
    <Degraded part={part} isNamed={of.degraded.includes(field)} />
  );
  const { kAnonMinWorkspaces, perUserTruncated } = of;
  // The limit is quoted from the answer, and nothing is filtered here: with 3, the card says that
  // groups under 3 workspaces are left out and draws the rows it was given.
  const tables = `Groups that span fewer than ${kAnonMinWorkspaces} workspaces are left out.`;
  return (
    <>
      {totals ? <Totals of={totals} /> : lacks('totals', 'The totals')}
      <Card title="Runs and the people behind them" wide>
        {series ? <RunsVsUsers days={series} /> : lacks('series', 'Runs by day')}
      </Card>
      <Card title="New and returning generators">
        {newVsReturning ? (
          <NewVsReturning days={newVsReturning} />
        ) : (
          lacks('newVsReturning', 'New and returning generators')
        )}
      </Card>
      <Card title="Runs per user" subtitle={perUserTruncated && 'Of the heaviest generators alone.'}>
        {runsPerUserHistogram ? (
          <RunsPerUserBars buckets={runsPerUserHistogram} />
        ) : (
          lacks('runsPerUserHistogram', 'Runs per user')
        )}
      </Card>
      <Card title="The heaviest generators" subtitle="How much of everything was made for them.">
        {concentration ? (
          <HeaviestGenerators of={concentration} />
        ) : (
          lacks('concentration', 'The share of the heaviest generators')
        )}
      </Card>
      <Card title="Who, and by which calls" subtitle={tables}>
        <TableScroll>
          {byActorType ? (
            <RunsUsersTable heading="kind of person" rows={byActorType} />
          ) : (
            lacks('byActorType', 'Kinds of people')
          )}
          {byCallId ? <RunsUsersTable heading="AI call" rows={byCallId} /> : lacks('byCallId', 'AI calls')}
        </TableScroll>
      </Card>
    </>
  );
}

function Totals({ of }: { of: NonNullable<GenDepth['totals']> }): ReactNode {
  const { runs, distinctUsers, distinctWorkspaces, meanRunsPerUser, medianRunsPerUser } = of;
  // A mean that is null becomes a dash within the caption, so the median above it can still be
  // shown. Otherwise it has one decimal, such as 12.3.
  const mean = meanRunsPerUser === null ? '—' : fixed(meanRunsPerUser, 1);
  return (
    <Tiles>
      <Kpi label="Generation runs" value={fmtInt(runs)} active />
      <Kpi
        label="Generators"
        value={fmtInt(distinctUsers)}
        sub={`in ${distinctWorkspaces === 1 ? '1 workspace' : `${fmtInt(distinctWorkspaces)} workspaces`}`}
      />
      <Kpi
        label="Runs per generator"
        value={fmtInt(medianRunsPerUser)}
        sub={`the median; ${mean} on average`}
      />
    </Tiles>
  );
}
