// A page that nobody sees, loaded to be printed, pictured or read. It runs its own scripts and gets its files as an open
// document does; when the export has ended, nothing of it is left.
import { CAPTURE_GLOBAL, type CaptureRoutines, type ElementRect } from '#shared/exports/capture-routines.ts';
import type { LeftOut } from '#shared/exports/export-route.ts';
import type { DesktopHost, HiddenPage } from '../../../platform/host.ts';
import { servedLocalHtml } from '../../served-pages/served-html.ts';
import { type ExportLog, exportLog } from './export-log.ts';
import { type AnswerFiles, pageFiles } from './page-files.ts';

export type ExportKind = 'pdf' | 'deck' | 'document';

export interface ExportOptions {
  openHiddenPage: DesktopHost['openHiddenPage'];
  /** The page's text, as the person sees it. */
  html: string;
  /** Gives the page what a document may have; null refuses. */
  answer: AnswerFiles;
  /** It also answers what galleries and live data ask, so that they are drawn. */
  drawsBlocks?: boolean;
  /** The text of the script with everything that is run in the page. */
  layoutSource: string;
  viewport?: { width: number; height: number };
  /** The name of a page that has none. */
  fallbackTitle?: string;
  /** Every page of the file gets a code that leads there. */
  qrUrl?: string;
  /** Hears what the file lacks of the page. */
  leftOut?: (lacks: Partial<LeftOut>) => void;
  line?: (text: string) => void;
  /** Ends the export, whatever the page is doing. */
  signal?: AbortSignal;
}

/** The loaded page, as the makers of files drive it. */
export interface ExportSurface {
  addStyle(css: string): Promise<void>;
  /** Resolves once the page has asked for no file for `quietMs`; fails when it still does after that time. */
  waitForNetworkIdle(ms: number, quietMs: number): Promise<void>;
  evaluate<Name extends keyof CaptureRoutines>(
    routine: Name,
    ...arg: Parameters<CaptureRoutines[Name]>
  ): Promise<Awaited<ReturnType<CaptureRoutines[Name]>>>;
  wait(ms: number): Promise<void>;
  setViewport(width: number, height: number): Promise<void>;
  /** The PNG picture of the first element that matches. */
  screenshotElement(selector: string, options?: { timeoutMs?: number; scale?: number }): Promise<Uint8Array>;
  /**
   * The picture of a part of the page, as PNG unless told otherwise; `clear` leaves what isn't painted see-through, and
   * `inView` says that the page is scrolled there.
   */
  screenshotClip(
    clip: ElementRect,
    options?: { scale?: number; clear?: boolean; type?: 'png' | 'jpeg'; inView?: boolean },
  ): Promise<Uint8Array>;
  toPdf: HiddenPage['toPdf'];
}

export interface ExportWindowHandle {
  log: ExportLog;
  line(text: string): void;
  scriptErrors(): number;
  /** The font files that the page has loaded, and their addresses. */
  fonts(): Promise<{ files: Uint8Array[]; urls: string[] }>;
}

const WINDOW = { width: 1280, height: 720 };
/** The browser would hold up the print for two seconds where nobody has scrolled to one. */
const LATE_PICTURE = /(<img\b[^>]*?)\sloading=(["']?)lazy\2(?=[\s/>])/gi;

export async function withLocalExportWindow<T>(
  url: string,
  _kind: ExportKind,
  options: ExportOptions,
  work: (surface: ExportSurface, handle: ExportWindowHandle) => Promise<T>,
): Promise<T> {
  const { html, viewport = WINDOW, layoutSource, drawsBlocks, signal, line = () => {} } = options;
  signal?.throwIfAborted();
  const files = pageFiles(options.answer);
  const page = await options.openHiddenPage({ ...viewport, reducedMotion: true, answer: files.answer });
  const { promise: ended, reject: end } = Promise.withResolvers<never>();
  ended.catch(() => {});
  const stop = () => end(signal?.reason);
  signal?.addEventListener('abort', stop, { once: true });
  // The browser itself may have taken all the time.
  if (signal?.aborted) stop();

  const run = async (): Promise<T> => {
    // The players of pages that are only pictured stay at rest.
    const address = new URL(url);
    address.searchParams.set('capture', '1');
    const eager = html.replace(LATE_PICTURE, '$1');
    await page.load({ html: servedLocalHtml(eager, 'capture', { drawsBlocks }), url: address.href });
    await page.runScript(layoutSource);
    const surface = surfaceOf(page, files.idle);
    return work(surface, {
      log: exportLog(line),
      line,
      scriptErrors: () => page.scriptErrors(),
      fonts: async () => files.fonts(await surface.evaluate('writtenFonts').catch(() => [])),
    });
  };
  try {
    return await Promise.race([run(), ended]);
  } finally {
    signal?.removeEventListener('abort', stop);
    await page.close();
  }
}

function surfaceOf(page: HiddenPage, idle: ExportSurface['waitForNetworkIdle']): ExportSurface {
  const evaluate = (routine: string, ...args: unknown[]) =>
    page.run(callRoutine, { all: CAPTURE_GLOBAL, routine, args }) as Promise<never>;
  return {
    addStyle: (css) => page.run(addStyle, css),
    waitForNetworkIdle: idle,
    evaluate,
    wait: (ms) => new Promise((resolve) => setTimeout(resolve, ms)),
    setViewport: (width, height) => page.setViewport(width, height),
    async screenshotElement(selector, { timeoutMs = 10_000, scale = 1 } = {}) {
      const taken = (async () => {
        const box = (await evaluate('elementRect', selector)) as ElementRect | null;
        if (!box) throw new Error(`The page has no ${selector}`);
        return page.picture({ clip: box, width: box.width * scale });
      })();
      const late = new Promise<never>((_, fail) =>
        setTimeout(fail, timeoutMs, new Error(`${selector} took too long`)).unref(),
      );
      return Promise.race([taken, late]);
    },
    screenshotClip: (clip, { scale = 1, ...look } = {}) =>
      page.picture({ clip, width: clip.width * scale, ...look }),
    toPdf: (options) => page.toPdf(options),
  };
}

/** Runs in the page. */
function callRoutine({ all, routine, args }: { all: string; routine: string; args: unknown[] }): unknown {
  // biome-ignore lint/suspicious/noExplicitAny: the program's own process knows no document
  return (globalThis as any)[all][routine](...args);
}

/** Runs in the page. */
function addStyle(css: string): void {
  // biome-ignore lint/suspicious/noExplicitAny: the program's own process knows no document
  const { document } = globalThis as any;
  (document.head ?? document.documentElement).append(
    Object.assign(document.createElement('style'), { textContent: css }),
  );
}
