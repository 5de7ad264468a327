// Sees the requests of the windows' pages on their way out of this computer, and every page and frame that loads:
// drops and redirects what the filters say, keeps windows on the addresses they belong to, and writes on a page's
// request which window it is for.
import type { Partition, RequestFilter, RequestType } from '../host.ts';
import type { BrowserPipe, Told } from './browser-pipe.ts';
import type { DrivenWindow } from './driven-window.ts';
import { outsidePatterns } from './outside-patterns.ts';

/** Says on a page's request which window it is for. */
export const WINDOW_HEADER = 'x-lx-window';

export type Judge = (
  /** Null stands for a page that can't be told. */
  partition: Partition | null,
  request: Parameters<NonNullable<RequestFilter['before']>>[0],
) => ReturnType<NonNullable<RequestFilter['before']>>;

export class RequestWatch {
  readonly #pipe: BrowserPipe;
  readonly #port: number;
  readonly #judge: Judge;
  readonly #windows: ReadonlyMap<string, DrivenWindow>;
  /** What each frame with a process of its own stands in. */
  readonly #parents = new Map<string, string>();
  readonly #frameNumbers = new Map<string, number>();

  constructor(pipe: BrowserPipe, port: number, judge: Judge, windows: ReadonlyMap<string, DrivenWindow>) {
    this.#pipe = pipe;
    this.#port = port;
    this.#judge = judge;
    this.#windows = windows;
    pipe.on('Target.targetCreated', ({ targetInfo }) => {
      const parent = targetInfo.parentFrameId ?? targetInfo.parentId;
      if (targetInfo.type === 'iframe' && parent) this.#parents.set(targetInfo.targetId, parent);
    });
    pipe.on('Target.targetDestroyed', ({ targetId }) => this.#parents.delete(targetId));
    pipe.on('Fetch.requestPaused', (paused) => {
      this.#paused(paused).catch(() => {}); // The page has gone meanwhile.
    });
  }

  async begin(): Promise<void> {
    await this.#pipe.send('Fetch.enable', { patterns: outsidePatterns() });
  }

  /** The window that a frame stands in, however deep. */
  windowOf(frame: string): DrivenWindow | null {
    let at: string | undefined = frame;
    for (let depth = 0; at !== undefined && depth < 50; depth++) {
      const window = this.#windows.get(at);
      if (window) return window;
      at = this.#parents.get(at);
    }
    return null;
  }

  async #paused({ requestId, request, frameId, resourceType }: Told): Promise<void> {
    const window = this.windowOf(frameId);
    const isPage = resourceType === 'Document' && window?.target === frameId;
    const url: string = request.url;
    if (isPage && window!.contents.belongs?.(url) === false) {
      await this.#pipe.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      (window!.opener ?? window!).contents.happened('leaving', { url });
      if (window!.opener) window!.close();
      return;
    }
    const isOurs = new URL(url).host.endsWith(`.localhost:${this.#port}`);
    const type = isPage ? 'page' : (TYPES[resourceType] ?? 'other');
    // Our own server asks the filters itself.
    const said = isOurs
      ? undefined
      : this.#judge(window?.contents.partition ?? null, { url, method: request.method, type });
    if (said === 'cancel') {
      await this.#pipe.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
    } else if (said) {
      const responseHeaders = [{ name: 'Location', value: said.redirect }];
      await this.#pipe.send('Fetch.fulfillRequest', { requestId, responseCode: 307, responseHeaders });
    } else {
      if (type === 'frame') await this.#tellFrame(frameId, url);
      const headers = Object.entries({ ...request.headers, [WINDOW_HEADER]: frameId }) as [string, string][];
      const named = headers.map(([name, value]) => ({ name, value }));
      await this.#pipe.send('Fetch.continueRequest', {
        requestId,
        ...(isPage && isOurs && { headers: named }),
      });
    }
  }

  /** Only while somebody listens: it costs a question to the page. */
  async #tellFrame(frameId: string, url: string): Promise<void> {
    for (const window of this.#windows.values()) {
      if (!window.contents.isHeard('frame-navigation')) continue;
      const facts = await window.frameFacts(frameId).catch(() => null);
      const isKnown = this.#parents.get(frameId) === window.target;
      if (!facts && !isKnown) continue;
      const id = this.#frameNumbers.get(frameId) ?? this.#frameNumbers.size + 1;
      this.#frameNumbers.set(frameId, id);
      window.contents.happened('frame-navigation', {
        url,
        frame: { id, name: facts?.name ?? '', inTopFrame: facts?.inTopFrame ?? isKnown },
      });
      return;
    }
  }
}

const TYPES: Record<string, RequestType> = {
  Document: 'frame',
  Stylesheet: 'stylesheet',
  Script: 'script',
  Image: 'image',
  Font: 'font',
  Media: 'media',
  TextTrack: 'media',
  XHR: 'fetch',
  Fetch: 'fetch',
  EventSource: 'fetch',
};
