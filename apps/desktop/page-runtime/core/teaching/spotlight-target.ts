/** Chooses the block of a page by which a newcomer is shown how to edit: a heading, else some text, that can be seen. */
import type { AvoidZone } from './callout-place.ts';

export type Hintable = (el: Element) => boolean;

export function pickSpotlightTarget(doc: Document, isHintable: Hintable): Element | null {
  for (const tier of TIERS) {
    for (const candidate of doc.querySelectorAll(tier)) {
      const target = qualifies(candidate) ? hintableAround(candidate, isHintable) : null;
      if (target) return target;
    }
  }
  return null;
}

/** What a card beside the target had better leave uncovered. */
export function collectAvoid(doc: Document, target: Element): AvoidZone[] {
  const zones: AvoidZone[] = [];
  const add = (el: Element, weight: number) => {
    const { left, top, bottom, width, height } = el.getBoundingClientRect();
    if (width < 2 || height < 2 || bottom <= 0 || top >= viewHeight(doc)) return;
    zones.push({ left, top, width, height, weight });
  };
  for (const el of doc.querySelectorAll(LANDMARKS)) add(el, 6);
  for (const el of doc.querySelectorAll(PRESSABLE)) if (!target.contains(el)) add(el, 2);
  const { left, top, width, height } = target.getBoundingClientRect();
  return [...zones, { left, top, width, height, weight: 50 }];
}

/** Navigation, banners and whatever stays on screen while the page scrolls. */
export function isPageChrome(el: Element): boolean {
  const { body, defaultView } = el.ownerDocument;
  for (let at: Element | null = el; at && at !== body; at = at.parentElement) {
    if (at.matches(CHROME)) return true;
    if (at.matches('header') && isBanner(at)) return true;
    const position = defaultView?.getComputedStyle(at).position;
    if (position === 'fixed' || position === 'sticky') return true;
  }
  return false;
}

const TIERS = ['h1, h2', 'h3, p, li, blockquote, figcaption', 'td, th'];
const PRESSABLE = 'a, button, [role="button"], input, select, textarea';
const CONTROLS = `${PRESSABLE}, label`;
const LANDMARKS = 'nav, header, [role="navigation"], [role="banner"]';
const CHROME =
  'nav, footer, aside, [role="navigation"], [role="banner"], [role="contentinfo"], [role="menubar"], [role="tablist"]';

const LOWEST_TOP = 40;
const LEAST_WIDTH = 40;
const TALLEST = 0.45;
const LEVELS_UP = 3;

function qualifies(el: Element): boolean {
  // What is folded away has a place all the same.
  if (!el.checkVisibility()) return false;
  if (el.closest(CONTROLS) || el.querySelector(CONTROLS) || (el.textContent ?? '').trim().length < 2)
    return false;
  const { top, width } = el.getBoundingClientRect();
  if (top < 0 || top > viewHeight(el.ownerDocument) - LOWEST_TOP || width < LEAST_WIDTH) return false;
  return !isPageChrome(el);
}

/** The nearest hintable element decides; when it is too tall or holds a control, those around it are no better. */
function hintableAround(candidate: Element, isHintable: Hintable): Element | null {
  const { body } = candidate.ownerDocument;
  let at: Element | null = candidate;
  for (let level = 0; level < LEVELS_UP && at && at !== body; level++, at = at.parentElement) {
    if (!isHintable(at)) continue;
    const isSmall = at.getBoundingClientRect().height <= viewHeight(at.ownerDocument) * TALLEST;
    return isSmall && !at.querySelector(CONTROLS) ? at : null;
  }
  return null;
}

function isBanner(header: Element): boolean {
  const { height } = header.getBoundingClientRect();
  return header.querySelector('nav, [role="navigation"]') !== null || (height > 0 && height < 140);
}

function viewHeight(doc: Document): number {
  return doc.defaultView?.innerHeight || doc.documentElement.clientHeight;
}
