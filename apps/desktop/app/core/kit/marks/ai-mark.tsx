// Vyr's mark on screens, and the brand star that stands for work Vyr does or offers.

import { type CSSProperties, type ReactNode, useState } from 'react';
import { AI_MARK_BRAND, AI_MARK_EYES, AI_MARK_TILE, aiMarkDelay, eyeBox } from '#shared/draw/ai-mark.ts';
import { ensureAiMarkStyles } from '#shared/draw/dom/ai-mark-styles.ts';

export interface AiMarkProps {
  size?: number;
  state?: 'idle' | 'working';
  tone?: 'current' | 'brand';
  color?: string;
  eye?: string;
  style?: CSSProperties;
  className?: string;
  /** An accessible name; without one the mark is decoration. */
  label?: string;
  testId?: string;
}

export function AiMark({ size = 16, state = 'idle', tone = 'current', ...more }: AiMarkProps): ReactNode {
  // The function itself is passed, so React calls it once as the mark mounts. Calling it on each
  // render would change the delay while the mark is on screen.
  const [delay] = useState(aiMarkDelay);
  ensureAiMarkStyles();
  const { color, eye, style, className, label, testId } = more;
  // Later entries win, so a caller's `style` can replace the colour, the eye and even the delay.
  // An empty `color` or `eye` adds no property at all.
  const look = { ...(color && { color }), ...(eye && { '--aim-eye': eye }), '--aim-delay': delay, ...style };
  const { x, y, w, h, r } = AI_MARK_TILE;
  return (
    <svg
      className={['aim', className].filter(Boolean).join(' ')}
      data-state={state}
      data-tone={tone}
      data-testid={testId}
      width={size}
      height={size}
      viewBox="0 0 20 20"
      focusable="false"
      style={look as CSSProperties}
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
    >
      <rect className="aim-tile" x={x} y={y} width={w} height={h} rx={r} />
      <g className="aim-look">
        {AI_MARK_EYES.map((each) => (
          <g key={each.cx} transform={`rotate(${each.lean} ${each.cx} ${each.cy})`}>
            <rect className="aim-eye" {...eyeBox(each)} width={each.w} height={each.h} />
          </g>
        ))}
      </g>
    </svg>
  );
}

/**
 * Matches no longer word such as "ai-sparkles". Without a `g` flag, `test` remembers no position
 * between calls, so one pattern can serve all stars.
 */
const WORKING = /(?<!\w)ai-sparkle(?!\w)/;

interface BrandStarProps {
  size?: number;
  color?: string;
  /** The word "ai-sparkle" among the classes also makes it working. */
  className?: string;
  state?: 'idle' | 'working';
}

export function BrandStar({
  size = 20,
  color = AI_MARK_BRAND,
  className = '',
  state,
}: BrandStarProps): ReactNode {
  // The class wins over an explicit "idle". "ai-sparkle big" gives a working mark with the class
  // "big"; "ai-sparkle" alone leaves an empty rest, which is passed on as undefined.
  const isWorking = state === 'working' || WORKING.test(className);
  const rest = className.replace(WORKING, '').trim();
  return (
    <AiMark size={size} color={color} className={rest || undefined} state={isWorking ? 'working' : 'idle'} />
  );
}
