/**
 * Pages that declare nothing can still be laid out like a slide or a grid of cards. How much an element looks like one
 * is told by its children, and kept until the page changes.
 */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { placedChildren } from './placement-tests.ts';

/** From 3 to 10 for a canvas of freely placed objects, 0 for anything else. */
export function scoreCanvasContainer(el: Element): number {
  const own = getComputedStyle(el);
  if (el.hasAttribute('data-lx-group') || own.position === 'static') return 0;
  const placed = placedChildren(el).filter((child) => getComputedStyle(child).position === 'absolute');
  if (placed.length < 2) return 0;
  const inPercent = placed.filter(({ style }) => `${style.left}${style.top}`.includes('%'));
  const { width, height } = el.getBoundingClientRect();
  return (
    3 +
    (placed.length >= 4 ? 1 : 0) +
    (own.aspectRatio && own.aspectRatio !== 'auto' ? 3 : 0) +
    (inPercent.length >= 2 ? 2 : 0) +
    (width >= 320 && height >= 180 ? 1 : 0)
  );
}

/** From 2 to 8 for a grid with things on explicit lines, 0 for anything else. */
export function scoreFluidContainer(el: Element): number {
  const own = getComputedStyle(el);
  if (el.hasAttribute('data-lx-group') || !/^(inline-)?grid$/.test(own.display)) return 0;
  const children = placedChildren(el);
  const placed = children.filter((child) => {
    const { gridColumnStart, gridRowStart } = getComputedStyle(child);
    return gridColumnStart !== 'auto' || gridRowStart !== 'auto';
  });
  if (placed.length < 2) return 0;
  const columns = own.gridTemplateColumns.split(' ').filter((track) => Number.parseFloat(track) > 0);
  return (
    2 +
    (columns.length >= 6 ? 3 : 0) +
    (placed.length >= 3 ? 1 : 0) +
    (placed.length / Math.max(1, children.length) >= 0.6 ? 2 : 0)
  );
}

/** Both scores, worked out once for as long as the page stays as it is. */
export function containerScores(el: Element): { canvas: number; fluid: number } {
  forgetWhenChanged();
  let scores = kept.get(el);
  if (!scores) {
    scores = { canvas: scoreCanvasContainer(el), fluid: scoreFluidContainer(el) };
    kept.set(el, scores);
  }
  return scores;
}

let kept = new WeakMap<Element, { canvas: number; fluid: number }>();
let watch: MutationObserver | null = null;

function forgetWhenChanged(): void {
  if (!watch) {
    watch = new MutationObserver(forgetAfter);
    watch.observe(document, {
      subtree: true,
      childList: true,
      attributes: true,
      attributeFilter: ['style', 'class', 'data-lx-group'],
    });
    addEventListener('resize', forget);
    // Style sheets and pictures that arrive change sizes and positions.
    addEventListener('load', forget, true);
  }
  forgetAfter(watch.takeRecords());
}

function forgetAfter(records: MutationRecord[]): void {
  if (records.some(isPagesOwn)) forget();
}

function forget(): void {
  kept = new WeakMap();
}

/** What the runtime draws over the page moves nothing in it. */
function isPagesOwn({ type, target, addedNodes, removedNodes }: MutationRecord): boolean {
  if (isOverlayElement(target)) return false;
  if (type === 'attributes') return true;
  return [...addedNodes, ...removedNodes].some((node) => node instanceof Element && !isOverlayElement(node));
}
