// What the tips' scenes share beside their pictures.
import { type ReactNode, useRef } from 'react';
import { isRtlLocale } from '../../../core/words/locales.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { SceneFrame } from '../../scenes/frame.tsx';
import { type HandHints, SceneHand, useHand } from '../../scenes/hand.tsx';
import type { SceneLoop } from '../../scenes/loop.ts';
import { boxWithin, useMeasure } from '../../scenes/measure.ts';
import type { TipMoment } from './tip-clock.ts';
import './tip-scenes.css';

/** The colour of whoever works along. */
export const PEER = '#b0406f';

/** Something is done, or live. */
export function Check({ on, className = '' }: { on: boolean; className?: string }): ReactNode {
  // trim removes the space that an empty className leaves behind. pathLength makes the tick count
  // as 1 long, so dashes in the styles can be given as parts of 1, whatever its real length.
  return (
    <svg
      className={`tsc-check ${className}`.trim()}
      data-on={on || undefined}
      viewBox="0 0 24 24"
      aria-hidden="true"
    >
      <circle cx="12" cy="12" r="11" />
      <path d="M7 12.5l3.4 3.4L17 9" pathLength={1} />
    </svg>
  );
}

export interface PeerCursorProps {
  x: number;
  y: number;
  name?: string;
  visible: boolean;
}

export function PeerCursor({ x, y, name, visible }: PeerCursorProps): ReactNode {
  // Stays in the markup while it isn't visible, with an opacity of 0. The position is rounded to
  // whole pixels: 12.6 becomes 13.
  return (
    <span
      className="tsc-peer"
      style={{
        transform: `translate(${Math.round(x)}px, ${Math.round(y)}px)`,
        opacity: visible ? 1 : 0,
        color: PEER,
      }}
    >
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d="M2.9 2v17.2l4.5-4.1 3 6.8 3.1-1.4-3-6.6 6-.4z" />
      </svg>
      {name && <b>{name}</b>}
    </span>
  );
}

/** The stage with what lies on it, and the hand that works there. */
export function TipStage(props: {
  id: string;
  loop: SceneLoop;
  moment: TipMoment;
  playing: boolean;
  /**
   * Beats and data-aim names of the scene for useHand, beyond what the loop itself tells.
   */
  hints?: HandHints;
  isMoving?: boolean;
  /** Somebody else writes at the element with `data-peer`. */
  peer?: { name?: string; visible: boolean };
  children: ReactNode;
}): ReactNode {
  const { id, loop, moment, playing, hints, isMoving, peer, children } = props;
  const { locale } = useTranslation();
  // Shared by the frame, the hand and the measuring, so that all work from the same element. It is
  // null until the frame has mounted.
  const root = useRef<HTMLDivElement>(null);
  const hand = useHand(root, loop, moment.phase, hints);
  const { phase, snap } = moment;
  // Finds the place where the peer writes. The empty data-peer mark stands right after the typed
  // text and moves along with it, so it is measured again at each phase, and when the language
  // changes the text. A scene without such a mark hands null to boxWithin.
  const writing = useMeasure(
    root,
    () => boxWithin(root.current?.querySelector<HTMLElement>('[data-peer]') ?? null, root.current),
    [phase, locale],
  );
  // The cursor points at the lower edge of the mark: a y of 40 and an h of 14 put it at 54. Until
  // something has been measured it stands at 0, 0. Scenes that pass no peer get no cursor at all.
  return (
    <div className="tsc">
      <SceneFrame id={id} phase={phase} snap={snap} paused={!playing} rtl={isRtlLocale(locale)} rootRef={root}>
        {children}
        {peer && <PeerCursor x={writing?.x ?? 0} y={(writing?.y ?? 0) + (writing?.h ?? 0)} {...peer} />}
        <SceneHand hand={hand} isMoving={isMoving} />
      </SceneFrame>
    </div>
  );
}

/** Lines of a text that is too small to be read. */
export function Lines({ count }: { count: number }): ReactNode {
  // The index will do as a key, since the lines are all alike and hold no state.
  return (
    <span className="tsc-lines">
      {Array.from({ length: count }, (_, at) => (
        <i key={at} />
      ))}
    </span>
  );
}
