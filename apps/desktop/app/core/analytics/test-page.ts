// A page for tests of what leaves it: a window that remembers, a clock that stands still, and a service that writes down
// what it is sent. Each one loads the modules anew, as a browser does.
import { vi } from 'vitest';

export interface TestPage extends EventTarget {
  /** What storage holds. The next page of the same browser gets it. */
  stored: Map<string, string>;
  /** Everything that left, in order. */
  sent: Sent[];
  /** Answers requests; 204 by default. */
  answer(address: string, body: unknown): Response | Promise<Response>;
  gtag?: (...call: unknown[]) => void;
  fbq?: (...call: unknown[]) => void;
  setHidden(isHidden: boolean): void;
  /** The events that were posted or handed to a beacon. */
  events(): SentEvent[];
}

export interface Sent {
  address: string;
  headers: Record<string, string>;
  // biome-ignore lint/suspicious/noExplicitAny: tests look into it.
  body: any;
}

// biome-ignore lint/suspicious/noExplicitAny: tests look into it.
export type SentEvent = Record<string, any>;

export interface TestPageOptions {
  address?: string;
  referrer?: string;
  stored?: Map<string, string>;
  /** The person's answer about cookies. */
  choice?: 'all' | 'necessary';
  navigator?: object;
}

export const START = Date.UTC(2030, 0, 1);

export function openTestPage(options: TestPageOptions = {}): TestPage {
  const { address = 'https://app.lumivex.test/app', referrer = '', stored = new Map(), choice } = options;
  vi.resetModules();
  if (!vi.isFakeTimers()) vi.useFakeTimers({ now: START });
  if (choice) stored.set('lx_cookie_consent', JSON.stringify({ v: 1, choice, ts: 1 }));

  const root = { style: new Map(), toggleAttribute() {} };
  const document = Object.assign(new EventTarget(), {
    visibilityState: 'visible',
    referrer,
    cookie: '',
    documentElement: root,
  });
  const url = new URL(address);
  const page: TestPage = Object.assign(new EventTarget(), {
    stored,
    sent: [],
    innerWidth: 1200.4,
    innerHeight: 800,
    screen: { width: 1600, height: 1000 },
    devicePixelRatio: 1.333,
    answer: () => new Response(null, { status: 204 }),
    setHidden(isHidden: boolean) {
      document.visibilityState = isHidden ? 'hidden' : 'visible';
      document.dispatchEvent(new Event('visibilitychange'));
    },
    events: () => page.sent.flatMap(({ address, body }) => (address.endsWith('/log') ? body.events : [])),
  });
  const send = async (target: string, { body, headers }: RequestInit = {}): Promise<Response> => {
    const text = body instanceof Blob ? await body.text() : body;
    const read = typeof text === 'string' ? JSON.parse(text) : null;
    page.sent.push({ address: target, headers: (headers ?? {}) as Record<string, string>, body: read });
    return page.answer(target, read);
  };
  vi.stubGlobal('window', page);
  vi.stubGlobal('document', document);
  vi.stubGlobal('location', url);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  });
  vi.stubGlobal('navigator', {
    userAgent: 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15) AppleWebKit/537 Chrome/140.0 Safari/537',
    language: 'en-GB',
    sendBeacon: (target: string, body: Blob) => {
      void send(target, { body });
      return true;
    },
    ...options.navigator,
  });
  vi.stubGlobal('fetch', send);
  return page;
}

export function closeTestPage(): void {
  vi.useRealTimers();
  vi.unstubAllGlobals();
}
