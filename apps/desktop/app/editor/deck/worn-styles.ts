// Slides that go to another deck take along what only the rules of their own deck gave them: lines, sizes and colours. Those of a
// deck whose slides no such rule reaches are dressed by the deck that they go to.
import type { ParsedDeck } from './parsed-deck.ts';
import { forIsolatedScope, SLIDE_HEIGHT, SLIDE_WIDTH } from './slide-styles.ts';
import { drawSlide } from './slide-thumb.tsx';

/** A copy of the slide for a deck whose head is `into`, or the slide itself when it needs none. `styles` are those with which the slide's own deck is drawn. */
export function dressedSlide(
  slide: Element,
  deck: ParsedDeck,
  styles: string,
  baseUrl: string,
  into: string,
): Element {
  const rules = ownRules(deck.head, into);
  const isReached = ({ selector }: OwnRule) =>
    deck.slides.some((one) => one.matches(selector) || one.querySelector(selector));
  if (!rules.some(isReached)) return slide;
  const copy = slide.cloneNode(true) as Element;
  const elements = [copy, ...copy.querySelectorAll('*')];
  for (const [index, el] of elements.entries()) el.setAttribute(PLACE_ATTR, String(index));
  const host = document.createElement('div');
  host.style.cssText = `position:fixed;top:0;left:0;width:${SLIDE_WIDTH}px;height:${SLIDE_HEIGHT}px;visibility:hidden`;
  const root = host.attachShadow({ mode: 'open' });
  document.body.append(host);
  try {
    drawSlide(root, deck, copy, styles, baseUrl);
    const drawn = [...root.querySelectorAll<HTMLElement>(`[${PLACE_ATTR}]`)];
    const worn = drawn.map((el) => wornBy(el, rules));
    // Its colours come along: white words would otherwise land on a white slide.
    if (drawn[0]) givenFromAround(drawn[0], styles, worn[0]!);
    for (const [at, el] of drawn.entries()) dress(elements[Number(el.getAttribute(PLACE_ATTR))]!, worn[at]!);
  } finally {
    host.remove();
  }
  for (const el of elements) el.removeAttribute(PLACE_ATTR);
  return copy;
}

/** Which of the slide's elements a drawn one is. */
const PLACE_ATTR = 'data-lx-place';

interface OwnRule {
  selector: string;
  style: CSSStyleDeclaration;
}

/** Designs are left out, since slides wear that of their new deck, and so are styles which that one has as well. */
function ownRules(head: string, into: string): OwnRule[] {
  const read = (markup: string) => [
    ...new DOMParser().parseFromString(markup, 'text/html').querySelectorAll('style'),
  ];
  const known = new Set(read(into).map(({ textContent }) => textContent));
  return read(head)
    .filter((style) => !style.matches('[data-lx-deck-design], [media]') && !known.has(style.textContent))
    .flatMap((style) => {
      const sheet = new CSSStyleSheet();
      sheet.replaceSync(style.textContent);
      return rulesIn(sheet.cssRules);
    });
}

/** Without those for some windows only. */
function rulesIn(rules: CSSRuleList): OwnRule[] {
  return [...rules].flatMap((rule) => {
    if (rule instanceof CSSStyleRule)
      return { selector: forIsolatedScope(rule.selectorText), style: rule.style };
    const isForAll = rule instanceof CSSLayerBlockRule || rule instanceof CSSSupportsRule;
    return isForAll ? rulesIn(rule.cssRules) : [];
  });
}

type Worn = [name: string, value: string][];

/** What it has by the rules, without what is written on the element itself. */
function wornBy(el: HTMLElement, rules: readonly OwnRule[]): Worn {
  const given = new Map<string, string[]>();
  for (const { selector, style } of rules) {
    if (!el.matches(selector)) continue;
    for (const name of style) {
      if (el.style.getPropertyValue(name)) continue;
      given.set(name, [...(given.get(name) ?? []), style.getPropertyValue(name)]);
    }
  }
  const isSlide = el.matches('[data-lumivex-slide]');
  // What an animation or a script brings in would stay away without it.
  const comesIn =
    isSlide ||
    given.get('animation-name')?.some((name) => name !== 'none') ||
    (given.has('opacity') && getComputedStyle(el).opacity === '0') ||
    given.get('visibility')?.includes('hidden');
  return Array.from(given).flatMap(([name, values]): Worn => {
    if (MOVING.test(name) || (isSlide && STANDING.test(name))) return [];
    const isPlace = !isSlide && values.every((value) => CENTRED.test(value));
    if (comesIn && HIDING.test(name) && !isPlace) return [];
    const value = strongest(el, name, values);
    return isSlide && name === 'display' && value === 'none' ? [] : [[name, value]];
  });
}

/** Animations stay in the deck that describes them. */
const MOVING = /^(?:animation|transition)/;
const HIDING = /^(?:opacity|visibility|transform|translate|scale|rotate|filter|clip-path)$/;
/** Moved by half of its own size, an element stands in the middle of something: that is its place, and no way to it. */
const CENTRED = /^(?:translate\w*\()?[^()]*-50%[^()]*\)?$/;
/** Where a slide stands, and how large it is, is up to the deck that it is in: many show one at a time, one above the other. */
const STANDING =
  /^(?:position|top|right|bottom|left|inset|z-index|float|margin|aspect-ratio|(?:(?:min|max)-)?(?:width|height|inline-size|block-size)$)/;

/** The value that is drawn; the browser knows which rule has the say. */
function strongest(el: HTMLElement, name: string, values: readonly string[]): string {
  const drawn = () => getComputedStyle(el).getPropertyValue(name);
  const shown = drawn();
  // Parts of a value that names a colour of the deck can't be told one by one.
  if (values.includes('')) return shown;
  if (new Set(values).size === 1) return values[0]!;
  const value = values.findLast((one) => {
    el.style.setProperty(name, one, 'important');
    return drawn() === shown;
  });
  el.style.removeProperty(name);
  return value ?? shown;
}

/** Adds the deck's named colours and sizes as they are on this slide. */
function givenFromAround(slide: HTMLElement, styles: string, worn: Worn): void {
  const look = getComputedStyle(slide);
  const known = new Set(worn.map(([name]) => name));
  for (const name of new Set(styles.match(/--[\w-]+(?=\s*:)/g))) {
    const value = look.getPropertyValue(name).trim();
    if (value && !known.has(name) && !slide.style.getPropertyValue(name)) worn.push([name, value]);
  }
}

function dress(el: Element, worn: Worn): void {
  if (!worn.length) return;
  // Written by the browser, the parts of a border are one line again.
  const { style } = document.createElement('i');
  for (const [name, value] of worn) style.setProperty(name, value);
  const own = el.getAttribute('style')?.trim().replace(/;$/, '');
  el.setAttribute('style', [own, style.cssText].filter(Boolean).join('; '));
}
