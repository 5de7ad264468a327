// What is pointed at on the screen, and said of it. One guide at a time.
import { useCallback, useMemo, useRef } from 'react';
import { createStore, useStore } from '../../core/store.ts';

export interface Guide {
  isTour?: true;
  steps: readonly GuideStep[];
}

export interface GuideStep {
  /** The `data-guide` name of the control; without it on the screen, the words stand alone. */
  anchor: string;
  /** Keys of texts. */
  title: string;
  body: string;
}

export const TOUR: Guide = {
  isTour: true,
  steps: [
    { anchor: 'create', title: 'coach.tour.createTitle', body: 'coach.tour.createBody' },
    { anchor: 'files', title: 'coach.tour.filesTitle', body: 'coach.tour.filesBody' },
    { anchor: 'help', title: 'coach.tour.helpTitle', body: 'coach.tour.helpBody' },
  ],
};

export const PUBLISH_COACH: Guide = {
  steps: [{ anchor: 'publish', title: 'coach.publishTitle', body: 'coach.publishBody' }],
};

const active = createStore<Guide | null>(null);
/** Known at once, before anything is drawn. */
const activeGuideRef = {
  get current(): Guide | null {
    return active.get();
  },
};

export interface GuideState {
  activeGuide: Guide | null;
  activeGuideRef: { readonly current: Guide | null };
  setActiveGuide(guide: Guide | null): void;
  closeGuide(): void;
  /** Runs when the tour is closed. */
  onTourClosed: { current: (() => void) | null };
}

export function useGuideState(): GuideState {
  const activeGuide = useStore(active);
  const onTourClosed = useRef<(() => void) | null>(null);
  const closeGuide = useCallback(() => {
    if (active.get()?.isTour) onTourClosed.current?.();
    active.set(null);
  }, []);
  return useMemo(
    () => ({ activeGuide, activeGuideRef, setActiveGuide: active.set, closeGuide, onTourClosed }),
    [activeGuide, closeGuide],
  );
}
