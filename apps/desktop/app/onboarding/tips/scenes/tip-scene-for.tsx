// The scene on the stage of each tip.
import type { ComponentType, ReactNode } from 'react';
import type { TipKey, TipSceneProps } from '../tip.ts';
import { AiEditScene } from './ai-edit-scene.tsx';
import { ChatScene } from './chat-scene.tsx';
import { ExplainerScene } from './explainer-scene.tsx';
import { ImagesScene } from './images-scene.tsx';
import { InviteScene } from './invite-scene.tsx';
import { SpotEditScene } from './spot-edit-scene.tsx';
import { TogetherScene } from './together-scene.tsx';
import { VideoEditScene } from './video-edit-scene.tsx';

/**
 * The `Record` over `TipKey` makes the compiler ask for a scene as soon as a key is added to the
 * type.
 */
const SCENES: Readonly<Record<TipKey, ComponentType<TipSceneProps>>> = {
  invite: InviteScene,
  together: TogetherScene,
  images: ImagesScene,
  chat: ChatScene,
  'spot-edit': SpotEditScene,
  explainer: ExplainerScene,
  'ai-edit': AiEditScene,
  'video-edit': VideoEditScene,
};

/** Nothing for any other id. */
export function TipSceneFor({ id, ...props }: TipSceneProps & { id: string }): ReactNode {
  // `id` is any string, so it is narrowed only after this check. `Object.hasOwn` keeps inherited
  // names out: `constructor` gives undefined here, where a plain lookup would find a function and
  // render it.
  const Scene = Object.hasOwn(SCENES, id) ? SCENES[id as TipKey] : undefined;
  return Scene && <Scene {...props} />;
}
