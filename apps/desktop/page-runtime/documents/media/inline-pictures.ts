/**
 * Pictures whose bytes stand in the page itself make every copy of it heavy: they are uploaded and named by their address
 * instead. Only pictures that come into an open page are looked after; opening a page changes nothing in it.
 */
import { SIGNATURE_ATTR } from '#shared/documents/signature-line.ts';
import { bytesOfDataUrl, splitBase64DataUrl } from '#shared/files/data-url.ts';
import type { AttributeReport } from '#shared/frame/content-report.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { onElementsAdded } from '../../core/hygiene/page-watch.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { __uploadMediaFile } from '../../editing/pictures/media-upload.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { isCaretTextHost } from '../../editing/session/text-hosts.ts';
import { besideTyping } from '../../editing/session/text-session.ts';

/** Below this, a picture is lighter in the page than a request for it. */
export const DATA_URI_EXTRACT_MIN_CHARS = 4096;
export const DATA_URI_RASTER_RE = /^data:image\/(?:png|jpe?g|gif|webp|avif|bmp)\s*;\s*base64,/i;
export const DATA_URI_EXTRACT_MAX_RETRIES = 3;
/** On a picture while it is uploaded, and with how often that has failed. */
export const EXTRACTING_ATTR = 'data-lxp-extracting';
export const EXTRACT_FAILED_ATTR = 'data-lxp-extract-failed';

let __dataUriSweepRunning = false;

export function installInlinePictures(): void {
  onElementsAdded((el) => {
    if (el.matches(INLINE) || el.querySelector(INLINE)) sweepSoon(QUIET_MS);
  });
}

/** Uploads one picture after the other and puts their addresses in place. */
export async function extractInlineDataImages(): Promise<void> {
  if (!__EDITOR_MODE_DETECT__ || __EDITOR_READONLY || __dataUriSweepRunning) return;
  const pictures = inlinePictures();
  if (!pictures.length) return;
  __dataUriSweepRunning = true;
  const moved: AttributeReport[] = [];
  try {
    for (const picture of pictures) {
      const address = await upload(picture);
      if (address) moved.push({ elementId: getOrAssignElementId(picture), attribute: 'src', value: address });
    }
  } finally {
    __dataUriSweepRunning = false;
  }
  // Where a picture is stored is no edit of the person.
  if (moved.length) sendContentChanged('body', { machine: true, attributeOps: moved });
  if (inlinePictures().length) sweepSoon(RETRY_MS);
}

/** Null for anything but a picture that can be decoded. */
export function __dataUriToFile(src: string): File | null {
  const type = splitBase64DataUrl(src)?.type.toLowerCase();
  const subtype = /^image\/([a-z0-9.+-]+)$/.exec(type ?? '')?.[1];
  const bytes = subtype ? bytesOfDataUrl(src) : null;
  if (!subtype || !bytes) return null;
  const extension = subtype === 'jpeg' ? 'jpg' : subtype.replace(/[^a-z0-9]/g, '') || 'png';
  return new File([bytes], `pasted-${Date.now()}.${extension}`, { type });
}

const INLINE = 'img[src^="data:image/" i]';
const QUIET_MS = 3000;
const RETRY_MS = 30_000;

let timer: ReturnType<typeof setTimeout> | undefined;

function sweepSoon(delay: number): void {
  clearTimeout(timer);
  timer = setTimeout(() => void extractInlineDataImages(), delay);
}

/** What was signed names the mark's own bytes, so a signature keeps its picture as it is. */
function inlinePictures(): HTMLImageElement[] {
  return [...document.querySelectorAll<HTMLImageElement>(INLINE)].filter((picture) => {
    const src = picture.getAttribute('src') ?? '';
    return (
      src.length >= DATA_URI_EXTRACT_MIN_CHARS &&
      DATA_URI_RASTER_RE.test(src) &&
      !picture.hasAttribute(EXTRACTING_ATTR) &&
      failuresOf(picture) < DATA_URI_EXTRACT_MAX_RETRIES &&
      !picture.closest(`[${SIGNATURE_ATTR}], [data-veskarune-overlay]`)
    );
  });
}

/** Answers the new address, or null when the picture stays as it is. */
async function upload(picture: HTMLImageElement): Promise<string | null> {
  const src = picture.getAttribute('src')!;
  const file = __dataUriToFile(src);
  if (!file) {
    picture.setAttribute(EXTRACT_FAILED_ATTR, String(DATA_URI_EXTRACT_MAX_RETRIES));
    return null;
  }
  picture.setAttribute(EXTRACTING_ATTR, '1');
  try {
    const address = await __uploadMediaFile(file);
    if (!picture.isConnected || picture.getAttribute('src') !== src) return null;
    showAt(picture, address);
    return address;
  } catch (error) {
    const attempt = failuresOf(picture) + 1;
    picture.setAttribute(EXTRACT_FAILED_ATTR, String(attempt));
    const reason = String((error as Error)?.message ?? error);
    postToHost('page-client-error', {
      op: '[data-uri-extract]',
      message: `upload failed (attempt ${attempt}/${DATA_URI_EXTRACT_MAX_RETRIES}): ${reason}`,
    });
    return null;
  } finally {
    picture.removeAttribute(EXTRACTING_ATTR);
  }
}

function showAt(picture: HTMLImageElement, address: string): void {
  const show = () => {
    picture.setAttribute('src', address);
    picture.removeAttribute(EXTRACT_FAILED_ATTR);
  };
  if (editingElement && !isCaretTextHost(editingElement) && editingElement.contains(picture))
    besideTyping(show);
  else show();
}

function failuresOf(picture: Element): number {
  return Number(picture.getAttribute(EXTRACT_FAILED_ATTR)) || 0;
}
