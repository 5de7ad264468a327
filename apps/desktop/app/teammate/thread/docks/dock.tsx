// The dock for the ask that is to be decided next.
import type { ComponentType, ReactNode } from 'react';
import type { DockShape } from '../view-model/dock.ts';
import { ChooseDock } from './choose-dock.tsx';
import type { DockProps } from './pieces/dock-props.ts';
import { PlainDock } from './plain-dock.tsx';

const DOCKS: Partial<Record<DockShape, ComponentType<DockProps>>> = {
  choose: ChooseDock,
  options: ChooseDock,
  set: ChooseDock,
};

export function Dock({ shape, ...props }: DockProps & { shape: DockShape }): ReactNode {
  const Shape = DOCKS[shape] ?? PlainDock;
  return <Shape {...props} />;
}
