// Pictures of the pages in the feed, drawn out of sight once one is asked for and kept by all that the page shows. Such a page
// is a stranger's: its scripts don't run, and it gets the files that its site has published and nothing else.
//
// Nobody waits for a picture that isn't there yet: browsers hold few lines to a host, and have others to ask for.
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { atomicWrite } from '../../desktop/main/files/atomic-write.ts';
import { answerOnSite } from '../publishing/site-host.ts';
import { appFiles } from '../serving/app-files.ts';
import type { World } from '../serving/area.ts';
import { addressOfPage, type ListedPage, lookOf } from './listed-pages.ts';

const PAGE = { width: 1280, height: 800 };
const PICTURE_WIDTH = 800;

export interface PagePictures {
  /** Null while it isn't there. */
  of(page: ListedPage, request: Request): Promise<Buffer<ArrayBuffer> | null>;
  /** Removes those of what nobody finds in the feed any more. */
  keepOnly(shown: readonly ListedPage[]): void;
  /** No more are drawn. */
  end(): void;
}

export function pagePictures({ hiddenPages, options }: World): PagePictures {
  const folder = join(options.folder, 'feed-pictures');
  const linked = appFiles(options.built);
  /** Also those that couldn't be drawn. */
  const begun = new Set<string>();
  /** One after the other: whoever looks at the feed isn't alone on the computer. */
  let last: Promise<unknown> = Promise.resolve();
  let hasEnded = false;

  const draw = async ({ workspace }: ListedPage, address: string): Promise<Uint8Array> => {
    const { host } = new URL(address);
    const answer = async (url: string): Promise<Response | null> => {
      const request = new Request(url);
      if (new URL(url).host !== host) return null;
      const none = async () => new Response(null, { status: 404 });
      return (await answerOnSite([workspace], request, none)) ?? linked(request);
    };
    const page = await hiddenPages.open({ ...PAGE, scripts: false, reducedMotion: true, answer });
    try {
      await page.load({ url: address });
      return await page.picture({ type: 'jpeg', width: PICTURE_WIDTH, quality: 84 });
    } finally {
      await page.close();
    }
  };

  const of: PagePictures['of'] = async (listed, request) => {
    const look = lookOf(listed);
    const path = join(folder, `${look}.jpg`);
    const kept = await readFile(path).catch(() => null);
    if (kept || begun.has(look)) return kept;
    begun.add(look);
    last = last.then(async () => {
      if (hasEnded) return;
      try {
        const picture = await draw(listed, addressOfPage(listed, request));
        await mkdir(folder, { recursive: true });
        await atomicWrite(path, picture);
      } catch (error) {
        if (!hasEnded) console.warn('[feed] a page could not be drawn:', (error as Error).name);
      }
    });
    return null;
  };
  const keepOnly: PagePictures['keepOnly'] = (shown) => {
    const looks = new Set(shown.map(lookOf));
    // One that is being drawn may have left the feed meanwhile.
    last = last.then(async () => {
      for (const name of await readdir(folder).catch(() => [])) {
        const look = /^([\da-f]{64})\.jpg$/.exec(name)?.[1];
        if (!look || looks.has(look)) continue;
        begun.delete(look);
        await rm(join(folder, name), { force: true }).catch(() => {});
      }
    });
  };
  return {
    of,
    keepOnly,
    end: () => {
      hasEnded = true;
    },
  };
}
