// Has Vyr draw a picture for the gallery. The service may finish one whose answer was lost, so it is looked for among the files.
import { parentOf } from '#shared/files/drive-path.ts';
import { mediaKeyOf, mediaRawUrl } from '#shared/files/media-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { makesMediaHere } from '../../generation/elements/menu-rows.ts';
import {
  drawOnDevice,
  pictureSlug as drawStem,
  isDrawn,
  namedPicture,
  savePicture,
} from '../../generation/pictures/draw.ts';
import type { MediaItem } from './media-item.ts';

/**
 * Each word is also the end of a translation key under `mediaGallery.drawProblem`, so a new one
 * needs its words there.
 */
export type DrawProblem = 'denied' | 'busy' | 'vetoed' | 'transport' | 'failed';

export interface DrawWish {
  /** In the person's words. */
  brief: string;
  /**
   * The picture is expected in the `media` folder directly under this one.
   */
  folderPath: string;
  locale: string;
  /** The workspace's pictures. */
  list(): Promise<MediaItem[]>;
}

const DRAWN_WITHIN_MS = 180_000;
/**
 * After these the drawing may have been finished all the same. 0 stands for an error that carried
 * no status.
 */
const LOST = [0, 408, 502, 503, 504];
const log = createLogger('media-gallery');

/** Fails with a `DrawProblem` as its message. */
export async function drawPicture(wish: DrawWish): Promise<MediaItem> {
  const { brief, folderPath, locale, list } = wish;
  if (makesMediaHere()) return drawnHere(wish);
  // Has to be read before the request: what is listed here is later ruled out as the new picture.
  const before = (await list()).map(keyFromRawUrl).filter((key) => key !== null);
  let problem: DrawProblem | null = null;
  try {
    const body = { folderPath, brief, name: drawStem(brief), lang: locale };
    // The answer isn't kept, as the picture is found by listing again. Sent once, because a repeat
    // could draw a second picture.
    await ask('POST /images/draw', {}, { body, timeoutMs: DRAWN_WITHIN_MS, noRetry: true });
  } catch (error) {
    const { status, message } = error instanceof ApiError ? error : { status: 0, message: String(error) };
    problem = classifyDrawError(status, message);
    log.warn('[draw] failed', problem, status);
  }
  // Looks after a success and after a lost answer. A clear refusal such as 403 or 429 skips the
  // second listing.
  const landed =
    !problem || problem === 'transport' ? findLandedDraw(before, await list(), folderPath, brief) : null;
  // A success whose file can't be found has no problem of its own and is told as 'failed'.
  if (!landed) throw new Error(problem ?? 'failed');
  return { ...landed, title: brief, source: 'generated' };
}

/**
 * Finds the first picture that wasn't there before, lies directly in the folder's `media` and
 * bears the name made from the brief. Null when there is none.
 */
export function findLandedDraw(
  before: readonly string[],
  after: readonly MediaItem[],
  folderPath: string,
  brief: string,
): MediaItem | null {
  const known = new Set(before);
  // Trailing slashes go first: 'w/a/' and 'w/a' both give 'w/a/media'.
  const folder = `${folderPath.replace(/\/+$/, '')}/media`;
  const stem = drawStem(brief);
  return (
    after.find((item) => {
      const key = keyFromRawUrl(item);
      if (!key || known.has(key) || parentOf(key) !== folder) return false;
      const name = key.slice(folder.length + 1);
      const isNamed = name.toLowerCase().startsWith(stem.toLowerCase());
      // What follows the stem may be a counter and must be a picture's ending. For 'red-boat',
      // 'red-boat-2.WEBP' leaves '-2.WEBP' and passes, while 'red-boats.png' leaves 's.png' and
      // doesn't.
      return isNamed && /^(?:-\d+)?\.(?:png|webp|jpe?g)$/i.test(name.slice(stem.length));
    }) ?? null
  );
}

export function classifyDrawError(status: number | null | undefined, message = ''): DrawProblem {
  if (status === 403) return 'denied';
  if (status === 429) return 'busy';
  if (status === 400 && /real named thing|not drawings/i.test(message)) return 'vetoed';
  // 502 is in the list and gives 'transport', as does no status at all; 500 isn't and gives
  // 'failed'.
  return !status || LOST.includes(status) ? 'transport' : 'failed';
}

/**
 * Here the picture comes back directly and is saved by this code, so no listing before and after
 * is needed. Failures are thrown in the same words as for the service.
 */
async function drawnHere({ brief, folderPath, locale }: DrawWish): Promise<MediaItem> {
  const drawn = await drawOnDevice({ request: brief, place: 'picture', kind: 'any', language: locale });
  if (!isDrawn(drawn)) throw new Error(HERE.get(drawn.error) ?? 'failed');
  const { name } = namedPicture(drawn, brief);
  const key = await savePicture(`${folderPath}/media/${name}`, drawn.png).catch((error) => {
    log.warn('[draw] could not be saved', String(error).slice(0, 120));
    throw new Error('transport' satisfies DrawProblem);
  });
  const url = mediaRawUrl(key);
  return {
    type: 'image',
    url,
    thumbnailUrl: url,
    title: drawn.alt || brief,
    origin: 'workspace',
    source: 'generated',
  };
}

/**
 * From the device's words for a failure to those of the gallery. One that isn't listed becomes
 * 'failed'.
 */
const HERE = new Map<string, DrawProblem>([
  ['refused', 'vetoed'],
  ['busy', 'busy'],
  ['unavailable', 'transport'],
]);

/**
 * Null for an address that holds no key of the workspace; such items are left out of both
 * listings.
 */
function keyFromRawUrl({ url }: Pick<MediaItem, 'url'>): string | null {
  return mediaKeyOf(url, '', globalThis.location?.origin);
}
