// The people and teams that can be meant by the name after an "@".
import { Users } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translate } from '../../../../core/words/translate.ts';
import { Av } from '../../people/avatar.tsx';
import type { ResolvedName } from '../../people/name-reading.ts';
import { whenPointed } from './pointed.ts';

/** As the list knows it. */
export function keyOfName(name: ResolvedName): string {
  // The prefix keeps the two kinds of id apart: a workspace 7 gives "t:7" and a user 7 gives
  // "p:7". The choice of rows uses this key as the ref of a name, so it has to stay the same
  // between renders.
  return 'team' in name ? `t:${name.team.workspaceId}` : `p:${name.person.userId}`;
}

export interface NameRowProps {
  t: Translate;
  name: ResolvedName;
  id: string;
  isChosen: boolean;
  /** Two people bear this name: where they are tells them apart. */
  place?: string;
  onChoose(): void;
  onPick(): void;
}

export function NameRow({ t, name, id, isChosen, place, onChoose, onPick }: NameRowProps): ReactNode {
  // A person's variant has no team to read, hence the cast: team is then undefined, and the parts
  // for a team aren't drawn.
  const { team } = name as { team?: { name: string; others: number } };
  // Mousedown is prevented below so that a click doesn't take the focus from the input. A row that
  // is already chosen has no handler for moves, as choosing it again would change nothing.
  const person = 'person' in name ? name.person : null;
  return (
    <div
      id={id}
      className="sm-row"
      role="option"
      tabIndex={-1}
      aria-selected={isChosen}
      onMouseDown={(event) => event.preventDefault()}
      onMouseMove={isChosen ? undefined : whenPointed(onChoose)}
      onClick={onPick}
    >
      {person && <Av name={person.name} id={person.userId} url={person.avatarUrl} live={person.online} />}
      {team && (
        <span className="sm-row-face">
          <Users size={20} strokeWidth={1.75} aria-hidden="true" />
        </span>
      )}
      <span className="sm-row-text">
        <strong dir="auto">{person?.name ?? team?.name}</strong>
        {team && <small>{t('teammate.w3.summon.chip.everyone', { n: team.others })}</small>}
        {place && <small dir="auto">{place}</small>}
      </span>
    </div>
  );
}
