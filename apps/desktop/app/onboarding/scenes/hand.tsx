// The hand that works in a scene, and where it goes. A scene marks what it goes to with `data-aim`, by the name of its beats:
// "aim-send" leads to `data-aim="send"`.
import type { ReactNode, RefObject } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { phaseReached, type SceneLoop } from './loop.ts';
import { type Box, boxWithin, useMeasure } from './measure.ts';
import { Cursor, TapDot } from './pointer.tsx';

export interface Hand {
  x: number;
  y: number;
  pressed: boolean;
  visible: boolean;
  /** Where it is, or has been last. */
  target: string | null;
}

export interface HandHints {
  /** Where the hand goes at other beats, such as { drag: 'slot' }; with an empty name, it leaves until it is needed again. */
  moves?: Readonly<Record<string, string>>;
  /** Selectors of targets that can't carry `data-aim`. */
  aims?: Readonly<Record<string, string>>;
  /** Everything is drawn on a canvas that is shown at this scale. */
  scale?: number;
}

const NONE = {};

export function useHand(
  root: RefObject<HTMLDivElement | null>,
  loop: SceneLoop,
  phase: string,
  { moves = NONE, aims = NONE, scale = 1 }: HandHints = {},
): Hand {
  const { locale } = useTranslation();
  const places = useMeasure(root, () => placesIn(root.current, aims), [phase, locale]);
  const targets = targetsUntil(loop, phase, moves);
  const target = targets.findLast(Boolean) ?? null;
  const box = places?.get(target ?? START);
  return {
    x: box ? (box.x + box.w / 2) * scale : 0,
    y: box ? (box.y + box.h / 2) * scale : 0,
    pressed: /^(?:press|tap)-/.test(phase),
    visible: box !== undefined && Boolean(targets.at(-1)) && !phaseReached(loop, phase, 'rest'),
    target,
  };
}

/** A mouse pointer, or a finger where something is `tapped`. */
export function SceneHand(props: { hand: Hand; tapped?: readonly string[]; isMoving?: boolean }): ReactNode {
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

/** What the hand has gone to by then, in this order. */
function targetsUntil({ phases }: SceneLoop, phase: string, moves: Readonly<Record<string, string>>): string[] {
  const until = phases.findIndex(({ id }) => id === phase);
  return phases.slice(0, until + 1).flatMap(({ id }) => moves[id] ?? /^aim-(.+)/.exec(id)?.[1] ?? []);
}

/** Where the hand comes from. */
const START = '';

function placesIn(root: HTMLElement | null, aims: Readonly<Record<string, string>>): Map<string, Box> | null {
  if (!root) return null;
  const targets = [...root.querySelectorAll<HTMLElement>('[data-aim]')].map(
    (element) => [element.dataset.aim!, element] as const,
  );
  const others = Object.entries(aims).map(
    ([target, selector]) => [target, root.querySelector<HTMLElement>(selector)] as const,
  );
  const start = { x: root.offsetWidth * 0.6, y: root.offsetHeight, w: 0, h: 0 };
  const places = new Map<string, Box>([[START, start]]);
  for (const [target, element] of [...targets, ...others]) {
    const box = boxWithin(element, root);
    if (box) places.set(target, box);
  }
  return places;
}
