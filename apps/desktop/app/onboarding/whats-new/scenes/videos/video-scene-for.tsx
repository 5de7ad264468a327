// The scenes about videos, by their ids. They draw the program's own screens, so they are fetched by themselves.
import type { ReactNode } from 'react';
import type { NewsSceneProps } from '../scene.ts';
import { VideoChatScene } from './video-chat-scene.tsx';
import { VideoMakeScene } from './video-make-scene.tsx';
import { VideoShareScene } from './video-share-scene.tsx';
import '../chat/chat-scenes.css';
import './video-scenes.css';

const SCENES = { 'video-chat': VideoChatScene, 'video-share': VideoShareScene };

export function VideoSceneFor({ id, ...props }: NewsSceneProps & { id: string }): ReactNode {
  const Scene = Object.hasOwn(SCENES, id) ? SCENES[id as keyof typeof SCENES] : VideoMakeScene;
  return <Scene {...props} />;
}
