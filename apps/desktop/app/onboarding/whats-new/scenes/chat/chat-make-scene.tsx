// Vyr makes a page in the conversation; it opens, and a part of it is picked to be changed.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { Landscape, Lines } from '../pages/miniature.tsx';
import { type NewsSceneProps, usePlayedScene } from '../scene.ts';
import { AiRow, ChatBar, OwnWords } from './chat-parts.tsx';
import { chatMakeSceneLoop } from './loops.ts';

/**
 * Plays a request, a page that is built in three stages, and the opening of that page beside the
 * chat. The loop needs no translated text and is built once. Both halves are in the tree from the
 * start; the beat "open" only sets the mark that shows the second one, and the hand then goes to
 * its heading.
 */
const LOOP = chatMakeSceneLoop();
/**
 * Each number belongs to a beat "build-1" to "build-3". At "build-2" the first two marks are on
 * and the third still waits.
 */
const STAGES = [1, 2, 3];

export function ChatMakeScene(props: NewsSceneProps): ReactNode {
  const { t } = useTranslation();
  const { frame, has, hand } = usePlayedScene(LOOP, props);
  // The same name stands in the bar, on the card and as the heading of the opened page, which ties
  // the three together.
  const name = t('whatsNew.chatMake.page');
  // The button is off until "built" at 3850, before the hand sets out for it at 4250. The beat
  // "pick" is no "press-" beat, so the pointer isn't drawn pressed there; the mark on the heading
  // shows the choice.
  return (
    <SceneFrame id="chat-make" {...frame}>
      <div className="wn-ch-two" data-open={has('open') || undefined}>
        <div className="wn-page wn-ch">
          <ChatBar title={name} />
          <div className="wn-ch-said">
            <OwnWords text={t('whatsNew.chatMake.ask')} isShown={has('ask')} />
            <AiRow style={{ opacity: has('reply') ? 1 : 0 }} face={has('built') ? 'done' : 'making'}>
              {t('whatsNew.chatMake.reply')}
              <div className="wn-ch-card" data-on={has('card') || undefined}>
                <span className="wn-ch-thumb" data-built={has('built') || undefined}>
                  <Landscape />
                </span>
                <b>{name}</b>
                <span className="wn-ch-stages">
                  {STAGES.map((stage) => (
                    <i key={stage} data-on={has(`build-${stage}`) || undefined} />
                  ))}
                </span>
                <span className="wn-button" data-aim="open" data-quiet="" data-off={!has('built') || undefined}>
                  {t('drive.open')}
                </span>
              </div>
            </AiRow>
          </div>
        </div>
        <div className="wn-page wn-ch-opened">
          <Landscape />
          <strong data-aim="pick" data-picked={has('pick') || undefined}>
            {name}
          </strong>
          <Lines count={4} />
        </div>
      </div>
      <SceneHand hand={hand} />
    </SceneFrame>
  );
}
