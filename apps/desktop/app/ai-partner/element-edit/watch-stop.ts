// How a run hears that the person has stopped it, from its start until its end.
import { STOP_AI_EVENT } from '../../core/window-events.ts';

export interface StopWatch {
  readonly requested: boolean;
  /** Called once, and at once when the stop has come already. It replaces the one given before. */
  onStop(stop: () => void): void;
  /** Stops this run alone. */
  request(): void;
  /** From now on a stop does nothing to the run. */
  dispose(): void;
}

export function watchStop(target: EventTarget = window): StopWatch {
  let requested = false;
  let isOver = false;
  let registered: (() => void) | null = null;
  const dispose = () => {
    isOver = true;
    registered = null;
    target.removeEventListener(STOP_AI_EVENT, request);
  };
  const request = () => {
    if (isOver) return;
    requested = true;
    const stop = registered;
    dispose();
    stop?.();
  };
  target.addEventListener(STOP_AI_EVENT, request);
  return {
    get requested() {
      return requested;
    },
    onStop(stop) {
      if (requested) stop();
      else registered = stop;
    },
    request,
    dispose,
  };
}
