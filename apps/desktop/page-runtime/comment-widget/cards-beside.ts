/**
 * On a page that has made room for the list, each comment stands beside what it is about, lower where two would overlap, and goes along when
 * the page is scrolled. One is always in sight: the nearest waits at the edge.
 */
export interface CardsBeside {
  /** To be called when cards have come, gone or changed their size. */
  settle(): void;
  end(): void;
}

/** `placeOf` answers where in the window the thing stands that a card is about. */
export function standBeside(list: HTMLElement, placeOf: (card: Element) => number): CardsBeside {
  const isWide = matchMedia(WIDE);
  let spans: { top: number; end: number }[] = [];
  let frame = 0;

  function settle(): void {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(settleNow);
  }

  function settleNow(): void {
    const cards = isWide.matches ? [...list.querySelectorAll<HTMLElement>(':scope > article')] : [];
    if (cards.length === 0) {
      letGo();
      return;
    }
    const page = document.scrollingElement!;
    // The tools can be drawn in another size than the page.
    const scale = list.getBoundingClientRect().height / list.offsetHeight || 1;
    const start = list.getBoundingClientRect().top;
    const wanted = cards.map((card) => (placeOf(card) + page.scrollTop - start) / scale);
    const heights = cards.map((card) => card.getBoundingClientRect().height / scale);
    let end = Number.parseFloat(getComputedStyle(list).paddingTop);
    spans = cards.map((card, at) => {
      const next = at === 0 ? end : end + GAP;
      // What is no longer on the page comes last.
      const top = Math.max(next, Number.isFinite(wanted[at]) ? wanted[at]! : next);
      write(card, 'margin-top', top - end);
      end = top + heights[at]!;
      return { top, end };
    });
    const longest = (page.scrollHeight - page.clientHeight) / scale + list.clientHeight;
    for (const card of cards) card.style.removeProperty('margin-bottom');
    // The list can be scrolled as far as the page.
    write(cards.at(-1)!, 'margin-bottom', Math.max(0, longest - end - MARGIN));
    follow();
  }

  function follow(): void {
    const height = list.clientHeight;
    const scale = list.getBoundingClientRect().height / list.offsetHeight || 1;
    const there = document.scrollingElement!.scrollTop / scale;
    const isSeen = spans.some(({ top, end }) => top >= there && end <= there + height);
    const above = spans.findLast(({ top }) => top < there);
    const below = spans.find(({ end }) => end > there + height);
    const edges = [...(above ? [above.top] : []), ...(below ? [below.end + MARGIN - height] : [])];
    edges.sort((one, other) => Math.abs(one - there) - Math.abs(other - there));
    list.scrollTop = isSeen ? there : (edges[0] ?? there);
  }

  function letGo(): void {
    spans = [];
    for (const { style } of list.querySelectorAll<HTMLElement>(':scope > article')) {
      for (const side of ['top', 'bottom']) style.removeProperty(`margin-${side}`);
    }
  }

  const onScroll = ({ target }: Event) => {
    if (list.contains(target as Node) && target !== document) return;
    // What scrolls in the page moves only some of what is commented on.
    if (target !== document) settle();
    else if (spans.length > 0) follow();
  };
  const sizes = new ResizeObserver(settle);
  sizes.observe(document.body);
  sizes.observe(list);
  addEventListener('scroll', onScroll, { capture: true, passive: true });
  return {
    settle,
    end() {
      cancelAnimationFrame(frame);
      sizes.disconnect();
      removeEventListener('scroll', onScroll, true);
      letGo();
    },
  };
}

/** The look of the tools is written so that no page changes it. */
function write(el: HTMLElement, name: string, size: number): void {
  el.style.setProperty(name, `${size}px`, 'important');
}

/** As wide as a page must be to move aside for the list. */
export const WIDE = '(min-width: 1000px)';
/** Below the last card. */
const MARGIN = 12;
/** Between two cards. */
const GAP = 2;
