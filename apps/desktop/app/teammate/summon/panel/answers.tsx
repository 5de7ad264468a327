// What has come of the last ask: who said yes, and who is still looking.
import { Check, Clock, MoonStar, Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { type AnswerRow, answersView, type WaitingState } from '../people/answers-view.ts';
import { Av } from '../people/avatar.tsx';
import { shortName } from '../people/short-name.ts';
import { names } from '../results/names.ts';
import type { SentAsk } from '../session/use-panel-ask.ts';
import { whoIsAsked } from './earlier.tsx';

/**
 * A row that says yes never looks here, since its mark is chosen before this table is read.
 * Because the record is keyed by WaitingState, a new state without an icon doesn't compile.
 */
const ICONS: Readonly<Record<WaitingState, typeof Search>> = {
  looking: Search,
  'no-answer': MoonStar,
  settled: Clock,
};

export interface AnswersProps {
  t: Translate;
  sent: SentAsk;
  /** Without it, an answer leads nowhere. */
  onOpenAsk?(askId: string, ownerId: string): void;
  /** Offered when nobody had it. */
  onSomeoneElse?(): void;
}

/**
 * Each ask gets a block of its own, with rows worked out by answersView. The handler passed down
 * already holds that ask's id, so a line has to supply only the owner. Without onOpenAsk it stays
 * undefined, and the lines become plain text.
 */
export function Answers({ t, sent, onOpenAsk, onSomeoneElse }: AnswersProps): ReactNode {
  // Names are gathered across all the asks, not per ask, so shortName weighs each name against
  // everybody who was asked.
  const asked = sent.asks.flatMap(({ targets }) => targets.map(({ ownerName: name }) => ({ name })));
  return (
    <section className="sm-answers" data-testid="summon-answers">
      <h3>{t('teammate.w3.summon.still', { names: whoIsAsked(t, sent.dest) })}</h3>
      <p dir="auto">{t('teammate.w3.summon.asked', { text: sent.text })}</p>
      {sent.asks.map((ask) => {
        // Worked out per ask, so one block can say that nobody had it while another still shows
        // rows.
        const { rows, closedEmpty } = answersView(ask);
        return (
          <div key={ask.id}>
            {rows.map((row) => (
              <AnswerLine
                key={keyOf(row)}
                t={t}
                row={row}
                asked={asked}
                onOpen={onOpenAsk && ((ownerId) => onOpenAsk(ask.id, ownerId))}
              />
            ))}
            {closedEmpty && <p className="sm-say">{t('teammate.w3.summon.answers.nobody')}</p>}
            {closedEmpty && onSomeoneElse && (
              <Button onClick={onSomeoneElse}>{t('teammate.w3.summon.someoneElse')}</Button>
            )}
          </div>
        );
      })}
    </section>
  );
}

interface AnswerLineProps {
  t: Translate;
  row: AnswerRow;
  /** Everybody who was. */
  asked: readonly { name: string }[];
  onOpen?: (ownerId: string) => void;
}

function AnswerLine({ t, row, asked, onOpen }: AnswerLineProps): ReactNode {
  // A yes carries one target and a waiting row a list; from here on both are lists.
  const targets = row.kind === 'yes' ? [row.target] : row.targets;
  const [first] = targets;
  const Icon = row.kind === 'yes' ? Check : ICONS[row.state];
  const who = names(
    t,
    targets.map(({ ownerName }) => shortName(ownerName, asked)),
  );
  const said =
    row.kind === 'yes'
      ? t(row.arrived ? 'teammate.w3.summon.answers.arrived' : 'teammate.w3.summon.answers.yes', { name: who })
      : t(`teammate.w3.summon.answers.${row.state}`, { names: who });
  const inside = (
    <>
      <span className="sm-faces">
        {targets.slice(0, 3).map(({ id, ownerId, ownerName, ownerAvatarUrl }) => (
          <Av key={id} name={ownerName} id={ownerId} url={ownerAvatarUrl} size="sm" />
        ))}
      </span>
      <span className="sm-row-text">{said}</span>
      <Icon size={18} aria-hidden="true" />
    </>
  );
  // A row of several people has no single owner to open, so it isn't a button. This check is also
  // what makes the first! below sound.
  if (!onOpen || targets.length !== 1) return <p className="sm-answer">{inside}</p>;
  return (
    <button type="button" className="sm-answer" onClick={() => onOpen(first!.ownerId)}>
      {inside}
    </button>
  );
}

/**
 * A waiting row is known by its state and first target, such as "looking t1". If t1 says yes, its
 * row gets the key "t1", and a remaining row that starts with t2 counts as new to React.
 */
function keyOf(row: AnswerRow): string {
  return row.kind === 'yes' ? row.target.id : `${row.state} ${row.targets[0]?.id}`;
}
