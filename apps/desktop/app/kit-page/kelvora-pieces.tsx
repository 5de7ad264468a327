// What the analysis console is made of. It is light also where everything else is dark.
import { type ReactNode, useState } from 'react';
import type { Belief, Experiment, Investigation, Observation } from '#shared/service/growth/kelvora.ts';
import { AssumptionCard } from '../growth/kelvora/kit/cards/assumption-card.tsx';
import { EvidenceCard } from '../growth/kelvora/kit/cards/evidence-card.tsx';
import { ExperimentCard } from '../growth/kelvora/kit/cards/experiment-card.tsx';
import { Cell } from '../growth/kelvora/kit/cell.tsx';
import { ConsoleMark, Lockup } from '../growth/kelvora/kit/console-mark.tsx';
import { Ladder, Strength } from '../growth/kelvora/kit/ladder.tsx';
import { Pop, PopRow } from '../growth/kelvora/kit/pop.tsx';
import { Criterion, Disclosure } from '../growth/kelvora/kit/rail/disclosure.tsx';
import { InvestigationPanel, type Reading } from '../growth/kelvora/kit/rail/investigation-panel.tsx';
import { Bullet, LinkRow, SectionHead } from '../growth/kelvora/kit/rail/rows.tsx';
import { ReadingSurface } from '../growth/kelvora/kit/reading-surface.tsx';
import '../growth/kelvora/kit/root.css';
import { Seal } from '../growth/kelvora/kit/seal.tsx';
import { Thinking } from '../growth/kelvora/kit/thinking.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * Stands in several places: its own card, the assumption of QUESTION, a link row and a cell. A
 * change to the long statement shows in all of them. The counts add up to four (2 + 1 + 0 + 1),
 * which is the evidenceCount that Rail passes by hand; nothing computes one from the other.
 */
const BELIEF: Belief = {
  id: '3f2a90c1',
  companyId: 'brotzeit',
  statement: 'Independent bakeries throw away a fifth of what they bake (bread, rolls, cakes, sandwiches)',
  createdAt: '2026-11-03T09:00:00Z',
  category: 'PROBLEM',
  importance: 'CRITICAL',
  signal: 'STRONG',
  supportingCount: 2,
  weakeningCount: 1,
  neutralCount: 0,
  mixedCount: 1,
};

/**
 * Its description and limitations are empty, and its title is long enough to test how a card
 * wraps. Strength in the row of marks reads this same observation.
 */
const OBSERVATION: Observation = {
  id: '11223344',
  title: 'Three of five bakers counted what they threw away for a week, and were surprised by the sum of it',
  description: '',
  source: 'Interviews in Lyon, March',
  type: 'INTERVIEW',
  direction: 'SUPPORTS',
  strength: 'STRONG',
  limitations: [],
  createdAt: '2026-11-12T09:00:00Z',
};
/**
 * A copy that differs in id, title and the kelvora flag. The id has to differ, because Cards tells
 * the picked card by it: with the same id both evidence cards would be selected together.
 */
const PAID = { ...OBSERVATION, id: '55667788', title: 'Two bakeries paid a deposit', kelvora: true };

/**
 * Method and criteria are empty strings here; the texts about a method and a criterion in Rail are
 * written out there and don't come from this record.
 */
const EXPERIMENT: Experiment = {
  id: '99aabbcc',
  title: 'Ten bakeries plan their Saturday with a list made by hand',
  status: 'RUNNING',
  createdAt: '2026-11-14T09:00:00Z',
  method: '',
  criteria: { sup: '', wkn: '', cant: '' },
};

/**
 * Holds BELIEF itself and not a copy, so the panel and the card of the belief can't drift apart.
 * There are no candidates, and two decisions are blocked.
 */
const QUESTION: Investigation = {
  id: 'ddeeff00',
  question: 'Would bakers trust a number from a phone?',
  rationale: '',
  createdAt: '2026-11-14T09:00:00Z',
  status: 'OPEN',
  primaryAssumption: BELIEF,
  blockedDecisions: ['What the plan costs', 'Whether to hire'],
  candidates: [],
};

