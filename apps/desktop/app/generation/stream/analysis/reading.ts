// How a page is read through: where the view stops, how long it stays, and how it glides on.

export const READ_DWELL_MS = 420;
const GLIDE_MS_PER_PX = 1.6;
const GLIDE_MIN_MS = 750;
const GLIDE_MAX_MS = 1700;
/**
 * The smallest factor for the times; below about a third the reading gets no faster.
 */
const MIN_PACE = 0.35;
const GLIDE_FLOOR_MS = 300;
const DWELL_FLOOR_MS = 150;
const MIN_SECTION_PX = 60;
const MIN_STEP_OF_VIEW = 0.25;
const MIN_STEP_PX = 40;
const DEEPEST_WRAPPER = 4;
const DEEPEST_SECTION = 3;
const NO_BLOCKS = /^(?:script|style|link|template|meta)$/i;

/** Positions to scroll to, from the top down: the sections of the page, and the way through long ones. */
export function readingStops(page: Document, viewHeight: number): number[] {
  const scroller = page.scrollingElement;
  if (!page.body || !scroller) return [0];
  // The furthest that the page can scroll; 0 when it fits into the view, which leaves a single
  // stop.
  const bottom = Math.max(0, scroller.scrollHeight - viewHeight);
  let blocks = blocksIn(page.body);
  for (let depth = 0; depth < DEEPEST_WRAPPER && blocks.length === 1; depth++) {
    const inner = blocksIn(blocks[0]!);
    // A lone wrapper is opened only if it holds at least two blocks; otherwise it stays the one
    // block to be read.
    if (inner.length < 2) break;
    blocks = inner;
  }
  const raw = [0, bottom];
  for (const section of blocks.flatMap((block) => sectionsOf(block, viewHeight, 0))) {
    const box = section.getBoundingClientRect();
    // The box is measured from the edge of the view, so the scroll position is added to get a
    // place on the page.
    const top = box.top + scroller.scrollTop;
    raw.push(top);
    // In a view of 800 px a section of 2000 gets further stops at 680 and 1360. The next, at 2040,
    // is past the limit of 1760, as too little would be new there.
    for (let into = 0.85 * viewHeight; into < box.height - 0.3 * viewHeight; into += 0.85 * viewHeight) {
      raw.push(top + into);
    }
  }
  const step = Math.max(MIN_STEP_PX, MIN_STEP_OF_VIEW * viewHeight);
  const stops: number[] = [];
  // Sorted first, because each stop is compared with the last one kept. In a view of 800 px, stops
  // less than 200 px apart are merged into the upper one.
  for (const stop of raw.map((at) => Math.round(Math.min(bottom, Math.max(0, at)))).sort((a, b) => a - b)) {
    if (stops.length === 0 || stop - stops.at(-1)! >= step) stops.push(stop);
  }
  // The end of the page is a stop even when it lies closer than one step.
  if (Math.round(bottom) > stops.at(-1)!) stops.push(Math.round(bottom));
  return stops;
}

/** A factor for all times, so that the whole page is read within the budget. */
export function readingPace(stops: readonly number[], budgetMs?: number | null): number {
  if (!budgetMs || stops.length < 2) return 1;
  const glides = stops.slice(1).map((stop, at) => glideMs(stop - stops[at]!) + READ_DWELL_MS);
  // Stops at 0, 600 and 1200 take 420 + 2 × (960 + 420) = 3180 ms. A budget of 1590 halves all
  // times; one of 1000 would need 0.31 and gets 0.35, so the reading then outlasts it.
  const natural = glides.reduce((sum, ms) => sum + ms, READ_DWELL_MS);
  return natural <= budgetMs ? 1 : Math.max(MIN_PACE, budgetMs / natural);
}

export function glideMs(distance: number): number {
  // 300 px would take 480 ms and get 750; 2000 px would take 3200 and get 1700.
  return Math.round(Math.min(GLIDE_MAX_MS, Math.max(GLIDE_MIN_MS, distance * GLIDE_MS_PER_PX)));
}

/** Reads a page to its end. Answers how to break off. */
export function readThrough(
  scroller: Element,
  stops: readonly number[],
  budgetMs: number | null,
  done: () => void,
): () => void {
  const pace = readingPace(stops, budgetMs);
  let isOver = false;
  let timer: ReturnType<typeof setTimeout>;
  const stopAt = (at: number) => {
    timer = setTimeout(
      () => {
        const next = stops[at + 1];
        // The last stop has its dwell as well before done is called.
        if (next === undefined) return done();
        const ms = Math.max(GLIDE_FLOOR_MS, glideMs(next - stops[at]!) * pace);
        glide(
          scroller,
          next,
          ms,
          () => !isOver,
          () => stopAt(at + 1),
        );
      },
      Math.max(DWELL_FLOOR_MS, READ_DWELL_MS * pace),
    );
  };
  stopAt(0);
  return () => {
    // Either a dwell or a glide is under way. The flag ends the glide at its next frame, the line
    // below ends the dwell, and done isn't called in either case.
    isOver = true;
    clearTimeout(timer);
  };
}

/** Ends without a word when nobody wants it any more, or when the page has gone. */
export function glide(
  scroller: Element,
  target: number,
  ms: number,
  alive: () => boolean,
  done: () => void,
): void {
  const from = scroller.scrollTop;
  const moveTo = (top: number): boolean => {
    try {
      scroller.scrollTop = top;
      return true;
    } catch {
      return false;
    }
  };
  // With hardly any way to go, done is called at once and no frame is awaited.
  if (ms <= 0 || Math.abs(target - from) < 1) {
    moveTo(target);
    done();
    return;
  }
  let begun: number | undefined;
  requestAnimationFrame(function step(at) {
    // The clock starts with the first frame, so a delay before it doesn't make the view jump.
    begun ??= at;
    const way = Math.min(1, (at - begun) / ms);
    // The cosine eases in and out: a quarter of the time covers about 15 percent of the way, half
    // the time half of it.
    if (!alive() || !moveTo(from + (target - from) * (0.5 - Math.cos(Math.PI * way) / 2))) return;
    if (way < 1) requestAnimationFrame(step);
    else done();
  });
}

function sectionsOf(block: Element, viewHeight: number, depth: number): Element[] {
  const { height } = block.getBoundingClientRect();
  // Only blocks taller than one and a half views are split, at most three levels deep. If fewer
  // than two parts are found, the block stays whole, and below 60 px it is dropped.
  const inner = depth < DEEPEST_SECTION && height > 1.5 * viewHeight ? blocksIn(block) : [];
  if (inner.length > 1) return inner.flatMap((part) => sectionsOf(part, viewHeight, depth + 1));
  return height >= MIN_SECTION_PX ? [block] : [];
}

function blocksIn(el: Element): Element[] {
  // A block without height can't be seen and would give a stop with nothing to read.
  return [...el.children].filter(
    (child) => !NO_BLOCKS.test(child.tagName) && child.getBoundingClientRect().height > 0,
  );
}
