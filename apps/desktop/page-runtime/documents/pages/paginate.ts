/**
 * Shows a paged document in pages. That is a view: nothing of it is posted, undone or saved. A tab is laid out again only
 * when its layout key says that its pages may end elsewhere; while the person types, `follow-writing` looks after them.
 */
import {
  COL_SPLIT_ATTR,
  COLUMNS_ATTR,
  DOC_ATTR,
  DOC_MODE_ATTR,
  DOC_TAB_ATTR,
  FLOWS_ATTR,
  FOOTER_ROOM_ATTR,
  HEADER_ROOM_ATTR,
  PAGE_COUNT_ATTR,
} from '#shared/documents/document-markup.ts';
import { __EDITOR_MODE_DETECT__, __IS_TOUCH, docShellOn } from '../../core/frame/frame-state.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { viewUiZoom } from '../../core/input/view-zoom.ts';
import { provideDocuments } from '../../core/neighbours/documents.ts';
import { pageLayoutKey, sheetKey } from '../../editing/document-tools/page-layout-key.ts';
import { paintWatermarks } from '../../editing/document-tools/watermarks.ts';
import { paintLineNumbers } from '../margins/line-numbers.ts';
import { scheduleRuler } from '../margins/ruler.ts';
import { fillPageOfFields } from '../references/fields.ts';
import { asView, followWriting, lookAtChanges, watchText } from './follow-writing.ts';
import { installGapKeys } from './gap-keys.ts';
import { installJoins } from './join-for-edits.ts';
import { easeLongTexts, easePages, installLongTexts, wakeText } from './long-text.ts';
import { installGapLook, PAGE_GAP } from './page-gaps.ts';
import { makeRoomForHeads } from './running-heads.ts';
import {
  clearPagination,
  finishTab,
  followTab,
  isLaidOut,
  isLaidOutForNow,
  isWrongSeen,
  learnLines,
  paginateTab,
  repeatHeadsOf,
  updateTab,
} from './tab-layout.ts';

/** A page is wider than the screen there, and each line would have to be pushed aside, unless it is made smaller. */
function isOnPhone(): boolean {
  return __IS_TOUCH && innerWidth / viewUiZoom() <= PHONE_PX && innerWidth <= NARROW_PX;
}

const PHONE_PX = 560;
/** Up to here, the stylesheet of documents has the text run from edge to edge. */
const NARROW_PX = 720;

/** Lays out the shown tabs of a paged document, and clears those of any other. */
export function paginateDocument(): void {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn) return;
  const root = document.querySelector<HTMLElement>(`[${DOC_ATTR}]`);
  if (!root) return;
  const tabs = [...root.querySelectorAll<HTMLElement>(`[${DOC_TAB_ATTR}]`)];
  const isPaged = root.getAttribute(DOC_MODE_ATTR) === 'paged';
  const flows = isPaged && isOnPhone();
  for (const tab of tabs) tab.toggleAttribute(FLOWS_ATTR, flows);
  if (!isPaged || flows) {
    easeLongTexts(tabs);
    for (const tab of tabs) {
      clearTab(tab);
      asView(() => {
        for (const name of [HEADER_ROOM_ATTR, FOOTER_ROOM_ATTR]) tab.removeAttribute(name);
      });
    }
    paintWatermarksOf(tabs);
    paintLineNumbersOf(tabs);
    return;
  }
  // Text that others have changed is followed as that of the person, for much less.
  lookAtChanges();
  const laidOut = tabs.filter((tab) => {
    if (!isShown(tab)) {
      hideTab(tab);
      return false;
    }
    asView(() => makeRoomForHeads(tab));
    if (isFollowed(tab)) return undrawn.has(tab);
    wakeText(tab);
    const key = keyOf(tab);
    if (key !== null && key === pageKeys.get(tab) && isLaidOut(tab)) return false;
    if (!isLaidOut(tab) || justLaidOut.get(tab) !== placeOf(tab)) asView(() => paginateTab(tab, root));
    watchText(tab);
    easePages(tab, (hasTime) => learnLines(tab, hasTime));
    const now = keyOf(tab);
    if (now === null) pageKeys.delete(tab);
    else pageKeys.set(tab, now);
    sheetKeys.set(tab, tab.querySelector(`[${COLUMNS_ATTR}]`) ? '' : sheetKey(tab));
    return true;
  });
  if (laidOut.length) pagesMoved(tabs);
}

