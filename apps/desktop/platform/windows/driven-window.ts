// One window of the driven browser. It exists before the browser has opened it: its page may ask for things while the
// browser still tells us about it.
import type { AppWindow, FrameFacts, WindowOptions } from '../host.ts';
import type { WindowBounds as Bounds } from '../user-data.ts';
import type { BrowserPipe, Told } from './browser-pipe.ts';
import { LeavingPage } from './leaving-page.ts';
import { PageContents } from './page-contents.ts';

export class DrivenWindow implements AppWindow {
  readonly contents: PageContents;
  /** Resolves when the browser has opened the window and its page can be reached. */
  readonly found: Promise<void>;
  /** The browser's name for it. */
  target = '';
  /** The window whose page opened this one. */
  readonly opener: DrivenWindow | null;
  #pipe: BrowserPipe | null = null;
  #session = '';
  #markFound: () => void = () => {};
  #hidden = false;
  #cameBackAt = Number.NEGATIVE_INFINITY;

  constructor(
    { partition, url }: Pick<WindowOptions, 'partition' | 'url'>,
    opener: DrivenWindow | null = null,
  ) {
    this.opener = opener;
    this.found = new Promise((resolve) => (this.#markFound = resolve));
    this.contents = new PageContents(partition, url, {
      run: (script) => this.#run(script),
      picture: () => this.#picture(),
    });
  }

  /** The browser has opened it. */
  async attach(pipe: BrowserPipe, target: string): Promise<void> {
    this.#pipe = pipe;
    this.target = target;
    const { sessionId } = await pipe.send('Target.attachToTarget', { targetId: target, flatten: true });
    this.#session = sessionId;
    const listening = [
      pipe.on('Page.loadEventFired', (_, session) => session === sessionId && this.contents.happened('loaded')),
      pipe.on('Page.frameNavigated', ({ frame }, session) => session === sessionId && this.#wentTo(frame)),
      pipe.on('Page.navigatedWithinDocument', ({ frameId, url }, session) => {
        if (session === sessionId && frameId === target) this.contents.wentTo(url);
      }),
    ];
    const leaving = new LeavingPage(this.contents, {
      mayLeave: (accept) => this.#act(() => pipe.send('Page.handleJavaScriptDialog', { accept }, sessionId)),
      close: this.close,
      reload: () =>
        this.#act(async () => {
          await this.contents.save();
          await pipe.send('Page.reload', {}, sessionId);
        }),
    });
    listening.push(leaving.follow(pipe, sessionId, target));
    this.contents.on('gone', () => listening.forEach((off) => void off()));
    await pipe.send('Page.enable', {}, sessionId);
    this.#markFound();
  }

  #wentTo(frame: Told): void {
    if (frame.parentId) return;
    const { url, urlFragment = '', unreachableUrl } = frame;
    if (unreachableUrl) this.contents.happened('load-failed', { url: unreachableUrl, code: LOADING_FAILED });
    else this.contents.wentTo(url + urlFragment);
  }

  /** Hidden by the program, not by the person. */
  get isPutAway(): boolean {
    return this.#hidden;
  }

  isShown(): boolean {
    return !this.#hidden && this.contents.isShown();
  }

  show = (): void => {
    this.#hidden = false;
    this.#act(async (pipe) => {
      if ((await this.bounds()).windowState === 'minimized') await this.setBounds({ windowState: 'normal' });
      await pipe.send('Page.bringToFront', {}, this.#session);
    });
  };

  hide = (): void => {
    this.#hidden = true;
    this.#act(() => this.setBounds({ windowState: 'minimized' }));
  };

  /** Once the page has saved what it holds. */
  close = (): void => {
    this.#act(async (pipe) => {
      await this.contents.save();
      await pipe.send('Page.close', {}, this.#session);
    });
  };

  /** A crashed page loads again, unless it has just done so. */
  comeBack(): void {
    this.contents.happened('crashed');
    const now = performance.now();
    if (now - this.#cameBackAt < CRASHES_APART_MS) return;
    this.#cameBackAt = now;
    this.goTo(this.contents.url());
  }

  goTo(url: string): void {
    this.#act((pipe) => pipe.send('Page.navigate', { url }, this.#session));
  }

  async bounds(): Promise<Bounds> {
    await this.found;
    return (await this.#pipe!.send('Browser.getWindowForTarget', { targetId: this.target })).bounds;
  }

  async setBounds(bounds: Bounds): Promise<void> {
    await this.found;
    const { windowId } = await this.#pipe!.send('Browser.getWindowForTarget', { targetId: this.target });
    await this.#pipe!.send('Browser.setWindowBounds', { windowId, bounds });
  }

  /** In the middle of another window if there is one. */
  async place(bounds: Bounds, over?: DrivenWindow): Promise<void> {
    const under = await over?.bounds();
    const middle = (start = 0, outer = 0, inner = 0) => Math.max(0, Math.round(start + (outer - inner) / 2));
    const centred = under && {
      left: middle(under.left, under.width, bounds.width),
      top: middle(under.top, under.height, bounds.height),
    };
    const { windowState, ...place } = { ...bounds, ...centred };
    await this.setBounds(place);
    if (windowState === 'maximized') await this.setBounds({ windowState });
  }

  /** A frame in the window's own process; null when it isn't here. */
  async frameFacts(frameId: string): Promise<Pick<FrameFacts, 'name' | 'inTopFrame'> | null> {
    const { frameTree } = await this.#pipe!.send('Page.getFrameTree', {}, this.#session);
    const search = (tree: Told, inTopFrame: boolean): Pick<FrameFacts, 'name' | 'inTopFrame'> | null => {
      for (const child of tree.childFrames ?? []) {
        if (child.frame.id === frameId) return { name: child.frame.name ?? '', inTopFrame };
        const deeper = search(child, false);
        if (deeper) return deeper;
      }
      return null;
    };
    return search(frameTree, true);
  }

  async #run(script: string): Promise<unknown> {
    await this.found;
    const { result, exceptionDetails } = await this.#pipe!.send(
      'Runtime.evaluate',
      { expression: script, awaitPromise: true, returnByValue: true, userGesture: true },
      this.#session,
    );
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  async #picture(): Promise<Uint8Array> {
    await this.found;
    const wanted = { format: 'jpeg', quality: 85 };
    const { data } = await this.#pipe!.send('Page.captureScreenshot', wanted, this.#session);
    return Buffer.from(data, 'base64');
  }

  #act(act: (pipe: BrowserPipe) => Promise<unknown>): void {
    this.found.then(() => act(this.#pipe!)).catch(() => {}); // The window may have closed meanwhile.
  }
}

const CRASHES_APART_MS = 10_000;

/** The browser doesn't say why: its number for a failure of any kind. */
const LOADING_FAILED = -2;
