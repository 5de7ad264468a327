/**
 * The ruler above the page while a document is written: its margins, and the indents of the paragraph with the caret. All
 * of them can be dragged. Lengths are told in what the paper is measured in.
 */
import type { DocTypingPrefs } from '#shared/documents/typing-prefs.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, docShellOn } from '../../core/frame/frame-state.ts';
import { chromeStyle, elementOf } from '../../core/frame/runtime-chrome.ts';
import { viewUiZoom } from '../../core/input/view-zoom.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { h, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';
import { documentEditor } from '../../editing/paragraphs/document-editor.ts';
import { caretInTab, currentTab } from '../../editing/session/document-places.ts';
import { boundsOf, moveIndent, type RulerHandle, setPageMargin } from './ruler-drag.ts';
import {
  geometry,
  type Indents,
  indentsOf,
  lengthText,
  type RulerGeometry,
  type RulerUnit,
  snapped,
  unit,
} from './ruler-measure.ts';

export interface RulerHost {
  root(): Element | null;
}

export function initDocRuler(given: RulerHost): void {
  host = given;
  addEventListener('pointerdown', onPress, true);
  for (const type of ['selectionchange', 'input'])
    document.addEventListener(type, scheduleRuler, { capture: true, passive: true });
  document.addEventListener('scroll', scheduleRuler, { capture: true, passive: true });
  addEventListener('resize', scheduleRuler);
}

export function showRuler({ ruler }: Pick<DocTypingPrefs, 'ruler'>): void {
  isOn = ruler;
  if (isOn || bar) scheduleRuler();
}

/** Draws the ruler in the next picture, where things are then. */
export function scheduleRuler(): void {
  if ((!isOn && !bar) || frame) return;
  frame = requestAnimationFrame(() => {
    frame = 0;
    if (!drags) paint();
  });
}

const OVERLAY = 'doc-ruler';
const HEIGHT = 24;
const ROOM_FOR_NUMBER = 8;
const HANDLES: [handle: RulerHandle, className: string, text: string][] = [
  ['margin-left', 'lx-ruler-edge', 'margin'],
  ['margin-right', 'lx-ruler-edge', 'margin'],
  ['first', 'lx-ruler-k lx-ruler-first', 'first'],
  ['left', 'lx-ruler-k', 'left'],
  ['right', 'lx-ruler-k', 'right'],
];

let host: RulerHost = { root: () => null };
let isOn = false;
let bar: HTMLElement | null = null;
let guide: HTMLElement | null = null;
let tip: HTMLElement | null = null;
let drags = false;
let frame = 0;
let drawn = '';

function paint(): void {
  const root = host.root();
  const tab = currentTab();
  if (!isOn || !docShellOn || !__EDITOR_MODE_DETECT__ || !root || !tab?.getClientRects().length) {
    removeRuler();
    return;
  }
  const shown = bar?.isConnected ? bar : buildBar();
  const sheet = geometry(tab);
  const measure = unit(root);
  drawScale(shown, sheet, measure);
  const indents = caretIndents();
  const places = placesOf(sheet, indents);
  for (const el of shown.querySelectorAll<HTMLElement>('[data-handle]')) {
    const x = places[el.dataset.handle as RulerHandle];
    el.hidden = x === null || __EDITOR_READONLY;
    if (x !== null) tkCss(el, { left: inBar(x) });
  }
}

function removeRuler(): void {
  for (const el of [bar, guide, tip]) el?.remove();
  bar = null;
  drawn = '';
}

function buildBar(): HTMLElement {
  defineToolCss(OVERLAY, CSS_TEXT);
  chromeStyle('lx-ruler-room', 'ruler-room', ROOM_CSS);
  removeRuler();
  bar = tkRoot('lx-ruler', OVERLAY);
  bar.dir = 'ltr';
  bar.append(h('div', 'lx-ruler-scale'));
  for (const [handle, className, text] of HANDLES) {
    const el = h('div', className);
    el.dataset.handle = handle;
    el.title = tr(`toolDialogs.ruler.${text}`);
    bar.append(el);
  }
  // The caret stays in the text.
  bar.addEventListener('mousedown', (event) => event.preventDefault());
  document.body.append(bar);
  return bar;
}