/** The same for whoever tells where things stand: the pages far below the window are right at once, too. */
export function paginateToTheEnd(): void {
  paginateDocument();
  if (!tabsForNow().length) return;
  lookAtChanges();
  follow(finishTab);
}

export function installPagination(): void {
  installGapLook();
  installGapKeys();
  installJoins();
  installLongTexts();
  provideDocuments({ schedulePagination });
  followWriting({
    schedule: schedulePagination,
    changed: layOutAgain,
    headChanged(tab) {
      let isHigher = false;
      asView(() => {
        repeatHeadsOf(tab);
        isHigher = isLaidOut(tab) && makeRoomForHeads(tab);
      });
      if (isHigher) schedulePagination();
    },
  });
  const notePress = () => {
    pressedAt = performance.now();
  };
  addEventListener('keydown', notePress, true);
  // The browser ends the pages of a print itself.
  addEventListener('beforeprint', () => {
    for (const tab of document.querySelectorAll<HTMLElement>(`[${DOC_TAB_ATTR}]`))
      (isShown(tab) ? clearTab : hideTab)(tab);
  });
  addEventListener('afterprint', schedulePagination);
  // A phone that is turned may have room for pages.
  addEventListener('resize', () => {
    const tab = document.querySelector(`[${DOC_MODE_ATTR}="paged"] [${DOC_TAB_ATTR}]`);
    if (tab && tab.hasAttribute(FLOWS_ATTR) !== isOnPhone()) schedulePagination();
  });
}

/** In the next picture, however often it is called before. */
export function schedulePagination(): void {
  if (scheduled) return;
  scheduled = requestAnimationFrame(() => {
    scheduled = 0;
    paginateDocument();
  });
}

/** While somebody writes. The layout key is left for the next run: it takes longer than the rest. */
function layOutAgain(changed: ReadonlyMap<HTMLElement, ReadonlySet<Node>>): void {
  const root = document.querySelector<HTMLElement>(`[${DOC_ATTR}]`);
  if (!docShellOn || isOnPhone() || root?.getAttribute(DOC_MODE_ATTR) !== 'paged') return;
  let hasMoved = false;
  for (const [tab, nodes] of changed) {
    if (!isShown(tab)) continue;
    let isMoved = false;
    asView(() => {
      isMoved = updateTab(tab, nodes);
    });
    hasMoved ||= isMoved;
    watchText(tab);
    pageKeys.delete(tab);
    undrawn.add(tab);
    if (isLaidOutForNow(tab)) finishLater();
    else if (isMoved) noteLaidOut(tab);
  }
  if (hasMoved) pagesMoved([...root.querySelectorAll<HTMLElement>(`[${DOC_TAB_ATTR}]`)]);
}

/** After a print, for one, the pages are asked for once more before the same picture. */
function noteLaidOut(tab: HTMLElement): void {
  if (!justLaidOut.size) setTimeout(() => justLaidOut.clear());
  justLaidOut.set(tab, placeOf(tab));
}

const justLaidOut = new Map<HTMLElement, string>();

/** What else can have pages end elsewhere shows in these. */
function placeOf(tab: HTMLElement): string {
  const { padding, minHeight } = getComputedStyle(tab);
  return [padding, minHeight, tab.offsetWidth, tab.offsetHeight].join();
}

/** The pages below the writing follow in a pause, or before the person gets there. */
function finishLater(): void {
  const from = scrollY;
  waiting?.abort();
  waiting = new AbortController();
  const { signal } = waiting;
  const wait = () => {
    clearTimeout(finishing);
    finishing = setTimeout(finishSlice, PAUSE_MS);
  };
  // Behind what was written just now, which may have scrolled the page by itself.
  const look = () => {
    cancelAnimationFrame(looking);
    looking = requestAnimationFrame(() => {
      if (signal.aborted) return;
      lookAtChanges();
      if (!tabsForNow().some(isWrongSeen)) return;
      follow(Math.abs(scrollY - from) > innerHeight ? finishTab : followTab);
    });
  };
  addEventListener('keydown', wait, { signal, capture: true });
  addEventListener('scroll', look, { signal, passive: true });
  wait();
}

