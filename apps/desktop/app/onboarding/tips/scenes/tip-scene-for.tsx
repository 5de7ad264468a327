// The scene on the stage of each tip.
import type { ComponentType, ReactNode } from 'react';
import type { TipKey, TipSceneProps } from '../tip.ts';

const SCENES: Readonly<Partial<Record<TipKey, ComponentType<TipSceneProps>>>> = {};

/** Nothing for any other id. */
export function TipSceneFor({ id, ...props }: TipSceneProps & { id: string }): ReactNode {
  const Scene = Object.hasOwn(SCENES, id) ? SCENES[id as TipKey] : undefined;
  return Scene && <Scene {...props} />;
}
