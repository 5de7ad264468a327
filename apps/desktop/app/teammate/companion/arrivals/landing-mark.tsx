// The same mark as a file's way: apart while it comes, and ticked off when it is here.
import type { ReactNode } from 'react';
import type { ArrivalState } from './reduce-arrival.ts';
import './arrivals.css';

export function HalfwayMark({ phase }: Pick<ArrivalState, 'phase'>): ReactNode {
  return (
    <svg className="tw-way" data-phase={phase} viewBox="0 0 416 488" aria-hidden="true">
      <path d="M190 118a180 180 0 0 0 0 360Z" />
      <path className="tw-way-theirs" d="M226 10a180 180 0 0 1 0 360Z" />
      <path className="tw-way-tick" d="M112 306l66 66 128-140" pathLength={1} />
    </svg>
  );
}
