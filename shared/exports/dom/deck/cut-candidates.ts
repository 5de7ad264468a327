// Where a scrolling page can be cut into slides: between its blocks, never through a line of text or a picture unless
// there is no other way.
import { heightInReach } from '../../deck/bands.ts';
import type { Composition, CutCandidate } from '../../deck/composition.ts';
import { FORBIDDEN, penaltyForBoundary } from '../../deck/cut-penalty.ts';
import { CANVAS_H_PX } from '../../deck/slide-size.ts';
import { isBlockLike, isRasterish, isSilent, isSiteChromeOnly, visible } from './element-tests.ts';
import { alphaOf } from './text-measures.ts';

/** On the whole page. */
interface Stretch {
  top: number;
  bottom: number;
}

/** Air above the first block of a slide, where the page has any. */
const AIR = 24;
const AIR_AT_END = 48;
const MOST_ELEMENTS = 20_000;
/** The last resort. */
const DEEPEST = 99;

/** They stay with what follows them, and so does the name of a field. */
const HEADING =
  'h1, h2, h3, h4, h5, h6, [role="heading"], thead, summary, dt, legend, label:not(:has(input, select, textarea))';
const SECTION = 'section, article, main, header, footer, [data-lx-doc-tab]';

export function measureCuts(root: Element): Pick<Composition, 'docHeight' | 'beyond' | 'breaks'> {
  const { solid, cards, end } = stretchesIn(root);
  const fullHeight = Math.ceil(Math.min(document.documentElement.scrollHeight, end + AIR_AT_END));
  const found: CutCandidate[] = [];
  cutsIn(root, 0, found);
  const whole = [...solid, ...cards];
  const free = found.filter(({ y }) => !whole.some(({ top, bottom }) => y > top && y < bottom));
  const breaks = bridged(free, solid, fullHeight);
  const docHeight = heightInReach({ docHeight: fullHeight, breaks });
  return { docHeight, beyond: fullHeight - docHeight, breaks };
}

/**
 * `solid` can't be cut: lines of text and pictures, from the top; those that touch are one. `cards` would look broken:
 * framed or coloured boxes that fit on a slide. Below `end` nothing is painted.
 */
function stretchesIn(root: Element): { solid: Stretch[]; cards: Stretch[]; end: number } {
  const all: Stretch[] = [];
  const cards: Stretch[] = [];
  const range = document.createRange();
  let left = MOST_ELEMENTS;
  let end = 0;
  const add = ({ top, bottom, width, height }: DOMRect) => {
    if (width < 1 || height < 1) return;
    // Lines are set closer than their letters are high.
    const slack = Math.min(height * 0.12, 4);
    all.push({ top: top + scrollY + slack, bottom: bottom + scrollY - slack });
  };
  const visit = (element: Element) => {
    if (left-- <= 0 || isSilent(element) || !visible(element)) return;
    const style = getComputedStyle(element);
    if (style.position === 'fixed') return;
    const box = element.getBoundingClientRect();
    if (isRasterish(element) || element.matches('math, button')) return add(box);
    if (element !== root && hasSurface(style)) {
      end = Math.max(end, box.bottom + scrollY);
      if (box.height <= CANVAS_H_PX)
        cards.push({ top: box.top + scrollY + 2, bottom: box.bottom + scrollY - 2 });
    }
    for (const node of element.childNodes) {
      if (node instanceof Element) visit(node);
      else if (node instanceof Text && /\S/.test(node.data)) {
        range.selectNodeContents(node);
        for (const line of range.getClientRects()) add(line);
      }
    }
  };
  visit(root);
  all.sort((one, other) => one.top - other.top);
  const solid: Stretch[] = [];
  for (const one of all) {
    const last = solid.at(-1);
    if (last && one.top <= last.bottom) last.bottom = Math.max(last.bottom, one.bottom);
    else solid.push(one);
  }
  return { solid, cards, end: Math.max(end, solid.at(-1)?.bottom ?? 0) };
}

function hasSurface(style: CSSStyleDeclaration): boolean {
  const isFramed =
    Number.parseFloat(style.borderTopWidth) > 0 && Number.parseFloat(style.borderBottomWidth) > 0;
  return (
    isFramed ||
    style.boxShadow !== 'none' ||
    style.backgroundImage !== 'none' ||
    alphaOf(style.backgroundColor) > 0
  );
}

/** The places between blocks, and between the blocks within them. */
function cutsIn(parent: Element, depth: number, found: CutCandidate[]): void {
  if (found.length > MOST_ELEMENTS) return;
  const blocks = [...parent.children]
    .filter((child) => !isSilent(child) && !isRasterish(child) && visible(child) && isBlockLike(child))
    .map((element) => ({ element, box: element.getBoundingClientRect() }))
    .concat(
      [...parent.children]
        .filter(isRasterish)
        .map((element) => ({ element, box: element.getBoundingClientRect() })),
    )
    .filter(({ element, box }) => box.height > 1 && getComputedStyle(element).position !== 'fixed')
    .sort((one, other) => one.box.top - other.box.top);
  let above: Element | null = null;
  let bottom = Number.NEGATIVE_INFINITY;
  for (const { element, box } of blocks) {
    if (above && box.top >= bottom - 1) {
      const isMenu = isSiteChromeOnly(above) || isSiteChromeOnly(element);
      found.push({
        y: Math.round(Math.max((bottom + box.top) / 2, box.top - AIR) + scrollY),
        afterHeading: endsWithHeading(above),
        betweenSections: !isMenu && above.matches(SECTION) && element.matches(SECTION),
        nextTag: isMenu ? '' : element.localName,
        // A menu doesn't make a slide of its own.
        depth: isMenu ? DEEPEST : depth,
      });
    }
    if (box.bottom > bottom) above = element;
    bottom = Math.max(bottom, box.bottom);
    if (box.height > AIR && !isRasterish(element)) cutsIn(element, depth + (blocks.length > 1 ? 1 : 0), found);
  }
}

function endsWithHeading(element: Element): boolean {
  for (let at: Element | null = element; at; at = at.lastElementChild) if (at.matches(HEADING)) return true;
  return false;
}

/** Where no slide could reach from one cut to the next, there are more: between lines if possible, else anywhere. */
function bridged(cuts: readonly CutCandidate[], solid: readonly Stretch[], docHeight: number): CutCandidate[] {
  const more: CutCandidate[] = [];
  const usable = cuts.filter((cut) => penaltyForBoundary(cut) < FORBIDDEN).map(({ y }) => y);
  let from = 0;
  for (const to of [...usable.sort((one, other) => one - other), docHeight]) {
    while (to - from > CANVAS_H_PX) {
      const most = from + CANVAS_H_PX;
      const blocked = solid.find(({ top, bottom }) => top < most && bottom > most);
      const y = blocked && blocked.top > from + CANVAS_H_PX / 4 ? Math.floor(blocked.top) : most;
      more.push({ y, afterHeading: false, betweenSections: false, nextTag: '', depth: DEEPEST });
      from = y;
    }
    from = Math.max(from, to);
  }
  return [...cuts, ...more];
}
