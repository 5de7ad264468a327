// A video that the person has just had made starts by itself, once its player is ready.
import { createLogger } from '../core/log/logger.ts';

export const AUTOPLAY_WINDOW_MS = 15_000;

const log = createLogger('motion');
let disarm = (): void => {};

/** The next player that is ready within this time plays. One request is armed at a time. */
export function requestExplainerAutoplay(windowMs = AUTOPLAY_WINDOW_MS): void {
  disarm();
  const hear = ({ data, source }: MessageEvent) => {
    if (data?.source !== 'lx-motion' || data.type !== 'ready' || !source) return;
    disarm();
    try {
      source.postMessage({ source: 'lx-motion-host', type: 'play' }, { targetOrigin: '*' });
      log.debug('[motion-autoplay] asked the player to play');
    } catch {
      log.warn('[motion-autoplay] could not reach the player');
    }
  };
  const timer = setTimeout(() => disarm(), windowMs);
  window.addEventListener('message', hear);
  disarm = () => {
    clearTimeout(timer);
    window.removeEventListener('message', hear);
  };
}
