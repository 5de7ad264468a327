// Everybody who was found in the person's photos.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';
import { PeopleErase } from './people-erase.tsx';
import { PeopleFace } from './people-face.tsx';
import type { PeopleView, PhotoPeopleBridge, PhotoPerson } from './photo-people-bridge.ts';

export interface PeopleHomeProps extends Pick<StepContext, 't' | 'say'> {
  bridge: PhotoPeopleBridge;
  /**
   * Everything drawn here comes from this; the component keeps no state. After a switch, the
   * position follows the next view that is passed in.
   */
  view: PeopleView;
  onOpen(personId: string): void;
}

/**
 * The switch is offered for 'on' and 'off' only, and the two other states get a line of text in
 * its place. People are listed only while it is 'on', even if the view still holds some when it is
 * off. Erasing depends on view.stored alone, so it is within reach in every state as long as faces
 * are kept.
 */
export function PeopleHome({ t, say, bridge, view, onOpen }: PeopleHomeProps): ReactNode {
  const { state, people } = view;
  return (
    <div className="tph-home">
      {state === 'on' || state === 'off' ? (
        <div className="tt-rows">
          <SwitchRow
            title={t('teammate.people.home.switch')}
            sub={t('teammate.people.home.switchLine')}
            act="photo-people"
            isOn={state === 'on'}
            onChange={(on) => (on ? bridge.turnOn() : bridge.turnOff())}
            onFailure={() => say(t('teammate.settings.saveFailed'))}
          />
        </div>
      ) : (
        <p>{t(state === 'locked' ? 'teammate.people.home.locked' : 'teammate.people.home.unavailable')}</p>
      )}
      {state === 'on' && people.length === 0 && <p>{t('teammate.people.home.nobody')}</p>}
      {state === 'on' && people.length > 0 && (
        <ul className="tph-people">
          {people.map((person) => (
            <li key={person.id}>
              <button type="button" data-testid="photo-person" onClick={() => onOpen(person.id)}>
                {person.faces[0] && <PeopleFace bridge={bridge} f={person.faces[0]} size="lg" />}
                <bdi>{nameOf(t, person)}</bdi>
              </button>
            </li>
          ))}
        </ul>
      )}
      {view.stored && <PeopleErase t={t} bridge={bridge} say={say} />}
    </div>
  );
}

/** The words for somebody without one. */
export function nameOf(t: Translate, { names, self }: PhotoPerson): string {
  // An empty first name counts as none because of ||. With no names, self decides between the word
  // for the person and the invitation to add a name.
  return names[0] || t(self ? 'teammate.people.page.you' : 'teammate.people.page.addName');
}
