// Puts together what the rows and docks of a thread are given.
import { useMemo } from 'react';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { fillDraft } from '../composer/drafts.ts';
import type { ConnectionsClient } from '../connections/connections-client.ts';
import type { SayAction, ThreadEnv } from '../thread-env.ts';
import type { TeammateThread } from '../view-model/thread.ts';
import { liftToasts, toastCoversActions } from './toast-place.ts';
import type { Decisions } from './use-decisions.ts';
import { useNarrow } from './use-narrow.ts';

export interface EnvParts extends Pick<ThreadEnv, 'openThread' | 'openSheet' | 'openYou'> {
  tm: TeammateModel;
  host: TeammateHost;
  conn: ConnectionsClient;
  decisions: Decisions;
}

/** Null without a thread. */
export function useThreadEnv(th: TeammateThread | undefined, parts: EnvParts): ThreadEnv | null {
  const { t, locale } = useTranslation();
  const narrow = useNarrow();
  const { tm, host, conn, decisions, openThread, openSheet, openYou } = parts;
  // The env keeps its identity until one of the dependencies changes, and hooks that depend on it
  // rely on that. `openThread`, `openSheet` and `openYou` must therefore be stable in the caller,
  // or each render makes a new env. Every decision renews it too, through `decisions`.
  return useMemo(() => {
    if (!th) return null;
    const { decided, sentNote, sentRecord } = decisions;
    const fill = (text: string): void => fillDraft(th.key, text);
    // Without `openYou` the key is left out altogether, not set to undefined.
    const doors = { openThread, openSheet, ...(openYou && { openYou }) };
    return {
      t,
      locale,
      tm,
      host,
      th,
      say: sayInScreen,
      fill,
      ...doors,
      decided,
      sentNote,
      sentRecord,
      narrow,
      conn,
    };
  }, [t, locale, tm, host, th, narrow, conn, decisions, openThread, openSheet, openYou]);
}

/** Above what can be pressed. */
export function sayInScreen(text: string, action?: SayAction): void {
  // The lifting comes before the toast, so that the obstacles are already marked when it appears.
  // Where nothing would be covered, nothing is marked.
  if (toastCoversActions()) liftToasts();
  showToast(text, action && { action });
}
