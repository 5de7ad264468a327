/**
 * The frame's part in zooming. The shell owns the level; the frame hands it the zoom keys and the zoom wheel, tells it
 * which level would fit, and keeps the page steady when the level changes: what was under the pointer stays there.
 *
 * "frame": the shell scales the whole frame, whose viewport gets narrower or wider by it. "stage": the slide on stage
 * is drawn larger or smaller inside the frame. "off": the browser zooms as it likes.
 */
import type { ViewZoomState } from '#shared/frame/frame-channels.ts';
import { isAppleSystem, zoomKeyAction } from '#shared/frame/zoom-keys.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { __asInternal, isOverlayElement } from '../frame/runtime-chrome.ts';
import { stagedSlide, writeStageStyle, writeUiZoom } from './stage-size.ts';

export interface ViewZoom {
  /** Tells the shell what would fit now. */
  report(): void;
}

/** The frame's view zoom, once it is installed. */
export let __viewZoom: ViewZoom | null = null;

/** The width, in CSS pixels, at which a slide is laid out at 100 %. */
export const DECK_BASE_WIDTH = 1280;

/** How long a slide takes from one size to the next. */
export const EASE_MS = 180;

/** The factor by which the runtime's own tools are drawn, so that they keep their size on the screen. */
export function viewUiZoom(): number {
  return uiZoom;
}

/** Puts a floating tool at a place of the viewport. A tool that is drawn smaller has smaller pixels of its own. */
export function placeTool(tool: HTMLElement, left: number, top: number): void {
  tool.style.left = `${left / uiZoom}px`;
  tool.style.top = `${top / uiZoom}px`;
}

export function installViewZoom(): ViewZoom {
  onHostMessage('view-zoom:set', applyState);
  addEventListener('keydown', onKey, true);
  addEventListener('wheel', onWheel, { capture: true, passive: false });
  addEventListener('resize', onResize);
  __viewZoom = { report: reportMetrics };
  return __viewZoom;
}

/** The widest 16:9 slide that leaves 40 px of the frame's width free, and 32 px and the reserve of its height. */
export function stageFitWidth(): number {
  const root = document.documentElement;
  const w = root.clientWidth || innerWidth;
  const h = root.clientHeight || innerHeight;
  return Math.max(1, Math.min(w - 40, ((h - 32 - stageReserve()) * 16) / 9));
}

export interface AnchoredView {
  /** Scroll position and anchor before the change. */
  sx: number;
  sy: number;
  ax: number;
  ay: number;
  /** Width of the viewport before and after it, and of the page. */
  w0: number;
  w1: number;
  sw0?: number;
  sw1?: number;
}

/** Where to scroll so that the anchor stays on the same content in a frame of another width. */
export function anchoredScroll(view: AnchoredView): { x: number; y: number } {
  const { sx, sy, ax, ay, w0, w1, sw0 = 0, sw1 = 0 } = view;
  if (w0 <= 0 || w1 <= 0) return { x: sx, y: sy };
  const r = w1 / w0;
  const y = Math.max(0, sy + ay - ay * r);
  if (sw0 <= 0 || sw1 <= 0) return { x: Math.max(0, sx + ax - ax * r), y };
  const share = (sx + ax) / sw0;
  return { x: Math.max(0, Math.min(Math.max(0, sw1 - w1), share * sw1 - ax * r)), y };
}

/** A request that the shell has not followed within this time is no longer what moves the page. */
const PENDING_MS = 1500;

let state: ViewZoomState = { mode: 'off', zoom: 1 };
let uiZoom = 1;
/** The anchor of a zoom that the person has asked for and the shell has yet to make. */
let pending: (Omit<AnchoredView, 'w1' | 'sw1'> & { at: number; line: AnchorLine | null }) | null = null;
let followRaf = 0;
/** True while the page is told of a new size that the frame itself does not have. */
let telling = false;

function applyState(next: ViewZoomState): void {
  if (!isState(next)) return;
  const before = state;
  state = next;
  const { mode, zoom } = next;
  uiZoom = mode === 'frame' ? Math.round(1000 / zoom) / 1000 : 1;
  writeUiZoom(uiZoom);
  if (mode === 'stage') {
    const animate = Boolean(next.animate) && !prefersReducedMotion();
    zoomStage(before.mode !== 'stage' || before.zoom !== zoom, animate);
  } else {
    writeStageStyle(null);
  }
  tellPage();
  reportMetrics();
}

function isState(next: ViewZoomState): boolean {
  return /^(off|frame|stage)$/.test(next?.mode) && typeof next.zoom === 'number' && next.zoom > 0;
}

function zoomStage(changed: boolean, animate: boolean): void {
  const own = state;
  const width = DECK_BASE_WIDTH * own.zoom;
  const anchor = own.anchor ?? { x: innerWidth / 2, y: innerHeight / 2 };
  const box = stagedSlide()?.getBoundingClientRect();
  const on =
    box?.width && box.height
      ? { cx: (anchor.x - box.left) / box.width, cy: (anchor.y - box.top) / box.height }
      : null;
  writeStageStyle(width, changed && animate ? EASE_MS : 0);
  if (!changed) return;
  const put = followStage(anchor, on, animate ? EASE_MS + 60 : 40);
  if (!animate) return;
  setTimeout(() => {
    if (state !== own) return;
    writeStageStyle(width);
    // On a busy machine the slide grows later, and has only now its size.
    put();
  }, EASE_MS + 80);
}

