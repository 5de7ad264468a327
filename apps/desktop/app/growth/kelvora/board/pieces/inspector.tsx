// All that is known of the picked record. While none is picked, that is the open question.
import { type ReactNode, useState } from 'react';
import type { Belief, Decision, Experiment, Observation, Overview } from '#shared/service/growth/kelvora.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../../../core/kit/figures/empty-note.tsx';
import { useStore } from '../../../../core/store.ts';
import { MarkGlyph } from '../../kit/cards/card.tsx';
import { directionMark } from '../../kit/cards/direction-marks.ts';
import { Strength } from '../../kit/ladder.tsx';
import { InvestigationPanel, type Reading } from '../../kit/rail/investigation-panel.tsx';
import { Bullet, KV, LinkRow, SectionHead } from '../../kit/rail/rows.tsx';
import { SignalRow } from '../../kit/rail/signal-row.tsx';
import { Seal } from '../../kit/seal.tsx';
import { shortDate } from '../../kit/when.ts';
import { labelOf } from '../../model/labels.ts';
import { chunk } from '../../words/fit-text.ts';
import { say } from '../../words/say.ts';
import type { ConsoleState } from '../console-state.ts';
import { type Picked, recordOf } from '../picked.ts';
import { linkedWith } from './readings.tsx';

/**
 * `picked` is the store itself and not an id, so the parent need not draw anew when the pick
 * changes.
 */
export interface InspectorProps {
  state: ConsoleState;
  picked: Picked;
  reading: Reading | null;
  onRead(reading: Reading): void;
}

export function Inspector({ state, picked, reading, onRead }: InspectorProps): ReactNode {
  // Subscribes to the store. Every pick, whether from a card or from a link inside a panel, comes
  // back through here and chooses the panel anew.
  const id = useStore(picked);
  const { overview } = state;
  if (!overview) return null;
  // Null both when nothing is picked and when the picked id is not in this overview, as can happen
  // after a change of company. Both cases show the open question.
  const record = recordOf(overview, id);
  const props = { state, overview, pick: picked.set };
  // The key remounts the content when another record is shown, so a belief's opened signal row
  // does not carry over to the next belief. The panel is chosen by a property that tells the kinds
  // apart: `statement` for beliefs, `strength` for observations, `criteria` for experiments,
  // `text` for decisions.
  return (
    <div className="kl-light-inspector" key={record?.id}>
      {!record && <Question {...props} reading={reading} onRead={onRead} />}
      {record && 'statement' in record && <BeliefPanel {...props} belief={record} />}
      {record && 'strength' in record && <ObservationPanel {...props} one={record} />}
      {record && 'criteria' in record && <ExperimentPanel {...props} experiment={record} />}
      {record && 'text' in record && <DecisionPanel decision={record} />}
      {record && <Button onClick={() => picked.set(null)}>Back to the question</Button>}
    </div>
  );
}

/**
 * `pick` takes only an id, as `recordOf` searches all four kinds for it.
 */
interface PanelProps {
  state: ConsoleState;
  overview: Overview;
  pick(id: string): void;
}

function Question(props: PanelProps & Pick<InspectorProps, 'reading' | 'onRead'>): ReactNode {
  const { state, overview, reading, onRead } = props;
  // Holds which rows are unfolded, by row name. A row that was never toggled is undefined and
  // counts as closed, so its first toggle opens it.
  const [open, setOpen] = useState<Readonly<Record<string, boolean>>>({});
  const question = overview.investigation;
  // This return must stay below `useState`, since hooks have to run in the same order on every
  // render.
  if (!question) return <EmptyNote title="No question is open">Pick a card to read all about it.</EmptyNote>;
  const belief = question.primaryAssumption;
  // An open question may have no primary assumption. The filter then yields an empty list, and
  // both counts drawn from it are 0. With a belief that has five observations, two of them with
  // `kelvora` set, the panel gets 5 as its evidence count and 2 as its hard count.
  const bearing = overview.evidence.filter(({ assumptionId }) => belief && assumptionId === belief.id);
  return (
    <>
      <SectionHead title="Open question" />
      <InvestigationPanel
        inv={question}
        signal={belief?.signal}
        note={belief && say(state.notes[belief.id])}
        evidenceCount={bearing.length}
        hardCount={bearing.filter(({ kelvora }) => kelvora).length}
        linkedCount={linkedWith(overview).length}
        open={open}
        onToggle={(row) => setOpen({ ...open, [row]: !open[row] })}
        reading={reading}
        onRead={onRead}
      />
    </>
  );
}

