/**
 * Choosing elements by the keyboard while an area mode runs: the arrows go from element to element, the space bar takes
 * one in or out, Enter finishes with what was taken, or with the element that is shown.
 */
import { i18n } from '../frame/frame-strings.ts';
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { __asInternal } from '../frame/runtime-chrome.ts';
import { findIntersecting, leafPrefer } from './area-hits.ts';

export interface KeyPicker {
  /** Answers "done" for the last key, true for one that it used, false for any other. */
  press(event: KeyboardEvent): 'done' | boolean;
  /** What the keys have taken, in page order. */
  chosen(): Element[];
  /** Keeps the frame on its element. */
  redraw(): void;
  /** A pointer takes over. */
  stop(): void;
}

export interface KeyPickerPlace {
  layer: HTMLElement;
  hint: HTMLElement;
  excludeFn(el: Element): boolean;
  /** Marks what is taken. */
  preview(els: readonly Element[]): void;
}

const STEPS: Readonly<Record<string, number>> = {
  ArrowDown: 1,
  ArrowRight: 1,
  ArrowUp: -1,
  ArrowLeft: -1,
};

export function createKeyPicker({ layer, hint, excludeFn, preview }: KeyPickerPlace): KeyPicker {
  const frame = document.createElement('div');
  frame.setAttribute('data-lx-key-frame', '');
  const spoken = document.createElement('div');
  spoken.setAttribute('data-lx-spoken', '');
  spoken.setAttribute('aria-live', 'polite');
  let elements: Element[] = [];
  let at = -1;
  const taken = new Set<Element>();

  const redraw = () => {
    const el = elements[at];
    if (!el) return;
    const { left, top, width, height } = el.getBoundingClientRect();
    frame.style.cssText = `left:${left - 4}px;top:${top - 4}px;width:${width + 8}px;height:${height + 8}px`;
  };
  const begin = () => {
    elements = leafPrefer(findIntersecting(EVERYWHERE, excludeFn));
    layer.append(frame, spoken);
    hint.textContent = i18n('multiSelect.keysHint');
    // The first step shows what is at the top of the window, not of the page.
    at = elements.findIndex((el) => el.getBoundingClientRect().top >= 0) - 1;
  };
  const go = (by: number) => {
    if (!frame.isConnected) begin();
    at = Math.min(Math.max(at + by, 0), elements.length - 1);
    const el = elements[at];
    if (!el) return;
    const behavior = prefersReducedMotion() ? 'instant' : 'smooth';
    __asInternal(() => el.scrollIntoView({ block: 'nearest', behavior }));
    spoken.textContent = el.textContent.trim().slice(0, SPOKEN_MAX) || el.localName;
    redraw();
  };

  return {
    press({ key, shiftKey }) {
      const step = key === 'Tab' ? (shiftKey ? -1 : 1) : STEPS[key];
      if (step) {
        go(step);
        return true;
      }
      const el = elements[at];
      if (!el || (key !== ' ' && key !== 'Enter')) return false;
      if (key === 'Enter') return 'done';
      if (!taken.delete(el)) taken.add(el);
      preview([...taken]);
      return true;
    },
    chosen: () => (taken.size ? elements.filter((el) => taken.has(el)) : elements.slice(at, at + 1)),
    redraw,
    stop() {
      taken.clear();
      preview([]);
      frame.remove();
      spoken.remove();
      at = -1;
    },
  };
}

const SPOKEN_MAX = 80;
const EVERYWHERE = {
  left: Number.NEGATIVE_INFINITY,
  top: Number.NEGATIVE_INFINITY,
  right: Number.POSITIVE_INFINITY,
  bottom: Number.POSITIVE_INFINITY,
};
