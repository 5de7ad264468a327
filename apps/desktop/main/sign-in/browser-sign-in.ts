// Sign-in through the person's own browser, where their passwords and passkeys are. One at a time: the app waits with
// its question until the browser has come back to our return address.
import type { AppWindow, DesktopHost, Sender } from '../../platform/host.ts';

const SIGN_IN_TAKES_MS = 10 * 60_000;

export interface DesktopSignInOptions {
  mainWindow: () => AppWindow | null;
  serviceOrigin: string;
  /** The origin under which the app knows the service. */
  appOrigin: string;
  /** Where the service sends the browser in the end. */
  returnBase: string;
}

export interface DesktopSignIn {
  /** Ends the waiting sign-in when this is the address that it returns with; false when it is none. */
  handleSignInReturn(address: string): boolean;
}

interface Pending {
  done(answer: { callbackUrl: string }): void;
  fail(word: string): void;
}

export function registerDesktopSignIn(host: DesktopHost, options: DesktopSignInOptions): DesktopSignIn {
  const { mainWindow, returnBase } = options;
  let pending: Pending | null = null;

  host.handle('auth:webSession', async (from, request) => {
    const { url, returnUrl } = (request ?? {}) as { url?: unknown; returnUrl?: unknown };
    if (!isMainWindow(from) || !from.topFrame) throw new Error('denied');
    if (!isSignInStartUrl(url, options)) throw new Error('bad_start');
    if (returnUrl !== returnBase) throw new Error('not_configured');
    pending?.fail('cancelled');
    const answer = wait();
    const mine = pending;
    console.info('[desktop-sign-in] opening the system browser');
    // The app knows the service by an origin that only its own windows may ask.
    const { pathname, search } = new URL(url);
    host.openInBrowser(options.serviceOrigin + pathname + search).catch((error: Error) => {
      console.warn(`[desktop-sign-in] could not open the browser: ${error.message.slice(0, 80)}`);
      mine?.fail('open_failed');
    });
    return answer;
  });

  host.handle('auth:webSessionCancel', (from) => {
    if (!isMainWindow(from) || !pending) return false;
    pending.fail('cancelled');
    return true;
  });

  /** The first outcome counts; a later one finds nothing to end. */
  function wait(): Promise<{ callbackUrl: string }> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => mine.fail('cancelled'), SIGN_IN_TAKES_MS);
      const end = () => {
        clearTimeout(timer);
        if (pending === mine) pending = null;
      };
      const mine: Pending = {
        done(answer) {
          end();
          resolve(answer);
        },
        fail(word) {
          end();
          reject(new Error(word));
        },
      };
      pending = mine;
    });
  }

  function isMainWindow({ contents }: Sender): boolean {
    return contents === mainWindow()?.contents;
  }

  return {
    handleSignInReturn(address) {
      if (!pending || !/^lumivex:\/\/auth\/?(?:[?#]|$)/i.test(address)) return false;
      pending.done({ callbackUrl: address });
      return true;
    },
  };
}

/** Is this the address by which the service begins a sign-in? */
export function isSignInStartUrl(
  url: unknown,
  { serviceOrigin, appOrigin }: Pick<DesktopSignInOptions, 'serviceOrigin' | 'appOrigin'>,
): url is string {
  if (typeof url !== 'string' || !URL.canParse(url)) return false;
  const { origin, pathname, searchParams } = new URL(url);
  const isStart = /^\/api\/v1\/auth\/oauth\/[\w-]+\/native-start$/.test(pathname) && searchParams.has('ticket');
  return isStart && [serviceOrigin, appOrigin].includes(origin);
}
