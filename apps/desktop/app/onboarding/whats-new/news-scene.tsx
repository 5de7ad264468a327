// The scene of a card, by the card's id.
import type { ReactNode } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { ChatSceneFor } from './chat-scenes/chat-scene-for.tsx';
import { SceneFor } from './page-scenes/scene-for.tsx';
import type { NewsSceneProps } from './scene.ts';

/**
 * Picks a scene by the prefix of the card's id: "video-" leads to a module fetched by dynamic
 * import, "chat-" to the chat scenes, and an id with neither to SceneFor.
 */
const VideoSceneFor = lazyNamed(() => import('./video-scenes/video-scene-for.tsx'), 'VideoSceneFor');

export function NewsScene(props: NewsSceneProps & { id: string }): ReactNode {
  if (props.id.startsWith('video-')) return <VideoSceneFor {...props} />;
  return props.id.startsWith('chat-') ? <ChatSceneFor {...props} /> : <SceneFor {...props} />;
}
