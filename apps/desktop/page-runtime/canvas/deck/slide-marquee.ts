/** A rectangle drawn from the background of a slide selects what it meets. */

import { chromeElement, elementOf } from '../../core/frame/runtime-chrome.ts';
import type { SlideMarquee } from '../../core/input/interrupted-gestures.ts';

export interface MarqueeTools {
  /** The slide whose background the element is. */
  backgroundSlideAt(el: Element): HTMLElement | null;
  /** "#" and six hexadecimal digits. */
  colour: string;
  current(): readonly Element[];
  objectsOn(slide: HTMLElement): readonly Element[];
  /** All that is grouped with the object; the object alone when nothing is. */
  groupOf(object: Element): readonly Element[];
  swallowNextClick(): void;
  select(objects: readonly Element[]): void;
}

export interface MarqueeTracker extends SlideMarquee {
  /** Answers whether there is a rectangle. */
  move(event: Pick<MouseEvent, 'clientX' | 'clientY'>): boolean;
  /** Without an event the rectangle goes and nothing is selected. Answers whether there was one. */
  end(event: unknown): boolean;
}

/** So far the pointer moves before the press is more than a click. */
export const MARQUEE_THRESHOLD = 4;

/** With Shift the rectangle adds to what is selected. */
export function maybeBeginSlideMarquee(event: MouseEvent, tools: MarqueeTools): MarqueeTracker | null {
  const { clientX: x, clientY: y, button, altKey, metaKey, ctrlKey, shiftKey } = event;
  const target = button || altKey || metaKey || ctrlKey ? null : elementOf(event.target);
  const slide = target && tools.backgroundSlideAt(target);
  if (!slide) return null;
  let box: HTMLElement | null = null;
  return {
    move({ clientX, clientY }) {
      const far = Math.max(Math.abs(clientX - x), Math.abs(clientY - y));
      if (!box && far <= MARQUEE_THRESHOLD) return false;
      box ??= rectangle(tools.colour);
      box.style.left = `${Math.min(x, clientX)}px`;
      box.style.top = `${Math.min(y, clientY)}px`;
      box.style.width = `${Math.abs(clientX - x)}px`;
      box.style.height = `${Math.abs(clientY - y)}px`;
      return true;
    },
    end(release) {
      if (!box) return false;
      const area = box.getBoundingClientRect();
      box.remove();
      box = null;
      if (!release) return true;
      const picked = new Set(shiftKey ? tools.current() : []);
      for (const object of tools.objectsOn(slide)) {
        if (!meets(object.getBoundingClientRect(), area)) continue;
        for (const member of tools.groupOf(object)) picked.add(member);
      }
      tools.swallowNextClick();
      tools.select([...picked]);
      return true;
    },
  };
}

function rectangle(colour: string): HTMLElement {
  const box = chromeElement('div', 'slide-marquee');
  box.setAttribute('data-testid', 'slide-marquee');
  box.style.cssText =
    'all:initial;position:fixed;z-index:2147483000;box-sizing:border-box;pointer-events:none;border-radius:2px;' +
    `border:1px solid ${colour};background:${colour}1a`;
  document.body.append(box);
  return box;
}

function meets(a: DOMRect, b: DOMRect): boolean {
  return a.left <= b.right && a.right >= b.left && a.top <= b.bottom && a.bottom >= b.top;
}
