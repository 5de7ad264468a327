// What a draft would have done, counted while it is looked at.
import { useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { PreviewTick, RulesClient } from '../client/types.ts';
import type { RuleDraft } from '../reading/rule-draft.ts';

const log = createLogger('ruleux');

/** Null until something is counted. */
export function usePreview(client: RulesClient, draft: RuleDraft): PreviewTick | null {
  const [tick, setTick] = useState<PreviewTick | null>(null);
  // The draft is compared by its text. A new object that says the same doesn't start the count
  // again.
  const said = JSON.stringify(draft);
  useEffect(() => {
    let isShown = true;
    async function count(): Promise<void> {
      for await (const next of client.preview(JSON.parse(said) as RuleDraft)) {
        // A count for an older draft may still bring a tick after the draft has changed. It is
        // dropped here, and leaving the loop ends that count.
        if (!isShown) return;
        setTick(next);
      }
    }
    // The client of kind 'none' is never asked, so the tick stays null with it.
    if (client.kind !== 'none')
      count().catch((error) => log.warn('[ruleux] preview failed', { code: errCode(error) }));
    return () => {
      isShown = false;
    };
  }, [client, said]);
  return tick;
}
