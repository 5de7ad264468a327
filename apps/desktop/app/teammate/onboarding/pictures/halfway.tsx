// The product's mark by itself, as the first run shows it beside words.
import type { ReactNode } from 'react';
import { BRAND } from '../../brand-mark.ts';
import './pictures.css';

export interface HalfwayProps {
  /** Its height, in pixels. */
  size?: number;
  /** The halves have met. */
  closed?: boolean;
  tone?: 'ink' | 'paper';
}

/** Around both halves, also while one of them slides. */
const VIEW = [-24 / 36, -18 / 36, 444 / 36, 504 / 36];

export function Halfway({ size = 28, closed = false, tone = 'ink' }: HalfwayProps): ReactNode {
  return (
    <svg
      className="tmo-halfway"
      data-closed={closed || undefined}
      height={size}
      width={(size * 444) / 504}
      viewBox={VIEW.join(' ')}
      fill={tone === 'ink' ? BRAND.ink : BRAND.paper}
      aria-hidden="true"
    >
      <path d={BRAND.mine} />
      <path d={BRAND.theirs} />
    </svg>
  );
}

export function Tick(): ReactNode {
  return (
    <svg className="tmo-tick" width={12} height={12} viewBox="0 0 12 12" aria-hidden="true">
      <path d="M2 6.4l2.7 2.7L10 3.4" />
    </svg>
  );
}
