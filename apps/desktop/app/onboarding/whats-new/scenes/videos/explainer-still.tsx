// A picture out of the video that the scenes pretend to make, and the sign that it can be played.
import type { CSSProperties, ReactNode } from 'react';

/**
 * Draws one fixed picture with a title over it, and a disc with a play sign that callers place
 * themselves. Neither keeps state: `isPlaying` only sets an attribute for the stylesheet, which is
 * left out when false, and `style` goes to the outermost element so that a scene can fade the
 * whole picture in. The title finds its own direction, since it is translated text.
 */
export function ExplainerStill({
  title,
  isPlaying,
  style,
}: {
  title: string;
  isPlaying?: boolean;
  style?: CSSProperties;
}): ReactNode {
  return (
    <div className="wn-vs-still" data-playing={isPlaying || undefined} style={style}>
      <svg viewBox="0 0 160 90" preserveAspectRatio="xMidYMid slice" aria-hidden="true">
        <rect width="160" height="90" fill="#fdebd8" />
        <circle cx="122" cy="26" r="13" fill="#f5b945" />
        <path d="M0 76c34-12 66-10 160-3v17H0z" fill="#7fb59b" />
        <path d="M42 50a13 13 0 0 1 2-26 18 18 0 0 1 34-3 14 14 0 0 1 10 29z" fill="#8fb4cf" />
        <g stroke="#3f7fae" strokeWidth="3" strokeLinecap="round">
          <path d="m50 57-3 9M64 57l-3 9M78 57l-3 9" />
        </g>
      </svg>
      <strong dir="auto">{title}</strong>
    </div>
  );
}

/**
 * Hidden from screen readers, so a control that uses it needs a name of its own. The triangle
 * takes the text colour around it.
 */
export function PlayDisc({ size = 'lg' }: { size?: 'lg' | 'sm' }): ReactNode {
  return (
    <span className={`wn-vs-play is-${size}`} aria-hidden="true">
      <svg viewBox="0 0 24 24" fill="currentColor">
        <path d="M8 5.5v13l11-6.5z" />
      </svg>
    </span>
  );
}
