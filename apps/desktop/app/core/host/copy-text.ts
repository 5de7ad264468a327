// Puts a link on the clipboard, through the program's window where there is one.
import { createLogger } from '../log/logger.ts';
import { errText } from '../service/network-error.ts';

const log = createLogger('hub-site');

/** Answers whether it is there now. Never rejects. */
export async function copyText(text: string): Promise<boolean> {
  try {
    const bridge: Partial<typeof window.veskarune> = window.veskarune ?? {};
    if (bridge.clipboardWrite) return (await bridge.clipboardWrite(text))?.success === true;
    await navigator.clipboard.writeText(text);
    return true;
  } catch (error) {
    log.warn('copy link failed', errText(error, 'no reason given').slice(0, 120));
    return false;
  }
}
