// Hands an address that leaves the app to the system's browser, mail or phone program.
import type { DesktopHost } from '../../platform/host.ts';

/** The call fails for every other address, and when nothing opens. */
export function installOpenOutside(host: DesktopHost): void {
  host.handle('shell:openExternal', async (_from, url) => {
    if (typeof url !== 'string' || !/^(?:https?:\/\/|mailto:|tel:|sms:)/i.test(url) || !URL.canParse(url))
      throw new Error('This address cannot be opened outside the app');
    await host.openInBrowser(url);
  });
}
