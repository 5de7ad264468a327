// The pages of a run side by side. The one that is being written stands in front; when it is finished, it changes places with
// the next.
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { previewBaseHref } from '../../../editor/streaming/stream-preview.ts';
import { CardHeadline } from '../headline.tsx';
import { type StreamPage, stableDomOrder } from '../page-order.ts';
import { emptyFocus, type FocusState, placesIn, stepFocus, type TilePlace } from './focus.ts';
import { PHONE_PAGE_W, THUMB_PAGE_W } from './page-sheet.tsx';
import { PageTile, ThinkingOf } from './tile.tsx';
import './viewer.css';

interface ViewerCardProps {
  headline: string;
  pages: readonly StreamPage[];
  /** As a page looks now; empty before there is anything to see. */
  htmlOf(path: string): string;
  /** The run's folder, against whose addresses the pages are read. */
  folder: string | null;
  /**
   * Stops the regular look for another front page and brings the tiles back into page order.
   */
  isOver: boolean;
}

const SWAP_MS = 680;
const SETTLE_MS = 240;
const SWAP_EASE = 'cubic-bezier(.22,.8,.3,1)';
/** A page that has been still for longer waits for its turn. */
const QUIET_MS = 3000;
/**
 * Time alone can bring another page forward, when the front one has stood long enough or another
 * falls still, so waiting for new pages isn't enough.
 */
const LOOK_EVERY_MS = 500;
/** On a sheet that is narrower, a page is laid out as on a phone. */
const PHONE_SHEET_BELOW_PX = 480;

export function ViewerCard({ headline, pages, htmlOf, folder, isOver }: ViewerCardProps): ReactNode {
  const { t } = useTranslation();
  const grid = useRef<HTMLDivElement>(null);
  const domOrder = useRef<string[]>([]);
  const { focus, isMoving } = usePageFocus(grid, pages, isOver);
  const isPhone = useNarrow(grid);
  const paths = pages.map(({ path }) => path);
  // The focus is updated in an effect, after the render in which a page first appears. Until then
  // the newcomer is put at the end; without that its place would be -1.
  const layout = [...focus.layout, ...paths.filter((path) => !focus.layout.includes(path))];
  return (
    <>
      <CardHeadline text={headline} animate />
      <div ref={grid} className="gvc-grid" data-alone={pages.length < 2 || undefined}>
        {pages.length === 0 && (
          <div className="gvc-tile" data-front="">
            <div className="gvc-sheet-wrap">
              <div className="gvc-veil">
                <ThinkingOf name={t('genStream.thinking.title')} isLarge />
              </div>
            </div>
          </div>
        )}
        {stableDomOrder(domOrder.current, paths).map((at) => {
          // Elements follow stableDomOrder, while the visible position comes from place. A swap
          // therefore changes the places and needn't reorder the elements.
          const page = pages[at]!;
          return (
            <PageTile
              key={page.path}
              page={page}
              html={htmlOf(page.path)}
              baseHref={folder && previewBaseHref(`${folder}/${page.path || 'index.html'}`, location.origin)}
              pageWidth={isPhone ? PHONE_PAGE_W : THUMB_PAGE_W}
              place={layout.indexOf(page.path)}
              isAlone={pages.length < 2}
              isHeld={isMoving}
              isOver={isOver}
            />
          );
        })}
      </div>
    </>
  );
}

/**
 * A swap is animated from two measurements: look() notes where the tiles stand before it sets the
 * new focus, and the layout effect measures them again after the render, before the browser
 * paints, and plays the difference.
 */
function usePageFocus(
  grid: { current: HTMLElement | null },
  pages: readonly StreamPage[],
  over: boolean,
): { focus: FocusState; isMoving: boolean } {
  const [focus, setFocus] = useState(emptyFocus);
  const [isMoving, setMoving] = useState(false);
  // Filled just for a swap. Null tells the layout effect that there is nothing to animate.
  const before = useRef<Map<string, TilePlace> | null>(null);
  // The timer outlives single renders, so look() reads focus and pages from here and not from the
  // render that started it.
  const latest = useRef({ focus, pages });
  latest.current = { focus, pages };
  const tiles = () => grid.current?.querySelectorAll<HTMLElement>('.gvc-tile[data-path]') ?? [];

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new state of the pages may bring another to the front.
  useEffect(() => {
    const look = () => {
      const now = latest.current;
      const next = stepFocus(now.focus, now.pages, { now: Date.now(), over, quietMs: QUIET_MS });
      // stepFocus returns the same object when nothing changes, which spares a render at every
      // look.
      if (next === now.focus) return;
      // The first layout has no earlier places to come from, and a page that merely joins at the
      // end moves no other to the front. Neither counts as a swap.
      const isSwap = now.focus.layout.length > 0 && next.focus !== now.focus.focus;
      // This has to come before setFocus, while the tiles still stand in their old places.
      if (isSwap && grid.current) before.current = placesIn(grid.current, tiles());
      setFocus(next);
    };
    look();
    if (over) return;
    const timer = setInterval(look, LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, [pages, over, grid]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the tiles move when their layout changes.
  useLayoutEffect(() => {
    const from = before.current;
    // Cleared at once, so that a later change of layout can't animate from outdated places.
    before.current = null;
    if (!from || !grid.current || prefersReducedMotion()) return;
    const to = placesIn(grid.current, tiles());
    for (const tile of tiles()) moveTile(tile, from.get(tile.dataset.path!), to.get(tile.dataset.path!));
    // While this is set, PageTile keeps showing the html it had, so the pages don't change under
    // the movement.
    setMoving(true);
    const timer = setTimeout(() => setMoving(false), SWAP_MS + SETTLE_MS);
    return () => clearTimeout(timer);
  }, [focus.layout]);
  return { focus, isMoving };
}

function moveTile(tile: HTMLElement, from?: TilePlace, to?: TilePlace): void {
  // A tile that has just appeared has no earlier place, and one without a measured sheet has width
  // 0, which would spoil the division below.
  if (!from?.width || !to?.width || (from.left === to.left && from.top === to.top)) return;
  const scale = `scale(${from.width / to.width}, ${from.height / to.height})`;
  // The tile starts out looking as it did before: from left 0 and width 800 to left 820 and width
  // 200 gives -820px and a scale of 4. The shift stands before the scale so that its pixels aren't
  // scaled too.
  const start = `translate(${from.left - to.left}px, ${from.top - to.top}px) ${scale}`;
  tile.animate([{ transform: start }, { transform: 'none' }], { duration: SWAP_MS, easing: SWAP_EASE });
}

function useNarrow(element: { current: HTMLElement | null }): boolean {
  const [isNarrow, setNarrow] = useState(false);
  useLayoutEffect(() => {
    // The width is that of the whole grid. 479 is narrow and 480 is not, so a missing element,
    // which falls back to 480, counts as wide.
    const measure = () =>
      setNarrow((element.current?.clientWidth ?? PHONE_SHEET_BELOW_PX) < PHONE_SHEET_BELOW_PX);
    // Measured once before the first paint, so that a narrow grid doesn't first show pages laid
    // out for a wide one.
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, [element]);
  return isNarrow;
}
