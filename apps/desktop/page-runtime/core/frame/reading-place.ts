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

function readOn(place: ReadingPlace, known?: SeenParagraph, times = TIMES): void {
  if (isAtWork) return;
  const seen = known?.el.isConnected ? known : paragraphAt(place);
  const top = seen ? seen.el.getBoundingClientRect().top + scrollY - seen.top : place.y;
  __asInternal(() => scrollTo({ top, behavior: 'instant' }));
  const at = scrollY;
  // Whoever has scrolled meanwhile is left where they are.
  if (times > 1) setTimeout(() => scrollY === at && readOn(place, seen, times - 1), SETTLES_MS);
}

interface SeenParagraph {
  el: Element;
  /** Where it stood in the window. */
  top: number;
}

/** It may have moved, and others may say the same. A long sheet has a hundred thousand: they are read once. */
function paragraphAt({ y, inSight }: ReadingPlace): SeenParagraph | undefined {
  const all = [...document.querySelectorAll(PARAGRAPHS)];
  const texts = all.map(wordsOf);
  for (const { words, top } of inSight) {
    const farFrom = (el: Element) => Math.abs(el.getBoundingClientRect().top + scrollY - top - y);
    const same = all.filter((_, at) => texts[at] === words).map((el) => ({ el, top, far: farFrom(el) }));
    if (same.length) return same.reduce((best, each) => (each.far < best.far ? each : best));
  }
  return undefined;
}
