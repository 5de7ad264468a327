// The cookies of the windows' browser. Documents are same-site with the app, so their scripts can set cookies that go
// to the app as well: enough of them push out the key of our windows. The app's own cookies are for one host each, and
// by that the others are known.
import { KEY_LASTS_S, keyCookieName, WINDOW_COOKIE } from '../serving/who-is-asking.ts';
import type { BrowserPipe, Told } from './browser-pipe.ts';

/** What a page served at this address proves itself with: the key, and at its opening the window that it is for. */
export async function giveKey(pipe: BrowserPipe, address: string, key: string, window?: string): Promise<void> {
  const url = address.replace(/^http:/, 'https:');
  const { port } = new URL(address);
  const values = { [keyCookieName(port)]: key, ...(window && { [WINDOW_COOKIE]: window }) };
  const cookies = Object.entries(values).flatMap(([name, value]) => {
    const cookie = { url, name, path: '/', secure: true, httpOnly: true, sameSite: 'Strict' };
    return [
      // An earlier version has left one without a port, which the browser sends to every port, and here as well.
      { ...cookie, value: '', expires: 1 },
      { ...cookie, value, expires: Date.now() / 1000 + KEY_LASTS_S, sourcePort: Number(port) },
    ];
  });
  await pipe.send('Storage.setCookies', { cookies });
}

/** Drops what documents have set for other hosts. True when the app at this address had lost its key, and has it again. */
export async function mendCookies(pipe: BrowserPipe, address: string, key: string): Promise<boolean> {
  const cookies: Told[] = (await pipe.send('Storage.getCookies')).cookies;
  const strangers = cookies.filter(({ domain }) => domain.startsWith('.'));
  if (strangers.length > 0) {
    const gone = strangers.map(({ name, domain, path, partitionKey }) => {
      return { name, value: '', domain, path, partitionKey, secure: true, expires: 1 };
    });
    await pipe.send('Storage.setCookies', { cookies: gone });
  }
  const { hostname, port } = new URL(address);
  const own = keyCookieName(port);
  if (cookies.some(({ name, domain, value }) => name === own && domain === hostname && value === key))
    return false;
  await giveKey(pipe, address, key);
  return true;
}
