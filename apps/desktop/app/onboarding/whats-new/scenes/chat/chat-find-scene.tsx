// The same conversations on the computer and on the phone.
import { Folder, MessagesSquare } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { Lines } from '../pages/miniature.tsx';
import { listOf, type NewsSceneProps, usePlayedScene } from '../scene.ts';
import { chatFindSceneLoop } from './loops.ts';

/**
 * Shows one list of conversations in a window and on a phone, and opens the second of them in the
 * window. Nothing is typed, so the loop is the same for all languages and is built once. The hand
 * changes its look on the way: a pointer in the window, a finger on the phone, then a pointer
 * again.
 */
const LOOP = chatFindSceneLoop();
/**
 * A "tap-" beat presses but names no place, so the hand would stay at the window's "chat" without
 * this entry.
 */
const HINTS = { moves: { 'tap-chat': 'phone-chat' } };
/**
 * Only this target gets the finger; "chat" and "thread" keep the pointer.
 */
const ON_PHONE = ['phone-chat'];

export function ChatFindScene(props: NewsSceneProps): ReactNode {
  const { t } = useTranslation();
  const { frame, has, hand } = usePlayedScene(LOOP, props, HINTS);
  const threads = listOf(t('whatsNew.chatFind.threads'));
  // Draws the list for both devices, but only the window passes an aim. Places are kept in a map
  // by name, so a second "thread" on the phone would replace the window's and draw the hand there.
  // At the beat "thread" the second entry is marked open in both lists.
  const list = (isShown: boolean, aim?: string): ReactNode => (
    <ul className="wn-ch-threads" data-on={isShown || undefined}>
      {threads.map((thread, at) => (
        <li
          key={thread}
          data-aim={at === 1 ? aim : undefined}
          data-open={(at === 1 && has('thread')) || undefined}
        >
          {thread}
        </li>
      ))}
    </ul>
  );
  return (
    <SceneFrame id="chat-find" {...frame}>
      <div className="wn-cf">
        <div className="wn-page wn-cf-window">
          <nav>
            <span data-on={!has('chat') || undefined}>
              <Folder size="1.2em" /> {t('nav.files')}
            </span>
            <span data-aim="chat" data-on={has('chat') || undefined}>
              <MessagesSquare size="1.2em" /> {t('chat.rail')}
            </span>
          </nav>
          {list(has('chat'), 'thread')}
          <div className="wn-cf-open" data-on={has('thread') || undefined}>
            <b className="wn-win-bar">{threads[1]}</b>
            <Lines count={3} />
            <Lines count={4} />
          </div>
        </div>
        <div className="wn-phone wn-cf-phone">
          <span data-aim="phone-chat" data-on={has('phone-chat') || undefined}>
            <MessagesSquare size="1.2em" /> {t('chat.rail')}
          </span>
          {list(has('phone-chat'))}
        </div>
      </div>
      <SceneHand hand={hand} tapped={ON_PHONE} />
    </SceneFrame>
  );
}
