// Where the gallery's pictures, films and sounds come from. In the workspace on this computer they are its files, and there is
// nobody to search the web. Listing, searching and suggesting never fail.
import { leafOf } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { MediaSearchAnswer, SuggestedTerms } from '#shared/service/media-gallery.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { explainerToMedia, type GalleryMedia, type MediaItem } from './media-item.ts';

const ONCE = { noRetry: true, silent: true } as const;
const FETCHED_WITHIN_MS = 60_000;
/**
 * Typed as unknown so that `includes` takes whatever `statusOf` gives, even undefined.
 */
const CLOSED: readonly unknown[] = [403, 404];
const log = createLogger('media-gallery');

/**
 * For callers to whom an unread list is as good as an empty one. Whoever has to tell them apart
 * takes `readUploadedMedia`.
 */
export async function listUploadedMedia(wsSlug: string, mediaType: GalleryMedia): Promise<MediaItem[]> {
  return (await readUploadedMedia(wsSlug, mediaType)) ?? [];
}

/** Null when they can't be read. None for somebody with whom only a page of the workspace is shared. */
export async function readUploadedMedia(wsSlug: string, mediaType: GalleryMedia): Promise<MediaItem[] | null> {
  try {
    // The items are made from bare paths here, while the service sends them complete.
    if (isLocalContext()) {
      const files = (await scanMedia(wsSlug, mediaType)).map(({ path }) => localItem(path, mediaType));
      return files.reverse();
    }
    const answer = await ask('GET /media/uploaded', {}, { query: { wsSlug, mediaType }, ...ONCE });
    return Array.isArray(answer?.media) ? answer.media : [];
  } catch (error) {
    log.warn(`[uploaded] ${whatOf(error)}`, statusOf(error));
    // With 403 or 404 there is nothing for this person to see, so the list is empty. With 500 or
    // no connection it is null, and the gallery can offer to read it again.
    return CLOSED.includes(statusOf(error)) ? [] : null;
  }
}

/** On this computer into the trash. */
export async function deleteUploadedMedia(wsSlug: string, mediaId: string): Promise<void> {
  try {
    if (isLocalContext()) {
      // The id of a file on this computer is its path, as `localItem` sets it.
      const answer = (await window.veskarune.deleteItem(mediaId)) as {
        success?: boolean;
        status?: number;
      } | null;
      // A refusal comes as an answer and not as an exception. Thrown here with its status, it goes
      // through the same log line and the same error as one from the service. An answer that
      // doesn't say `false` counts as done.
      if (answer?.success === false) throw Object.assign(new Error('refused'), { status: answer.status });
      return;
    }
    const options = { ...ONCE, credentials: 'include' } as const;
    await ask('DELETE /media/uploaded/:media', { media: mediaId }, { query: { wsSlug }, ...options });
  } catch (error) {
    log.warn('[uploaded-delete] failed', statusOf(error), mediaId.slice(0, 8));
    // Unlike reading, deleting tells its caller about a failure, with nothing more than the status
    // in the message.
    throw new Error(`delete failed (${statusOf(error)})`);
  }
}

export async function searchMedia(
  wsSlug: string,
  query: string,
  mediaType: GalleryMedia,
  locale: string,
): Promise<MediaSearchAnswer> {
  try {
    const body = { wsSlug, query, mediaType, locale };
    const answer = await ask('POST /media/search', {}, { body, ...ONCE });
    const results = Array.isArray(answer?.results) ? answer.results : [];
    // A missing provider becomes 'unknown', so the caller can compare names without checking for
    // none.
    return { results, provider: answer?.provider || 'unknown' };
  } catch (error) {
    log.warn(`[search] ${whatOf(error)}`, statusOf(error));
    // A failure travels as a provider's name, because the search must not throw. An empty list
    // alone would look like a search that found nothing.
    return { results: [], provider: 'error' };
  }
}

export async function suggestMediaTerms(
  wsSlug: string,
  pageText: string,
  elementText: string,
  mediaType: GalleryMedia,
  locale: string,
): Promise<SuggestedTerms> {
  try {
    const body = { wsSlug, pageText, elementText, mediaType, locale };
    const answer = await ask('POST /media/suggest-terms', {}, { body, ...ONCE });
    // The empty object lets an answer of null be taken apart without throwing.
    const { primary, suggestions } = answer ?? {};
    // Nothing but strings gets through, whatever the service sends: 'boat' and 7 as suggestions
    // leave just 'boat'.
    return {
      primary: typeof primary === 'string' ? primary : '',
      suggestions: Array.isArray(suggestions) ? suggestions.filter((term) => typeof term === 'string') : [],
    };
  } catch (error) {
    log.warn(`[suggest-terms] ${whatOf(error)}`, statusOf(error));
    return { primary: '', suggestions: [] };
  }
}

/** Fails with what the service says. */
export async function fetchWebPicture(wsSlug: string, url: string): Promise<File> {
  // Has up to a minute. There is no catch here, so the service's error reaches the caller
  // unchanged and can be shown.
  const options = { noRetry: true, timeoutMs: FETCHED_WITHIN_MS };
  const picture = await ask('POST /media/import-image-url', {}, { body: { wsSlug, url }, ...options });
  // The picture comes as base64 within the answer and is made into a `File`, the same type that
  // the person's own choice from the computer has.
  return new File([Uint8Array.fromBase64(picture.data)], picture.name, { type: picture.mimeType });
}

/** The files of a kind in a folder and below. */
export async function scanMedia(prefix: string, mediaType: GalleryMedia): Promise<{ path: string }[]> {
  // Catches nothing itself. `readUploadedMedia` needs the failure to tell an unread folder from an
  // empty one, so other callers have to be ready for it too.
  const answer = await ask('POST /media/list', {}, { body: { prefix }, ...ONCE });
  return (answer?.media ?? []).filter(({ type }) => type === mediaType);
}

export async function listExplainers(workspace: string): Promise<MediaItem[]> {
  try {
    const answer = await ask('GET /motion/explainers', {}, { query: { mine: 1, workspace }, ...ONCE });
    // Entries whose path is no page come back as null and are dropped here.
    return (answer?.explainers ?? []).map(explainerToMedia).filter((item) => item !== null);
  } catch (error) {
    log.warn('[explainers] list failed', statusOf(error));
    return [];
  }
}

/**
 * The path serves as the id, by which the file is later deleted. A picture is its own thumbnail; a
 * film or sound gets none, as its file can't be shown as an image.
 */
function localItem(path: string, type: GalleryMedia): MediaItem {
  const url = mediaRawUrl(path);
  return {
    type,
    url,
    title: leafOf(path),
    origin: 'workspace',
    id: path,
    canDelete: true,
    ...(type === 'image' && { thumbnailUrl: url }),
  };
}

/** A refusal has a status, a lost connection has none. */
function whatOf(error: unknown): string {
  return statusOf(error) ? 'failed' : 'threw';
}
