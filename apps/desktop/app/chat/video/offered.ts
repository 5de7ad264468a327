// Whether films of slides, pages and pictures can be made here. Their doors stay closed until somebody answers that they can.
import { createStore } from '../../core/store.ts';
import { slidesVideoApi } from './slides-video-api.ts';

export const videoOffered = createStore(false);

let asked: Promise<void> | null = null;

/** Asks once in a window. Never fails. */
export function askForVideo(): Promise<void> {
  asked ??= slidesVideoApi.limits().then(
    (limits) => videoOffered.set(Number.isFinite(limits?.maxSeconds)),
    () => {},
  );
  return asked;
}
