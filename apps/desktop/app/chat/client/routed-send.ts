// The chat's AI requests. The service answers them, or this computer's own model; a person who keeps AI on this computer is told
// when it can't answer.
import { AiUnavailableError } from '#shared/device-ai/ai-unavailable.ts';
import { aiFetch } from '../../core/ai/ai-fetch.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

const NOTICE_PAUSE_MS = 30_000;

const log = createLogger('chat');
let noticedAt = Number.NEGATIVE_INFINITY;

/** Fails as the request does. `notice`: tell the person if it is Private Mode that keeps it from being answered. */
export async function send(address: string, options: RequestInit, notice = false): Promise<Response> {
  try {
    return await aiFetch(address, options);
  } catch (error) {
    const reason = error instanceof AiUnavailableError ? error.reason : null;
    if (!options.signal?.aborted)
      log.warn('[ai-device] request failed', { unavailable: reason !== null, reason, notice });
    if (notice && reason === 'private' && Date.now() - noticedAt > NOTICE_PAUSE_MS) {
      noticedAt = Date.now();
      showToast(t('toolDialogs.ai.notAvailablePrivateMode'), { kind: 'info' });
    }
    throw error;
  }
}

/** An answer that came over the network has an address; one of this computer's model has none. */
export function isFromDevice(answer: Response): boolean {
  return answer.url === '';
}
