// The people who could be asked, or sent a file, one press away: those of lately first.
import { type ReactNode, useMemo } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { recentFaces } from '../people/asked-groups.ts';
import { Av } from '../people/avatar.tsx';
import type { DirectoryPerson, PeopleDirectory } from '../people/directory.ts';
import { readStore } from '../session/asked-store.ts';

/**
 * Offers the faces that recentFaces picks from the directory and the stored recent asks, and hands
 * the pressed person to onPick. Preventing the default of mousedown leaves the keyboard focus
 * where it was, so a press doesn't take it from the input.
 */
export interface FacesRowProps {
  t: Translate;
  d: PeopleDirectory;
  onPick(person: DirectoryPerson): void;
}

export function FacesRow({ t, d, onPick }: FacesRowProps): ReactNode {
  // The store is read again only when the directory object changes, so other renders leave the
  // order as it is.
  const faces = useMemo(() => recentFaces(d, readStore().recent), [d]);
  if (faces.length === 0) return null;
  return (
    <div className="sm-faces-row" role="group" aria-label={t('teammate.w3.summon.home.people')}>
      {faces.map((person) => (
        <button
          key={person.userId}
          type="button"
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => onPick(person)}
        >
          <Av name={person.name} id={person.userId} url={person.avatarUrl} size="sm" live={person.online} />
          <span dir="auto">{person.called}</span>
        </button>
      ))}
    </div>
  );
}
