// Brings a page to rest before it is printed or measured: pictures that wait to be scrolled to are loaded, formulas are
// set, and what the page shows only on a click is laid open. It changes the page in the export window, never the file.
import { firstPictureOf } from '../../page/dom/first-picture.ts';
import { PREVIEW_RELAY_ATTR } from '../../page/editor-marks.ts';
import type { PrintSettleArgs, SettleReport } from '../capture-routines.ts';
import { force } from './forced-style.ts';

const MOST_JUMPS = 200;
const JUMP_MS = 24;
const PICTURES_TAKE_MS = 5000;

const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Other pages within this one can have scripts, too. */
export function isStill(): boolean {
  return !hasScripts() && !document.querySelector('iframe, object, embed, [onload]');
}

/** From top to bottom in jumps, as a reader would, and back. */
export async function settleMedia(): Promise<void> {
  const page = document.scrollingElement ?? document.documentElement;
  for (const late of document.querySelectorAll('[loading="lazy"]')) late.removeAttribute('loading');
  const step = Math.max(innerHeight * 0.8, page.scrollHeight / MOST_JUMPS, 1);
  // A page without scripts of its own shows nothing new on the way.
  const most = hasScripts() ? MOST_JUMPS : 0;
  for (let top = 0, jump = 0; top < page.scrollHeight && jump < most; top += step, jump++) {
    scrollTo({ top, behavior: 'instant' });
    await pause(JUMP_MS);
  }
  scrollTo({ top: 0, left: 0, behavior: 'instant' });
  const waiting = [...document.images].filter((picture) => !picture.complete);
  const arrived = waiting.map(
    (picture) =>
      new Promise((resolve) => {
        picture.addEventListener('load', resolve, { once: true });
        picture.addEventListener('error', resolve, { once: true });
      }),
  );
  await Promise.race([Promise.all([...arrived, ...firstPictures()]), pause(PICTURES_TAKE_MS)]);
}

/** A film without a poster may have nothing to show yet when the page is drawn: it gets one. */
function firstPictures(): Promise<void>[] {
  const films = [...document.querySelectorAll<HTMLVideoElement>('video:not([poster])')];
  return films
    .filter(({ currentSrc }) => currentSrc)
    .map(async (film) => {
      film.poster = await firstPictureOf(film.currentSrc).catch(() => '');
    });
}

const hasScripts = () => [...document.scripts].some((script) => !script.hasAttribute(PREVIEW_RELAY_ATTR));

export async function fontsReady(): Promise<void> {
  await document.fonts.ready;
}

interface Typesetters {
  MathJax?: { startup?: { promise?: Promise<unknown> }; typesetPromise?: () => Promise<unknown> };
  renderMathInElement?: (element: Element, options: object) => void;
}

const DELIMITERS = [
  { left: '$$', right: '$$', display: true },
  { left: '\\[', right: '\\]', display: true },
  { left: '$', right: '$', display: false },
  { left: '\\(', right: '\\)', display: false },
];
const UNSET_TEX = /\$\$[\s\S]+?\$\$|\$[^$\n]+\$|\\\([\s\S]+?\\\)|\\\[[\s\S]+?\\\]/;

export async function settleMathInPage(): Promise<void> {
  const { MathJax, renderMathInElement } = globalThis as Typesetters;
  if (!document.body) return;
  const startUp = MathJax?.startup?.promise;
  if (startUp) {
    await Promise.resolve(startUp).catch(() => {});
    if (typeof MathJax.typesetPromise === 'function') {
      await Promise.resolve()
        .then(() => MathJax.typesetPromise!())
        .catch(() => {});
    }
  } else if (typeof renderMathInElement === 'function') {
    // biome-ignore lint/performance/useDomNodeTextContent: scripts and hidden words don't count
    const isSet = document.querySelector('.katex') && !UNSET_TEX.test(document.body.innerText);
    try {
      if (!isSet) renderMathInElement(document.body, { delimiters: DELIMITERS, throwOnError: false });
    } catch {}
  }
  await fontsReady();
}

