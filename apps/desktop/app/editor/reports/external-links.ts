// Opens an address outside the application, in the person's own browser.
import { isElectron } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';

/** A page chooses the address, so only these kinds are followed. */
const FOLLOWED = ['http:', 'https:', 'mailto:', 'tel:', 'sms:'];

const log = createLogger('links');

export async function openExternalUrl(address: string): Promise<void> {
  try {
    if (!URL.canParse(address) || !FOLLOWED.includes(new URL(address).protocol)) return;
    if (isElectron()) {
      try {
        await window.veskarune.invoke('shell:openExternal', address);
        return;
      } catch (error) {
        log.warn('[link-open] shell.openExternal failed', String(error).slice(0, 120));
      }
    }
    window.open(address, '_blank', 'noopener,noreferrer');
  } catch (error) {
    log.warn('[link-open] failed to open external url', String(error).slice(0, 120));
  }
}
