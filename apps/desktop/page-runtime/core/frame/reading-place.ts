/**
 * Where somebody reads in a page that they can write in. The shell hears it whenever they rest, and brings them back
 * there when the page has been loaded anew: a phone drops pages that nobody looks at.
 */
import type { ReadingPlace } from '#shared/frame/frame-channels.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { onHostMessage, postToHost } from './host-link.ts';
import { __asInternal, elementOf, isOverlayElement } from './runtime-chrome.ts';

export function installReadingPlace(): void {
  let resting: ReturnType<typeof setTimeout> | undefined;
  addEventListener(
    'scroll',
    () => {
      clearTimeout(resting);
      resting = setTimeout(() => postToHost('page:reading-at', readingPlace()), RESTS_AFTER_MS);
    },
    { passive: true },
  );
  for (const name of ['pointerdown', 'wheel', 'keydown', 'input'])
    addEventListener(name, () => (isAtWork = true), { capture: true, once: true, passive: true });
  onHostMessage('page:read-on', (place) => readOn(place));
}

/** The person has begun to do something in the page: it stays where they are. */
let isAtWork = false;

const RESTS_AFTER_MS = 300;
const PARAGRAPHS = 'h1, h2, h3, h4, h5, h6, p, li, td, pre, figcaption';
/** Parts of the window's height at which is looked for a paragraph. */
const LOOKS = [0.2, 0.4, 0.6, 0.8];
/** Typefaces, pictures and the ends of pages that come later move what stands below them. */
const SETTLES_MS = 400;
const TIMES = 4;

function readingPlace(): ReadingPlace {
  const found = LOOKS.map((part) =>
    elementOf(document.elementFromPoint(innerWidth / 2, innerHeight * part))?.closest(PARAGRAPHS),
  );
  const inSight = [...new Set(found)].flatMap((el) =>
    el && !isOverlayElement(el) && wordsOf(el)
      ? [{ words: wordsOf(el), top: el.getBoundingClientRect().top }]
      : [],
  );
  return { y: scrollY, inSight };
}

function wordsOf(el: Element): string {
  return (oneLine(el.textContent ?? '') ?? '').slice(0, 200);
}

function readOn(place: ReadingPlace, times = TIMES): void {
  if (isAtWork) return;
  const top = placeNow(place);
  __asInternal(() => scrollTo({ top, behavior: 'instant' }));
  const at = scrollY;
  // Whoever has scrolled meanwhile is left where they are.
  if (times > 1) setTimeout(() => scrollY === at && readOn(place, times - 1), SETTLES_MS);
}

/** The paragraph may have moved, and others may say the same. */
function placeNow({ y, inSight }: ReadingPlace): number {
  const all = [...document.querySelectorAll(PARAGRAPHS)];
  for (const { words, top } of inSight) {
    const tops = all
      .filter((el) => wordsOf(el) === words)
      .map((el) => el.getBoundingClientRect().top + scrollY - top);
    if (tops.length)
      return tops.reduce((best, each) => (Math.abs(each - y) < Math.abs(best - y) ? each : best));
  }
  return y;
}
