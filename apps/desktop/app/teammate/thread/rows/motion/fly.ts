// A picture of something flies from where it was pressed to where it went.
import { prefersReducedMotion } from '../../../../core/kit/movement/reduced-motion.ts';
import './fly.css';
import { pause } from '../../../../core/pause.ts';

export interface FlightTarget {
  x: number;
  y: number;
  scale?: number;
}

const FLIGHT_MS = 620;
const SCALE = 0.72;

/** Settles when it has landed; at once where nothing flies. */
export async function fly(
  source: Element | null | undefined,
  target: FlightTarget | null | undefined,
): Promise<void> {
  if (!source || !target) return;
  await flyFrom(source.getBoundingClientRect(), source, target);
}

/** The same for what isn't in the page any more, but was there. */
export async function flyFrom(
  { left, top, width, height }: DOMRect,
  source: Element,
  target: FlightTarget,
): Promise<void> {
  if (!width || !height || typeof document === 'undefined' || prefersReducedMotion()) return;
  const copy = document.createElement('div');
  copy.className = 'tt-flight';
  copy.setAttribute('aria-hidden', 'true');
  copy.inert = true;
  Object.assign(copy.style, { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` });
  const picture = source.querySelector('img');
  copy.append((picture ?? source).cloneNode(true));
  for (const named of copy.querySelectorAll('[data-testid]')) named.removeAttribute('data-testid');
  document.body.append(copy);
  requestAnimationFrame(() => {
    copy.style.transform = `translate(${target.x - left}px, ${target.y - top}px) scale(${target.scale ?? SCALE})`;
    copy.style.opacity = '0';
  });
  await pause(FLIGHT_MS);
  copy.remove();
}
