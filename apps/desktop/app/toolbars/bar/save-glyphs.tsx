// The signs for whether a page is saved, and for playing it.
import type { ReactNode } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { classes } from './bar-button.tsx';

/**
 * Each value becomes a class, `sv-saving` or `sv-fresh`; with no phase the sign has neither.
 */
export type SavePhase = 'saving' | 'fresh';

/** In the workspace on this computer a screen stands for the cloud. */
export function CloudCheckIcon({ phase }: { phase?: SavePhase }): ReactNode {
  // The tick moves with the outline: it sits higher in the screen than in the cloud. Both paths
  // count as 1 long, whatever their shape, so one dash rule in a style sheet can fit either.
  const isHere = isLocalContext();
  return (
    <svg
      {...strokes(15, 2)}
      className={classes('sv-ic', phase && `sv-${phase}`)}
      data-testid={phase === 'saving' ? undefined : 'save-status-check'}
    >
      <path className="sv-cloud" pathLength="1" d={isHere ? SCREEN : CLOUD} />
      <path className="sv-check" pathLength="1" d={isHere ? 'm8.5 9.5 2.5 2.5 4.5-4.5' : 'm9 14.5 2 2 4-4'} />
    </svg>
  );
}

export function CloudOffIcon(): ReactNode {
  return (
    <svg {...strokes(15, 2.2)}>
      <path d="M5.8 9A5.5 5.5 0 0 0 7 19h10.5M20.8 17.2A4.5 4.5 0 0 0 17.5 10h-1.1A6.5 6.5 0 0 0 9.5 5.6M3 3l18 18" />
    </svg>
  );
}

export function AlertIcon(): ReactNode {
  return (
    <svg {...strokes(14, 2.4)}>
      <circle cx="12" cy="12" r="9.5" />
      <path d="M12 7.5v5M12 16.3v.2" />
    </svg>
  );
}

export function PlayGlyph(): ReactNode {
  return (
    <svg className="eb-play" width={11} height={11} viewBox="0 0 12 12" fill="currentColor" aria-hidden="true">
      <path d="M3 2.3c0-.8.9-1.3 1.6-.9l5.6 3.7c.6.4.6 1.4 0 1.8l-5.6 3.7c-.7.4-1.6-.1-1.6-.9z" />
    </svg>
  );
}

const CLOUD = 'M7 19a5 5 0 0 1-.6-9.96A6.5 6.5 0 0 1 18.9 10.6 4.3 4.3 0 0 1 17.7 19z';
const SCREEN = 'M4 4h16v12H4zM8 20h8M12 16v4';

/**
 * Widths are in units of the 24-unit box and shrink with the icon: 2 at size 15 is drawn 1.25
 * pixels wide. `as const` keeps values such as 'round' as literal types, which the props of an svg
 * ask for.
 */
export function strokes(size: number, strokeWidth: number) {
  return {
    width: size,
    height: size,
    viewBox: '0 0 24 24',
    fill: 'none',
    stroke: 'currentColor',
    strokeWidth,
    strokeLinecap: 'round',
    strokeLinejoin: 'round',
    'aria-hidden': true,
  } as const;
}
