// New parts of a page fade in. The animations leave no trace in the document.
import { revealUnits } from './skeleton.ts';

const FADE_MS = 180;
const UNIT_DELAY_MS = 30;
const LONGEST_DELAY_MS = 900;

export interface Reveal {
  /** For elements that have just been added. */
  added(elements: readonly Element[]): void;
  /** Lets the whole page take shape, from its large parts to its small ones. */
  wholePage(doc: Document): void;
  /** Shows at once what is still on its way. */
  finish(): void;
}

export function createReveal(lessMotion: boolean): Reveal {
  const running = new Set<Animation>();
  function fade(el: Element, delay: number): void {
    const animation = el.animate?.([{ opacity: 0 }, {}], {
      duration: FADE_MS,
      delay,
      easing: 'ease-out',
      fill: 'backwards',
    });
    if (!animation) return;
    running.add(animation);
    animation.onfinish = () => running.delete(animation);
  }
  return {
    added(elements) {
      if (lessMotion) return;
      const all = new Set(elements);
      for (const el of elements) if (!el.parentElement || !all.has(el.parentElement)) fade(el, 0);
    },
    wholePage(doc) {
      if (lessMotion) return;
      for (const [index, el] of revealUnits(doc).entries()) {
        const delay = index * UNIT_DELAY_MS;
        if (delay > LONGEST_DELAY_MS) break;
        fade(el, delay);
      }
    },
    finish() {
      for (const animation of running) animation.cancel();
      running.clear();
    },
  };
}
