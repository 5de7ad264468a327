// Pages that nobody sees, for printing, measuring and pictures. They live in a browser of their own without windows,
// which starts with the first of them and ends a while after the last; each has its own storage, and none at the end.
//
// A page whose files come from `answer` has no way to the network: what `answer` refuses, it doesn't get.
import { rm } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';
import {
  type HiddenPage,
  type HiddenPageOptions,
  NoWindow,
  type PdfOptions,
  type PictureOptions,
} from '../host.ts';
import { ADDRESS_BAR_PAGES } from '../no-address-bar.ts';
import { BrowserPipe, type Told } from './browser-pipe.ts';

const IDLE_MS = 30_000;
const LOADING_TAKES_MS = 60_000;
const MM_PER_INCH = 25.4;
/** Where a page stands that was given as text, without an address. */
const NOWHERE = 'http://page.lxhidden.localhost/';

export interface HiddenPagesOptions {
  /** Null when this computer has no browser. */
  program: string | null;
  profile: string;
  /** The browser of the windows, for pages that share their storage. */
  windowBrowser: () => BrowserPipe | null;
}

export class HiddenPages {
  readonly #options: HiddenPagesOptions;
  #own: BrowserPipe | null = null;
  #open = 0;
  #idle: NodeJS.Timeout | undefined;

  constructor(options: HiddenPagesOptions) {
    this.#options = options;
  }

  async open(options: HiddenPageOptions): Promise<HiddenPage> {
    const pipe = options.inWindowProfile ? this.#options.windowBrowser() : this.#ownBrowser();
    if (!pipe) throw new NoWindow();
    this.#open++;
    clearTimeout(this.#idle);
    const closed = () => {
      if (--this.#open > 0) return;
      this.#idle = setTimeout(() => void this.end(), IDLE_MS).unref();
    };
    try {
      return await openPage(pipe, options, closed);
    } catch (error) {
      closed();
      throw error;
    }
  }

  async end(): Promise<void> {
    const pipe = this.#own;
    this.#own = null;
    if (!pipe) return;
    pipe.send('Browser.close').catch(() => {});
    if (await Promise.race([pipe.ended.then(() => false), wait(2000, true, { ref: false })]))
      pipe.process.kill('SIGKILL');
    await pipe.ended;
    await rm(this.#options.profile, { recursive: true, force: true }).catch(() => {});
  }

  #ownBrowser(): BrowserPipe | null {
    const { program, profile } = this.#options;
    if (!program || this.#own) return this.#own;
    const isRoot = process.getuid?.() === 0;
    const pipe = new BrowserPipe(program, [
      '--headless',
      `--user-data-dir=${profile}`,
      '--no-first-run',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-extensions',
      // Frames in the page's own process: their requests pass by us too.
      '--disable-site-isolation-trials',
      `--disable-features=IsolateOrigins,site-per-process,OriginKeyedProcessesByDefault,${ADDRESS_BAR_PAGES}`,
      '--hide-scrollbars',
      '--password-store=basic',
      '--use-mock-keychain',
      ...(isRoot ? ['--no-sandbox'] : []),
      'about:blank',
    ]);
    pipe.ended.then(() => {
      if (this.#own === pipe) this.#own = null;
    });
    this.#own = pipe;
    return pipe;
  }
}

async function openPage(
  pipe: BrowserPipe,
  options: HiddenPageOptions,
  closed: () => void,
): Promise<HiddenPage> {
  const { answer } = options;
  let { width, height } = options;
  let scriptErrors = 0;
  const context = options.inWindowProfile ? undefined : await newContext(pipe, answer !== undefined);
  const { targetId } = await pipe.send('Target.createTarget', {
    url: 'about:blank',
    browserContextId: context,
    ...(options.inWindowProfile ? { hidden: true } : { width, height }),
  });
  const { sessionId } = await pipe.send('Target.attachToTarget', { targetId, flatten: true });
  const send = (method: string, params?: object) => pipe.send(method, params, sessionId);
  const hear = (event: string, told: (params: Told) => void) =>
    pipe.on(event, (params, session) => session === sessionId && told(params));

  /** The text of the page that is being loaded, by its address. */
  let given: { url: string; html: string } | null = null;
  const listening = [
    hear('Page.javascriptDialogOpening', () => {
      send('Page.handleJavaScriptDialog', { accept: false }).catch(() => {}); // The page has gone meanwhile.
    }),
    hear('Runtime.exceptionThrown', () => scriptErrors++),
    hear('Fetch.requestPaused', ({ requestId, request }) => {
      answerRequest(request.url, partOf(request.headers?.Range))
        .then((response) => giveAnswer(send, requestId, response))
        .catch(() => {}); // The page has gone meanwhile.
    }),
  ];

  async function answerRequest(url: string, range?: string): Promise<Response | null | 'network'> {
    if (given?.url === url)
      return new Response(given.html, { headers: { 'content-type': 'text/html; charset=utf-8' } });
    if (!answer) return 'network';
    return answer(url, range).catch(() => null);
  }

  async function setViewport(...size: [width: number, height: number]): Promise<void> {
    [width, height] = size;
    await send('Emulation.setDeviceMetricsOverride', { width, height, deviceScaleFactor: 1, mobile: false });
  }

  await Promise.all([
    send('Page.enable'),
    send('Runtime.enable'),
    send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
    setViewport(width, height),
    options.scripts === false && send('Emulation.setScriptExecutionDisabled', { value: true }),
    options.reducedMotion &&
      send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value: 'reduce' }] }),
  ]);

