// The line drawings of the teammate's screen. Their strokes are measured by length, so that each can be drawn as by a hand.
import type { CSSProperties, ReactNode } from 'react';
import './drawings.css';

interface Stroke {
  d: string;
  /** What the style sheet moves in its own way. */
  part?: string;
}

/** A laptop into which something lands. */
export function GetAppArt(): ReactNode {
  return (
    <Drawing
      width={64}
      height={52}
      strokes={[
        { d: 'M12 8h40a2 2 0 0 1 2 2v27H10V10a2 2 0 0 1 2-2z' },
        { d: 'M4 44h56' },
        { d: 'M24 32h16', part: 'bar' },
        { d: 'M32 13v13', part: 'landing' },
        { d: 'M26 20.5l6 6 6-6', part: 'landing' },
      ]}
    />
  );
}

/** A screen, and a page that goes there. */
export function EmptyArt(): ReactNode {
  return (
    <Drawing
      width={64}
      height={56}
      strokes={[
        { d: 'M6 14h26a2 2 0 0 1 2 2v18H4V16a2 2 0 0 1 2-2z' },
        { d: 'M2 40h34' },
        { d: 'M22 8c8-6 20-5 25 4', part: 'way' },
        { d: 'M41.5 10.5l6 2 1.5-6', part: 'way' },
        { d: 'M42 20h14l4 4v26H42z' },
        { d: 'M46 31h10M46 37h10M46 43h6' },
      ]}
    />
  );
}

export interface TickProps {
  /** In milliseconds, before it is drawn. */
  delay?: number;
  /** In pixels. */
  size?: number;
  /** It stands there from the first moment. */
  now?: boolean;
}

export function Tick({ delay = 500, size = 14, now = false }: TickProps): ReactNode {
  return (
    <svg
      className="tt-tick"
      data-now={now || undefined}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      aria-hidden="true"
      style={{ '--tt-delay': `${delay}ms` } as CSSProperties}
    >
      <path d="M4.5 12.5l5 5L19.5 6.5" pathLength={1} />
    </svg>
  );
}

function Drawing(props: { width: number; height: number; strokes: readonly Stroke[] }): ReactNode {
  const { width, height, strokes } = props;
  return (
    <svg
      className="tt-drawing"
      width={width}
      height={height}
      viewBox={`0 0 ${width} ${height}`}
      aria-hidden="true"
    >
      {strokes.map(({ d, part }) => (
        <path key={d} d={d} data-part={part} pathLength={1} />
      ))}
    </svg>
  );
}
