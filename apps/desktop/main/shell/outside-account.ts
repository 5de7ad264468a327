// Connects an outside account, such as a code host: the service's sign-in page for it opens in a window of its own,
// and what its last page says is the answer.
import type { OutsideAccountAnswer } from '#shared/shell/channels.ts';
import type { AppWindow, DesktopHost } from '../../platform/host.ts';
import { failed } from './answers.ts';

export interface OutsideAccountOptions {
  mainWindow: () => AppWindow | null;
  /** The service's origin: its pages alone may start and end the sign-in. */
  serviceOrigin: string;
  /** The origin under which the app reaches the service. */
  appOrigin: string;
}

interface AccountResult {
  token?: unknown;
  error?: unknown;
  [field: string]: unknown;
}

/** Reads what the service's last page left, as plain data. */
const READ_RESULT = `(() => {
  const value = typeof __lxOAuthResult !== 'undefined' ? __lxOAuthResult : typeof result !== 'undefined' ? result : null;
  return JSON.parse(JSON.stringify(value));
})()`;

export function installOutsideAccount(host: DesktopHost, options: OutsideAccountOptions): void {
  host.handle('auth:oauthLogin', async (_from, request) => {
    const { provider, authUrl } = (request ?? {}) as { provider?: unknown; authUrl?: unknown };
    const over = options.mainWindow();
    if (!over) return failed('No window');
    const url = startAddress(authUrl, options);
    if (!url) return failed('This sign-in address does not belong to the service');
    const name = String(provider ?? '');
    const window = await host.openWindow({
      url,
      partition: 'outside',
      title: `Sign in with ${name.charAt(0).toUpperCase()}${name.slice(1)}`,
      width: 500,
      height: 650,
      over,
    });
    return resultOf(window, options.serviceOrigin);
  });
}

/** The app names the service by its own origin, which only its own windows may ask. */
function startAddress(authUrl: unknown, { serviceOrigin, appOrigin }: OutsideAccountOptions): string | null {
  if (typeof authUrl !== 'string' || !URL.canParse(authUrl)) return null;
  const { origin, pathname, search } = new URL(authUrl);
  return [serviceOrigin, appOrigin].includes(origin) ? serviceOrigin + pathname + search : null;
}

function resultOf({ contents, close }: AppWindow, serviceOrigin: string): Promise<OutsideAccountAnswer> {
  const isCallback = (url: string) => {
    if (!URL.canParse(url)) return false;
    const { origin, pathname } = new URL(url);
    return origin === serviceOrigin && /\/auth\/oauth\/[^/]+\/callback/.test(pathname);
  };
  contents.keepFromLeaving((url) => !isCallback(contents.url()) || isCallback(url));
  return new Promise((resolve) => {
    contents.on('gone', () => resolve(failed('Authentication cancelled') as OutsideAccountAnswer));
    contents.on('loaded', async ({ url }) => {
      if (!isCallback(url)) return;
      const value = await contents
        .run<AccountResult | null>(READ_RESULT)
        .catch((error: Error): AccountResult => ({ error: error.message }));
      if (!value?.token && !value?.error) return;
      resolve({ ...value, success: !value.error } as OutsideAccountAnswer);
      close();
    });
  });
}
