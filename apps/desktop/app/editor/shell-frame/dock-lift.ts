// Lifts what floats at the foot of the editor above a dock, for as long as the dock is there.
import { type RefObject, useEffect } from 'react';
import { toastObstacles } from '../../core/kit/place/toast-lift.ts';

const DOCK_HEIGHT = '--lx-dock-h';

export function useDockLift(dock: RefObject<HTMLElement | null>, isDocked = true): void {
  useEffect(() => (isDocked && dock.current ? liftAbove(dock.current) : undefined), [dock, isDocked]);
}

/** Ends when the function that it answers is called. */
export function liftAbove(dock: HTMLElement): () => void {
  const root = document.documentElement;
  const style = document.createElement('style');
  style.setAttribute('data-lx-dock-lift', '');
  style.textContent = LIFT_CSS;
  document.head.append(style);
  const measure = () => {
    root.style.setProperty(DOCK_HEIGHT, `${Math.round(dock.getBoundingClientRect().height)}px`);
    setTimeout(() => toastObstacles.update((count) => count + 1), GLIDES_MS);
  };
  measure();
  const sizes = new ResizeObserver(measure);
  sizes.observe(dock);
  return () => {
    sizes.disconnect();
    root.style.removeProperty(DOCK_HEIGHT);
    style.remove();
  };
}

const FLOATING = ['preview-edit-pen-group', 'responses-pill', 'page-intel-chip', 'verify-reload-pill']
  .map((id) => `[data-testid="${id}"]`)
  .join(', ');

/** They stand there with motions of their own. */
const RESTING = '.tr-show > button, .wc-live, .pi-sheet, .pp-box, .pcb, .pcd, .pet-card, .ai-dock';

const GLIDES_MS = 280;

const LIFT_CSS = `
:is(${FLOATING}, ${RESTING}) { translate: 0 calc(-1 * var(${DOCK_HEIGHT}, 0px)); }
:is(${FLOATING}) { transition: translate ${GLIDES_MS}ms cubic-bezier(0.22, 1, 0.36, 1); }
@media (prefers-reduced-motion: reduce) { :is(${FLOATING}) { transition: none; } }`;
