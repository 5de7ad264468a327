// Lies over the page while Vyr works on it. It takes no pointer: the person goes on writing beneath it.
import { type ReactNode, useEffect, useState } from 'react';
import type { ShownEdit } from './edit-run.ts';
import './page-edit.css';

/** What the overlay covers. */
export const HOST = '[data-testid="preview-frame-host"]';
const MEASURED_EVERY_MS = 150;
const SMALLEST_PX = 8;

export function PageEditScan({ scan }: { scan: ShownEdit['scan'] }): ReactNode {
  const [box, setBox] = useState<Box | null>(null);
  useEffect(() => {
    if (!scan) return;
    const measure = () => setBox((shown) => sameOr(shown, boxOf(document.querySelector(HOST))));
    measure();
    const timer = setInterval(measure, MEASURED_EVERY_MS);
    return () => clearInterval(timer);
  }, [scan]);
  if (!scan || !box) return null;
  return (
    <div className="pet-scan" data-state={scan} data-testid="page-edit-scan" style={box} aria-hidden="true" />
  );
}

export function Check({ size = 12 }: { size?: number }): ReactNode {
  return (
    <svg className="pet-check" width={size} height={size} viewBox="0 0 12 12" aria-hidden="true">
      <path d="M2.5 6.4 5 8.8l4.6-5.4" pathLength={1} />
    </svg>
  );
}

type Box = Record<'left' | 'top' | 'width' | 'height', number>;

function boxOf(host: Element | null): Box | null {
  if (!host) return null;
  const { left, top, width, height } = host.getBoundingClientRect();
  return width < SMALLEST_PX || height < SMALLEST_PX ? null : { left, top, width, height };
}

function sameOr(shown: Box | null, next: Box | null): Box | null {
  const isSame = shown && next && Object.entries(next).every(([side, px]) => shown[side as keyof Box] === px);
  return isSame ? shown : next;
}