/** Some pages at a time, so that a key or a press that comes meanwhile has its turn: a key has the others wait again. */
function finishSlice(): void {
  const turn = finishing;
  lookAtChanges();
  // They have had the pages wait for another pause.
  if (finishing !== turn) return;
  const began = performance.now();
  // Nobody is waiting for a letter when it was a picture that has moved the text.
  const isCalm = began - pressedAt > CALM_MS;
  const isDone = follow((tab) => finishTab(tab, isCalm ? undefined : atOnce), false);
  if (isDone && isCalm) return;
  const took = performance.now() - began;
  atOnce = Math.round(Math.min(MOST_AT_ONCE, Math.max(FEWEST_AT_ONCE, (atOnce * SLICE_MS) / took)));
  if (!isDone) finishing = setTimeout(finishSlice);
}

/** Answers whether all pages are right now. What depends on them is drawn anew then, or at once. */
function follow(layOut: (tab: HTMLElement) => boolean, isSeen = true): boolean {
  const tabs = tabsForNow();
  for (const tab of tabs) {
    asView(() => layOut(tab));
    watchText(tab);
  }
  const isDone = !tabs.some(isLaidOutForNow);
  if (isDone) {
    clearTimeout(finishing);
    waiting?.abort();
  }
  if (tabs.length && (isSeen || isDone))
    pagesMoved([...document.querySelectorAll<HTMLElement>(`[${DOC_TAB_ATTR}]`)]);
  return isDone;
}

function tabsForNow(): HTMLElement[] {
  const tabs = [...document.querySelectorAll<HTMLElement>(`[${DOC_TAB_ATTR}]`)];
  return tabs.filter((tab) => isLaidOutForNow(tab) && isShown(tab));
}

/** By then, what was typed is an undo step. In a book they take seconds, which nobody has between two sentences. */
const PAUSE_MS = 2000;
/** So many pages, as took about so long the last time. Each time, the browser goes through the whole text besides. */
let atOnce = 16;
const SLICE_MS = 12;
const FEWEST_AT_ONCE = 8;
/** When a key was pressed last. */
let pressedAt = Number.NEGATIVE_INFINITY;
const CALM_MS = 10_000;
const MOST_AT_ONCE = 32;
let finishing: ReturnType<typeof setTimeout> | undefined;
let looking = 0;
let waiting: AbortController | undefined;

function clearTab(tab: HTMLElement): void {
  hideTab(tab);
  if (tab.hasAttribute(PAGE_COUNT_ATTR)) asView(() => tab.removeAttribute(PAGE_COUNT_ATTR));
}

/** Its pages are still counted: those of the tabs behind it go on from them. */
function hideTab(tab: HTMLElement): void {
  if (isLaidOut(tab) || tab.querySelector(`[${COL_SPLIT_ATTR}]`)) asView(() => clearPagination(tab));
  pageKeys.delete(tab);
}

function isShown(tab: Element): boolean {
  return getComputedStyle(tab).display !== 'none';
}

/** Draws again what depends on where pages end. */
function pagesMoved(tabs: readonly HTMLElement[]): void {
  undrawn.clear();
  fillPageOfFields();
  paintWatermarksOf(tabs);
  scheduleRuler();
  paintLineNumbersOf(tabs);
}

/** Whether nothing but text has changed since the tab was laid out, and its pages have followed. */
function isFollowed(tab: HTMLElement): boolean {
  return !pageKeys.has(tab) && !justLaidOut.has(tab) && isLaidOut(tab) && sheetKeys.get(tab) === sheetKey(tab);
}

/** Lines have come or gone there since. */
const undrawn = new Set<Element>();

const pageKeys = new WeakMap<Element, string>();
/** Empty for one with columns. */
const sheetKeys = new WeakMap<Element, string>();

let scheduled = 0;

function keyOf(tab: HTMLElement): string | null {
  return pageLayoutKey(tab, isOverlayElement, COL_SPLIT_ATTR);
}

function paintWatermarksOf(tabs: readonly HTMLElement[]): void {
  for (const tab of tabs) {
    try {
      paintWatermarks(tab, PAGE_GAP);
    } catch {
      // The text is laid out all the same.
    }
  }
}

function paintLineNumbersOf(tabs: readonly HTMLElement[]): void {
  try {
    for (const tab of tabs) paintLineNumbers(tab, PAGE_GAP);
  } catch (error) {
    console.warn('[line-numbers] not drawn', String(error).slice(0, 160));
  }
}
