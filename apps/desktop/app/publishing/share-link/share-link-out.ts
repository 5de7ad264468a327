// Hands a link to the device's own sheet for sharing.

import { createLogger } from '../../core/log/logger.ts';
import { hasNativeCap, nativeCall } from '../../core/phone/bridge.ts';

const log = createLogger('ShareLink');

/** Answers whether it was shared. Whoever closes the sheet has changed their mind, and that is no failure. */
export async function shareLinkOut(data: ShareData): Promise<boolean> {
  try {
    if (hasNativeCap('share.sheet')) {
      const answer = await nativeCall<{ completed?: boolean } | null>('share.sheet', data);
      return answer?.completed === true;
    }
    await navigator.share(data);
    return true;
  } catch (error) {
    const { name, code } = error as { name?: string; code?: unknown };
    if (name !== 'AbortError' && code !== 'cancelled') log.warn('[share-link] share sheet failed', name);
    return false;
  }
}