export function settleForPrintInPage(args: PrintSettleArgs): SettleReport {
  if (!document.body) return {};
  freeForms();
  changeAtOnce();
  breakLongWords();
  return {
    stripped: strip(args.stripSelector),
    finished: finishAnimations(),
    expanded: expand(args.expandSelector) + showTabs(args.tabPanelSelector),
    unclipped: unclip(),
    unpinned: args.unpin ? unpin() : 0,
    forced: forceEntrances(),
  };
}

/** Otherwise what is measured right after a change is still as it was before. */
function changeAtOnce(): void {
  const still = '*, *::before, *::after { transition-property: none !important }';
  document.documentElement.append(Object.assign(document.createElement('style'), { textContent: still }));
}

/** A long address would stick out of the paper, or make everything on it small. */
function breakLongWords(): void {
  const broken = ':where(html) { overflow-wrap: break-word }';
  document.documentElement.append(Object.assign(document.createElement('style'), { textContent: broken }));
}

/** A form answers to the names of its fields before its own: one with a field "style" has no style. */
function freeForms(): void {
  for (const field of document.querySelectorAll('form [name], form [id]')) {
    const names = [field.getAttribute('name'), field.id];
    if (names.some((name) => name && name in HTMLFormElement.prototype)) field.setAttribute('form', '');
  }
}

function strip(selector: string): number {
  const unwanted = [...document.querySelectorAll(selector)];
  for (const element of unwanted) element.remove();
  return unwanted.length;
}

function finishAnimations(): number {
  let finished = 0;
  for (const animation of document.getAnimations()) {
    try {
      // One that never ends rests where its first round does.
      if (animation.effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY) animation.pause();
      else animation.finish();
      finished++;
    } catch {}
  }
  return finished;
}

/** What a button opens is named by it. */
function expand(selector: string): number {
  let expanded = 0;
  for (const closed of document.querySelectorAll(selector)) {
    if (closed instanceof HTMLDetailsElement) closed.open = true;
    else {
      const content = document.getElementById(closed.getAttribute('aria-controls') ?? '');
      if (!content?.textContent?.trim()) continue;
      closed.setAttribute('aria-expanded', 'true');
      content.removeAttribute('hidden');
      if (getComputedStyle(content).display === 'none') force(content, { display: 'block' });
      force(content, { height: 'auto', 'max-height': 'none', visibility: 'visible', opacity: '1' });
      // Some open a row of their grid instead.
      if (content.parentElement?.style) content.parentElement.style.gridTemplateRows = '';
    }
    expanded++;
  }
  return expanded;
}

function showTabs(selector: string): number {
  let shown = 0;
  for (const panel of document.querySelectorAll<HTMLElement>(selector)) {
    if (getComputedStyle(panel).display !== 'none') continue;
    panel.removeAttribute('hidden');
    if (getComputedStyle(panel).display === 'none') force(panel, { display: 'block' });
    force(panel, { visibility: 'visible', opacity: '1' });
    shown++;
  }
  return shown;
}

/** On paper nobody scrolls. What is only cut off, for its look, stays so. */
function unclip(): number {
  let unclipped = 0;
  for (const element of document.body.querySelectorAll<HTMLElement>('*')) {
    const isTall = element.scrollHeight > element.clientHeight + 1;
    const isWide = element.scrollWidth > element.clientWidth + 1;
    if (!isTall && !isWide) continue;
    if (element instanceof HTMLTextAreaElement) {
      force(element, { height: `${element.scrollHeight + 2}px` });
      unclipped++;
      continue;
    }
    const { overflowX, overflowY } = getComputedStyle(element);
    const scrolls = (overflow: string) => overflow === 'auto' || overflow === 'scroll';
    if (!scrolls(overflowY) && !scrolls(overflowX)) continue;
    if (isTall && scrolls(overflowY)) force(element, { height: 'auto', 'max-height': 'none' });
    if (isWide && scrolls(overflowX)) narrow(element);
    force(element, { overflow: 'visible' });
    openAround(element);
    unclipped++;
  }
  return unclipped;
}

/** What scrolls often lies in a frame that is as high as the window. */
function openAround(element: HTMLElement): void {
  for (let around = element.parentElement; around; around = around.parentElement) {
    const isShut =
      around.scrollHeight > around.clientHeight + 1 && getComputedStyle(around).overflowY !== 'visible';
    if (isShut) force(around, { height: 'auto', 'max-height': 'none', overflow: 'visible' });
  }
}

