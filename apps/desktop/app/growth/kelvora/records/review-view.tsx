// How the evidence would move the beliefs. Nothing moves before a person has agreed.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { EmptyNote } from '../../../core/kit/figures/empty-note.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { useSteadyRows } from '../../../core/staff/steady-rows.ts';
import { kl } from '../frame/kl.ts';
import { Cell } from '../kit/cell.tsx';
import { Ladder } from '../kit/ladder.tsx';
import { Bullet, KV } from '../kit/rail/rows.tsx';
import { shortDate } from '../kit/when.ts';
import type { BeliefMove } from '../model/belief-moves.ts';
import { labelOf } from '../model/labels.ts';
import { Argument } from './argument.tsx';
import './records.css';

const FILTERS = [
  { id: 'all', label: 'All' },
  { id: 'open', label: 'Waiting for you' },
  { id: 'confirmed', label: 'Confirmed' },
] as const;
/**
 * Taken from the list above, so a filter added there is known here as well.
 */
export type ReviewFilter = (typeof FILTERS)[number]['id'];

export interface ReviewViewProps {
  company: string;
  moves: readonly BeliefMove[];
  filter: ReviewFilter;
  onFilter(filter: ReviewFilter): void;
  /** Loads the record anew; the move counts as under way until then. */
  onConfirmed(): unknown;
}

export function ReviewView({ company, moves, filter, onFilter, onConfirmed }: ReviewViewProps): ReactNode {
  // Under "open" the left side is false, so the moves without a date pass; under "confirmed" it is
  // true, and those with a date do.
  const shown = moves.filter(
    ({ confirmedAt }) => filter === 'all' || (filter === 'confirmed') === Boolean(confirmedAt),
  );
  // The key starts the list anew for another company or filter, so that a row held in its place
  // under one filter does not turn up under the next.
  return (
    <div className="kl-light-review">
      <Segments name="Which moves" options={[...FILTERS]} chosen={filter} onChoose={onFilter} />
      <Moves key={`${company} ${filter}`} shown={shown} {...{ company, moves, onConfirmed }} />
    </div>
  );
}

type MovesProps = Pick<ReviewViewProps, 'company' | 'moves' | 'onConfirmed'> & { shown: readonly BeliefMove[] };

/** A move that has been confirmed leaves its place only once nobody could confirm the next one for it. */
function Moves({ company, moves, shown, onConfirmed }: MovesProps): ReactNode {
  // The rows can still hold a move that the filter has already dropped. They are matched by id,
  // because a reload may bring new objects for the same moves.
  const { rows, whileWithin } = useSteadyRows(shown, ({ id }) => id);
  if (rows.length === 0) return <EmptyNote>No moves here.</EmptyNote>;
  // The button that was pressed is gone, and the keyboard with it.
  const { onFocus: _focus, onBlur: _blur, onKeyDown: _key, ...whilePointed } = whileWithin;
  // A row that is held back may be the move as it was before it was confirmed. Its current state
  // is therefore looked up among all moves, not just the shown ones, so that the date replaces the
  // button; the row itself serves only when the move is no longer there.
  return (
    <div className="kl-light-moves" {...whilePointed}>
      {rows.map((row) => (
        <Move
          key={row.id}
          move={moves.find(({ id }) => id === row.id) ?? row}
          confirm={() => kl.confirmMove(company, row.id)}
          onConfirmed={onConfirmed}
        />
      ))}
    </div>
  );
}

interface MoveProps extends Pick<ReviewViewProps, 'onConfirmed'> {
  move: BeliefMove;
  confirm(): Promise<unknown>;
}

function Move({ move, confirm, onConfirmed }: MoveProps): ReactNode {
  const confirming = useAction(
    'confirm move',
    async () => {
      // If this fails, the record is not loaded anew and the failure is shown under the move.
      await confirm();
      // Waiting here keeps the button busy until the record has been read again. Otherwise it
      // could be pressed a second time while the move still looks open.
      await onConfirmed();
    },
    'That did not save. Try again.',
  );
  // With the status going from UNKNOWN to WEAK, the old label and an arrow stand before the new
  // one; if both are the same, "Stays" takes their place. The confidence shows both numbers in
  // either case, as in "20 → 60 of 100".
  return (
    <article aria-label={move.statement}>
      <h3>
        <Cell text={move.statement} />
      </h3>
      <p className="kl-light-move">
        {move.statusBefore === move.suggestedStatus ? 'Stays' : `${labelOf(move.statusBefore)} →`}
        <b>{labelOf(move.suggestedStatus)}</b>
        <Ladder signal={move.suggestedStatus} />
      </p>
      <KV k="Confidence" v={`${move.confidenceBefore} → ${move.suggestedConfidence} of 100`} />
      <Argument text={move.rationale} />
      <Points title="Still unknown" icon="?" points={move.unknowns} />
      <Points title="It could also be" icon="≠" points={move.alternatives} />
      {confirming.failure && <p role="alert">{confirming.failure}</p>}
      {move.confirmedAt ? (
        <small>Confirmed {shortDate(move.confirmedAt)}</small>
      ) : (
        <Button look="outline" busy={confirming.isBusy} onClick={() => void confirming.run()}>
          Confirm the move
        </Button>
      )}
    </article>
  );
}

function Points({
  title,
  icon,
  points,
}: {
  title: string;
  icon: string;
  points: readonly string[];
}): ReactNode {
  // Without points the heading would stand alone, so it goes too.
  if (points.length === 0) return null;
  // The points are plain text and two may read the same, so the position is the key.
  return (
    <>
      <h4>{title}</h4>
      {points.map((point, i) => (
        <Bullet key={i} icon={icon}>
          {point}
        </Bullet>
      ))}
    </>
  );
}
