/**
 * Takes styles off pasted elements that nobody chose for these words: the ink and the paper of the program that they
 * come from, and what the element says by itself.
 */

export function dropUnchosenStyle(el: HTMLElement): void {
  const { style } = el;
  if (!style.length) return;
  for (const property of SAID[el.localName] ?? []) style.removeProperty(property);
  // Browsers write the whole look of a page's text on the blocks that are copied from it. What is grey in these is its site's look, too.
  const isLookOfPage = el.closest('[style*="-webkit-text-stroke-width"]') !== null;
  if (isLookOfPage && isGrey(style.backgroundColor)) style.backgroundColor = '';
  const { color, backgroundColor } = style;
  // Light words belong to a dark ground, for as long as they have it.
  const isOfSite = NO_GROUND.test(backgroundColor) && (el.matches(HEADING) || (isLookOfPage && isGrey(color)));
  if (color && (!choosesColor(color) || isOfSite || isInLink(el))) style.color = '';
  if (style.textDecorationLine && isInLink(el)) style.textDecorationLine = '';
}

/** Whether a text colour is more than the near black of ordinary text. Transparent words are drawn by what lies behind them. */
export function choosesColor(color: string): boolean {
  if (
    /^(?:black|windowtext|canvastext|currentcolor|initial|inherit|unset|auto|transparent|rgba\(.*, 0\))$/i.test(
      color,
    )
  )
    return false;
  const parts = partsOf(color);
  return !parts || !isGrey(color) || Math.max(...parts) > DARKEST_GREY;
}

const SAID: Readonly<Record<string, readonly string[]>> = {
  b: ['font-weight'],
  strong: ['font-weight'],
  th: ['font-weight', 'vertical-align'],
  td: ['vertical-align'],
  i: ['font-style'],
  em: ['font-style'],
  u: ['text-decoration-line'],
  s: ['text-decoration-line'],
  sup: ['vertical-align'],
  sub: ['vertical-align'],
  a: ['color', 'text-decoration-line', 'background-color'],
  ...Object.fromEntries(['h1', 'h2', 'h3', 'h4', 'h5', 'h6'].map((tag) => [tag, ['font-weight']])),
};

const HEADING = 'h1, h2, h3, h4, h5, h6';
const NO_GROUND = /^(?:|transparent|initial|white|rgb\(255, 255, 255\)|rgba\(.*, 0\))$/;

const DARKEST_GREY = 0x48;
const GREY_SPREAD = 16;

export function isGrey(color: string): boolean {
  const parts = partsOf(color);
  return parts !== null && Math.max(...parts) - Math.min(...parts) <= GREY_SPREAD;
}

/** Red, green and blue; styles read from an element have no other form for plain colours. */
function partsOf(color: string): number[] | null {
  const short = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(color);
  if (short) return short.slice(1).map((part) => Number.parseInt(part, 16));
  const parts = /^rgba?\(([\d.]+),\s*([\d.]+),\s*([\d.]+)/.exec(color);
  return parts?.slice(1).map(Number) ?? null;
}

function isInLink(el: Element): boolean {
  return el.closest('a[href]') !== null;
}
