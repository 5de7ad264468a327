// Addresses that reach the program from outside: the end of a sign-in, a link into the app, or a page of this computer.
import { NATIVE_AUTH_RETURN_PATH, NATIVE_AUTH_SCHEME } from '#shared/shell/native-sign-in.ts';
import type { AppWindow, DesktopHost } from '../../platform/host.ts';
import { noticePage } from '../../platform/serving/notice-page.ts';
import { isAddress } from '../opened-page.ts';
import type { DesktopSignIn } from './browser-sign-in.ts';

export interface OpenedAddressesOptions {
  mainWindow: () => AppWindow | null;
  signIn: DesktopSignIn;
  /** Shows a page of this computer, by its path. */
  openPage: (path: string) => void;
}

const RETURN_HOST = '127.0.0.1';

/** Where the service sends the browser when a sign-in is done, on the program's own port. */
export function returnBase(port: number): string {
  return `http://${RETURN_HOST}:${port}${NATIVE_AUTH_RETURN_PATH}`;
}

export function installOpenedAddresses(host: DesktopHost, options: OpenedAddressesOptions): void {
  const { mainWindow, signIn, openPage } = options;
  host.onOpenedAddress((address) => {
    if (!isAddress(address)) return openPage(address);
    const window = mainWindow();
    if (!signIn.handleSignInReturn(address)) window?.contents.send('deep-link', address);
    window?.show();
  });

  // Any web page can lead here: without a sign-in that waits, nothing happens. What a page only loads, such as a picture, ends none.
  host.serveHost(
    { is: (name) => name === RETURN_HOST, windowsOnly: false, partition: 'cloud' },
    async (request) => {
      const { pathname, search } = new URL(request.url);
      const isOpened = (request.headers.get('sec-fetch-dest') ?? 'document') === 'document';
      if (pathname !== NATIVE_AUTH_RETURN_PATH || request.method !== 'GET' || !isOpened)
        return new Response(null, { status: 404 });
      const isDone = signIn.handleSignInReturn(`${NATIVE_AUTH_SCHEME}//auth${search}`);
      if (isDone) mainWindow()?.show();
      return isDone
        ? noticePage(200, 'Back to Lumivex', 'Lumivex goes on with your sign-in. You can close this page.')
        : noticePage(410, 'This sign-in is over', 'Start it again in Lumivex.');
    },
  );
}
