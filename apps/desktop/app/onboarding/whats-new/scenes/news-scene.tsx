// The scene of a card, by the card's id, on its stage.
import type { ReactNode } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { ChatSceneFor } from './chat/chat-scene-for.tsx';
import { SceneFor } from './pages/scene-for.tsx';
import type { NewsSceneProps } from './scene.ts';
import './stage.css';

/**
 * Puts a card's scene on a stage: NewsScene draws the surrounding element, and SceneOf picks what
 * plays in it. Only the video scenes are fetched by dynamic import.
 */
const VideoSceneFor = lazyNamed(() => import('./videos/video-scene-for.tsx'), 'VideoSceneFor');

export function NewsScene(props: NewsSceneProps & { id: string }): ReactNode {
  return (
    <div className="wn-stage">
      <SceneOf {...props} />
    </div>
  );
}

/**
 * The prefix of the id decides; an id with neither prefix goes to SceneFor.
 */
function SceneOf(props: NewsSceneProps & { id: string }): ReactNode {
  if (props.id.startsWith('video-')) return <VideoSceneFor {...props} />;
  return props.id.startsWith('chat-') ? <ChatSceneFor {...props} /> : <SceneFor {...props} />;
}