/** The caret's paragraph, when it stands in the text and not in a table. */
function caretIndents(): Indents | null {
  const node = caretInTab()?.startContainer ?? null;
  const block = node && documentEditor.blockOf(node);
  if (!block || block.matches('[data-lx-doc-tab], td, th') || block.closest('table, nav')) return null;
  return indentsOf(block);
}

function placesOf(sheet: RulerGeometry, indents: Indents | null): Record<RulerHandle, number | null> {
  // In a narrow window a text that runs on fills it, whatever its margins.
  const hasMargins = sheet.paged || innerWidth > 720;
  return {
    'margin-left': hasMargins ? sheet.contentLeft : null,
    'margin-right': hasMargins ? sheet.contentRight : null,
    left: indents?.left ?? null,
    right: indents?.right ?? null,
    first: indents?.first ?? null,
  };
}

/** The scale counts from the left margin, to both sides. */
function drawScale(ruler: HTMLElement, sheet: RulerGeometry, measure: RulerUnit): void {
  const { pageLeft, pageWidth, contentLeft, contentRight } = sheet;
  const state = [pageLeft, pageWidth, contentLeft, contentRight, measure.name, viewUiZoom()].join();
  if (state === drawn) return;
  drawn = state;
  const scale = ruler.querySelector<HTMLElement>('.lx-ruler-scale')!;
  tkCss(scale, { left: inBar(pageLeft), width: inBar(pageWidth) });
  const zoom = viewUiZoom();
  const step = (measure.px * measure.minor) / zoom;
  const zero = (contentLeft - pageLeft) / zoom;
  const width = pageWidth / zoom;
  const perUnit = Math.round(1 / measure.minor);
  let ticks = '';
  let numbers = '';
  for (let n = Math.ceil(-zero / step); zero + n * step < width; n++) {
    const x = (zero + n * step).toFixed(1);
    if (n % perUnit) {
      const height = n % (perUnit / 2) ? 4 : 8;
      ticks += `M${x} ${(HEIGHT - height) / 2}v${height}`;
    } else if (n && zero + n * step > ROOM_FOR_NUMBER && zero + n * step < width - ROOM_FOR_NUMBER)
      numbers += `<text x="${x}" y="16">${Math.abs(n / perUnit)}</text>`;
  }
  const text = `<rect x="${zero}" width="${(contentRight - contentLeft) / zoom}" height="${HEIGHT}"/>`;
  scale.innerHTML = `<svg width="${width}" height="${HEIGHT}" aria-hidden="true">${text}<path d="${ticks}"/>${numbers}</svg>`;
}

function onPress(event: PointerEvent): void {
  const handle = elementOf(event.target)?.closest<HTMLElement>('.lx-ruler-edge, .lx-ruler-k');
  if (!handle || !bar?.contains(handle) || event.button !== 0) return;
  event.stopPropagation();
  if (!blockedByReadOnly()) startDrag(handle, event);
}

