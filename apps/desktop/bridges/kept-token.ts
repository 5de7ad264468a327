// The token of the sign-in lies sealed in the browser's storage. Once the program has ended, anybody on this computer can answer at its
// address, and what they serve there reads the storage of a tab that is loaded again.
import { TOKEN_KEY } from '#shared/shell/auth-token.ts';

const MARK = 'sealed:';
/** What is opened by the right key begins with it. */
const OPENED = 'token:';
const NONCE_BYTES = 12;

/** From now on this page reads and writes the token as ever. `key`: 32 bytes in hexadecimal digits, which the program gives its own pages. */
export function keepTokenSealed(key: string): void {
  const secret = Uint8Array.fromHex(key);
  const { getItem, setItem } = Storage.prototype;
  const isToken = (storage: Storage, name: string) => name === TOKEN_KEY && storage === localStorage;
  Storage.prototype.getItem = function (name) {
    const value = getItem.call(this, name);
    return value?.startsWith(MARK) && isToken(this, name) ? openToken(value, secret) : value;
  };
  Storage.prototype.setItem = function (name, value) {
    setItem.call(this, name, isToken(this, name) ? sealToken(String(value), secret) : value);
  };
  try {
    // An earlier version has left it as it is.
    const token = localStorage.getItem(TOKEN_KEY);
    if (token !== null) localStorage.setItem(TOKEN_KEY, token);
  } catch {
    // Without storage there is nothing to keep.
  }
}

/**
 * A tab that is still open goes on asking. Whoever answers once the program has ended gets no token with it; while the program runs, it adds
 * the token by itself.
 */
export function askWithoutToken(isLost: () => boolean): void {
  const { fetch } = window;
  window.fetch = (input, init) => {
    if (!isLost()) return fetch(input, init);
    const request = new Request(input, init);
    if (new URL(request.url).origin === location.origin) request.headers.delete('authorization');
    return fetch(request);
  };
  const { setRequestHeader } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.setRequestHeader = function (name, value) {
    if (!isLost() || name.toLowerCase() !== 'authorization') setRequestHeader.call(this, name, value);
  };
}

export function sealToken(token: string, key: Uint8Array): string {
  const nonce = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
  const sealed = chacha20(new TextEncoder().encode(OPENED + token), key, nonce);
  return MARK + nonce.toHex() + sealed.toHex();
}

/** Null for what was sealed by another key. */
export function openToken(sealed: string, key: Uint8Array): string | null {
  if (!/^sealed:(?:[\da-f]{2}){12,}$/.test(sealed)) return null;
  const bytes = Uint8Array.fromHex(sealed.slice(MARK.length));
  const opened = chacha20(bytes.subarray(NONCE_BYTES), key, bytes.subarray(0, NONCE_BYTES));
  const text = new TextDecoder().decode(opened);
  return text.startsWith(OPENED) ? text.slice(OPENED.length) : null;
}

/** The stream cipher of RFC 8439. The browser's own ones answer only later, and the app reads its token at once. */
export function chacha20(data: Uint8Array, key: Uint8Array, nonce: Uint8Array, counter = 0): Uint8Array {
  const wordsOf = (bytes: Uint8Array) => {
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    return Array.from({ length: bytes.length / 4 }, (_, at) => view.getUint32(at * 4, true));
  };
  const begin = Uint32Array.from([...wordsOf(CONSTANT), ...wordsOf(key), counter, ...wordsOf(nonce)]);
  const out = new Uint8Array(data.length);
  for (let from = 0; from < data.length; from += 64, begin[12]!++) {
    const state = begin.slice();
    for (let round = 0; round < 20; round++) {
      const turn = round % 2;
      for (let i = 0; i < 4; i++)
        quarter(state, i, 4 + ((i + turn) % 4), 8 + ((i + 2 * turn) % 4), 12 + ((i + 3 * turn) % 4));
    }
    for (let at = from; at < Math.min(from + 64, data.length); at++) {
      const word = (at - from) >> 2;
      out[at] = data[at]! ^ ((state[word]! + begin[word]!) >>> (8 * (at % 4)));
    }
  }
  return out;
}

const CONSTANT = new TextEncoder().encode('expand 32-byte k');

function quarter(state: Uint32Array, a: number, b: number, c: number, d: number): void {
  for (const [x, y, z, by] of [
    [a, b, d, 16],
    [c, d, b, 12],
    [a, b, d, 8],
    [c, d, b, 7],
  ] as const) {
    state[x]! += state[y]!;
    const mixed = state[z]! ^ state[x]!;
    state[z] = (mixed << by) | (mixed >>> (32 - by));
  }
}