function BeliefPanel({ state, overview, pick, belief }: PanelProps & { belief: Belief }): ReactNode {
  // One flag is enough, because the key in `Inspector` gives each belief a fresh panel that starts
  // closed.
  const [isOpen, setOpen] = useState(false);
  const { id, statement, category, importance, signal, createdAt } = belief;
  // Observations point to their belief through `assumptionId`; the belief itself holds no list of
  // them. Picking one of the rows below replaces this panel with that observation's, whose "Bears
  // on" link leads back.
  const evidence = overview.evidence.filter(({ assumptionId }) => assumptionId === id);
  return (
    <>
      <h2>{say(statement)}</h2>
      <SignalRow
        signal={signal}
        note={chunk(say(state.notes[id])).join(' ')}
        open={isOpen}
        onToggle={() => setOpen(!isOpen)}
      />
      <KV k="Category" v={labelOf(category)} />
      <KV k="Importance" v={labelOf(importance)} />
      <KV k="Written" v={shortDate(createdAt)} />
      <Button look="outline" onClick={() => state.open({ kind: 'record', belief })}>
        Record an observation
      </Button>
      <SectionHead title="Evidence" count={evidence.length} />
      {evidence.map((one) => (
        <LinkRow
          key={one.id}
          lead={<MarkGlyph {...directionMark(one.direction)} />}
          title={one.title}
          onClick={() => pick(one.id)}
        />
      ))}
    </>
  );
}

function ObservationPanel({ overview, pick, one }: PanelProps & { one: Observation }): ReactNode {
  const { title, description, source, type, direction, limitations, createdAt, kelvora } = one;
  // Undefined when the observation names no belief of this overview. The "Bears on" section is
  // then left out.
  const belief = overview.beliefs.find(({ id }) => id === one.assumptionId);
  // Pieces of the description and the limits have no ids of their own, so their index is the key.
  // That works because they are only shown, hold no state, and the whole panel is remounted for
  // another record.
  return (
    <>
      {kelvora && <Seal />}
      <h2>{title}</h2>
      {chunk(description).map((piece, i) => (
        <p key={i}>{piece}</p>
      ))}
      <KV k="Direction" v={labelOf(direction)} />
      <KV k="Strength" v={<Strength e={one} />} />
      <KV k="Kind" v={labelOf(type)} />
      {source && <KV k="Source" v={say(source)} wrap />}
      <KV k="Recorded" v={shortDate(createdAt)} />
      {limitations.length > 0 && <SectionHead title="Limits" />}
      {limitations.map((limit, i) => (
        <Bullet key={i} icon="–">
          {limit}
        </Bullet>
      ))}
      {belief && (
        <>
          <SectionHead title="Bears on" />
          <LinkRow lead="Belief" title={say(belief.statement)} onClick={() => pick(belief.id)} />
        </>
      )}
    </>
  );
}

function ExperimentPanel({ state, experiment }: PanelProps & { experiment: Experiment }): ReactNode {
  // The panel shows just a summary. Its button sets the sheet to this id, and the experiment
  // drawer of the main screen opens with it.
  const { id, title, status, createdAt, method } = experiment;
  return (
    <>
      <h2>{title}</h2>
      <KV k="Status" v={labelOf(status)} />
      <KV k="Designed" v={shortDate(createdAt)} />
      {chunk(say(method)).map((piece, i) => (
        <p key={i}>{piece}</p>
      ))}
      <Button look="outline" onClick={() => state.open({ kind: 'experiment', id })}>
        Open the experiment
      </Button>
    </>
  );
}

/**
 * Takes neither `state` nor `pick`, since a decision opens no sheet and links to no other record
 * here.
 */
function DecisionPanel({ decision }: { decision: Decision }): ReactNode {
  return (
    <>
      <h2>Decision</h2>
      <p>{decision.text}</p>
      <KV k="Recorded" v={shortDate(decision.createdAt)} />
    </>
  );
}
