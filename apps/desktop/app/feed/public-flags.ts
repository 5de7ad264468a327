// What the service has switched on for people without an account. A tab remembers it, so that nothing comes and goes when the
// next page loads.
import { useEffect, useState } from 'react';
import { createLogger } from '../core/log/logger.ts';
import { apiBase } from '../core/service/api-address.ts';
import { fetchWithin } from './within-time.ts';

export interface PublicAvailability {
  chat: boolean;
  motionExplainers: boolean;
}

export const SEED_KEYS = { chat: 'lx_public_chat', motionExplainers: 'lx_public_explainers' } as const;
const FLAGS_WITHIN_MS = 6000;
const LONGEST_REASON = 80;

const log = createLogger('public-flags');
/**
 * Read once, when the module loads, so the first render already has the tab's last answer. It
 * isn't updated afterwards: a component mounted later in the same page begins with it again, until
 * its own request is answered.
 */
const seed: PublicAvailability = {
  chat: remembered(SEED_KEYS.chat),
  motionExplainers: remembered(SEED_KEYS.motionExplainers),
};

export function usePublicAvailability(): PublicAvailability {
  const [flags, setFlags] = useState(seed);
  useEffect(() => {
    const request = new AbortController();
    // Aborting alone isn't enough, as an answer may already be in hand when the component goes.
    // The flag also keeps the abort itself from being logged as a failure.
    let isGone = false;
    const read = async () => {
      try {
        const next = await askFlags(request.signal);
        if (isGone) return;
        log.debug('[public-flags] read', next);
        // `next` is a new object each time. Handing back the old one when nothing differs spares
        // React another render.
        setFlags((now) =>
          now.chat === next.chat && now.motionExplainers === next.motionExplainers ? now : next,
        );
        remember(next);
      } catch (error) {
        const reason = String((error as Error)?.message ?? error).slice(0, LONGEST_REASON);
        if (!isGone) log.warn('[public-flags] read failed — keeping the last answer', reason);
      }
    };
    void read();
    return () => {
      isGone = true;
      request.abort();
    };
  }, []);
  return flags;
}

async function askFlags(signal: AbortSignal): Promise<PublicAvailability> {
  const address = `${apiBase()}/platform-flags/public`;
  const response = await fetchWithin(address, FLAGS_WITHIN_MS, { credentials: 'omit', signal });
  // A refusal counts as an answer with everything off, and is remembered as such. Only a request
  // that throws keeps the earlier flags.
  const answer: Partial<PublicAvailability> | null = response.ok ? await response.json() : {};
  // Nothing but a real `true` switches something on; a missing field or the text "true" leaves it
  // off.
  return { chat: answer?.chat === true, motionExplainers: answer?.motionExplainers === true };
}

/**
 * A browser that denies storage throws here, which counts as off.
 */
function remembered(key: string): boolean {
  try {
    return sessionStorage.getItem(key) === '1';
  } catch {
    return false;
  }
}

function remember({ chat, motionExplainers }: PublicAvailability): void {
  try {
    sessionStorage.setItem(SEED_KEYS.chat, chat ? '1' : '0');
    sessionStorage.setItem(SEED_KEYS.motionExplainers, motionExplainers ? '1' : '0');
  } catch {
    // The next page asks again.
  }
}
