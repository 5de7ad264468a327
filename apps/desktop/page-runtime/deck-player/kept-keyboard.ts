/**
 * Browsers keep the keys within a player that was pressed: nothing would turn the slides any more, least of all a presenter's remote
 * control. After a press the keyboard goes back to the slides. Whoever went into a player by key goes on using its keys.
 */
import { isVideoPlatformUrl } from '#shared/page/video-platforms.ts';

export function keepKeyboard(doc: Document): void {
  let tabbedAt = Number.NEGATIVE_INFINITY;
  addEventListener('keydown', ({ key }) => {
    if (key === 'Tab') tabbedAt = performance.now();
  });
  const isByKey = () => performance.now() - tabbedAt < BY_KEY_MS;

  let isWorkedByKey = false;
  doc.addEventListener('focusin', () => {
    isWorkedByKey = isByKey();
  });
  const takeBack = () => {
    const player = doc.activeElement;
    if (player instanceof HTMLMediaElement && !isWorkedByKey) player.blur();
  };
  // The press itself is never heard, only what it does.
  for (const done of PRESSED) doc.addEventListener(done, takeBack, true);
  doc.addEventListener('pointermove', ({ target, buttons }) => {
    if (!buttons && target !== doc.activeElement) takeBack();
  });

  addEventListener('blur', () => {
    const frame = doc.activeElement;
    if (frame instanceof HTMLIFrameElement && !isByKey() && isVideoPlatformUrl(frame.src))
      setTimeout(() => frame.blur());
  });
}

// A long film takes a while to get where it was sent.
const PRESSED = ['play', 'pause', 'seeking', 'seeked', 'volumechange', 'ratechange'];
const BY_KEY_MS = 500;
