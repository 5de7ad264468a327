// A small ring that closes while something is fetched. It turns as long as that goes on, and stands still in red when
// it has failed.

import type { ReactNode } from 'react';
import type { BackgroundInstall } from './background-install.ts';
import './install-ring.css';

const RADIUS = 7;
const AROUND = 2 * Math.PI * RADIUS;

export function InstallRing({ percentage, failed }: BackgroundInstall): ReactNode {
  const circle = { cx: 9, cy: 9, r: RADIUS, fill: 'none', strokeWidth: 2.4 };
  return (
    <svg
      className="ir"
      data-failed={failed || undefined}
      width={18}
      height={18}
      viewBox="0 0 18 18"
      aria-hidden="true"
    >
      <circle {...circle} className="ir-track" />
      <circle
        {...circle}
        className="ir-arc"
        strokeLinecap="round"
        strokeDasharray={AROUND}
        strokeDashoffset={AROUND * (1 - percentage / 100)}
      />
    </svg>
  );
}
