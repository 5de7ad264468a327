// A file is dropped into the chat, and Vyr makes something else of it.
import { FileText } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { useTyping } from '../../../scenes/typing.ts';
import { Lines } from '../pages/miniature.tsx';
import { type NewsSceneProps, stepsFor, usePlayedScene } from '../scene.ts';
import { AiRow, ChatBar, Composer, Hero, OwnWords, Thinking } from './chat-parts.tsx';
import { chatFilesSceneLoop } from './loops.ts';

/** The file comes from the desk beside the window. */
const HINTS = { moves: { drag: 'desk', over: 'talk', uploaded: 'talk' } };

/**
 * The wish is typed only after the file has been dropped and uploaded, so the loop has a fixed
 * start and a typed part whose length depends on text and locale. The hints give the hand its
 * places during the drag, as "drag" and "over" are no "aim-" beats and would not move it by
 * themselves.
 */
export function ChatFilesScene(props: NewsSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  const wish = t('whatsNew.chatFiles.prompt');
  const loop = useMemo(() => chatFilesSceneLoop(stepsFor(wish, locale)), [wish, locale]);
  const { phase, frame, has, hand } = usePlayedScene(loop, props, HINTS);
  // It has to get the same loop and phase as the scene, or the letters would not keep step with
  // the hand and the composer.
  const { shown } = useTyping(loop, phase, wish, locale);
  const isSent = has('sent');
  // In the still picture has() is true for both beats, so this is false and no file hangs in the
  // air.
  const isDragging = has('drag') && !has('drop');
  // One element is used twice: under the hand while it is dragged, and as the composer's chip from
  // "drop" until "sent". It stays busy until "uploaded", so with beats at 1750 and 2650 the chip
  // first shows as busy in the composer.
  const file = (
    <span className="wn-ch-file" data-busy={!has('uploaded') || undefined}>
      <FileText size="1.2em" /> {t('whatsNew.chatFiles.file')}
    </span>
  );
  // The desk and the talk carry the names that the hints use. The dragged file is moved to the
  // hand's own x and y, rounded to whole pixels, so the two travel together; it stays in the tree
  // and only its opacity changes.
  return (
    <SceneFrame id="chat-files" {...frame}>
      <i className="wn-ch-desk" data-aim="desk" />
      <div className="wn-page wn-ch" data-over={(has('over') && !has('drop')) || undefined}>
        <ChatBar title={t('whatsNew.chatAsk.thread')} />
        <div
          className="wn-ch-talk"
          data-aim="talk"
          data-empty={!isSent || undefined}
          data-tight={has('drop') || undefined}
        >
          <Hero look={has('over') ? 'down' : undefined} />
          <div className="wn-ch-said">
            <OwnWords text={wish} isShown={isSent} />
            <Thinking label={t('whatsNew.chatFiles.reading')} on={has('reading') && !has('reply')} />
            <AiRow style={{ opacity: has('reply') ? 1 : 0 }} face={has('made') ? 'done' : 'writing'}>
              {t('whatsNew.chatFiles.reply')}
              <div className="wn-ch-card" data-on={has('made') || undefined}>
                <span className="wn-ch-thumb" data-built="">
                  <Lines count={3} />
                </span>
                <b>{t('whatsNew.chatFiles.made')}</b>
              </div>
            </AiRow>
          </div>
        </div>
        <Composer
          text={isSent ? '' : shown}
          caret={has('uploaded') && !isSent}
          canSend={shown !== '' && !isSent}
          pressing={phase === 'press-send'}
          chip={file}
          chipRow={has('drop') && !isSent}
        />
      </div>
      <span
        className="wn-ch-dragged"
        style={{
          transform: `translate(${Math.round(hand.x)}px, ${Math.round(hand.y)}px)`,
          opacity: isDragging ? 1 : 0,
        }}
      >
        {file}
      </span>
      <SceneHand hand={hand} />
    </SceneFrame>
  );
}
