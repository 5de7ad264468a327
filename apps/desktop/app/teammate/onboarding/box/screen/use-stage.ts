// The stage of the screen: built before the first picture of it, laid out again when the window changes.
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { BoxStage } from '../stage/box-stage.ts';
import type { StageElements, StageOptions } from '../stage/stage-parts.ts';

/**
 * A burst of resize events ends in one layout, 120 ms after the last of them.
 */
const SETTLED_MS = 120;

export type ElementRefs = { [Part in keyof StageElements]: RefObject<HTMLDivElement | null> };

declare global {
  interface Window {
    /** For whoever looks into the box's motion. */
    __tmb?: {
      stage: BoxStage;
      times: BoxStage['times'];
      readonly frames: number;
      readonly active: number;
      readonly tier: string;
    };
  }
}

/** Null until the elements are on the page. */
export function useStage(elements: ElementRefs, options: () => StageOptions): BoxStage | null {
  const [stage, setStage] = useState<BoxStage | null>(null);
  // Keeps the function of the first render. A new `options` on a later render is not used, even
  // when the stage is built again.
  const make = useRef(options);

  // A layout effect runs before the browser paints, so the first picture already has the stage. It
  // runs again when `elements` is another object, so the caller must hand over the same one on
  // each render, or the stage is destroyed and rebuilt each time.
  useLayoutEffect(() => {
    // The cast below hides empty refs: an element that is not mounted would reach the stage as
    // null.
    const parts = Object.fromEntries(Object.entries(elements).map(([part, { current }]) => [part, current]));
    const made = new BoxStage(parts as unknown as StageElements, make.current());
    setStage(made);
    window.__tmb = {
      stage: made,
      times: made.times,
      // Getters, because these values change while the stage lives; `times` is one object that the
      // stage fills in place.
      get frames() {
        return made.engine.frames;
      },
      get active() {
        return made.engine.active;
      },
      get tier() {
        return made.currentTier;
      },
    };

    let timer = 0;
    const resized = (): void => {
      clearTimeout(timer);
      timer = window.setTimeout(() => made.resize(), SETTLED_MS);
    };
    const view = window.visualViewport;
    const keyboardMoved = (): void => {
      // With a window of 800 px and a visible part of 500 px the keyboard takes 300 px. A visible
      // part taller than the window counts as 0.
      const height = Math.max(0, window.innerHeight - view!.height);
      elements.root.current?.style.setProperty('--kb', `${height}px`);
      made.keyboard(height);
    };
    window.addEventListener('resize', resized);
    view?.addEventListener('resize', keyboardMoved);
    return () => {
      // A resize still waiting must not reach a destroyed stage, since it would build the box into
      // the page again.
      clearTimeout(timer);
      window.removeEventListener('resize', resized);
      view?.removeEventListener('resize', keyboardMoved);
      made.destroy();
      delete window.__tmb;
      setStage(null);
    };
  }, [elements]);

  return stage;
}
