// Somebody answers a form on their phone; more answers come, and their place opens.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { listOf, type NewsSceneProps, usePlayedScene } from '../scene.ts';
import { collectSceneLoop } from './loops.ts';
import { Bars } from './miniature.tsx';

/**
 * Plays a form that is answered on a phone while the answers gather in a window beside it. One
 * count of arrived answers, taken from the beats, feeds both the headline and the list, so they
 * can't disagree. At "open-view" the list is marked as gone and the chart takes its place in the
 * same room. The hand is a finger on the phone and a pointer in the window.
 */
const LOOP = collectSceneLoop();
/**
 * The names of the targets on the phone; "view" is in the window and keeps the pointer.
 */
const ON_PHONE = ['pick', 'send'];
/**
 * The empty name hides the hand when the first answer arrives. Its last real target is still used
 * for the position, so it vanishes where it was instead of jumping, and shows again at the next
 * beat that names a place.
 */
const HINTS = { moves: { 'arrive-1': '' } };
/**
 * One bar for each option, in the order of the labels below them.
 */
const SHARES = [92, 34];

export function CollectScene(props: NewsSceneProps): ReactNode {
  const { t } = useTranslation();
  const { frame, has, hand } = usePlayedScene(LOOP, props, HINTS);
  const options = listOf(t('whatsNew.collect.options'));
  const people = listOf(t('whatsNew.collect.answers'));
  // A beat that has been reached stays reached, so at "arrive-2" this is 2 and the people at 0 and
  // 1 are shown.
  const arrived = people.filter((_, at) => has(`arrive-${at + 1}`)).length;
  // The second person is shown with the second option and the others with the first, so the
  // translated options need at least two parts.
  return (
    <SceneFrame id="collect" {...frame}>
      <div className="wn-co">
        <div className="wn-phone">
          <strong>{t('whatsNew.collect.question')}</strong>
          {options.map((option, at) => (
            <span
              key={option}
              className="wn-co-option"
              data-aim={at === 0 ? 'pick' : undefined}
              data-on={(at === 0 && has('picked')) || undefined}
            >
              <i />
              {option}
            </span>
          ))}
          <span className="wn-button" data-aim="send" data-done={has('sent') || undefined}>
            {has('sent') ? <Check size="1.2em" strokeWidth={3} /> : t('whatsNew.collect.send')}
          </span>
        </div>
        <div className="wn-page wn-co-answers">
          <strong>{t('whatsNew.collect.count', { n: arrived })}</strong>
          <div className="wn-co-room">
            <ul data-gone={has('open-view') || undefined}>
              {people.map((person, at) => (
                <li key={person} data-on={at < arrived || undefined}>
                  <b>{person.slice(0, 1)}</b>
                  {person}
                  <small>{options[at === 1 ? 1 : 0]}</small>
                </li>
              ))}
            </ul>
            <div className="wn-co-view" data-on={has('open-view') || undefined}>
              <Bars heights={SHARES} isShown={has('open-view')} />
              <span>
                {options.map((option) => (
                  <small key={option}>{option}</small>
                ))}
              </span>
            </div>
          </div>
          <span className="wn-button" data-quiet="" data-aim="view">
            {t('drive.responses')}
          </span>
        </div>
      </div>
      <SceneHand hand={hand} tapped={ON_PHONE} />
    </SceneFrame>
  );
}
