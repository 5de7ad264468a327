// The hand that works in a scene: a mouse pointer, or the mark of a finger. Style sheets let it glide from place to place.
import type { ReactNode } from 'react';
import './scenes.css';

export interface CursorProps {
  /** Its tip, in the pixels of the element that holds it. */
  x: number;
  y: number;
  face: 'arrow' | 'move';
  pressed: boolean;
  visible: boolean;
}

const TIP = { arrow: '-0.19em, -0.13em', move: '-0.78em, -0.78em' };

export function Cursor({ x, y, face, pressed, visible }: CursorProps): ReactNode {
  const shown = (of: CursorProps['face']) => ({ opacity: face === of ? 1 : 0 });
  return (
    <span
      className="wn-cursor"
      style={{
        transform: `translate(${Math.round(x)}px, ${Math.round(y)}px) translate(${TIP[face]})`,
        opacity: visible ? 1 : 0,
      }}
    >
      <span className="wn-press" style={{ transform: `scale(${pressed ? 0.82 : 1})` }}>
        <svg viewBox="0 0 24 24" aria-hidden="true" style={shown('arrow')}>
          <path d="M2.9 2v17.2l4.5-4.1 3 6.8 3.1-1.4-3-6.6 6-.4z" />
        </svg>
        <svg viewBox="0 0 24 24" aria-hidden="true" style={shown('move')}>
          <path d="m12 1.5 4 4.6h-2.6v4.5h4.5V8l4.6 4-4.6 4v-2.6h-4.5v4.5H16l-4 4.6-4-4.6h2.6v-4.5H6.1V16l-4.6-4 4.6-4v2.6h4.5V6.1H8z" />
        </svg>
      </span>
    </span>
  );
}

export type TapDotProps = Omit<CursorProps, 'face'>;

/** Its middle lies on the point. */
export function TapDot({ x, y, pressed, visible }: TapDotProps): ReactNode {
  return (
    <span
      className="wn-tap"
      style={{
        transform: `translate(${Math.round(x)}px, ${Math.round(y)}px)`,
        opacity: visible ? 1 : 0,
      }}
    >
      <span style={{ transform: `scale(${pressed ? 0.78 : 1})` }} />
    </span>
  );
}
