// Tells the phone program which colours to paint behind its status bar and its home indicator: those that the person
// sees at the two edges of the app.
import { createLogger } from '../log/logger.ts';
import { hasNativeCap, nativeCall } from './bridge.ts';

/** Red, green and blue from 0 to 255, and how opaque it is, from 0 to 1. */
export type Colour = [red: number, green: number, blue: number, alpha: number];

const SETTLE_MS = 260;
const OPAQUE = 0.999;
const TRIGGERS = [
  'class',
  'style',
  'hidden',
  'aria-modal',
  'data-state',
  'open',
  'data-theme',
  'data-tiravel-theme',
];

const log = createLogger('native');
let isStarted = false;

/** The form in which browsers give computed colours; null for every other one. */
export function parseCssColor(raw: string): Colour | null {
  const number = String.raw`\s*([\d.]+)\s*`;
  const match = new RegExp(
    `rgba?\\(${number}[, ]${number}[, ]${number}(?:[,/]\\s*([\\d.]+)(%?)\\s*)?\\)`,
    'i',
  ).exec(raw);
  if (!match) return null;
  const [, red, green, blue, opacity, percent] = match;
  const alpha = opacity === undefined ? 1 : Number(opacity) / (percent ? 100 : 1);
  return [Number(red), Number(green), Number(blue), Number.isFinite(alpha) ? alpha : 1];
}

/** What the person sees at a point, as "#" and six hexadecimal digits. */
export function colorAt(x: number, y: number): string {
  const layers: Colour[] = [];
  for (const element of document.elementsFromPoint(x, y)) {
    const colour = parseCssColor(getComputedStyle(element).backgroundColor);
    const alpha = colour && colour[3] > 0 ? colour[3] * opacityOf(element) : 0;
    if (!colour || alpha === 0) continue;
    layers.push([colour[0], colour[1], colour[2], alpha]);
    if (alpha >= OPAQUE) break;
  }
  const seen = layers.reduceRight<number[]>(
    (under, [red, green, blue, alpha]) =>
      [red, green, blue].map((part, at) => part * alpha + under[at]! * (1 - alpha)),
    [255, 255, 255],
  );
  return `#${seen.map((part) => Math.round(part).toString(16).padStart(2, '0')).join('')}`;
}

/** Once, and only where the phone program paints them. */
export function startChromeTint(): void {
  if (isStarted || !hasNativeCap('chrome.tint')) return;
  isStarted = true;
  let sent = '';
  let isWaiting = false;
  let settling: ReturnType<typeof setTimeout> | undefined;

  const sample = () => {
    isWaiting = false;
    try {
      const tint = { top: colorAt(innerWidth / 2, 1), bottom: colorAt(innerWidth / 2, innerHeight - 2) };
      const pair = tint.top + tint.bottom;
      if (pair === sent) return;
      sent = pair;
      nativeCall('chrome.tint', tint).catch(() => {
        if (sent === pair) sent = '';
      });
    } catch (error) {
      log.warn('[chrome-tint] sample failed', error);
    }
  };
  const schedule = () => {
    if (!isWaiting) requestAnimationFrame(sample);
    isWaiting = true;
  };
  const settle = () => {
    schedule();
    clearTimeout(settling);
    settling = setTimeout(schedule, SETTLE_MS);
  };
  new MutationObserver(settle).observe(document.documentElement, {
    subtree: true,
    childList: true,
    attributeFilter: TRIGGERS,
  });
  for (const name of ['transitionend', 'animationend', 'resize', 'scroll']) {
    window.addEventListener(name, settle, { capture: true, passive: true });
  }
  matchMedia('(prefers-color-scheme: dark)').addEventListener('change', settle);
  settle();
}

function opacityOf(element: Element): number {
  let opacity = 1;
  for (let at: Element | null = element; at; at = at.parentElement)
    opacity *= Number(getComputedStyle(at).opacity);
  return opacity;
}
