// Vyr's face. With `live` it moves with what Vyr does; otherwise, and for people who ask for less motion, the stylesheet
// draws it still.

import { type CSSProperties, memo, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import './agent-mark.css';
import { FaceEngine } from './engine.ts';
import type { FaceActivity, MessageTone } from './pose.ts';
import { MarkProps } from './prop-shapes.tsx';

export interface AgentMarkProps {
  /** Width and height in pixels. */
  size?: number;
  activity?: FaceActivity;
  /** A still face may look at what lies below it. */
  look?: 'down';
  /** Moves, looks about and holds what Vyr works with. */
  live?: boolean;
  /** Opens its eyes as it appears. */
  wake?: boolean;
  /** Greets after waking. */
  hello?: boolean;
  /** How the person's last message sounds. */
  tone?: MessageTone;
  /** Characters a second of the answer that streams in. */
  rate?: number;
  /** How many things this turn has made so far. */
  made?: number;
  /** When the turn ended (`Date.now()`): a face that is mounted later goes on in the same moment. */
  doneAt?: number | null;
  /** An accessible name; without one the face is decoration. */
  label?: string;
  className?: string;
}

type StillState = 'thinking' | 'writing' | 'error' | 'done';

const STILL_STATES: Partial<Record<FaceActivity, StillState>> = {
  thinking: 'thinking',
  searching: 'thinking',
  recalling: 'thinking',
  writing: 'writing',
  making: 'writing',
  drawing: 'writing',
  building: 'writing',
  error: 'error',
  done: 'done',
  proud: 'done',
};

export const AgentMark = memo(function AgentMark(props: AgentMarkProps): ReactNode {
  const { size = 32, activity = 'idle', look, live = false, wake, doneAt, label, className } = props;
  const root = useRef<HTMLSpanElement>(null);
  const wantsRest = useReducedMotion();
  const isMoving = live && !wantsRest;
  useEngine(root, isMoving, props);
  // Worked out anew with each state only: another delay would begin the animation again.
  const [delay, setDelay] = useState({ doneAt, ms: delayOf(doneAt) });
  if (delay.doneAt !== doneAt) setDelay({ doneAt, ms: delayOf(doneAt) });
  return (
    <span
      ref={root}
      className={['zam', className].filter(Boolean).join(' ')}
      data-state={STILL_STATES[activity]}
      data-look={look ?? (activity === 'reading' ? 'down' : undefined)}
      data-arrive={wake || undefined}
      style={{ width: size, height: size, '--zam-done-delay': delay.ms } as CSSProperties}
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
    >
      <Drawing size={size} withProps={isMoving} />
    </span>
  );
});

function delayOf(doneAt: number | null | undefined): string | undefined {
  return doneAt ? `${Math.min(0, doneAt - Date.now())}ms` : undefined;
}

function useEngine(
  root: React.RefObject<HTMLSpanElement | null>,
  isMoving: boolean,
  { size = 32, activity = 'idle', tone, rate, made, doneAt, wake, hello }: AgentMarkProps,
): void {
  const [seed] = useState(() => Math.floor(Math.random() * 2 ** 31));
  const engine = useRef<FaceEngine>(null);
  const latest = useRef({ wake, hello, inputs: { activity, tone, rate, made, doneAt } });
  latest.current.inputs = { activity, tone, rate, made, doneAt };
  useLayoutEffect(() => {
    if (!isMoving || !root.current) return;
    const { inputs, ...greeting } = latest.current;
    const own = new FaceEngine(root.current, {
      seed,
      size,
      interactive: true,
      follow: true,
      props: true,
      ...greeting,
    });
    own.start(inputs);
    engine.current = own;
    return () => {
      engine.current = null;
      own.destroy();
    };
  }, [isMoving, size, seed, root]);
  useLayoutEffect(() => {
    engine.current?.update({ activity, tone, rate, made, doneAt });
  }, [activity, tone, rate, made, doneAt]);
}

const Drawing = memo(({ size, withProps }: { size: number; withProps: boolean }) => (
  <svg viewBox="0 0 32 32" width={size} height={size} focusable="false" aria-hidden="true">
    <g className="zam-body">
      <rect className="zam-tile" width="32" height="32" rx="11" />
      <g className="zam-gaze">
        <g className="zam-eye-wrap">
          <rect className="zam-eye" x="8.6" y="9.8" width="5.2" height="12" rx="2.6" />
        </g>
        <g className="zam-eye-wrap">
          <rect className="zam-eye" x="18.2" y="9.8" width="5.2" height="12" rx="2.6" />
        </g>
      </g>
      <g className="zam-smile">
        <path pathLength="1" d="M6.4 18C7.4 13 12.8 13 13.8 18" />
        <path pathLength="1" d="M18.2 18C19.2 13 24.6 13 25.6 18" />
      </g>
    </g>
    {withProps && <MarkProps />}
  </svg>
));
