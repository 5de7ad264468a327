/** Shows which element each collaborator is on: a ring in the person's colour, and a flag with the name. */
import type { HostToFrame } from '#shared/frame/frame-channels.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { chromeElement, chromeStyle } from '../frame/runtime-chrome.ts';
import { isPointOnText } from '../hover/words-at-point.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';

export type RemoteCursor = HostToFrame['collab:cursors'][0][number];

/** On a ringed element, with the token of its colour. */
export const REMOTE_CURSOR_ATTR = 'data-lxp-remote-cursor';

interface RemoteFlag {
  element: Element;
  flag: HTMLElement;
  cursor: RemoteCursor;
}

/** The flags that are shown, each with the element that it belongs to. */
export let __lxRemoteFlags: RemoteFlag[] = [];

export function installRemoteCursors(): void {
  onHostMessage('collab:cursors', paintRemoteCursors);
  let due = 0;
  let hasNewElements = false;
  // A letter that is typed is heard of more than once.
  const follow = () => {
    cancelAnimationFrame(due);
    if (latest.length) due = requestAnimationFrame(place);
  };
  const place = () => {
    if (hasNewElements && isSomebodyFound()) paintRemoteCursors(latest);
    else positionRemoteFlags();
    hasNewElements = false;
  };
  changes?.disconnect();
  changes = new MutationObserver((records) => {
    hasNewElements ||= records.some(({ addedNodes }) => addedNodes.length > 0);
    follow();
  });
  sizes?.disconnect();
  sizes = new ResizeObserver(follow);
  addEventListener('resize', follow, { passive: true });
  document.addEventListener('scroll', follow, { capture: true, passive: true });
  document.addEventListener('input', follow, { capture: true, passive: true });
}

let latest: readonly RemoteCursor[] = [];
/** Those whose element isn't there: whoever begins a line is on it before it has come here. */
let awaited: RemoteCursor[] = [];

/** What others write moves the elements, too, or takes them away. Watches only while there is somebody. */
let changes: MutationObserver | null = null;
/** The same for a slide or tab that goes out of sight with what is in it. */
let sizes: ResizeObserver | null = null;

/** Shows these cursors and no others. */
export function paintRemoteCursors(cursors: readonly RemoteCursor[]): void {
  changes?.disconnect();
  sizes?.disconnect();
  clearRings();
  latest = Array.isArray(cursors) ? cursors : [];
  const before = __lxRemoteFlags;
  __lxRemoteFlags = [];
  awaited = [];
  if (latest.length) ensureRemoteCursorStyle();
  for (const cursor of latest) {
    const element = elementAt(cursor);
    if (!element && cursor.elementId) awaited.push(cursor);
    if (!element || textEditing.isCaretTextHost(element) || element.matches(WHOLE_SHEET)) continue;
    ringElement(element, safeColour(cursor.color), 'true');
    // A new flag fades in: those of people who have stayed where they were would blink whenever somebody moves.
    const at = before.findIndex((shown) => shown.element === element && isSameFlag(shown, cursor));
    const flag = before.splice(at, at < 0 ? 0 : 1)[0]?.flag ?? flagFor(cursor);
    __lxRemoteFlags.push({ element, flag, cursor });
    sizes?.observe(element);
  }
  for (const { flag } of before) flag.remove();
  positionRemoteFlags();
  if (latest.length) changes?.observe(document.body, { childList: true, characterData: true, subtree: true });
}

/** Also somebody who has made a heading of their line: that is another element. */
function isSomebodyFound(): boolean {
  const left = __lxRemoteFlags.filter(({ element }) => !element.isConnected);
  return [...awaited, ...left.map(({ cursor }) => cursor)].some(elementAt);
}

function elementAt({ elementId }: RemoteCursor): Element | undefined {
  return elementId ? liveElementsByIds([elementId])[0] : undefined;
}

function isSameFlag({ flag, cursor }: RemoteFlag, { color, displayName }: RemoteCursor): boolean {
  return flag.isConnected && cursor.color === color && cursor.displayName === displayName;
}

function flagFor({ color, displayName }: RemoteCursor): HTMLElement {
  const flag = chromeElement('div', 'true');
  flag.className = FLAG_CLASS;
  flag.textContent = displayName ?? '';
  flag.style.background = safeColour(color);
  document.body.append(flag);
  return flag;
}

/** Who is in an empty cell of a sheet, which has no id, is on the table as far as others know. */
const WHOLE_SHEET = ['', ' table', ' tbody'].map((part) => `[data-lx-sheet]${part}`).join();

