// The hand of a scene: a mouse pointer, or a finger where something is tapped.
import type { ReactNode } from 'react';
import { Cursor, TapDot } from '../scenes/pointer.tsx';
import type { Hand } from './scene.ts';

export function SceneHand(props: {
  hand: Hand;
  /** What is tapped, and not clicked. */
  tapped?: readonly string[];
  isMoving?: boolean;
}): ReactNode {
  const { hand, tapped = [], isMoving = false } = props;
  const { x, y, pressed, visible, target } = hand;
  const isFinger = target !== null && tapped.includes(target);
  return (
    <>
      <Cursor {...{ x, y, pressed }} face={isMoving ? 'move' : 'arrow'} visible={visible && !isFinger} />
      {tapped.length > 0 && <TapDot {...{ x, y, pressed }} visible={visible && isFinger} />}
    </>
  );
}
