/** Tells the shell when an AI edit has made an element too large for the box it stands in. */
import { postToHost } from '../frame/host-link.ts';
import { canvas } from '../neighbours/canvas.ts';

/** Looks once the text has been fitted into its box. What flows with the page has no box to overflow. */
export function reportOverflow(el: Element, sessionId: string): void {
  requestAnimationFrame(() =>
    requestAnimationFrame(async () => {
      await arrived(el);
      const box = el.isConnected ? canvas.coordinateOwnerFor(el) : null;
      if (box && overflows(box)) postToHost('apply-ai-edit:overflow', { sessionId });
    }),
  );
}

/** What is new may still move to its place, from outside the box. */
async function arrived(el: Element): Promise<void> {
  const moves = el.getAnimations().filter(({ effect }) => Number.isFinite(effect?.getComputedTiming().endTime));
  await Promise.allSettled(moves.map(({ finished }) => finished));
}

/** Half-pixels of text are no overflow. */
function overflows({ scrollHeight, clientHeight, scrollWidth, clientWidth }: Element): boolean {
  return clientHeight > 0 && (scrollHeight - clientHeight > 2 || scrollWidth - clientWidth > 2);
}