/** A row of cards goes on in the next line, and so does code. Anything else becomes smaller. */
function narrow(element: HTMLElement): void {
  const { display, flexDirection, whiteSpace } = getComputedStyle(element);
  if (display.endsWith('flex') && flexDirection.startsWith('row')) force(element, { 'flex-wrap': 'wrap' });
  if (display.endsWith('grid')) {
    const card = (element.firstElementChild as HTMLElement | null)?.offsetWidth ?? 0;
    const columns = `repeat(auto-fill, minmax(min(100%, ${card}px), 1fr))`;
    force(element, { 'grid-auto-flow': 'row', 'grid-template-columns': columns });
  }
  if (whiteSpace === 'pre') force(element, { 'white-space': 'pre-wrap', 'overflow-wrap': 'anywhere' });
  if (element.scrollWidth <= element.clientWidth + 1) return;
  const scale = element.clientWidth / element.scrollWidth;
  for (const child of element.children) (child as HTMLElement).style?.setProperty('zoom', scale.toFixed(3));
}

/** A bar that follows the reader would stand on every sheet, over the text. */
function unpin(): number {
  let unpinned = 0;
  for (const element of document.body.querySelectorAll<HTMLElement>('*')) {
    const { position } = getComputedStyle(element);
    if (position !== 'fixed' && position !== 'sticky') continue;
    const { width, height } = element.getBoundingClientRect();
    const isGround = position === 'fixed' && width >= innerWidth * 0.9 && height >= innerHeight * 0.9;
    if (isGround) force(element, { position: 'absolute' });
    // A round button leads nowhere on paper.
    else if (
      position === 'fixed' &&
      !element.textContent?.trim() &&
      !element.querySelector('img, canvas, video')
    )
      force(element, { display: 'none' });
    else force(element, { position: 'relative', inset: 'auto' });
    unpinned++;
  }
  return unpinned;
}

const ENTRANCE =
  /(?:^|[\s_-])(?:aos|reveal|fade|animat\w*|appear|entrance|enter|scroll|in-?view|slide-(?:in|up))/i;

/** What fades in when the reader comes by. Answers to a quiz and filtered rows are hidden in other ways, and stay so. */
function forceEntrances(): number {
  let forced = 0;
  for (const element of document.body.querySelectorAll<HTMLElement>('*')) {
    const { opacity, display } = getComputedStyle(element);
    if (Number(opacity) > 0.05 || display === 'none' || !isEntrance(element)) continue;
    force(element, { opacity: '1', transform: 'none' });
    forced++;
  }
  return forced;
}

/** What opens over the page on a press or under the pointer. */
const OPENED_OVER = '[aria-hidden="true"], [inert], [role="tooltip"], [role="dialog"], [role="menu"]';
const NAMED_SO = /tooltip|dropdown|popover|modal|menu/i;

function isEntrance(element: HTMLElement): boolean {
  const ownName = element.getAttribute('class') ?? '';
  if (element.closest(OPENED_OVER) || NAMED_SO.test(ownName) || liesUnderOther(element)) return false;
  const names = [...element.attributes].filter(({ name }) => name.startsWith('data-')).map(({ name }) => name);
  const isNamed = ENTRANCE.test(`${ownName} ${names.join(' ')}`);
  return isNamed && Boolean(element.textContent?.trim() || element.querySelector('img, svg, canvas, video'));
}

/** Pictures that take turns stand in one place, and one of them is shown. */
function liesUnderOther(element: HTMLElement): boolean {
  if (getComputedStyle(element).position !== 'absolute') return false;
  const box = element.getBoundingClientRect();
  return [...(element.parentElement?.children ?? [])].some((other) => {
    const { position, opacity, display } = getComputedStyle(other);
    if (other === element || position !== 'absolute' || display === 'none' || Number(opacity) <= 0.05)
      return false;
    const { left, right, top, bottom } = other.getBoundingClientRect();
    return left < box.right && right > box.left && top < box.bottom && bottom > box.top;
  });
}
