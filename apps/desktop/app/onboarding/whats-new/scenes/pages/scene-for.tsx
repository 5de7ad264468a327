// The scenes about pages, by their ids.
import type { ReactNode } from 'react';
import type { NewsSceneProps } from '../scene.ts';
import { AnalyzeScene } from './analyze-scene.tsx';
import { CollectScene } from './collect-scene.tsx';
import { EditScene } from './edit-scene.tsx';
import { PresentScene } from './present-scene.tsx';
import './page-scenes.css';

/**
 * Turns an id into the scene that is drawn for it, and passes the other props through untouched.
 * "edit" has no entry, as its scene is the one for every id that isn't listed.
 */
const SCENES = { collect: CollectScene, analyze: AnalyzeScene, present: PresentScene };

export function SceneFor({ id, ...props }: NewsSceneProps & { id: string }): ReactNode {
  // `hasOwn` keeps inherited names such as "toString" from being taken for scenes.
  const Scene = Object.hasOwn(SCENES, id) ? SCENES[id as keyof typeof SCENES] : EditScene;
  return <Scene {...props} />;
}
