// What is pointed at on the screen, and said of it. One guide at a time.
import { useCallback, useMemo, useRef } from 'react';
import { createStore, useStore } from '../../core/store.ts';
import { beginToSpeak, endSpeaking } from '../session-marks.ts';

export interface Guide {
  id: string;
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
  id: 'tour',
  isTour: true,
  steps: [
    { anchor: 'create', title: 'coach.tour.createTitle', body: 'coach.tour.createBody' },
    { anchor: 'files', title: 'coach.tour.filesTitle', body: 'coach.tour.filesBody' },
    { anchor: 'help', title: 'coach.tour.helpTitle', body: 'coach.tour.helpBody' },
  ],
};

export const PUBLISH_COACH: Guide = {
  id: 'publish',
  steps: [{ anchor: 'publish', title: 'coach.publishTitle', body: 'coach.publishBody' }],
};

// What a new deck is for, and where the answers of a new form come in: once for each, after it was made.
export const PRESENT_BAR_GUIDE: Guide = {
  id: 'present-bar',
  steps: [{ anchor: 'present', title: 'coach.presentTitle', body: 'coach.presentBody' }],
};

export const PRESENT_GUIDE: Guide = {
  id: 'present',
  steps: [{ anchor: 'preview', title: 'coach.presentTitle', body: 'coach.presentFromPreviewBody' }],
};

export const VIEW_RESPONSES_GUIDE: Guide = {
  id: 'view-responses',
  steps: [{ anchor: 'view-responses', title: 'coach.responsesTitle', body: 'coach.responsesBody' }],
};

export const VIEW_RESPONSES_PREVIEW_GUIDE: Guide = {
  id: 'view-responses-preview',
  steps: [
    {
      anchor: 'preview-view-responses',
      title: 'coach.responsesTitle',
      body: 'coach.responsesAfterPreviewBody',
    },
  ],
};

const active = createStore<Guide | null>(null);
/** Known at once, before anything is drawn. */
const activeGuideRef = {
  get current(): Guide | null {
    return active.get();
  },
};

/** Shows it where nobody else is speaking. False when it didn't come to that. */
export function startGuide(guide: Guide): boolean {
  if (active.get() || !beginToSpeak(voiceOf(guide))) return false;
  active.set(guide);
  return true;
}

const voiceOf = (guide: Guide) => (guide.isTour ? 'tour' : 'coach');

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
    const guide = active.get();
    if (!guide) return;
    if (guide.isTour) onTourClosed.current?.();
    endSpeaking(voiceOf(guide));
    active.set(null);
  }, []);
  return useMemo(
    () => ({ activeGuide, activeGuideRef, setActiveGuide: active.set, closeGuide, onTourClosed }),
    [activeGuide, closeGuide],
  );
}
