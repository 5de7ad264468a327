// For tests: a workspace whose pages are exported as in the program, by a real browser.
import { appendFileSync, cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { build } from 'vite';
import { CAPTURE_SCRIPT } from '#shared/exports/capture-routines.ts';
import { exportName } from '#shared/exports/export-name.ts';
import { EXPORT_ROUTE, type ExportRequest } from '#shared/exports/export-route.ts';
import { EQUATION_PAGE_CSS } from '#shared/math/equation-css.ts';
import { ROOT } from '../../../../scripts/folders.ts';
import { typefaces } from '../../../../scripts/typefaces.ts';
import { findBrowser } from '../../platform/find-browser.ts';
import { HiddenPages } from '../../platform/windows/hidden-pages.ts';
import type { LocalApiAnswer } from '../local-api/answers.ts';
import { LocalApi } from '../local-api/local-api.ts';
import { LocalStore } from '../workspace/local-store.ts';
import type { ExportRoutesOptions } from './export-routes.ts';
import { exportService } from './export-service.ts';

/**
 * Paths are relative to the workspace's folder. Use `file` where the export should succeed, and
 * `ask` where the answer itself is tested, such as a refusal.
 */
export interface TestExports {
  put(path: string, content: string | Uint8Array): void;
  /** Exports the stored page, or `html` in its place. */
  ask(path: string, request: Partial<ExportRequest>): Promise<LocalApiAnswer>;
  /** The exported file; fails with the answer's message. */
  file(path: string, request: Partial<ExportRequest>): Promise<Uint8Array>;
  readonly log: string[];
  /** Keeps a file for looking at, in the folder that LX_KEEP_EXPORTS names. */
  keep(name: string, bytes: Uint8Array): void;
  end(): Promise<void>;
}

/**
 * Builds the capture script and gathers the styles in a temporary folder, then joins store,
 * browser and export service through a `LocalApi`. Requests are handed to it directly, without a
 * server. The caller has to call `end`, or the browser and the folder stay.
 */
export async function startExports(more: Pick<ExportRoutesOptions, 'mostMs'> = {}): Promise<TestExports> {
  const folder = mkdtempSync(join(tmpdir(), 'lx-exports-'));
  const staticRoot = join(folder, 'static');
  await build({
    configFile: false,
    root: join(ROOT, 'apps/desktop'),
    logLevel: 'error',
    publicDir: false,
    plugins: [typefaces()],
    build: {
      outDir: staticRoot,
      lib: {
        entry: join(ROOT, 'apps/desktop/page-runtime/exports/start-capture.ts'),
        name: 'lx',
        formats: ['iife'],
        // Given as a function, the name is used exactly as it is; Vite would add an ending of its
        // own to a plain string.
        fileName: () => CAPTURE_SCRIPT,
      },
    },
  });
  // Has to come before the equation styles are appended: it brings the folders they are written
  // into, and a later copy would overwrite them.
  cpSync(join(ROOT, 'apps/desktop/page-runtime/page-styles'), staticRoot, { recursive: true });
  // As the program's build does.
  for (const kind of ['doc', 'presentation'])
    appendFileSync(join(staticRoot, kind, `${kind}-widget.css`), EQUATION_PAGE_CSS);

  const log: string[] = [];
  const root = join(folder, 'work');
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  const pages = new HiddenPages({
    program: findBrowser(),
    profile: join(folder, 'profile'),
    windowBrowser: () => null,
  });
  // The type is written out because the value refers to itself in `ask` below. That works since
  // `ask` is called only when an export runs, after the assignment.
  const api: LocalApi = new LocalApi({
    store,
    identity: () => ({ user: null, cloudWorkspaces: [], localName: 'Here', seenAnnouncements: [] }),
    preloadPath: join(staticRoot, 'iframe-preload.js'),
    staticRoot,
    services: [
      exportService({
        ...more,
        store,
        staticRoot,
        log: (line) => log.push(line),
        openHiddenPage: (options) => pages.open(options),
        ask: (request) => api.handle(request),
      }),
    ],
  });

  async function ask(path: string, request: Partial<ExportRequest>): Promise<LocalApiAnswer> {
    const url = new URL(`http://app/api/v1${EXPORT_ROUTE}`);
    url.searchParams.set('filePath', store.keyOf(path));
    // Only a missing `html` makes the stored page be read; an empty string counts as a page.
    const html = request.html ?? (await store.read(path));
    // The order of the parts decides: a format in the request replaces `pdf`, and `html` comes
    // last so that the text chosen above holds.
    const body = Buffer.from(JSON.stringify({ format: 'pdf', ...request, html }));
    return api.handle({ method: 'POST', url, body });
  }

  function keep(name: string, bytes: Uint8Array): void {
    const kept = process.env.LX_KEEP_EXPORTS;
    if (!kept) return;
    mkdirSync(kept, { recursive: true });
    writeFileSync(join(kept, name), bytes);
  }

  return {
    log,
    ask,
    keep,
    put(path, content) {
      // Makes the folders on the way, so a path such as "a/b.html" needs no preparation.
      mkdirSync(dirname(join(root, path)), { recursive: true });
      writeFileSync(join(root, path), content);
    },
    async file(path, request) {
      const { status, body } = await ask(path, request);
      // Any other status has a JSON body with a message, which becomes the test's error.
      if (status !== 200) throw new Error(`${status}: ${JSON.parse(String(body)).message}`);
      // The fallback has to be the same as in `ask`, or a PDF would be kept under another format's
      // name.
      keep(exportName(path, request.format ?? 'pdf'), body as Uint8Array);
      return body as Uint8Array;
    },
    async end() {
      // The browser ends first, since its profile lies in the folder that is then removed.
      await pages.end();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
