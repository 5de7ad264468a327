// Who of the person's contacts is here already.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { Face } from '../../face.tsx';
import { TogetherPicture } from '../../onboarding/pictures/scenes.tsx';
import { StepPage, StepTitle } from '../../onboarding/steps/step-page.tsx';
import { firstOf } from '../../thread/people/names.ts';
import { Acts, Check } from './pieces.tsx';
import { type FriendsProps, type FriendsView, useFriends } from './use-friends.ts';

/**
 * The browser tests find the main button as "phone-friends-primary", so a change here has to be
 * made there too.
 */
const TEST_ID = 'phone-friends';

/**
 * Draws what useFriends reports and keeps no state of its own. The view decides between picture
 * and list, the status line and what the main button does; the passed team is where invitations
 * are made, and without one nobody can be invited.
 */
export function FriendsStep({ onDone, ...props }: FriendsProps & { onDone(): void }): ReactNode {
  const { t, team } = props;
  // Friends are told apart by their hash: invited holds the hashes that are done, inviting the one
  // under way. missed is the name of someone whose invitation failed, or null.
  const { view, invited, inviting, missed, go, invite } = useFriends(props);
  const isFound = view.is === 'found';
  const isWorking = view.is === 'working';
  const title = t('teammatePhone.friends.title');
  // A missed invitation takes the status line over from the view. A total of 0 becomes a max of 1,
  // since a progress bar needs one above zero. Once friends are found or access is denied there is
  // nothing more to look for: the main button then leads on, and the skip button goes because it
  // would do the same. In the other states, errors included, the main button looks in the
  // contacts.
  return (
    <>
      {isFound ? <StepTitle>{title}</StepTitle> : <StepPage picture={<TogetherPicture />} title={title} />}
      <p className="tmo-line" role="status">
        {missed === null ? lineFor(view, t) : t('teammatePhone.friends.missed', { name: missed })}
      </p>
      {isWorking && <progress className="pf-progress" value={view.done} max={view.of || 1} />}
      {isFound && (
        <ul className="pf-friends">
          {view.friends.map((friend) => (
            <li key={friend.h}>
              <Face name={friend.name} id={friend.h} size="md" />
              <span>
                <strong dir="auto">{friend.localName}</strong>
                {friend.name !== friend.localName && <small dir="auto">{friend.name}</small>}
              </span>
              {invited.has(friend.h) ? (
                <Check />
              ) : (
                team &&
                friend.phone && (
                  <Button
                    look="outline"
                    busy={inviting === friend.h}
                    aria-label={t('teammatePhone.friends.inviteWhom', { name: friend.localName })}
                    onClick={() => void invite(friend)}
                  >
                    {t('teammatePhone.friends.invite', { name: firstOf(friend.localName) })}
                  </Button>
                )
              )}
            </li>
          ))}
        </ul>
      )}
      <Acts
        testId={TEST_ID}
        busy={isWorking}
        label={t(isFound || view.is === 'denied' ? 'teammatePhone.run.on' : 'teammatePhone.friends.go')}
        onGo={isFound || view.is === 'denied' ? onDone : () => void go()}
        quiet={isFound || view.is === 'denied' ? undefined : t('teammatePhone.run.skip')}
        onQuiet={onDone}
      />
    </>
  );
}

/**
 * An error brings its own key. The other states, apart from 'found', are themselves the last part
 * of a key, so a new state of the view needs words under the same name. 'found' with an empty list
 * has a line of its own.
 */
function lineFor(view: FriendsView, t: Translate): string {
  if (view.is === 'error') return t(view.key);
  if (view.is !== 'found') return t(`teammatePhone.friends.${view.is}`);
  return t(view.friends.length > 0 ? 'teammatePhone.friends.found' : 'teammatePhone.friends.none');
}
