// Hands an address on: by the phone's share sheet, the browser's, or the clipboard.
import { copyText } from '../../../core/host/copy-text.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { nativeBridge, type PhoneBridge } from '../native/capabilities.ts';

const log = createLogger('teammate');

/** "none" when the person has closed it, or nothing works. */
export async function shareUrl(
  url: string,
  text: string,
  phone: PhoneBridge = nativeBridge,
): Promise<'shared' | 'copied' | 'none'> {
  try {
    if (phone.has('share.sheet')) {
      await phone.call('share.sheet', { url, text });
      return 'shared';
    }
    if (typeof navigator.share === 'function') {
      await navigator.share({ url, text });
      return 'shared';
    }
  } catch (error) {
    const { name, code } = Object(error) as { name?: string; code?: string };
    if (name === 'AbortError' || code === 'cancelled') return 'none';
    log.warn('[pick] share failed; copying', { name });
  }
  return (await copyText(url)) ? 'copied' : 'none';
}
