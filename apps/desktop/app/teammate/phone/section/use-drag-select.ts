// Joins the gesture of picking photos to a list of tiles. Each tile says which it is by `data-photo`.
import { type RefObject, useEffect, useRef } from 'react';
import { type GestureContext, type GestureEffect, type GestureEvent, IDLE, step } from './drag-select.ts';

const HOLD_MS = 420;

/** `apply` gets every effect that isn't about the touch itself. */
export function useDragSelect(
  list: RefObject<HTMLElement | null>,
  context: GestureContext,
  apply: (effect: Exclude<GestureEffect, { do: 'swallow-click' | 'hold-scroll' }>) => void,
): void {
  const latest = useRef({ context, apply });
  latest.current = { context, apply };
  useEffect(() => {
    const element = list.current!;
    let gesture = IDLE;
    let holding: ReturnType<typeof setTimeout> | undefined;
    let swallows = false;
    const leaving = new AbortController();

    const happen = (event: GestureEvent): void => {
      const { g, fx } = step(gesture, event, latest.current.context);
      gesture = g;
      if (g.k !== 'press') clearTimeout(holding);
      for (const effect of fx) {
        if (effect.do === 'swallow-click') swallows = true;
        else if (effect.do !== 'hold-scroll') latest.current.apply(effect);
      }
    };
    const tileAt = ({ clientX, clientY }: PointerEvent): { id?: string; x: number; y: number } => {
      const tile = document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>('[data-photo]');
      const id = tile && element.contains(tile) ? tile.dataset.photo : undefined;
      return { x: clientX, y: clientY, ...(id !== undefined && { id }) };
    };
    const { signal } = leaving;
    element.addEventListener(
      'pointerdown',
      (event) => {
        if (event.button !== 0 || !event.isPrimary) return;
        swallows = false;
        happen({ type: 'down', ...tileAt(event) });
        clearTimeout(holding);
        holding = setTimeout(() => happen({ type: 'hold' }), HOLD_MS);
      },
      { signal },
    );
    const onMove = (event: PointerEvent): void => {
      if (event.isPrimary && gesture.k !== 'idle') happen({ type: 'move', ...tileAt(event) });
    };
    window.addEventListener('pointermove', onMove, { signal });
    const end = (type: 'up' | 'cancel') => (event: PointerEvent) => event.isPrimary && happen({ type });
    window.addEventListener('pointerup', end('up'), { signal });
    window.addEventListener('pointercancel', end('cancel'), { signal });
    // The browser would scroll, and take the finger away.
    const holdScroll = (event: TouchEvent): void => {
      if (gesture.k === 'run' && event.cancelable) event.preventDefault();
    };
    element.addEventListener('touchmove', holdScroll, { passive: false, signal });
    element.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
    element.addEventListener(
      'click',
      (event) => {
        // A key's click follows no touch.
        if (!swallows || event.detail === 0) return;
        swallows = false;
        event.preventDefault();
        event.stopPropagation();
      },
      { capture: true, signal },
    );
    return () => {
      clearTimeout(holding);
      leaving.abort();
    };
  }, [list]);
}
