// The dock for the ask that is to be decided next.
import { type ReactNode, useState } from 'react';
import { NoneSharedDock } from '../candidates/none-shared-dock.tsx';
import { useLookAgain } from '../computers/use-look-again.ts';
import { ReviewDock } from '../review/review-dock.tsx';
import { isForReview } from '../review/review-stack.ts';
import type { DockShape } from '../view-model/dock.ts';
import { dockRows } from '../view-model/verdict.ts';
import { AnswerSheetDock } from './answer-sheet-dock.tsx';
import { ChooseDock } from './choose/choose-dock.tsx';
import { LoadingDock } from './loading-dock.tsx';
import { NotFoundDock } from './not-found-dock.tsx';
import { ValueOrFile } from './number/value-or-file.tsx';
import type { DockProps } from './pieces/dock-props.ts';
import { PlainDock } from './plain-dock.tsx';

interface Listed {
  startPick: string | null;
  startMulti?: boolean;
  takesKeyboard: boolean;
}

const LISTS: readonly DockShape[] = ['choose', 'options', 'set'];

/** Give it the target's id as its key: what is chosen in a dock belongs to its target. */
export function Dock({ shape, ...props }: DockProps & { shape: DockShape }): ReactNode {
  const { env, r } = props;
  const again = useLookAgain(env, r);
  /** The person has left the cards for the full list. */
  const [listed, setListed] = useState<Listed | null>(null);
  // A list that comes back by itself has nothing picked by the person, and leaves the keyboard where it is.
  if (listed?.takesKeyboard && !LISTS.includes(shape)) {
    setListed({ ...listed, startPick: null, takesKeyboard: false });
  }
  const slot = env.tm.state.offers[r.target.id];
  const offer = slot?.state === 'opened' ? slot.offer : null;
  if (shape === 'loading') return <LoadingDock {...props} />;
  if (shape === 'answer-sheet') return <AnswerSheetDock {...props} />;
  if (shape === 'unreadable' || !offer) return <PlainDock {...props} />;
  const given = { ...props, offer, again };
  if (shape === 'number') return <ValueOrFile {...given} />;
  if (shape === 'notfound') {
    const notFound = <NotFoundDock {...given} />;
    // What was found lies in a folder that may be asked.
    return dockRows(offer).length ? notFound : <NoneSharedDock {...given} otherwise={notFound} />;
  }
  if (shape === 'choose' && !listed && isForReview(dockRows(offer))) {
    const turn = (startPick: string | null, startMulti?: boolean) =>
      setListed({ startPick, startMulti, takesKeyboard: true });
    return <ReviewDock {...given} onSeeAll={turn} />;
  }
  return <ChooseDock {...given} {...(listed && { ...listed, isNew: false })} shape={shape} />;
}