/** Draws a ring around an element. Each colour has one rule in the page, however many people wear it. */
export function ringElement(element: Element, colour: string, overlayAttr: string): void {
  const doc = element.ownerDocument;
  const token = ringToken(colour);
  let style = doc.getElementById(RING_STYLE_ID);
  if (!style) {
    style = doc.createElement('style');
    style.id = RING_STYLE_ID;
    style.setAttribute(OVERLAY_ATTR, overlayAttr);
    (doc.head ?? doc.documentElement).append(style);
  }
  const rule = ringRule(token, colour);
  if (!style.textContent.includes(rule)) style.append(rule);
  element.setAttribute(REMOTE_CURSOR_ATTR, token);
}

export function ensureRemoteCursorStyle(): void {
  chromeStyle('lx-remote-flag-style', 'true', FLAG_CSS);
}

const RING_STYLE_ID = 'lx-remote-ring-style';
const FLAG_CLASS = 'veska-rune-remote-cursor';
const DEFAULT_COLOUR = '#1296A6';
/** How far a ring stands out from its element, in pixels. */
const RING_REACH = 5;

const FLAG_CSS = `
.${FLAG_CLASS} {
  position: absolute;
  z-index: 2147483646;
  padding: 3px 7px;
  border-radius: 4px 4px 4px 0;
  box-shadow: 0 1px 3px rgba(0, 0, 0, 0.22);
  color: #fff;
  font: 600 11px/1 system-ui, sans-serif;
  white-space: nowrap;
  pointer-events: none;
}
:is(td, th)[${REMOTE_CURSOR_ATTR}] { outline-offset: -2px; }
@media (prefers-reduced-motion: no-preference) {
  .${FLAG_CLASS} { animation: lx-remote-flag-in 0.12s ease-out; }
}
@keyframes lx-remote-flag-in {
  from { opacity: 0; translate: 0 2px; }
}
`;

/** Colours come from other people and go into a stylesheet: only what is a colour and nothing else gets there. */
function safeColour(colour: string | undefined): string {
  return colour && !/[;{}]/.test(colour) && CSS.supports('color', colour) ? colour : DEFAULT_COLOUR;
}

function ringToken(colour: string): string {
  return colour.toLowerCase().replace(/[^a-z0-9]+/g, '-');
}

function ringRule(token: string, colour: string): string {
  return `[${REMOTE_CURSOR_ATTR}="${token}"] { outline: 2px solid ${colour}; outline-offset: 3px; }\n`;
}

function clearRings(): void {
  for (const ringed of document.querySelectorAll(`[${REMOTE_CURSOR_ATTR}]`)) {
    ringed.removeAttribute(REMOTE_CURSOR_ATTR);
  }
}

/**
 * A flag stands on a corner of its element, inside the page, and where there is room on no words. All are measured before one is moved:
 * otherwise the page would be laid out for each.
 */
function positionRemoteFlags(): void {
  const boxes = __lxRemoteFlags.map(({ element }) => element.getBoundingClientRect());
  const shown = __lxRemoteFlags.flatMap(({ element, flag, cursor }, at) => {
    const isShown = element.isConnected && boxes[at]!.width > 0;
    flag.style.display = isShown ? '' : 'none';
    // A row of a long sheet that isn't laid out would have its ring around nothing, at the top.
    if (!isShown) element.removeAttribute(REMOTE_CURSOR_ATTR);
    else if (!element.hasAttribute(REMOTE_CURSOR_ATTR)) ringElement(element, safeColour(cursor.color), 'true');
    return isShown ? { flag, box: boxes[at]! } : [];
  });
  const places = shown.map(({ flag, box }) => {
    const size = { width: flag.offsetWidth, height: flag.offsetHeight };
    const all = placesFor(box, size);
    return all.find((place) => !coversWords(place, size)) ?? all[0]!;
  });
  for (const [at, { flag }] of shown.entries()) {
    flag.style.left = `${places[at]!.x + scrollX}px`;
    flag.style.top = `${Math.max(places[at]!.y + scrollY, 0)}px`;
  }
}

interface Place {
  x: number;
  y: number;
}

type Size = Record<'width' | 'height', number>;

/** Above its beginning, above its end, and below them. */
function placesFor(box: DOMRect, { width, height }: Size): Place[] {
  const right = box.right + RING_REACH - width;
  // Of a row that is scrolled to one side, the beginning is out of sight.
  const left = Math.max(box.left - RING_REACH, Math.min(0, right));
  const [above, below] = [box.top - height - RING_REACH, box.bottom + RING_REACH];
  return [above, below].flatMap((y) => [left, right].map((x) => ({ x, y })));
}

function coversWords({ x, y }: Place, { width, height }: Size): boolean {
  return [0, width / 2, width].some((along) => isPointOnText(x + along, y + height / 2));
}
