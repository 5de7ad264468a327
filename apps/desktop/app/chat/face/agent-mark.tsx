// Vyr's face. With `live` it moves with what Vyr does; otherwise, and for people who ask for less motion, the stylesheet
// draws it still.

import type { CSSProperties, ReactNode } from 'react';
import './agent-mark.css';
import type { FaceActivity, MessageTone } from './pose.ts';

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

export function AgentMark(props: AgentMarkProps): ReactNode {
  const { size = 32, activity = 'idle', look, wake, doneAt, label, className } = props;
  const delay = doneAt ? `${Math.min(0, doneAt - Date.now())}ms` : undefined;
  return (
    <span
      className={['zam', className].filter(Boolean).join(' ')}
      data-state={STILL_STATES[activity]}
      data-look={look ?? (activity === 'reading' ? 'down' : undefined)}
      data-arrive={wake || undefined}
      style={{ width: size, height: size, '--zam-done-delay': delay } as CSSProperties}
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
    >
      <svg viewBox="0 0 32 32" width={size} height={size} focusable="false" aria-hidden="true">
        <g className="zam-body">
          <rect className="zam-tile" width="32" height="32" rx="11" />
          <g className="zam-gaze">
            <g className="zam-eye-wrap">
              <rect className="zam-eye" x="8.8" y="10" width="4.8" height="11.6" rx="2.4" />
            </g>
            <g className="zam-eye-wrap">
              <rect className="zam-eye" x="18.4" y="10" width="4.8" height="11.6" rx="2.4" />
            </g>
          </g>
          <g className="zam-smile">
            <path pathLength="1" d="M7.4 17.6C8.4 13.4 13.4 13.4 14.4 17.6" />
            <path pathLength="1" d="M17.6 17.6C18.6 13.4 23.6 13.4 24.6 17.6" />
          </g>
        </g>
      </svg>
    </span>
  );
}