/**
 * Marks, thinking and the reading surface need no state and are written out here, while Cards and
 * Rail are components of their own because they keep some. Closing the reading surface does
 * nothing, so it stays in view.
 */
export function KelvoraPieces(): ReactNode {
  return (
    <div className="kl-root" style={{ padding: 16 }}>
      <KitRow name="Marks">
        <Lockup size={26} />
        <Lockup />
        <ConsoleMark size={40} />
        <ConsoleMark />
        <Ladder signal="STRONG" />
        <Ladder signal="WEAK" sm />
        <Strength e={OBSERVATION} />
        <Seal />
        <Seal dot />
      </KitRow>
      <Cards />
      <Rail />
      <Thinking stages={['Weighing the beliefs', 'Comparing four questions']} />
      <div style={{ height: 180 }}>
        <ReadingSurface title="Why this question" onClose={() => {}}>
          <p>Bakers who don’t believe the number bake as before, whatever it says.</p>
          <p>Three decisions wait for it, and no other question could settle more than one of them.</p>
          <p>It can be asked within a week, and costs nothing but ten telephone calls.</p>
        </ReadingSurface>
      </div>
    </div>
  );
}

function Cards(): ReactNode {
  // Starts with the paid observation picked, so that a selected card and unselected ones are seen
  // side by side before anybody clicks.
  const [picked, setPicked] = useState<string | null>(PAID.id);
  // Gives a card its two props for picking. One id is kept for all the kinds of card, so picking
  // the belief also drops the paid observation. setPicked goes in as it is: what a card hands to
  // onPick becomes the pick, and null selects none.
  const of = (id: string) => ({ selected: picked === id, onPick: setPicked });
  return (
    <div className="kit-cards">
      <EvidenceCard e={OBSERVATION} {...of(OBSERVATION.id)} />
      <EvidenceCard e={PAID} {...of(PAID.id)} />
      <AssumptionCard a={BELIEF} investigating={false} {...of(BELIEF.id)} />
      <ExperimentCard x={EXPERIMENT} {...of(EXPERIMENT.id)} />
    </div>
  );
}

function Rail(): ReactNode {
  // One record for every row that folds, those of the investigation panel included. A key that
  // isn't there means closed, hence the ?? false below. Keys must differ between rows: two rows
  // with the same key would open and close together.
  const [open, setOpen] = useState<Record<string, boolean>>({});
  // The panel starts with "why" being read; null would mean that nothing is. The panel changes it
  // through onRead.
  const [reading, setReading] = useState<Reading | null>('why');
  // Copies the record so the other rows stay as they are, and turns one key round. The first click
  // on "sup" finds undefined, and !undefined is true, so it opens. Pop uses this for onClose as
  // well, which counts on being called only while the pop is open.
  const toggle = (row: string): void => setOpen({ ...open, [row]: !open[row] });
  return (
    <div style={{ maxWidth: 320 }}>
      <SectionHead title="Open question" count={1} />
      <InvestigationPanel
        inv={QUESTION}
        signal="STRONG"
        note="Three bakers said so, and two of them had counted."
        evidenceCount={4}
        hardCount={1}
        linkedCount={2}
        open={open}
        onToggle={toggle}
        reading={reading}
        onRead={setReading}
      />
      <LinkRow lead="Belief" title={BELIEF.statement} onClick={() => {}} />
      <Bullet icon="–">All of them know each other</Bullet>
      <Disclosure title="Method" open={open.method ?? false} onToggle={() => toggle('method')}>
        Ten telephone calls on a Friday.
      </Disclosure>
      <Criterion
        tone="dir-supports"
        icon="+"
        k="Supports it"
        head="Six of ten bake what the list says."
        rest={['They do so on two Saturdays, one after the other.']}
        open={open.sup ?? false}
        onToggle={() => toggle('sup')}
      />
      <Cell text={BELIEF.statement} />
      <div>
        <button type="button" aria-expanded={open.pop ?? false} onClick={() => toggle('pop')}>
          What is a rung?
        </button>
        <Pop open={open.pop ?? false} onClose={() => toggle('pop')} up>
          <PopRow icon="◆" k="Top">
            Somebody has paid, signed or stayed
          </PopRow>
        </Pop>
      </div>
    </div>
  );
}
