// Somebody asks for a video in the chat; it is made there, and plays.
import { type ReactNode, useMemo, useRef } from 'react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { type CardHost, ChatArtifactCard } from '../../../../chat/cards/artifact-card.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { STILL } from '../../../scenes/loop.ts';
import { AiRow, OwnWords, Thinking } from '../chat/chat-parts.tsx';
import { type NewsSceneProps, usePlayedScene } from '../scene.ts';
import { Canvas, show, useCanvasScale } from './canvas.tsx';
import { ExplainerStill, PlayDisc } from './explainer-still.tsx';
import { videoChatSceneLoop } from './loops.ts';

/**
 * Plays a short talk in which a video is asked for, made and watched. The measured scale of the
 * canvas goes both to the canvas and to the hand, and the phase decides which parts of the talk
 * can be seen. Everything stays in place from the start and is only faded or moved in, except for
 * what the parts of the chat decide themselves.
 */
const LOOP = videoChatSceneLoop();
/**
 * The card is the one of the real chat and wants a host; this one opens nothing.
 */
const HOST: CardHost = { onOpen() {}, placeOf: () => '' };

export function VideoChatScene(props: NewsSceneProps): ReactNode {
  const { t } = useTranslation();
  const canvas = useRef<HTMLDivElement>(null);
  const scale = useCanvasScale(canvas);
  // The scale is 0 until the canvas has been measured and changes with the window, so the hints
  // are made anew just then and not at each beat.
  const hints = useMemo(() => ({ scale }), [scale]);
  const { phase, frame, has, hand } = usePlayedScene(LOOP, props, hints);
  const topic = t('whatsNew.videoMake.topic');
  // `has` is true for every beat in the still picture, so this is asked separately, to take the
  // delays out of `show`.
  const isStill = phase === STILL;
  // "Thinking" needs both conditions, or it would stay beside the reply: it is on from 750 to
  // 1500. The film comes in at "built" (4000), grows at "play" (5400) and runs at "playing"
  // (6200). Its disc is faded, not removed, so the hand's aim remains in the page.
  return (
    <SceneFrame id="video-chat" {...frame}>
      <Canvas canvasRef={canvas} scale={scale}>
        <div className="wn-vs-chat">
          <OwnWords text={t('whatsNew.videoChat.ask')} isShown={has('ask')} />
          <Thinking label={t('chat.doing.thinking')} on={has('thinking') && !has('reply')} />
          <AiRow style={{ opacity: has('reply') ? 1 : 0 }} face={has('built') ? 'done' : 'making'}>
            {t('whatsNew.videoChat.reply')}
            <div style={show(has('card'), isStill)}>
              <ChatArtifactCard artifact={artifactOf(topic)} host={HOST} />
            </div>
          </AiRow>
        </div>
        <div className="wn-vs-film" data-large={has('play') || undefined} style={show(has('built'), isStill)}>
          <ExplainerStill title={topic} isPlaying={has('playing')} />
          <span data-aim="play" style={{ opacity: has('play') ? 0 : 1 }}>
            <PlayDisc />
          </span>
        </div>
      </Canvas>
      <SceneHand hand={hand} />
    </SceneFrame>
  );
}

/**
 * Only the name varies. The file was never made, so it has no path, size or picture to show.
 */
function artifactOf(name: string): ChatArtifact {
  return {
    id: 'news',
    kind: 'page',
    name,
    mimeType: 'text/html',
    sizeBytes: null,
    path: '',
    openPath: null,
    messageId: null,
    fileKind: 'page',
    saved: false,
    savedAt: null,
    createdAt: '',
    thumbnailUrl: null,
  };
}
