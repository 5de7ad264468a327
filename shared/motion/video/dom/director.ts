// Directs a filmed page: opens slides and plays their clicks, moves the view over a page, marks boxes, and shows what is
// said. The page's animations follow its held clock.
import type { Rect } from '../inventory.ts';
import { type Size, SLIDE_NUMBER_ATTR, VIDEO_ID_ATTR } from '../page-routines.ts';
import type { DirectorCommand } from '../timeline.ts';
import { filmedDeck, slidePlayer } from './filmed-deck.ts';

/**
 * `run` starts movements, but after the first `seek` has paused them they go on only with further
 * calls of `seek`. Whoever waits for `busy` to turn false has to keep moving the clock and
 * seeking.
 */
export interface Director {
  /** False for what this page can't do; then nothing changes. */
  run(command: DirectorCommand): boolean;
  /** Puts every animation where it is at this moment of the clock. */
  seek(): void;
  /**
   * True while something that has an end still moves. In a deck, a slide that is still changing
   * counts as well.
   */
  busy(): boolean;
  /**
   * An empty text takes the caption away.
   */
  caption(text: string): void;
}

/** What moves longer than that counts as moving for ever: it stands still, and nobody waits for it. */
const ENDLESS_MS = 60_000;
/**
 * In pixels, on each side of the marked element.
 */
const MARK_MARGIN = 6;
const MOVE_EASING = 'cubic-bezier(.22,.7,.2,1)';

/**
 * Marks are absolute, so they travel with the body when the view moves. The caption is fixed and
 * lies above them.
 */
const LOOK = `
.lxp-controls, video::-webkit-media-controls { display: none !important; }
/* Nobody hears it in the film. */
audio { visibility: hidden !important; }
html, body { scrollbar-width: none; }
[data-lxv-mark] {
  position: absolute; z-index: 2147482000; box-sizing: border-box; pointer-events: none; border-radius: 6px;
  background: rgba(245, 184, 46, 0.16); box-shadow: 0 0 0 1.5px rgba(240, 168, 20, 0.62);
}
[data-lxv-caption] {
  position: fixed; z-index: 2147483000; bottom: 4.6vh; left: 50%; box-sizing: border-box; width: max-content;
  max-width: 78vw; padding: 0.42em 0.9em 0.48em; border-radius: 0.5em; translate: -50% 0; background: rgba(12, 15, 14, 0.82);
  color: #fff; font: 500 2.05vw/1.34 Inter, system-ui, sans-serif; letter-spacing: 0; text-align: center; text-wrap: balance;
}`;

/**
 * Measures the body before anything is transformed; `mark` later needs that first place. `view`
 * and `marks` are shared by the functions below: `view` is where the last move ends, `marks` holds
 * the signs that aren't being taken away.
 */
