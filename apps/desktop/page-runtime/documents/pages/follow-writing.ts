/**
 * Keeps the pages right while their text changes, whoever changes it. Nearly every letter leaves all heights as they
 * were, and then costs no more than a look at the height of the tab. Whatever moves text is laid out again before the
 * next picture.
 */
import {
  COL_SPLIT_ATTR,
  COLUMNS_ATTR,
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  DOC_MODE_ATTR,
  DOC_TAB_ATTR,
  FIRST_PAGE_DIFFERENT_ATTR,
  PAGE_MARGIN_ATTR,
  PAGE_NUMBER_FORMAT_ATTR,
  PAGE_NUMBERING_ATTR,
  PAGE_ORIENTATION_ATTR,
  PAGE_SIZE_ATTR,
} from '#shared/documents/document-markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { onAttributesChanged, whenParsed } from '../../core/hygiene/page-watch.ts';
import { typing } from '../../editing/session/live-typing.ts';
import { besideTyping } from '../../editing/session/text-session.ts';
import { keepChangedAwake } from './long-text.ts';
import { noteColumns } from './table-columns.ts';

export interface PageRuns {
  /** Lays out tabs whose text changed inside these nodes. Without any, nobody knows where. */
  changed(tabs: ReadonlyMap<HTMLElement, ReadonlySet<Node>>): void;
  /** What stands on several pages changed a moment ago: the words in the head of a table, the header or the footer. */
  headChanged(tab: HTMLElement): void;
  /** The settings of the document changed. */
  schedule(): void;
}

export function followWriting(given: PageRuns): void {
  runs = given;
  addEventListener('compositionstart', () => {
    isComposing = true;
  });
  addEventListener('compositionend', () => {
    isComposing = false;
    if (asked.size) askSoon();
  });
  whenParsed(() => onAttributesChanged(SETTINGS, given.schedule));
  // A picture there moves no text by itself.
  const heard = ({ target }: Event) => {
    const tab = target instanceof Element && target.closest(HEADS)?.closest<HTMLElement>(`[${DOC_TAB_ATTR}]`);
    if (tab) noteHead(tab);
  };
  addEventListener('load', heard, true);
}

/** Watches a tab that has just been laid out. */
export function watchText(tab: HTMLElement): void {
  if (!shapes.has(tab)) {
    texts.observe(tab, { subtree: true, childList: true, characterData: true });
    boxes.observe(tab);
    newPictures(tab);
  }
  const isParted = tab.querySelector(`[${COL_SPLIT_ATTR}]`) !== null;
  parted.set(tab, isParted ? [...tab.querySelectorAll(`[${COLUMNS_ATTR}]`)] : []);
  shapes.set(tab, shapeOf(tab));
  noteColumns(tab.querySelectorAll('table'));
}

/** What has changed since the last picture is looked at now, for whoever lays out pages before the next one. */
export function lookAtChanges(): void {
  noteTexts(texts.takeRecords());
  if (!frame) return;
  cancelAnimationFrame(frame);
  answer();
}

/** Runs a change of the layout. It is no edit, and an edit that is under way must not take it for one. */
export function asView(run: () => void): void {
  const movesText = document.querySelector(`[${COLUMNS_ATTR}], [${COL_SPLIT_ATTR}]`) !== null;
  if (movesText) besideTyping(run);
  else if (typing) typing.draw(run);
  else run();
  texts.takeRecords();
}

const SETTINGS = [
  DOC_MODE_ATTR,
  PAGE_SIZE_ATTR,
  PAGE_ORIENTATION_ATTR,
  PAGE_MARGIN_ATTR,
  PAGE_NUMBERING_ATTR,
  PAGE_NUMBER_FORMAT_ATTR,
  FIRST_PAGE_DIFFERENT_ATTR,
];

let runs: PageRuns | null = null;
let isComposing = false;
let frame = 0;
/** Tabs that may have changed: where, with what has gone, and whether blocks came or went there. */
const asked = new Map<HTMLElement, { nodes: Set<Node>; hasMoved: boolean }>();
const shapes = new WeakMap<HTMLElement, string>();
/** The column sections of tabs in which some are parted. */
const parted = new WeakMap<HTMLElement, Element[]>();

