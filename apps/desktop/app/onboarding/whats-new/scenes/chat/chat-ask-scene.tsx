// Somebody asks about their notes, and Vyr answers in a few points.
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { useTyping } from '../../../scenes/typing.ts';
import { listOf, type NewsSceneProps, stepsFor, usePlayedScene } from '../scene.ts';
import { AiRow, ChatBar, Composer, Hero, OwnWords, Thinking } from './chat-parts.tsx';
import { chatAskSceneLoop } from './loops.ts';

/**
 * Plays a question that is typed, sent and answered in points. The translated question and the
 * locale give the number of typing beats, the loop is built from that number, and usePlayedScene
 * turns the loop into the current phase, the beats reached and the hand. The scene holds no state
 * of its own: what is drawn follows from has(beat) and from the text typed so far.
 */
export function ChatAskScene(props: NewsSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  const question = t('whatsNew.chatAsk.prompt');
  // The memo keeps one loop object from render to render; another question or locale needs another
  // number of typing beats, and so a new loop.
  const loop = useMemo(() => chatAskSceneLoop(stepsFor(question, locale)), [question, locale]);
  const { phase, frame, has, hand } = usePlayedScene(loop, props);
  const { shown } = useTyping(loop, phase, question, locale);
  // One flag moves the question out of the field and into the talk, so it never stands in both.
  const isSent = has('sent');
  return (
    <SceneFrame id="chat-ask" {...frame}>
      <div className="wn-page wn-ch">
        <ChatBar title={t('whatsNew.chatAsk.thread')} />
        <div className="wn-ch-talk" data-empty={!isSent || undefined}>
          <Hero look={has('press-input') ? 'down' : undefined} />
          <div className="wn-ch-said">
            <OwnWords text={question} isShown={isSent} />
            <Thinking label={t('chat.doing.thinking')} on={has('thinking') && !has('lead')} />
            <AiRow style={{ opacity: has('lead') ? 1 : 0 }} face={has('rest') ? 'idle' : 'writing'}>
              {t('whatsNew.chatAsk.answer')}
              <ul className="wn-ch-points">
                {listOf(t('whatsNew.chatAsk.items')).map((item, at) => (
                  <li key={item} data-on={has(`item-${at + 1}`) || undefined}>
                    {item}
                  </li>
                ))}
              </ul>
            </AiRow>
          </div>
        </div>
        <Composer
          text={isSent ? '' : shown}
          caret={has('press-input') && !isSent}
          blink={!has('type-1') || has('typed')}
          canSend={shown !== '' && !isSent}
          pressing={phase === 'press-send'}
        />
      </div>
      <SceneHand hand={hand} />
    </SceneFrame>
  );
}