export function installDirector({ width, height }: Size, now: () => number): Director {
  const { body } = document;
  const deck = filmedDeck();
  // The moment of the clock at which `seek` first met an animation. The weak map lets ended ones
  // go.
  const seen = new WeakMap<Animation, number>();
  let marks: HTMLElement[] = [];
  let view = { x: 0, y: 0, scale: 1 };
  document.head.append(Object.assign(document.createElement('style'), { textContent: LOOK }));
  // Has to come before the measuring, or `start` would depend on how far the page was scrolled.
  // "instant" overrules a page that scrolls smoothly.
  scrollTo({ top: 0, left: 0, behavior: 'instant' });
  const start = body.getBoundingClientRect();
  // With a body margin of 8 pixels the origin becomes -8px -8px, which is the page's corner.
  if (!deck) {
    // Places are told from the page's corner, which stays where it is while the body is moved.
    const free = { overflow: 'visible', 'transform-origin': `${-start.left}px ${-start.top}px` };
    for (const [name, value] of Object.entries(free)) body.style.setProperty(name, value, 'important');
    document.documentElement.style.setProperty('overflow', 'visible', 'important');
    body.style.setProperty('transform', written(view), 'important');
  }

  // Scales the rectangle to fill at most 88% of the film either way and centres it. In a film of
  // 1280 by 720, one of 400 by 300 at 100, 50 gets the scale min(2.816, 2.112) = 2.112. Then x =
  // 217.6 - 211.2 = 6.4 and y = 43.2 - 105.6 = -62.4.
  function setView({ x, y, w, h }: Rect, ms: number): void {
    // An empty rectangle would otherwise divide by zero.
    const [across, down] = [Math.max(1, w), Math.max(1, h)];
    const fits = Math.min((width * 0.88) / across, (height * 0.88) / down);
    // Small things grow to four times their size at most. What is still too large at a quarter
    // stays centred and reaches past the edges.
    const scale = Math.min(4, Math.max(0.25, fits));
    // Taken before `view` is replaced: a move starts where the last one was to end.
    const from = written(view);
    view = { x: (width - w * scale) / 2 - x * scale, y: (height - h * scale) / 2 - y * scale, scale };
    // An important style would win over the animation.
    body.style.setProperty('transform', written(view));
    // The style already holds the end, so the animation needs no fill, and without a duration the
    // view jumps.
    if (ms > 0)
      body.animate([{ transform: from }, { transform: written(view) }], { duration: ms, easing: MOVE_EASING });
  }

  function clearMarks(ms: number): void {
    for (const mark of marks) {
      if (ms <= 0) mark.remove();
      else {
        // The fill keeps the mark invisible between the end of the fade and its removal. That end
        // comes when `seek` finishes the animation.
        const fading = mark.animate([{ opacity: 1 }, { opacity: 0 }], { duration: ms, fill: 'forwards' });
        fading.onfinish = () => mark.remove();
      }
    }
    // Fading marks leave the list at once, though they are still in the page, so a later call
    // doesn't fade them again.
    marks = [];
  }

  // An id that isn't in the page is passed over.
  function mark(id: string, ms: number): void {
    const element = document.querySelector(`[${VIDEO_ID_ATTR}="${CSS.escape(id)}"]`);
    if (!element) return;
    // The box is measured with the view applied, so that has to be taken out again. With x = 6.4
    // and a scale of 2.112, a left edge at 217.6 goes back to 100; a body that began at 8 then
    // makes it 92.
    const box = element.getBoundingClientRect();
    // Where it stood before the view moved, from the body's corner.
    const left = deck ? box.left : (box.left - view.x) / view.scale - start.left;
    const top = deck ? box.top : (box.top - view.y) / view.scale - start.top;
    const sign = document.createElement('div');
    sign.setAttribute('data-lxv-mark', '');
    Object.assign(sign.style, {
      left: `${left - MARK_MARGIN}px`,
      top: `${top - MARK_MARGIN}px`,
      width: `${box.width / view.scale + 2 * MARK_MARGIN}px`,
      height: `${box.height / view.scale + 2 * MARK_MARGIN}px`,
    });
    body.append(sign);
    if (ms > 0) sign.animate([{ opacity: 0 }, { opacity: 1 }], { duration: ms, easing: 'ease' });
    marks.push(sign);
  }

  // The slide is looked up by its written number, but the deck is sent to its place in `shown`,
  // which may differ. When it isn't found, nothing has been touched yet.
  function openSlide(number: number): boolean {
    const at = deck?.shown.findIndex((slide) => slide.getAttribute(SLIDE_NUMBER_ATTR) === String(number)) ?? -1;
    if (!deck || at < 0) return false;
    deck.stage.__lxpGo?.(at);
    const player = slidePlayer(deck.shown[at]!);
    player?.reset();
    if (player?.autoCount) player.play(0);
    return true;
  }

  return {
    run(command) {
      switch (command.cmd) {
        case 'deck-open':
          return openSlide(command.slide);
        case 'deck-step':
          deck?.stage.__lxpStep?.(1);
          // Tells whether the deck can step at all, not whether there was a step left.
          return Boolean(deck?.stage.__lxpStep);
        case 'view':
          setView(command.rect, command.ms);
          return true;
        case 'image': {
          const picture = document.querySelector<HTMLImageElement>(`img[${VIDEO_ID_ATTR}]`);
          if (!picture) return false;
          // The natural size is 0 until a picture has loaded; then its size in the page has to do.
          const w = picture.naturalWidth || picture.clientWidth;
          const h = picture.naturalHeight || picture.clientHeight;
          setView(command.rect ?? { x: 0, y: 0, w, h }, command.ms);
          return true;
        }
        case 'highlight':
          // Before the new marks: `clearMarks` takes all that are in the list, and would take them
          // too.
          clearMarks(command.ms);
          for (const id of command.ids) mark(id, command.ms);
          return true;
        case 'unhighlight':
          clearMarks(command.ms);
          return true;
        default:
          return false;
      }
    },

    // Pauses each animation and sets its time by the clock. One of 600 ms first met at 1000 stands
    // at 0 then, at 400 when the clock shows 1400, and is finished at 1600.
    seek() {
      for (const animation of document.getAnimations()) {
        if (/^(?:finished|idle)$/.test(animation.playState) || !isTimed(animation)) continue;
        const began = seen.get(animation) ?? now();
        seen.set(animation, began);
        const [at, end] = [now() - began, endOf(animation)];
        try {
          animation.pause();
          // Stands just after its delay, where its first picture shows, and not in the wait before
          // it.
          if (end > ENDLESS_MS)
            animation.currentTime = Math.max(0, animation.effect?.getComputedTiming().delay ?? 0);
          else if (at < end) animation.currentTime = at;
          else {
            // One that only stands at its end would never tell anybody that it is over.
            animation.finish();
            // Forgotten, so that if it is played again its time counts from then.
            seen.delete(animation);
          }
        } catch {
          // The page has ended it meanwhile.
        }
      }
    },

    busy() {
      const isMoving = document.getAnimations().some((animation) => {
        const end = endOf(animation);
        if (!isTimed(animation) || end > ENDLESS_MS) return false;
        if (animation.playState === 'running' || animation.pending) return true;
        // `seek` leaves animations paused, so paused ones short of their end still count. Half a
        // millisecond allows for rounding.
        return animation.playState === 'paused' && Number(animation.currentTime) < end - 0.5;
      });
      if (isMoving || !deck) return isMoving;
      return (
        deck.stage.querySelector('[data-lxp-ghost]') !== null ||
        deck.slides.some((slide) => slide.__lxpMotion?.running)
      );
    },

    caption(text) {
      const found = document.querySelector('[data-lxv-caption]');
      if (!text) {
        found?.remove();
        return;
      }
      const line = found ?? document.createElement('div');
      line.setAttribute('data-lxv-caption', '');
      line.setAttribute('dir', 'auto');
      line.textContent = text;
      // Outside the body on purpose: in a transformed body, a fixed element would move and grow
      // with the view.
      if (!found) document.documentElement.append(line);
    },
  };
}

/**
 * The scale stands last, so x and y are pixels of the film and aren't scaled themselves.
 */
function written({ x, y, scale }: { x: number; y: number; scale: number }): string {
  return `translate(${x}px, ${y}px) scale(${scale})`;
}

/** Others follow how far the page is scrolled. */
function isTimed({ timeline }: Animation): boolean {
  return timeline === document.timeline;
}

/**
 * Includes delays and repeats, and is Infinity for what repeats for ever. Without an effect it is
 * 0.
 */
function endOf({ effect }: Animation): number {
  return Number(effect?.getComputedTiming().endTime ?? 0);
}