/** Keeps one point of the slide under the anchor while the slide changes its size. Answers what puts it there once more. */
function followStage(
  anchor: { x: number; y: number },
  on: { cx: number; cy: number } | null,
  duration: number,
): () => void {
  if (!on) return () => {};
  cancelAnimationFrame(followRaf);
  const begun = performance.now();
  const put = () => {
    const box = stagedSlide()?.getBoundingClientRect();
    if (!box) return;
    const dx = box.left + on.cx * box.width - anchor.x;
    const dy = box.top + on.cy * box.height - anchor.y;
    if (Math.abs(dx) > 0.5 || Math.abs(dy) > 0.5) scrollQuietly(scrollX + dx, scrollY + dy);
  };
  const follow = () => {
    put();
    if (performance.now() - begun < duration) followRaf = requestAnimationFrame(follow);
  };
  followRaf = requestAnimationFrame(follow);
  return put;
}

/** Scripts of the page and the runtime's tools measure again. */
function tellPage(): void {
  telling = true;
  try {
    dispatchEvent(new Event('resize'));
  } catch {
    // They measure with the next change.
  } finally {
    telling = false;
  }
}

function reportMetrics(): void {
  if (state.mode === 'stage') postToHost('view-zoom:metrics', { fit: stageFitWidth() / DECK_BASE_WIDTH });
  else postToHost('view-zoom:metrics', { docW: sheetWidth(), viewW: innerWidth });
}

/** The paper of a document with some desk around it; null for a page that has none. */
function sheetWidth(): number | null {
  try {
    const doc = document.querySelector(
      '[data-lx-doc][data-lx-doc-mode="paged"], [data-lx-doc]:not([data-lx-doc-mode])',
    );
    const sheet =
      doc?.querySelector('[data-lx-doc-tab][data-lxp-on-stage]') ?? doc?.querySelector('[data-lx-doc-tab]');
    const width = sheet?.getBoundingClientRect().width;
    return width ? width + 48 : null;
  } catch {
    return null;
  }
}

function stageReserve(): number {
  try {
    const reserve = getComputedStyle(document.documentElement).getPropertyValue('--lx-stage-reserve-b');
    return Number.parseFloat(reserve) || 0;
  } catch {
    return 0;
  }
}

function onKey(event: KeyboardEvent): void {
  const action = state.mode === 'off' ? null : zoomKeyAction(event, isAppleSystem(navigator));
  if (!action) return;
  event.preventDefault();
  event.stopPropagation();
  expectResize(innerWidth / 2, 0);
  postToHost('view-zoom:key', { action });
}

/** A pinch on a trackpad arrives as a wheel turn with Ctrl held. */
function onWheel(event: WheelEvent): void {
  if (state.mode === 'off' || !event.ctrlKey) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  const { deltaY, deltaMode, clientX: x, clientY: y } = event;
  expectResize(x, y);
  postToHost('view-zoom:wheel', { deltaY, deltaMode, x, y });
}

function expectResize(ax: number, ay: number): void {
  if (state.mode !== 'frame') return;
  const view = { ax, ay, sx: scrollX, sy: scrollY, w0: innerWidth, sw0: pageWidth() };
  pending = { ...view, at: performance.now(), line: lineAt(ax, ay) };
}

function onResize(): void {
  if (telling) return;
  if (state.mode === 'stage') {
    reportMetrics();
    return;
  }
  if (!pending || Math.abs(innerWidth - pending.w0) < 0.5) return;
  const asked = pending;
  pending = null;
  if (performance.now() - asked.at > PENDING_MS) return;
  const { x, y } = anchoredScroll({ ...asked, w1: innerWidth, sw1: pageWidth() });
  scrollQuietly(x, y);
  // Lines that broke elsewhere have moved the text up or down; the line itself says by how much.
  const off = asked.line && asked.line.top() - (asked.ay + asked.line.below) * (innerWidth / asked.w0);
  if (off && Math.abs(off) > 0.5) scrollQuietly(scrollX, scrollY + off);
  reportMetrics();
}

/** A line of text near the anchor, and how far below the anchor it begins. */
interface AnchorLine {
  top(): number;
  below: number;
}

function lineAt(x: number, y: number): AnchorLine | null {
  const place = document.caretPositionFromPoint(x, y);
  if (!(place?.offsetNode instanceof Text) || isOverlayElement(place.offsetNode)) return null;
  const range = document.createRange();
  range.setStart(place.offsetNode, place.offset);
  const top = () => range.getBoundingClientRect().top;
  return { top, below: top() - y };
}

function pageWidth(): number {
  return document.documentElement.scrollWidth;
}

function scrollQuietly(left: number, top: number): void {
  try {
    __asInternal(() => scrollTo({ left, top, behavior: 'instant' }));
  } catch {
    // The page stays where the browser put it.
  }
}
