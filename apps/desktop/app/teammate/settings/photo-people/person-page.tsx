// One person of the photos: their name, and their faces, of which the person can say that they are somebody else's.
import { type FormEvent, type ReactNode, useEffect, useId, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { errorWords } from '../stack/error-words.ts';
import type { StepContext } from '../stack/step-context.ts';
import { PeopleFace } from './people-face.tsx';
import type { PeopleView, PhotoPeopleBridge, PhotoPerson } from './photo-people-bridge.ts';
import { faceKey, useNotThis } from './use-not-this.ts';

export interface PersonPageProps extends Pick<StepContext, 't' | 'say'> {
  bridge: PhotoPeopleBridge;
  view: PeopleView;
  id: string;
  /** They aren't in the photos any more. */
  onGone(): void;
}

/**
 * Looks the person up anew in each view, so a rename or a removed face shows as soon as the view
 * changes. The name form is keyed by the first name: a new name mounts it afresh with that name in
 * the field, while other changes leave half-typed text alone.
 */
export function PersonPage({ view, id, onGone, ...more }: PersonPageProps): ReactNode {
  const person = view.people.find((one) => one.id === id);
  // Tells a person who has vanished from one who was never found. onGone is called only after the
  // person was seen once; an id unknown from the start just shows the line below.
  const [wasThere, setWasThere] = useState(false);
  useEffect(() => {
    if (person) setWasThere(true);
    else if (wasThere) onGone();
  }, [person, wasThere, onGone]);
  if (!person) return <p>{more.t('teammate.people.person.gone')}</p>;
  return (
    <div className="tph-person" data-lx-private="people">
      <NameForm key={person.names[0] ?? ''} {...more} person={person} />
      <Faces {...more} person={person} />
    </div>
  );
}

type OfPerson = Omit<PersonPageProps, 'view' | 'id' | 'onGone'> & { person: PhotoPerson };

function NameForm({ t, bridge, person }: OfPerson): ReactNode {
  const was = person.names[0] ?? '';
  const [name, setName] = useState(was);
  const id = useId();
  // Sends the trimmed name. An emptied field counts as a change if there was a name, so rename can
  // be called with an empty string.
  const save = useAction(
    'people',
    () => bridge.rename(person.id, name.trim()),
    (error) => errorWords(t, error),
  );
  const submit = (event: FormEvent): void => {
    event.preventDefault();
    // The same test that disables the button: with 'Maya' stored, 'Maya ' saves nothing and 'Maja'
    // does.
    if (name.trim() !== was) void save.run();
  };
  return (
    <form className="tph-name" onSubmit={submit}>
      <label htmlFor={id}>{t('teammate.people.person.name')}</label>
      <input
        id={id}
        className="ds-field"
        dir="auto"
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
      <Button type="submit" look="outline" busy={save.isBusy} disabled={name.trim() === was}>
        {t('common.save')}
      </Button>
      <p role="alert" className="ds-problem">
        {save.failure}
      </p>
    </form>
  );
}

/**
 * Choosing and taking off are left to useNotThis; this part draws its two collections, chosen and
 * leaving. The button stays disabled until at least one face is chosen.
 */
function Faces({ t, say, bridge, person }: OfPerson): ReactNode {
  const { chosen, leaving, toggle, notThis } = useNotThis({ t, say, bridge, person });
  return (
    <>
      <p>{t('teammate.people.person.facesLine')}</p>
      <ul className="tph-faces">
        {person.faces.map((face, at) => {
          // One key serves React, chosen and leaving, so it has to come from faceKey like the keys
          // in them.
          const key = faceKey(face);
          // React would write a false data attribute out as "false", so undefined is used to leave
          // it off. Labels count from 1, as `at` starts at 0.
          return (
            <li key={key}>
              <button
                type="button"
                aria-pressed={chosen.has(key)}
                data-leaving={leaving.has(key) || undefined}
                onClick={() => toggle(face)}
              >
                <PeopleFace bridge={bridge} f={face} label={t('teammate.people.person.face', { n: at + 1 })} />
              </button>
            </li>
          );
        })}
      </ul>
      <Button look="outline" disabled={chosen.size === 0} testId="not-this" onClick={() => void notThis()}>
        {t('teammate.people.person.notThis')}
      </Button>
    </>
  );
}
