// A link that leaves the workspace on this computer opens in the system's browser, once the person agrees.
import type { AppWindow, DesktopHost } from '../../platform/host.ts';

const OPEN = 0;
const CANCEL = 1;

/** Asks first; an address that is neither of the web nor of mail is passed over. Never fails. */
export async function confirmExternal(host: DesktopHost, window: AppWindow, address: string): Promise<void> {
  if (!/^(?:https?:\/\/|mailto:)/i.test(address) || !URL.canParse(address)) return;
  try {
    const answer = await host.ask(window, {
      message: 'Open this link in your browser?',
      detail: `${shown(address).slice(0, 300)}\n\nThe address leaves Private Mode. Nothing from this page goes with it.`,
      buttons: ['Open in browser', 'Cancel'],
      standard: CANCEL,
    });
    if (answer === OPEN) await host.openInBrowser(address);
  } catch (error) {
    console.warn(
      '[outside-links] openExternal failed:',
      String((error as Error).message ?? error).slice(0, 80),
    );
  }
}

/** Without a name and a password: "https://bank.example:…@elsewhere.example/" would look as if it led to the bank. */
function shown(address: string): string {
  const url = new URL(address);
  if (!url.username && !url.password) return address;
  return Object.assign(url, { username: '', password: '' }).href;
}
