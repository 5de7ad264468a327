// The scenes about the chat, by their ids.
import type { ReactNode } from 'react';
import type { NewsSceneProps } from '../scene.ts';
import { ChatAskScene } from './chat-ask-scene.tsx';
import { ChatFilesScene } from './chat-files-scene.tsx';
import { ChatFindScene } from './chat-find-scene.tsx';
import { ChatMakeScene } from './chat-make-scene.tsx';
import './chat-scenes.css';

/**
 * Maps the ids of three chat scenes to their components and falls back to ChatAskScene.
 */
const SCENES = { 'chat-make': ChatMakeScene, 'chat-files': ChatFilesScene, 'chat-find': ChatFindScene };

export function ChatSceneFor({ id, ...props }: NewsSceneProps & { id: string }): ReactNode {
  // Only own keys count, so an inherited name such as "toString" gets the fallback as well, as
  // does "chat-ask".
  const Scene = Object.hasOwn(SCENES, id) ? SCENES[id as keyof typeof SCENES] : ChatAskScene;
  return <Scene {...props} />;
}
