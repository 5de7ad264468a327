// How attempts to make something end, and what happened in each of them.

import { type ReactNode, useRef } from 'react';
import type { CreateFlowStats } from '#shared/service/admin/analytics/create-flows.ts';
import { idCodec, useUrlState } from '../../requests/url-state.ts';
import { Column } from '../sheet/figures.tsx';
import { plural } from '../sheet/numbers.ts';
import { PeopleNote } from '../sheet/range-controls.tsx';
import { rangeLabel, rate } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { SheetControls } from '../sheet/sheet-controls.tsx';
import './create-flows.css';
import { EntriesCard } from './entries-card.tsx';
import { FlowKpis, FlowSteps } from './flow-figures.tsx';
import { FlowTabs } from './flow-tabs.tsx';
import { AfterCard, DoorsCard } from './flow-ways.tsx';
import { flowLabel } from './flow-words.ts';
import { OpenRun } from './replay.tsx';
import { writeRunParam } from './run-address.ts';
import type { OpenRun as OpenRunBy } from './run-list.tsx';
import { RunLookup } from './run-lookup.tsx';

/**
 * Puts the page together from the address, which holds the chosen flow and the opened run. The
 * sheet's query and the flow decide which figures are asked for, and the answer says which flow
 * was chosen, so the cards follow the answer and not the address. Opening a run writes its key to
 * the address, and the replay is drawn while one is there. The ref beside it remembers the element
 * that the keyboard goes back to. The sentence under the question is made by lede from the same
 * answer.
 */
export function SysAdminCreateFlows(): ReactNode {
  const address = useSheetAddress();
  const [flow, setFlow] = useUrlState('flow', idCodec);
  const [run] = useUrlState('run', idCodec);
  const openedFrom = useRef<HTMLElement>(null);
  const asked = new URLSearchParams(address.query);
  // Set on a copy: address.query goes on to Cards as it was, and Cards adds the flow that the
  // answer chose.
  if (flow) asked.set('flow', flow);
  const figures = useFigures('analytics/create-flows', asked.toString());
  const open = (key: string, from: HTMLElement | null): void => {
    // Must be in place before the replay mounts, which looks at it to decide whether to take the
    // focus. The lookup passes null, so a run found there leaves the focus where it is.
    openedFrom.current = from;
    writeRunParam(key);
  };
  const controls = <SheetControls address={address} countries={figures.answer?.countries} />;
  return (
    <Sheet
      question="Do people finish what they begin to make?"
      figures={figures}
      controls={controls}
      lede={lede}
    >
      {(answer) => (
        <>
          <RunLookup value={run ?? ''} onFind={(key) => open(key, null)} />
          {run && (
            <OpenRun key={run} runKey={run} openedFrom={openedFrom} onClose={() => writeRunParam(null)} />
          )}
          <Cards answer={answer} query={address.query} onChoose={setFlow} onOpen={open} />
          <small>
            <PeopleNote people={address.people} /> Arrows compare the newest version of the program with the one
            before it.
          </small>
        </>
      )}
    </Sheet>
  );
}

export function lede({ flows, window }: CreateFlowStats): string {
  const sum = (of: (row: (typeof flows)[number]) => number): number =>
    flows.reduce((all, row) => all + of(row), 0);
  const [started, running] = [sum((row) => row.started), sum((row) => row.running)];
  if (started === 0) return `Nobody has begun to make anything in ${rangeLabel(window.days)}.`;
  const begun = `People began to make something ${plural(started, 'time', 'times')} in ${rangeLabel(window.days)}`;
  // Runs that are still going are left out of the whole: with 100 begun, 20 going and 60
  // completed, this is 60 of 80.
  const { pct } = rate(
    sum((row) => row.completed),
    started - running,
  );
  const ended = running > 0 ? 'what has ended' : 'that';
  if (pct === null) return `${begun}; none has ended yet.`;
  // Few runs say nothing of a flow.
  const known = flows.filter((row) => row.completionRate !== null && row.started >= 30);
  // The filter has dropped the null rates, which both ! rely on. If no flow passes it, worst is
  // undefined.
  const [worst] = known.toSorted((a, b) => a.completionRate! - b.completionRate!);
  // A flow alone has nothing to be compared with, so two must pass the filter. With rates of 0.4
  // over 50 runs, 0.7 over 40 and 0.1 over 12, the first is named: the last has too few runs.
  const weak = worst && known.length > 1 ? ` Hardest to finish: ${flowLabel(worst.flow).toLowerCase()}.` : '';
  return `${begun}, and ${pct} of ${ended} was finished.${weak}`;
}

interface CardsProps {
  answer: CreateFlowStats;
  query: string;
  onChoose(flow: string | null): void;
  onOpen: OpenRunBy;
}

function Cards({ answer, query, onChoose, onOpen }: CardsProps): ReactNode {
  const { flows, chosen, chatStages, entries } = answer;
  if (!chosen) return <p className="sh-empty">There are no runs in this range.</p>;
  // Lists of runs ask for the flow whose figures are shown, even when the address names none. The
  // keys below hold the flow too, so choosing another mounts both cards afresh and closes a list
  // left open under the old one.
  const own = { flow: chosen, query: `${query}&flow=${encodeURIComponent(chosen.flow)}`, onOpen };
  return (
    <>
      <FlowTabs flows={flows} chosen={chosen.flow} onChoose={onChoose} />
      <FlowKpis key={`figures of ${chosen.flow}`} {...own} />
      <FlowSteps key={`steps of ${chosen.flow}`} {...own} />
      <Column>
        <DoorsCard flow={chosen} chatStages={chatStages} />
        <AfterCard flow={chosen} />
      </Column>
      <EntriesCard entries={entries} />
    </>
  );
}
