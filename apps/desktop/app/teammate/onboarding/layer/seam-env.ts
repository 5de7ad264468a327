// What the first run works with, wherever on the teammate's screen it joins.
import { useCallback } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { useNarrow } from '../../thread/screen/use-narrow.ts';
import type { SheetName } from '../../thread/thread-env.ts';

export interface SeamEnv {
  tm: TeammateModel;
  host: TeammateHost;
  locale: string;
  t: Translate;
  openThread(key: string): void;
  /** Absent where the screen has no sheets. */
  openSheet?: ((name: SheetName) => void) | undefined;
  narrow: boolean;
}

/** Null where the screen hands over nothing to work with. */
export function useSeamEnv(given: Partial<SeamEnv>): SeamEnv | null {
  const { tm, host, locale, t, openThread, openSheet, narrow } = given;
  const app = useTranslation();
  const isNarrow = useNarrow();
  const stay = useCallback(() => {}, []);
  if (!tm || !host) return null;
  return {
    tm,
    host,
    locale: locale && locale !== 'en' ? locale : app.locale || 'en',
    t: t ?? app.t,
    openThread: openThread ?? stay,
    openSheet,
    narrow: narrow ?? isNarrow,
  };
}
