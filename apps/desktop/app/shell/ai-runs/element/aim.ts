// What the next request to Vyr is about.
import { useEffect, useState } from 'react';
import type { AiTarget } from '#shared/frame/frame-channels.ts';
import { SELECTION_TARGET_EVENT } from '../../../editor/reports/page-selection.ts';

/**
 * The part of the page that is selected, unless the person wants the whole page changed. That holds until they select something
 * else: a busy page can still tell of what Vyr has just changed there.
 */
export function useAim(): { aimed: AiTarget | null; unaim(): void } {
  const [target, setTarget] = useState<AiTarget | null>(null);
  const [leftOut, setLeftOut] = useState<AiTarget['since'] | null>(null);
  useEffect(() => {
    const hear = (event: Event) => setTarget((event as CustomEvent<AiTarget | null>).detail);
    window.addEventListener(SELECTION_TARGET_EVENT, hear);
    return () => window.removeEventListener(SELECTION_TARGET_EVENT, hear);
  }, []);
  return {
    aimed: target?.since === leftOut ? null : target,
    unaim: () => setLeftOut(target?.since ?? null),
  };
}