/** The page changes when the handle is let go, as one step. Escape leaves it as it was. */
function startDrag(el: HTMLElement, press: PointerEvent): void {
  const tab = currentTab();
  if (!tab || drags) return;
  const handle = el.dataset.handle as RulerHandle;
  const sheet = geometry(tab);
  const measure = unit(host.root());
  const indents = caretIndents();
  const from = placesOf(sheet, indents)[handle];
  if (from === null) return;
  const [least, most] = boundsOf(handle, sheet, indents);
  const isMargin = handle === 'margin-left' || handle === 'margin-right';
  const origin =
    handle === 'margin-left'
      ? sheet.pageLeft
      : handle === 'margin-right'
        ? sheet.pageLeft + sheet.pageWidth
        : handle === 'right'
          ? sheet.contentRight
          : sheet.contentLeft;
  let to = from;
  drags = true;
  showGuide(from);

  const move = (event: PointerEvent) => {
    const x = snapped(from + event.clientX - press.clientX, origin, measure);
    to = Math.min(most, Math.max(least, x));
    tkCss(el, { left: inBar(to) });
    showGuide(to, `${el.title} ${lengthText(Math.abs(to - origin), measure)}`);
  };
  const end = (keeps: boolean) => {
    removeEventListener('pointermove', move, true);
    removeEventListener('pointerup', drop, true);
    removeEventListener('pointercancel', cancel, true);
    removeEventListener('keydown', onKey, true);
    guide?.remove();
    tip?.remove();
    drags = false;
    if (keeps && Math.abs(to - from) > 0.5) {
      if (isMargin) setPageMargin(Math.abs(to - origin), measure);
      else moveIndent(handle, to);
    }
    scheduleRuler();
  };
  const drop = () => end(true);
  const cancel = () => end(false);
  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    end(false);
  };
  addEventListener('pointermove', move, true);
  addEventListener('pointerup', drop, true);
  addEventListener('pointercancel', cancel, true);
  addEventListener('keydown', onKey, true);
}

function showGuide(x: number, text = ''): void {
  if (!guide?.isConnected) {
    guide = tkRoot('lx-ruler-guide', OVERLAY);
    tip = tkRoot('lx-ruler-tip', OVERLAY);
    document.body.append(guide, tip);
  }
  tkCss(guide, { left: `${x}px` });
  tkCss(tip!, { left: `${x}px`, display: text ? '' : 'none' });
  tip!.textContent = text;
}

/** A place of the window, inside a tool that may be drawn at another size. */
function inBar(x: number): string {
  return `${(x / viewUiZoom()).toFixed(2)}px`;
}

/** A narrow page begins at the window's edge: its title stands below the ruler, not against it. */
const ROOM_CSS = `@media screen and (max-width: 720px) {
  body:has(> .lx-ruler) [data-lx-doc] { padding-top: ${HEIGHT}px !important }
}`;

const CSS_TEXT = `
.lx-ruler {
  position: fixed; z-index: 2147482000; top: 0; left: 0; right: 0; height: ${HEIGHT}px; overflow: hidden;
  background: var(--ds-paper); box-shadow: 0 1px 0 var(--ds-line); user-select: none; -webkit-user-select: none;
}
.lx-ruler-scale { position: absolute; top: 0; height: ${HEIGHT}px; background: var(--ds-hover); }
.lx-ruler-scale > svg { display: block; }
.lx-ruler-scale rect { fill: var(--ds-paper); }
.lx-ruler-scale path { stroke: var(--ds-line-strong); }
.lx-ruler-scale text { fill: var(--ds-ink-3); font: 500 11px var(--ds-font); text-anchor: middle; }
.lx-ruler-edge { position: absolute; top: 0; width: 9px; height: ${HEIGHT}px; margin-left: -4px; cursor: ew-resize; }
.lx-ruler-edge:hover { background: var(--ds-accent-soft); }
.lx-ruler-k {
  position: absolute; bottom: 0; width: 11px; height: 11px; margin-left: -5.5px; cursor: ew-resize;
  background: var(--ds-accent); clip-path: polygon(50% 0, 100% 45%, 100% 100%, 0 100%, 0 45%);
}
.lx-ruler-first { top: 0; bottom: auto; clip-path: polygon(0 0, 100% 0, 100% 55%, 50% 100%, 0 55%); }
.lx-ruler-k:hover { background: var(--ds-accent-strong); }
.lx-ruler-guide {
  position: fixed; z-index: 2147481999; top: 0; bottom: 0; width: 0; border-left: 1px dashed var(--ds-accent); pointer-events: none;
}
.lx-ruler-tip {
  position: fixed; z-index: 2147482001; top: ${HEIGHT + 6}px; padding: 3px 8px; border-radius: var(--ds-radius-s);
  transform: translateX(-50%); background: var(--ds-ink); color: var(--ds-paper); font: 500 13px/1.4 var(--ds-font); white-space: nowrap;
  pointer-events: none;
}
.lx-ruler [hidden] { display: none; }
`;
