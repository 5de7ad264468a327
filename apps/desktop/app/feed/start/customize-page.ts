// Makes a published page the visitor's own. The application copies it, and makes a guest where it needs one.
import { useCallback, useRef, useState } from 'react';
import { track } from '../../core/analytics/track.ts';
import { PENDING_SITE_KEY } from '../../create/onboarding/feed-stash.ts';
import { useRestored } from './restored.ts';

export interface Customizing {
  /** The page that is on its way. */
  slug: string | null;
  customizePage(slug: string): void;
}

/** The page is left with the first press; further ones do nothing. */
export function useCustomizing(surface: 'feed' | 'demos'): Customizing {
  const [slug, setSlug] = useState<string | null>(null);
  const isLeaving = useRef(false);
  useRestored(() => {
    isLeaving.current = false;
    setSlug(null);
  });
  const customizePage = useCallback(
    (wanted: string) => {
      if (isLeaving.current) return;
      isLeaving.current = true;
      setSlug(wanted);
      track('page_cloned', { surface, properties: { slug: wanted } });
      try {
        sessionStorage.setItem(PENDING_SITE_KEY, wanted);
      } catch {
        // The address says it, too.
      }
      location.assign(`/app?onboarding=clone-site&site=${encodeURIComponent(wanted)}`);
    },
    [surface],
  );
  return { slug, customizePage };
}
