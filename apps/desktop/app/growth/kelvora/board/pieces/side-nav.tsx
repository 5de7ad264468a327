// What there is of a company.
import type { ReactNode } from 'react';
import type { Entity } from '../../model/board-items.ts';
import type { ConsoleState, View } from '../console-state.ts';
import { ENTITY_NAMES, type Look } from '../look.ts';

export interface SideNavProps {
  state: ConsoleState;
  look: Look;
  onEntity(entity: Entity): void;
  onView(view: View): void;
}

export function SideNav({ state, look, onEntity, onView }: SideNavProps): ReactNode {
  // `overview` may still be missing; the entries are then drawn without a number. `look.entity`
  // keeps its value in the other views, so an entry is marked as current only while `view` is
  // 'board'.
  const { view, overview, moves } = state;
  // Counts the moves without a `confirmedAt`: of three with one confirmed, it is 2. A count of 0
  // is turned into undefined below, so 'Moves' then shows no number, whereas an empty entity shows
  // 0.
  const open = moves.filter(({ confirmedAt }) => !confirmedAt).length;
  return (
    <nav className="kl-light-nav" aria-label="Record">
      {(Object.keys(ENTITY_NAMES) as Entity[]).map((entity) => (
        <Entry
          key={entity}
          name={ENTITY_NAMES[entity]}
          count={overview?.[entity].length}
          isHere={view === 'board' && look.entity === entity}
          onClick={() => onEntity(entity)}
        />
      ))}
      <hr />
      <Entry
        name="Moves"
        count={open || undefined}
        isHere={view === 'review'}
        onClick={() => onView('review')}
      />
      <Entry name="History" isHere={view === 'history'} onClick={() => onView('history')} />
    </nav>
  );
}

interface EntryProps {
  name: string;
  /**
   * Undefined draws no number; 0 is drawn, because the test is against undefined and not for
   * truth.
   */
  count?: number;
  isHere: boolean;
  onClick(): void;
}

function Entry({ name, count, isHere, onClick }: EntryProps): ReactNode {
  return (
    <button type="button" aria-current={isHere ? 'page' : undefined} onClick={onClick}>
      {name}
      {count !== undefined && <small>{count}</small>}
    </button>
  );
}
