// Brings a filmed page to rest, and shows what it would keep back until somebody scrolls there.
import { firstPictureOf } from '../../../page/dom/first-picture.ts';
import { FIRST_PICTURE_PARAM, type SettleReport } from '../page-routines.ts';

const AFTERWARDS_MS = 250;

/**
 * This calls whatever setTimeout the page has at that moment. In a filmed page that is the one of
 * wrapClock, so once the clock is held a pause ends only while `advance` runs. Settling therefore
 * has to come before installDirectorInPage.
 */
const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

export async function settleInPage(mostMs: number): Promise<SettleReport> {
  const late = [...document.images].filter(({ loading }) => loading === 'lazy');
  // Nobody scrolls here, so a lazy picture far down would stay incomplete and use up the whole
  // wait below.
  for (const picture of late) picture.loading = 'eager';
  const waiting = [...document.images].filter(({ complete }) => !complete);
  // A broken picture or film is caught by itself; otherwise one rejection would make the race
  // below fail, and no report would come.
  const all = Promise.all([
    document.fonts.ready,
    ...waiting.map((picture) => picture.decode().catch(() => {})),
    ...[...document.querySelectorAll('video')].map((film) => standStill(film).catch(() => {})),
  ]);
  // The loser of the race isn't stopped: after a timeout, pictures may still arrive during the
  // pause that follows.
  const timedOut = await Promise.race([all.then(() => false), pause(mostMs).then(() => true)]);
  await pause(AFTERWARDS_MS);
  // A picture that failed to load is `complete` as well; only its width of 0 tells it from one
  // that is there.
  const unloaded = [...document.images].filter(({ complete, naturalWidth }) => !complete || !naturalWidth);
  return { lazy: late.length, unloaded: unloaded.length, timedOut };
}

/** Without a poster, a film shows its first picture. */
async function standStill(film: HTMLVideoElement): Promise<void> {
  film.controls = false;
  const written = film.getAttribute('src') || film.querySelector('source')?.getAttribute('src');
  if (film.poster || !written) return;
  const address = new URL(written, document.baseURI);
  // A data or blob address has no query of its own to extend, so only http and https get the
  // parameter.
  if (/^http/.test(address.protocol)) address.searchParams.set(FIRST_PICTURE_PARAM, '');
  film.poster = await firstPictureOf(address.href);
}

const KEPT_BACK = '[hidden], [aria-hidden="true"], template, noscript, [data-lumivex-chrome]';
const PICTURES = 'img, svg, picture, video, canvas';

export function revealInPage(): number {
  const hidden = [...document.body.querySelectorAll<HTMLElement>('*')].filter((element) => {
    const { opacity, display, visibility, position } = getComputedStyle(element);
    if (Number(opacity) > 0.01 || display === 'none' || visibility === 'hidden') return false;
    if (/^(?:absolute|fixed)$/.test(position) || element.closest(KEPT_BACK)) return false;
    return Boolean(element.textContent?.trim() || element.querySelector(PICTURES));
  });
  for (const element of hidden) {
    // An inline style with `important` outranks the page's own rules and its animations. Without
    // `transition: none`, the new opacity could fade in instead of applying at once.
    const force = (name: string, value: string) => element.style.setProperty(name, value, 'important');
    if (getComputedStyle(element).transform !== 'none') force('transform', 'none');
    force('transition', 'none');
    force('animation', 'none');
    force('opacity', '1');
  }
  return hidden.length;
}