  async function load(page: Parameters<HiddenPage['load']>[0]): Promise<void> {
    const url = page.url ?? NOWHERE;
    given = 'html' in page ? { url: new URL(url).href, html: page.html } : null;
    let off = () => {};
    const loaded = new Promise<'loaded'>(
      (resolve) => (off = hear('Page.loadEventFired', () => resolve('loaded'))),
    );
    try {
      const { errorText } = await send('Page.navigate', { url });
      if (errorText) throw new Error(`The page can't be loaded: ${errorText}`);
      const late = wait(LOADING_TAKES_MS, 'late', { ref: false });
      const outcome = await Promise.race([loaded, late, pipe.ended]);
      if (outcome !== 'loaded') throw new Error('The page took too long to load');
    } finally {
      off();
    }
  }

  async function evaluate(expression: string): Promise<Told> {
    const { result, exceptionDetails } = await send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  async function picture(wanted: PictureOptions = {}): Promise<Uint8Array> {
    const { selector, clip, type = 'png', quality = 85, clear } = wanted;
    const box =
      clip ??
      (selector ? await evaluate(`(${boxOf})(${JSON.stringify(selector)})`) : { x: 0, y: 0, width, height });
    if (!box) throw new Error(`The page has no ${selector}`);
    const ground = (color?: object) => send('Emulation.setDefaultBackgroundColorOverride', { color });
    // Without a clip the browser answers what it has painted, in half the time.
    const isWhole = !selector && !clip && !wanted.width;
    if (clear) await ground({ r: 0, g: 0, b: 0, a: 0 });
    try {
      const { data } = await send('Page.captureScreenshot', {
        format: type,
        ...(type !== 'png' && { quality }),
        ...(!isWhole && { clip: { ...box, scale: wanted.width ? wanted.width / box.width : 1 } }),
        captureBeyondViewport: Boolean(selector || clip) && !wanted.inView,
      });
      return Buffer.from(data, 'base64');
    } finally {
      if (clear) await ground();
    }
  }

  let isClosed = false;
  return {
    load,
    run: (routine, arg) => evaluate(`(${routine})(${JSON.stringify(arg)})`),
    runScript: (text) => evaluate(`${text}\n;undefined`),
    setViewport,
    scriptErrors: () => scriptErrors,
    async toPdf(wanted) {
      const { data } = await send('Page.printToPDF', pdfParameters(wanted));
      return Buffer.from(data, 'base64');
    },
    picture,
    async close() {
      if (isClosed) return;
      isClosed = true;
      for (const off of listening) off();
      await pipe.send('Target.closeTarget', { targetId }).catch(() => {});
      if (context)
        await pipe.send('Target.disposeBrowserContext', { browserContextId: context }).catch(() => {});
      closed();
    },
  };
}

/** Each answer passes the browser's pipe whole, and a long film would hold up all pages: of such a file they get a part at a time. */
const PART_BYTES = 2 ** 20;

function partOf(range: string | undefined): string | undefined {
  const from = /^bytes=(\d+)-$/.exec(range ?? '')?.[1];
  return from === undefined ? range : `bytes=${from}-${Number(from) + PART_BYTES - 1}`;
}

/** Storage of its own. Without the network, whatever passes us by runs into a proxy that isn't there. */
async function newContext(pipe: BrowserPipe, withoutNetwork: boolean): Promise<string> {
  const nowhere = { proxyServer: 'http://127.0.0.1:9', proxyBypassList: '<-loopback>' };
  return (await pipe.send('Target.createBrowserContext', withoutNetwork ? nowhere : {})).browserContextId;
}

async function giveAnswer(
  send: (method: string, params: object) => Promise<Told>,
  requestId: string,
  response: Response | null | 'network',
): Promise<void> {
  if (response === 'network') return send('Fetch.continueRequest', { requestId });
  if (!response) return send('Fetch.failRequest', { requestId, errorReason: 'AccessDenied' });
  await send('Fetch.fulfillRequest', {
    requestId,
    responseCode: response.status,
    responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
    body: Buffer.from(await response.arrayBuffer()).toString('base64'),
  });
}

function pdfParameters(wanted: PdfOptions): object {
  const { landscape, background, page, margins, pageSizeFromStyles, scale, header, footer } = wanted;
  const inches = (mm = 0) => mm / MM_PER_INCH;
  return {
    scale,
    displayHeaderFooter: header !== undefined || footer !== undefined,
    // Without a text of ours the browser prints the date and the address.
    headerTemplate: header || '<span></span>',
    footerTemplate: footer || '<span></span>',
    landscape,
    printBackground: background,
    preferCSSPageSize: pageSizeFromStyles,
    paperWidth: inches(page?.width ?? 210),
    paperHeight: inches(page?.height ?? 297),
    marginTop: inches(margins?.top),
    marginRight: inches(margins?.right),
    marginBottom: inches(margins?.bottom),
    marginLeft: inches(margins?.left),
  };
}

/** Runs in the page. */
function boxOf(selector: string) {
  // biome-ignore lint/suspicious/noExplicitAny: the platform's own code knows no document
  const page = globalThis as any;
  const box = page.document.querySelector(selector)?.getBoundingClientRect();
  return box && { x: box.x + page.scrollX, y: box.y + page.scrollY, width: box.width, height: box.height };
}
