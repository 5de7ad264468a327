// The program's windows: a Chromium, Chrome or Edge without the browser's own chrome. It has a profile of its own and
// shares nothing with the browser that the person browses with.
//
// A new window first asks our server for `/__lx/window?w=…`. That answer waits until the window has its key, and sends
// it on to its real address.

import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { NoWindow, type Partition, type WindowOptions } from '../host.ts';
import { ADDRESS_BAR_PAGES } from '../no-address-bar.ts';
import { cookieOf, WINDOW_COOKIE } from '../serving/who-is-asking.ts';
import type { WindowBounds as Bounds } from '../user-data.ts';
import { giveKey, mendCookies } from './app-cookies.ts';
import { BrowserPipe, type Told } from './browser-pipe.ts';
import { DrivenWindow } from './driven-window.ts';
import { type Judge, RequestWatch, WINDOW_HEADER } from './request-watch.ts';

export const WINDOW_PATH = '/__lx/window';
const OPENING_TAKES_MS = 30_000;
/** A page may take five seconds to save. */
const CLOSING_TAKES_MS = 6_000;
const ENDING_TAKES_MS = 3_000;

/** Of several such lists, a browser reads only the last one. */
export const WITH_FEATURES = `--enable-features=${[
  // A document's scripts don't take the keyboard: only the person's press or key brings it there, and the app.
  'BlockingFocusWithoutUserActivation',
  // A picture at another port would be asked for with the key of our windows.
  'EnablePortBoundCookies',
].join(',')}`;

/** What makes a browser behave like a program's window, and keeps it from asking anything of anybody. */
const LIKE_A_PROGRAM = [
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-domain-reliability',
  '--disable-extensions',
  '--disable-sync',
  `--disable-features=Translate,MediaRouter,GlobalMediaControls,${ADDRESS_BAR_PAGES}`,
  '--no-service-autorun',
  WITH_FEATURES,
  // What a page sends while its window closes arrives; we end the browser ourselves.
  '--keep-alive-for-test',
  '--password-store=basic',
  '--use-mock-keychain',
];

export interface DrivenBrowserOptions {
  program: string;
  profile: string;
  port: number;
  /** Windows that nobody sees, for tests: they need no screen. */
  headless?: boolean;
  /** Each window gets it as a cookie. */
  key: string;
  judge: Judge;
  /** Where the windows of a partition were last. */
  bounds: { read(partition: Partition): Bounds | null; keep(partition: Partition, bounds: Bounds): void };
  /** Resolves when our server has taken in what closing pages have sent. */
  allSaved: () => Promise<void>;
  /** The person has closed the last window. */
  lastClosed: () => void;
}

interface Running {
  pipe: BrowserPipe;
  watch: RequestWatch;
  /** Until then no page may load: nobody would see its requests. */
  ready: Promise<unknown>;
}

export class DrivenBrowser {
  readonly #options: DrivenBrowserOptions;
  /** Starts with the first window. */
  #running: Running | null = null;
  readonly #windows = new Map<string, DrivenWindow>();
  /** The program's own windows, by the word in their first address. */
  readonly #opening = new Map<string, DrivenWindow>();
  #outsideContext: Promise<string> | null = null;
  #isClosing = false;

  constructor(options: DrivenBrowserOptions) {
    this.#options = options;
  }

  /** Null until the first window is on its way. */
  get pipe(): BrowserPipe | null {
    return this.#running?.pipe ?? null;
  }

  get hasWindows(): boolean {
    return this.#windows.size > 0;
  }

