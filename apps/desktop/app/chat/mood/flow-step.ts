// Which step a build inside the conversation is at, read from the cards that it shows.

import { useEffect, useState } from 'react';

const ACTIVE = '[data-testid="chat-flow-slot"] [data-status="active"][data-kind]';

/** The kind of the active step; null while nothing is built. */
export function useFlowStep(isBuilding: boolean): string | null {
  const [step, setStep] = useState<string | null>(null);
  useEffect(() => {
    if (!isBuilding) return;
    const area = document.querySelector('[data-testid="chat-scroll"]') ?? document.body;
    const read = () => setStep([...area.querySelectorAll<HTMLElement>(ACTIVE)].at(-1)?.dataset.kind ?? null);
    let frame = 0;
    const watch = new MutationObserver(() => {
      frame ||= requestAnimationFrame(() => {
        frame = 0;
        read();
      });
    });
    watch.observe(area, { subtree: true, childList: true, attributeFilter: ['data-status', 'data-kind'] });
    read();
    return () => {
      watch.disconnect();
      cancelAnimationFrame(frame);
      setStep(null);
    };
  }, [isBuilding]);
  return step;
}
