// Somebody to whom a found file can be sent.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { Av } from '../people/avatar.tsx';
import type { PickerPerson } from './picker-data.ts';

export interface SendPersonProps {
  t: Translate;
  person: PickerPerson;
  onPick(person: PickerPerson): void;
}

/**
 * Somebody who can't receive stays in the list but disabled, with the reason under the name.
 */
export function SendPerson({ t, person, onPick }: SendPersonProps): ReactNode {
  const { userId, displayName, avatarUrl, canReceive } = person;
  const sub = subLine(person, t);
  return (
    <button type="button" className="ms-person" disabled={!canReceive} onClick={() => onPick(person)}>
      <Av name={displayName} id={userId} url={avatarUrl} size="sm" />
      <span className="sm-row-text">
        <strong dir="auto">{displayName}</strong>
        {sub && <small dir="auto">{sub}</small>}
      </span>
    </button>
  );
}

/**
 * The first case that fits wins, so a missing app hides everything else. Teams are named only when
 * they tell something: Sales and Ops give "Sales · Ops", a single team gives an empty string, and
 * SendPerson then leaves the line out.
 */
export function subLine({ canReceive, connectionId, browserOnly, teams }: PickerPerson, t: Translate): string {
  if (!canReceive) return t('teammate.mine.send.noApp');
  if (connectionId) return teams[0] ?? '';
  if (browserOnly) return t('teammate.mine.send.browserOnly');
  return teams.length > 1 ? teams.join(' · ') : '';
}
