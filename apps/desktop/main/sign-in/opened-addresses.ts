// Addresses that reach the program from outside: the end of a sign-in, or a link into the app.
import type { AppWindow, DesktopHost } from '../../platform/host.ts';
import { noticePage } from '../../platform/serving/notice-page.ts';
import type { DesktopSignIn } from './browser-sign-in.ts';

/** Where the service sends the browser when a sign-in is done, on the program's own port. */
export const RETURN_PATH = '/auth/native/return';
const RETURN_HOST = '127.0.0.1';

export function returnBase(port: number): string {
  return `http://${RETURN_HOST}:${port}${RETURN_PATH}`;
}

export function installOpenedAddresses(
  host: DesktopHost,
  mainWindow: () => AppWindow | null,
  signIn: DesktopSignIn,
): void {
  host.onOpenedAddress((address) => {
    const window = mainWindow();
    if (!signIn.handleSignInReturn(address)) window?.contents.send('deep-link', address);
    window?.show();
  });

  // Any web page can lead here: without a sign-in that waits, nothing happens.
  host.serveHost(
    { is: (name) => name === RETURN_HOST, windowsOnly: false, partition: 'cloud' },
    async (request) => {
      const { pathname, search } = new URL(request.url);
      if (pathname !== RETURN_PATH || request.method !== 'GET') return new Response(null, { status: 404 });
      const isDone = signIn.handleSignInReturn(`lumivex://auth${search}`);
      if (isDone) mainWindow()?.show();
      return isDone
        ? noticePage(200, 'Back to Lumivex', 'Lumivex goes on with your sign-in. You can close this page.')
        : noticePage(410, 'This sign-in is over', 'Start it again in Lumivex.');
    },
  );
}