const texts = new MutationObserver(noteTexts);

function noteTexts(records: readonly MutationRecord[]): void {
  for (const { type, target, addedNodes, removedNodes } of records) {
    if (isOverlayElement(target)) continue;
    const tab = elementOf(target)?.closest<HTMLElement>(`[${DOC_TAB_ATTR}]`);
    const isAuthored = (node: Node) => !(node instanceof Element && node.hasAttribute(OVERLAY_ATTR));
    const hasMoved =
      type === 'childList' &&
      !elementOf(target)?.closest(LINES) &&
      [...addedNodes, ...removedNodes].some(isAuthored);
    if (tab && elementOf(target)?.closest(HEADS)) noteHead(tab);
    if (tab) ask(tab, hasMoved, target, ...addedNodes, ...removedNodes);
  }
}

/** A head may stand on hundreds of pages: they show the word once it is written, and not each of its letters. */
function noteHead(tab: HTMLElement): void {
  withNewHeads.add(tab);
  clearTimeout(showingHeads);
  showingHeads = setTimeout(() => {
    const tabs = [...withNewHeads].filter(({ isConnected }) => isConnected);
    withNewHeads.clear();
    for (const each of tabs) runs?.headChanged(each);
  }, HEADS_MS);
}

const HEADS = `thead, [${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`;
const HEADS_MS = 400;
const withNewHeads = new Set<HTMLElement>();
let showingHeads: ReturnType<typeof setTimeout> | undefined;

/** What changes in these is told by their height. */
const LINES = 'p, h1, h2, h3, h4, h5, h6, pre';

/**
 * The height of a tab. A parted column section keeps its own, whatever is written in it: there, it is the place of the last
 * block that tells.
 */
function shapeOf(tab: HTMLElement): string {
  const ends = (parted.get(tab) ?? []).map((part) => {
    const box = part.getBoundingClientRect();
    const last = part.lastElementChild?.getBoundingClientRect();
    return last ? `${Math.round(last.right - box.left)} ${Math.round(last.bottom - box.top)}` : '';
  });
  return [tab.offsetHeight, ...ends].join();
}

/** Pictures and fonts that have loaded, and styles. */
const boxes = new ResizeObserver((entries) => {
  for (const { target } of entries) ask(target as HTMLElement, false);
});

/** The pictures that have come to their size since this was asked. Nothing else tells where they have moved the text. */
function newPictures(tab: Element): HTMLImageElement[] {
  const come = [...tab.getElementsByTagName('img')].filter((img) => img.naturalHeight > 0 && !sized.has(img));
  for (const img of come) sized.add(img);
  return come;
}

const sized = new WeakSet<HTMLImageElement>();

function ask(tab: HTMLElement, hasMoved: boolean, ...nodes: Node[]): void {
  const known = asked.get(tab) ?? { nodes: new Set(), hasMoved: false };
  for (const node of nodes) known.nodes.add(node);
  asked.set(tab, { ...known, hasMoved: hasMoved || known.hasMoved });
  askSoon();
}

function askSoon(): void {
  if (!frame) frame = requestAnimationFrame(answer);
}

function answer(): void {
  frame = 0;
  // An input method loses its word when the word is moved.
  if (isComposing && document.querySelector(`[${COL_SPLIT_ATTR}]`)) return;
  for (const [tab, { nodes }] of asked) keepChangedAwake(tab, nodes);
  const changed = [...asked].filter(
    ([tab, { hasMoved }]) => tab.isConnected && (hasMoved || shapeOf(tab) !== shapes.get(tab)),
  );
  for (const [tab, { nodes }] of changed) for (const picture of newPictures(tab)) nodes.add(picture);
  const moved = new Set(changed.map(([tab]) => tab));
  // With all heights as they were, a letter may still have moved the columns a little.
  for (const [tab, { nodes }] of asked) if (!moved.has(tab)) noteColumns(tablesAt(nodes));
  asked.clear();
  if (changed.length) runs?.changed(new Map(changed.map(([tab, { nodes }]) => [tab, nodes])));
}

function tablesAt(nodes: ReadonlySet<Node>): Set<HTMLTableElement> {
  return new Set([...nodes].flatMap((node) => elementOf(node)?.closest('table') ?? []));
}
