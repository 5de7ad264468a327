// Moves the view of a page that is being written after its newest block, for as long as the reader lets it.

/** How near to its end a view counts as being there. */
const BOTTOM_SLACK_PX = 48;
const MAX_STEP_PX = 26;
const EASE = 0.12;
/** A scroll so near to the last automatic one, in place or time, is not the reader's. */
const OWN_SCROLL_PX = 4;
const OWN_SCROLL_MS = 400;

/** Also true when it can't be measured. */
export function isPinnedToBottom(view: Window, slack = BOTTOM_SLACK_PX): boolean {
  try {
    return view.scrollY + view.innerHeight >= view.document.documentElement.scrollHeight - slack;
  } catch {
    return true;
  }
}

/** Where to scroll so that the block is read comfortably; null when it is already. `box` is relative to the view. */
export function followScrollTarget(
  viewHeight: number,
  box: { top: number; bottom: number },
  scrollY: number,
  margin = 0.18,
): number | null {
  if (!(viewHeight > 0)) return null;
  const edge = Math.round(viewHeight * margin);
  const isTall = box.bottom - box.top >= viewHeight - 2 * edge;
  const isComfortable = isTall
    ? box.top >= 0 && box.top <= 2 * edge
    : box.top >= edge && box.bottom <= viewHeight - edge;
  return isComfortable ? null : Math.max(0, Math.round(scrollY + box.top - 0.35 * viewHeight));
}

export interface ViewFollower {
  readonly following: boolean;
  follow(block: Element): void;
  stop(): void;
}

/** Follows in one loaded document. The reader's wheel, touch or key ends it; scrolling back to the end resumes it. */
export function followView(view: Window, following: boolean, lessMotion: boolean): ViewFollower {
  const heard = new AbortController();
  let automatic = { y: -1, at: 0 };
  const page = glide({
    position: () => view.scrollY,
    moveTo(y) {
      view.scrollTo({ top: y, behavior: 'instant' });
      automatic = { y, at: performance.now() };
    },
    maxStep: MAX_STEP_PX,
    goesOn: () => following,
  });
  let deck: { el: HTMLElement; glide: Glide } | null = null;

  const options = { passive: true, signal: heard.signal };
  const letGo = () => {
    following = false;
  };
  for (const type of ['wheel', 'touchmove', 'keydown']) view.addEventListener(type, letGo, options);
  const noteScroll = () => {
    const isOwn =
      Math.abs(view.scrollY - automatic.y) <= OWN_SCROLL_PX || performance.now() - automatic.at < OWN_SCROLL_MS;
    if (!isOwn) following = isPinnedToBottom(view);
  };
  view.addEventListener('scroll', noteScroll, options);

  /** A deck whose slides scroll inside it takes the movement over. */
  function followInDeck(block: Element): boolean {
    const slide = block.closest<HTMLElement>('[data-lumivex-slide]');
    const el = slide?.parentElement;
    if (!slide || !el?.hasAttribute('data-lumivex-presentation')) return false;
    if (el.scrollHeight <= el.clientHeight + 2) return false;
    letDecksGlide(el.ownerDocument);
    if (deck?.el !== el) {
      deck?.glide.stop();
      deck = { el, glide: glideDeck(el, () => following) };
    }
    const slideTop = slide.getBoundingClientRect().top - el.getBoundingClientRect().top + el.scrollTop;
    const top = Math.max(0, slideTop - (el.clientHeight - slide.offsetHeight) / 2);
    if (lessMotion) el.scrollTop = top;
    else if (Math.abs(el.scrollTop - top) > 2) deck.glide.to(top);
    return true;
  }

  return {
    get following() {
      return following;
    },
    follow(block) {
      if (!following || followInDeck(block)) return;
      const box = block.getBoundingClientRect();
      // What has no size yet counts as the section around it. Going to its top would throw the reader back.
      const isAroundReader = box.top < 0 && box.bottom > view.innerHeight / 2;
      const wanted = followScrollTarget(view.innerHeight, box, view.scrollY);
      if (wanted === null || isAroundReader) return;
      const end = Math.max(0, view.document.documentElement.scrollHeight - view.innerHeight);
      const target = Math.min(Math.round(wanted), end);
      if (lessMotion) page.jump(target);
      else page.to(target);
    },
    stop() {
      heard.abort();
      page.stop();
      deck?.glide.stop();
    },
  };
}

/** By a rule of its own: the next version of the page would take a style off the deck, and the deck would snap back. */
function letDecksGlide(doc: Document): void {
  if (doc.getElementById(GLIDING_DECKS)) return;
  const style = doc.createElement('style');
  style.id = GLIDING_DECKS;
  style.textContent =
    '[data-lumivex-presentation]{scroll-snap-type:none!important;scroll-behavior:auto!important}';
  doc.head.append(style);
}

const GLIDING_DECKS = 'lx-gliding-decks';

function glideDeck(el: HTMLElement, goesOn: () => boolean): Glide {
  const moveTo = (top: number) => {
    el.scrollTop = top;
  };
  return glide({ position: () => el.scrollTop, moveTo, maxStep: 1.6 * MAX_STEP_PX, goesOn });
}

interface Glide {
  /** A glide that is under way takes the new target. */
  to(target: number): void;
  jump(target: number): void;
  stop(): void;
}

interface Gliding {
  position(): number;
  moveTo(position: number): void;
  /** In one animation frame. */
  maxStep: number;
  goesOn(): boolean;
}

function glide({ position, moveTo, maxStep, goesOn }: Gliding): Glide {
  let target = 0;
  let frame = 0;
  function step(): void {
    frame = 0;
    try {
      const from = position();
      const distance = Math.abs(target - from);
      if (!goesOn() || distance <= 1) return;
      const length = Math.min(maxStep, Math.max(Math.min(distance, 1.5), distance * EASE));
      moveTo(from + Math.sign(target - from) * length);
      // A page that has become shorter ends before the target.
      if (position() !== from) frame = requestAnimationFrame(step);
    } catch {
      // The document is on its way out.
    }
  }
  return {
    to(next) {
      target = next;
      frame ||= requestAnimationFrame(step);
    },
    jump: moveTo,
    stop() {
      cancelAnimationFrame(frame);
      frame = 0;
    },
  };
}
