// The dock for the ask that is to be decided next.
import type { ReactNode } from 'react';
import { useLookAgain } from '../computers/use-look-again.ts';
import type { DockShape } from '../view-model/dock.ts';
import { AnswerSheetDock } from './answer-sheet-dock.tsx';
import { ChooseDock } from './choose/choose-dock.tsx';
import { LoadingDock } from './loading-dock.tsx';
import { NotFoundDock } from './not-found-dock.tsx';
import { ValueOrFile } from './number/value-or-file.tsx';
import type { DockProps } from './pieces/dock-props.ts';
import { PlainDock } from './plain-dock.tsx';

/** Give it the target's id as its key: what is chosen in a dock belongs to its target. */
export function Dock({ shape, ...props }: DockProps & { shape: DockShape }): ReactNode {
  const { env, r } = props;
  const again = useLookAgain(env, r);
  const slot = env.tm.state.offers[r.target.id];
  const offer = slot?.state === 'opened' ? slot.offer : null;
  if (shape === 'loading') return <LoadingDock {...props} />;
  if (shape === 'answer-sheet') return <AnswerSheetDock {...props} />;
  if (shape === 'unreadable' || !offer) return <PlainDock {...props} />;
  const given = { ...props, offer, again };
  if (shape === 'number') return <ValueOrFile {...given} />;
  if (shape === 'notfound') return <NotFoundDock {...given} />;
  return <ChooseDock {...given} shape={shape} />;
}
