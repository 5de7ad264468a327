// Starts the development service for a scenario, over sample data of its own, and opens windows on it.
import { globSync, mkdirSync, mkdtempSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, relative } from 'node:path';
import { type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { thumbId } from '../apps/desktop/main/local-api/reading/listing.ts';
import { APP_DIR } from '../apps/desktop/main/workspace/local-store.ts';
import { type ServiceOptions, startService } from '../apps/service/service.ts';
import { DIST } from '../scripts/folders.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import { SETTLED, settle } from './settled-person.ts';

export interface SampleService {
  /** Where programs ask. */
  origin: string;
  /** Where browsers have the app. */
  appOrigin: string;
  /** Where a drive path ("harbour/Spring fair/Plan/index.html") lies on disk. */
  fileOf(path: string): string;
  /**
   * A browser of that person's own ("ada", "ben", "chiara"), signed in and at that address of the app. Unless `hasMoments` is
   * set, nothing comes up there by itself.
   */
  open(
    person: string,
    address: string,
    options?: BrowserContextOptions & { hasMoments?: boolean },
  ): Promise<Page>;
  /** Asks a route below "/api/v1" beside the page, in the name of its person. With `sent` it is a POST. */
  ask(page: Page, route: string, sent?: object): Promise<Response>;
  end(): Promise<void>;
}

export async function startSampleService(options: Partial<ServiceOptions> = {}): Promise<SampleService> {
  const folder = mkdtempSync(join(tmpdir(), 'lx-service-'));
  const service = await startService({ port: 0, folder, built: DIST, desktopPort: 0, ...options });
  for (const workspace of globSync(join(folder, 'workspaces/*/'))) giveThumbnails(workspace);
  const browser = await chromium.launch(TEST_BROWSER);
  return {
    origin: service.origin,
    appOrigin: service.appOrigin,
    fileOf: (path) => join(folder, 'workspaces', path),
    async open(person, address, { hasMoments = false, ...contextOptions } = {}) {
      const context = await browser.newContext(contextOptions);
      if (!hasMoments) await context.addInitScript(settle, SETTLED);
      const page = await context.newPage();
      await page.goto(`${service.appOrigin}/sign-in/${person}?next=${encodeURIComponent(address)}`);
      return page;
    },
    async ask(page, route, sent) {
      const cookies = await page.context().cookies(service.appOrigin);
      const cookie = cookies.map(({ name, value }) => `${name}=${value}`).join('; ');
      return fetch(`${service.origin}/api/v1${route}`, {
        headers: { cookie, 'Content-Type': 'application/json' },
        ...(sent && { method: 'POST', body: JSON.stringify(sent) }),
      });
    },
    async end() {
      await browser.close();
      await service.close();
      rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
    },
  };
}

/** Each window would draw them beside the scenario, one page after the other. */
function giveThumbnails(workspace: string): void {
  for (const page of globSync(join(workspace, '**/*.html'))) {
    const { mtimeMs } = statSync(page);
    const picture = join(workspace, APP_DIR, 'thumbnails', `${thumbId(relative(workspace, page))}.jpg`);
    mkdirSync(dirname(picture), { recursive: true });
    writeFileSync(picture, GREY);
    utimesSync(picture, new Date(mtimeMs), new Date(mtimeMs));
  }
}

/** One grey dot, as a JPEG. */
const GREY = Buffer.from(
  '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAFA3PEY8MlBGQUZaVVBfeMiCeG5uePWvuZHI////////////////////////////////////////////////////2wBDAVVaWnhpeOuCguv/////////////////////////////////////////////////////////////////////////wAARCAAIAAgDASIAAhEBAxEB/8QAFQABAQAAAAAAAAAAAAAAAAAAAAT/xAAUEAEAAAAAAAAAAAAAAAAAAAAA/8QAFAEBAAAAAAAAAAAAAAAAAAAAAP/EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAMAwEAAhEDEQA/AKQAf//Z',
  'base64',
);
