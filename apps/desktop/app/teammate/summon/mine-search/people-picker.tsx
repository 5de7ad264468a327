// Below a found file: the people who could get it. A few letters of a name leave only those who have it.
import { type KeyboardEvent, type ReactNode, useMemo, useState } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { filterPicker } from '../../thread/sending/picker-filter.ts';
import { byFewLetters } from '../answers/match-recipient.ts';
import type { PickerData, PickerPerson } from './picker-data.ts';
import { SendPerson } from './send-person.tsx';

export interface PeoplePickerProps {
  t: Translate;
  /** Null while it is being read. */
  picker: PickerData | null;
  /** The name that stands in the search already. */
  typed: string | null;
  onPick(person: PickerPerson): void;
  onBack(): void;
}

export function PeoplePicker({ t, picker, typed, onPick, onBack }: PeoplePickerProps): ReactNode {
  // `typed` is only the starting value. A name that changes in the search later doesn't overwrite
  // what is written here.
  const [name, setName] = useState(typed ?? '');
  const people = useMemo(() => {
    if (!picker) return null;
    const { recent, people: all, firms } = filterPicker(picker, name);
    // Whoever is among the recent ones is not repeated below. They are compared as objects, so
    // both lists must hold the same ones, as `buildPicker` makes them.
    return [...recent, ...all.filter((one) => !recent.includes(one)), ...firms.map(({ person }) => person)];
  }, [picker, name]);

  // Handles the arrows, Escape and Enter in the field; other keys, and Enter on a button, return
  // early and keep their usual effect. What is handled stops here, or the arrows would also move
  // through the files in `MineSearch`.
  function press(event: KeyboardEvent<HTMLElement>): void {
    const key = keyOf(event);
    const { target, currentTarget } = event;
    // The field is place 0 and the enabled buttons follow, so people who can't be chosen are
    // skipped. At either end the lookup finds nothing and the focus stays.
    const places = [...currentTarget.querySelectorAll<HTMLElement>('input, button:enabled')];
    const at = places.indexOf(target as HTMLElement);
    const step = { ArrowDown: 1, ArrowUp: -1 }[key ?? ''];
    if (step) places[at + step]?.focus();
    else if (key === 'Escape') onBack();
    else if (key !== 'Enter' || at > 0) return;
    else if (name.trim() && !event.repeat) {
      // It only asks whether the file should go there.
      const able = people?.filter(({ canReceive }) => canReceive) ?? [];
      const named = able.map((person) => ({ kind: 'person' as const, name: person.displayName, person }));
      // A match picks that person at once. If the letters settle on nobody, the focus goes to the
      // first button instead, so the person chooses. A held Enter does neither, and an empty name
      // is swallowed.
      const meant = byFewLetters(name, named);
      if (meant) onPick(meant.person);
      else places[1]?.focus();
    }
    event.preventDefault();
    event.stopPropagation();
  }

  return (
    <div className="ms-people" role="group" aria-label={t('teammate.mine.send.who')} onKeyDown={press}>
      <input
        // The person has just asked for it.
        // biome-ignore lint/a11y/noAutofocus: see above.
        autoFocus
        type="text"
        className="ds-field"
        dir="auto"
        autoComplete="off"
        spellCheck={false}
        aria-label={t('teammate.mine.send.who')}
        placeholder={t('teammate.mine.send.who')}
        data-testid="mine-send-who"
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
      {people ? (
        people.map((person) => (
          <SendPerson
            key={person.connectionId ?? person.userId}
            t={t}
            person={person}
            onPick={(to) => onPick(to)}
          />
        ))
      ) : (
        <span className="ds-spinner" aria-hidden="true" />
      )}
      {people?.length === 0 && <p role="status">{t('teammate.mine.send.nobody', { name: name.trim() })}</p>}
    </div>
  );
}