  /** Fails when the browser doesn't open it. */
  async openWindow(options: WindowOptions): Promise<DrivenWindow> {
    const window = new DrivenWindow(options);
    const isFirst = this.#running === null;
    if (options.partition === 'outside') {
      await this.#openOutside(window, options);
    } else {
      const word = randomBytes(12).toString('hex');
      this.#opening.set(word, window);
      const address = new URL(`${WINDOW_PATH}?w=${word}`, options.url).href;
      let outcome = await this.#openAt(address, options, window);
      // The browser of a program that was killed holds the profile a moment longer, and takes the address with it.
      for (let tries = 0; isFirst && outcome === 'ended' && tries < 4 && !this.#isClosing; tries++) {
        await wait(500);
        this.#running = null;
        outcome = await this.#openAt(address, options, window);
      }
      if (outcome !== 'open') {
        this.#opening.delete(word);
        throw new Error("The browser didn't open a window");
      }
    }
    const over = options.over instanceof DrivenWindow ? options.over : undefined;
    if (!isFirst) await window.place(this.#boundsFor(options), over).catch(() => {}); // It has closed again.
    if (!options.width) this.#rememberBounds(window);
    // Whoever opened it listens by the time it loads.
    if (options.partition === 'outside') window.goTo(options.url);
    return window;
  }

  #openAt(address: string, options: WindowOptions, window: DrivenWindow): Promise<'open' | 'ended' | 'late'> {
    if (this.#running) this.#openAnother(address);
    else this.#running = this.#start(address, options);
    return Promise.race([
      window.found.then(() => 'open' as const),
      this.#running.pipe.ended.then(() => 'ended' as const),
      wait(OPENING_TAKES_MS, 'late' as const, { ref: false }),
    ]);
  }

  /** The window whose first address this is, once it may go on to its page. */
  async openingWindow(firstAddress: URL): Promise<DrivenWindow | null> {
    const window = this.#opening.get(firstAddress.searchParams.get('w') ?? '');
    if (!window || !this.#running) return null;
    await Promise.all([this.#running.ready, window.found]);
    const { pipe } = this.#running;
    const url = window.contents.url();
    await mendCookies(pipe, url, this.#options.key);
    await giveKey(pipe, url, this.#options.key, window.target);
    return window;
  }

  /** A request came without our key, or with very many cookies. True when it is worth another try. */
  async mendCookies(url: string): Promise<boolean> {
    const app = [...this.#windows.values()].some(({ contents }) => sameHost(contents.url(), url));
    return app && this.#running !== null && mendCookies(this.#running.pipe, url, this.#options.key);
  }

  /** The window that asks for a page. */
  windowOf(incoming: IncomingMessage): DrivenWindow | null {
    const target = incoming.headers[WINDOW_HEADER] ?? cookieOf(incoming.headers, WINDOW_COOKIE);
    return this.#windows.get(String(target)) ?? null;
  }

  lastWindow(partition: Partition): DrivenWindow | null {
    return [...this.#windows.values()].findLast((window) => window.contents.partition === partition) ?? null;
  }

  /** Lets the pages save what they hold, then ends the browser. */
  async close(): Promise<void> {
    this.#isClosing = true;
    if (!this.#running) return;
    const { pipe } = this.#running;
    const windows = [...this.#windows.values()];
    if (windows.length > 0) {
      for (const window of windows) window.close();
      const gone = windows.map(
        ({ contents }) => new Promise<void>((done) => contents.on('gone', () => done())),
      );
      await Promise.race([Promise.all(gone), wait(CLOSING_TAKES_MS, null, { ref: false })]);
    }
    await this.#options.allSaved();
    pipe.send('Browser.close').catch(() => {});
    const late = wait(ENDING_TAKES_MS, 'late', { ref: false });
    if (await Promise.race([pipe.ended, late])) pipe.process.kill('SIGKILL');
    await pipe.ended;
  }

  #start(address: string, options: WindowOptions): Running {
    const { program, port, judge } = this.#options;
    const { left, top, width, height, windowState } = this.#boundsFor(options);
    const pipe = new BrowserPipe(program, [
      ...this.#flags(),
      `--window-size=${width},${height}`,
      ...(left === undefined ? [] : [`--window-position=${left},${top}`]),
      ...(windowState === 'maximized' ? ['--start-maximized'] : []),
      `--app=${address}`,
    ]);
    const watch = new RequestWatch(pipe, port, judge, this.#windows);
    pipe.on('Target.targetCreated', ({ targetInfo }) => this.#created(targetInfo));
    pipe.on('Target.targetDestroyed', ({ targetId }) => this.#destroyed(targetId));
    pipe.on('Target.targetCrashed', ({ targetId }) => this.#windows.get(targetId)?.comeBack());
    pipe.ended.then(() => [...this.#windows.keys()].forEach((target) => void this.#destroyed(target)));
    this.#followDownloads(pipe, watch);
    const ready = Promise.all([
      watch.begin(),
      pipe.send('Target.setDiscoverTargets', { discover: true }),
      pipe.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true }),
    ]);
    ready.catch(() => {}); // Whoever waits for a window hears of it.
    return { pipe, watch, ready };
  }

  /** A second start with the same profile gives the running browser one more window, and ends. */
  #openAnother(address: string): void {
    if (this.#options.headless) {
      this.pipe!.send('Target.createTarget', { url: address, newWindow: true }).catch(() => {});
      return;
    }
    // With pipes of its own: should the other one be ending just now, this one ends with them.
    const second = new BrowserPipe(this.#options.program, [...this.#flags(), `--app=${address}`]);
    setTimeout(() => second.process.kill(), OPENING_TAKES_MS).unref();
  }

  /** Another site gets a window that shows its address, and nothing of it is kept. */
  async #openOutside(window: DrivenWindow, options: WindowOptions): Promise<void> {
    if (!this.#running) throw new NoWindow();
    const { pipe } = this.#running;
    this.#outsideContext ??= pipe.send('Target.createBrowserContext').then((made) => made.browserContextId);
    const browserContextId = await this.#outsideContext;
    const { width = 520, height = 720 } = options;
    const about = { url: 'about:blank', browserContextId, newWindow: true, width, height };
    const made = await pipe.send('Target.createTarget', about);
    this.#windows.set(made.targetId, window);
    await window.attach(pipe, made.targetId);
  }

  #boundsFor({ partition, width, height }: WindowOptions): Bounds {
    return width ? { width, height } : (this.#options.bounds.read(partition) ?? { width: 1280, height: 860 });
  }

  /** Windows without a size of their own open where the person left them. */
  #rememberBounds(window: DrivenWindow): void {
    window.contents.looked.add(async () => {
      const bounds = await window.bounds().catch(() => null); // It is closing.
      if (bounds && bounds.windowState !== 'minimized')
        this.#options.bounds.keep(window.contents.partition, bounds);
    });
  }

  #flags(): string[] {
    const isRoot = process.getuid?.() === 0;
    return [
      `--user-data-dir=${this.#options.profile}`,
      ...LIKE_A_PROGRAM,
      ...(isRoot ? ['--no-sandbox', '--test-type'] : []),
      ...(this.#options.headless ? ['--headless'] : []),
    ];
  }

  #created({ type, targetId, url, openerId }: Told): void {
    if (type !== 'page' || this.#windows.has(targetId)) return;
    const { pipe, watch } = this.#running!;
    const word = URL.canParse(url) ? new URL(url).searchParams.get('w') : null;
    const opener = openerId ? watch.windowOf(openerId) : null;
    let window = this.#opening.get(word ?? '');
    if (!window && opener) {
      window = new DrivenWindow({ partition: opener.contents.partition, url }, opener);
      window.contents.belongs = opener.contents.belongs;
    }
    if (!window) return;
    this.#windows.set(targetId, window);
    window.attach(pipe, targetId).catch(() => {}); // It has closed again.
  }

  #destroyed(target: string): void {
    const window = this.#windows.get(target);
    if (!window) return;
    this.#windows.delete(target);
    window.contents.happened('gone');
    if ([...this.#windows.values()].every((other) => other.isPutAway)) this.#options.lastClosed();
  }

  #followDownloads(pipe: BrowserPipe, watch: RequestWatch): void {
    const running = new Map<string, { url: string; frameId: string; name: string }>();
    pipe.on('Browser.downloadWillBegin', ({ guid, url, frameId, suggestedFilename }) => {
      running.set(guid, { url, frameId, name: suggestedFilename });
    });
    pipe.on('Browser.downloadProgress', ({ guid, state, filePath }) => {
      const download = running.get(guid);
      if (!download || state === 'inProgress') return;
      running.delete(guid);
      if (state !== 'completed') return;
      const about = { url: download.url, file: filePath ?? download.name };
      watch.windowOf(download.frameId)?.contents.happened('download', about);
    });
  }
}

function sameHost(one: string, other: string): boolean {
  return URL.canParse(one) && new URL(one).host === new URL(other).host;
}
