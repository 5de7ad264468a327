// The records on the board, as cards in lanes or as a list.
import { memo, type ReactNode, type Ref } from 'react';
import { EmptyNote } from '../../../../core/kit/figures/empty-note.tsx';
import { useStore } from '../../../../core/store.ts';
import { AssumptionCard } from '../../kit/cards/assumption-card.tsx';
import { Card } from '../../kit/cards/card.tsx';
import { EvidenceCard } from '../../kit/cards/evidence-card.tsx';
import { ExperimentCard } from '../../kit/cards/experiment-card.tsx';
import { Cell } from '../../kit/cell.tsx';
import { Ladder, Strength } from '../../kit/ladder.tsx';
import { shortDate } from '../../kit/when.ts';
import type { BoardItem } from '../../model/board-items.ts';
import { labelOf } from '../../model/labels.ts';
import { ENTITY_NAMES, type Lane, type Look } from '../look.ts';
import type { Picked } from '../picked.ts';
import { saidTitleOf } from '../said-title.ts';

/**
 * The same records come twice: grouped in `lanes` for the board layout, and flat in `items` for
 * the list. The flat list also tells whether there is anything to show.
 */
export interface ItemsProps {
  lanes: readonly Lane[];
  items: readonly BoardItem[];
  look: Look;
  /** The belief that the open question is about. */
  investigated: string | null;
  picked: Picked;
  onPick(id: string): void;
  ref: Ref<HTMLDivElement>;
}

/** Each place carries the id of its record as `data-item`. */
export function Items({ lanes, items, look, investigated, picked, onPick, ref }: ItemsProps): ReactNode {
  const about = { investigated, picked, onPick };
  // Only the filters of the entity on view count. A filter left on for beliefs does not change the
  // note shown for empty decisions.
  const hasFilters = look.filters[look.entity].length > 0;
  // The note is left out when empty lanes are wanted, because the lanes then stand there with a 0
  // in their headings.
  return (
    <div ref={ref} className="kl-light-board" data-layout={look.layout}>
      {items.length === 0 && !look.hasEmptyLanes && (
        <EmptyNote>
          {hasFilters ? 'Nothing passes these filters.' : `No ${ENTITY_NAMES[look.entity].toLowerCase()} yet.`}
        </EmptyNote>
      )}
      {look.layout === 'list' ? (
        <ul>
          {items.map((item) => (
            <Place key={item.id} item={item} isRow {...about} />
          ))}
        </ul>
      ) : (
        lanes.map((lane) => (
          <section key={lane.id} className="kl-light-lane" aria-label={lane.name}>
            <h3>
              {lane.name} <small>{lane.items.length}</small>
            </h3>
            <ul>
              {lane.items.map((item) => (
                <Place key={item.id} item={item} {...about} />
              ))}
            </ul>
          </section>
        ))
      )}
    </div>
  );
}

interface PlaceProps extends Pick<ItemsProps, 'investigated' | 'picked' | 'onPick'> {
  item: BoardItem;
  isRow?: boolean;
}

/**
 * `memo` skips a card whose props are unchanged, so it helps only while `item` and `onPick` keep
 * their identity between renders of the parent. An `onPick` made anew each time would redraw every
 * card.
 */
const Place = memo(function Place({ item, isRow, investigated, picked, onPick }: PlaceProps): ReactNode {
  // The selector reduces the store to a boolean for this one card. When the pick moves from a to
  // b, it flips for a and for b, and stays false for the others.
  const selected = useStore(picked, (id) => id === item.id);
  const props = { selected, onPick };
  return (
    <li data-item={item.id}>
      {isRow ? <Row item={item} {...props} /> : <ItemCard {...{ item, investigated, ...props }} />}
    </li>
  );
});

interface ItemProps {
  item: BoardItem;
  selected: boolean;
  onPick(id: string): void;
}

/**
 * The checks run in the same order as in `laneOf`: `statement`, then `strength`, then `status`.
 * What has none of these is a decision, which has no card component of its own and is drawn with
 * the plain `Card`. `investigated` matters to beliefs alone.
 */
function ItemCard({ item, investigated, ...props }: ItemProps & Pick<ItemsProps, 'investigated'>): ReactNode {
  if ('statement' in item)
    return <AssumptionCard a={item} investigating={item.id === investigated} {...props} />;
  if ('strength' in item) return <EvidenceCard e={item} {...props} />;
  if ('status' in item) return <ExperimentCard x={item} {...props} />;
  const { id, text, createdAt } = item;
  return (
    <Card title={text} meta={shortDate(createdAt)} selected={props.selected} onPick={() => props.onPick(id)} />
  );
}

/**
 * The whole row is one button, and `aria-pressed` tells that it is picked. Each kind adds its own
 * measure between title and date; a decision has none, so it shows only those two.
 */
function Row({ item, selected, onPick }: ItemProps): ReactNode {
  return (
    <button type="button" className="kl-light-row" aria-pressed={selected} onClick={() => onPick(item.id)}>
      <Cell text={saidTitleOf(item)} />
      {'statement' in item && <Ladder signal={item.signal} sm />}
      {'strength' in item && <Strength e={item} />}
      {'status' in item && <small>{labelOf(item.status)}</small>}
      <small>{shortDate(item.createdAt)}</small>
    </button>
  );
}
