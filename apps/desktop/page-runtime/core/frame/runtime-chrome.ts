/**
 * What on the page belongs to the runtime and not to its author. Every element that the runtime adds carries
 * `OVERLAY_ATTR` with its kind; routines that walk the page or react to it pass such elements over, and none of
 * them ever leaves the frame.
 */
import { FIT_WRAPPER_ATTR, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

/** The broad invisible line that takes the pointer for a thin one. */
export const LINE_HIT_KIND = 'connector-hit';

/** True for what the runtime added, and for everything inside it. Who points at a line's hit path means the line. */
export function isOverlayElement(node: EventTarget | null | undefined): boolean {
  const chrome = elementOf(node)?.closest(`[${OVERLAY_ATTR}]`);
  return chrome != null && chrome.getAttribute(OVERLAY_ATTR) !== LINE_HIT_KIND;
}

/** The next thing of the page on one side. Where a page ends, the end is drawn between the two. */
export function besideIt(el: Element, side: 'previousElementSibling' | 'nextElementSibling'): Element | null {
  let beside = el[side];
  while (beside && isOverlayElement(beside)) beside = beside[side];
  return beside;
}

/** True for a wrapper around authored content. It has no id; its children stand in its place. */
export function isRuntimeWrapper(el: Element): boolean {
  return el.hasAttribute(FIT_WRAPPER_ATTR);
}

/** The element itself, or the one around a text node; null for anything else that an event may name. */
export function elementOf(node: EventTarget | null | undefined): Element | null {
  if (node instanceof Element) return node;
  return node instanceof Node ? node.parentElement : null;
}

/** A new element of the runtime. */
export function chromeElement<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  kind: string,
): HTMLElementTagNameMap[K] {
  const el = document.createElement(tag);
  el.setAttribute(OVERLAY_ATTR, kind);
  return el;
}

/** A stylesheet of the runtime, made once under its id and rewritten when the text changed. */
export function chromeStyle(id: string, kind: string, css: string, doc = document): HTMLStyleElement {
  let style = doc.getElementById(id) as HTMLStyleElement | null;
  if (!style) {
    style = chromeElement('style', kind);
    style.id = id;
    (doc.head ?? doc.documentElement).append(style);
  }
  if (style.textContent !== css) style.textContent = css;
  return style;
}

/** A text as it stands in a stylesheet. */
export function cssString(text: string): string {
  return `"${text.replace(/["\\]/g, '\\$&').replace(/\r?\n/g, '\\a ')}"`;
}

/**
 * Runs a scroll or a change of the page as the runtime's own. Until the scroll that it started has come to rest,
 * whatever reacts to the person's scrolling leaves it alone (`onceScrolled`).
 */
export function __asInternal<T>(change: () => T): T {
  running++;
  try {
    return change();
  } finally {
    running--;
    keepQuiet();
    document.addEventListener('scroll', stayQuiet, { capture: true, passive: true });
    document.addEventListener('scrollend', endQuiet, { capture: true, passive: true });
  }
}

/** Calls once, when the person scrolls the page, or when anything inside it scrolls. Gives the function that ends it. */
export function onceScrolled(hear: () => void): () => void {
  const note = ({ target }: Event) => {
    if (target === document && (running > 0 || performance.now() < quietUntil)) return;
    end();
    hear();
  };
  const end = () => document.removeEventListener('scroll', note, true);
  document.addEventListener('scroll', note, { capture: true, passive: true });
  return end;
}

/**
 * Moves a detached copy of page content into a document without scripts, pictures or custom elements, so that
 * nothing done to it, and nothing it does by itself, touches the open page.
 */
export function releaseDetachedCopy(copy: Node): void {
  inertDocument ??= document.implementation.createHTMLDocument('');
  if (!copy.isConnected) inertDocument.adoptNode(copy);
}

const SCROLL_STARTS_WITHIN_MS = 100;

let running = 0;
let quietUntil = 0;
let quietFrame = 0;
let inertDocument: Document | null = null;

/** A scroll is told with the next picture, which may take a busy machine its time. */
function keepQuiet(): void {
  quietUntil = Number.POSITIVE_INFINITY;
  cancelAnimationFrame(quietFrame);
  quietFrame = requestAnimationFrame(() => {
    quietFrame = requestAnimationFrame(() => {
      quietUntil = performance.now() + SCROLL_STARTS_WITHIN_MS;
    });
  });
}

function stayQuiet(): void {
  if (performance.now() < quietUntil) keepQuiet();
}

function endQuiet(): void {
  cancelAnimationFrame(quietFrame);
  quietUntil = 0;
}
