/**
 * Pictures on their way into the page. A pasted file shows at once, dimmed, and is uploaded while the person goes on;
 * pictures in pasted markup are fetched from where they are. Until a file has arrived the page's copies don't hold it.
 */
import { CSS_ADDRESS } from '#shared/page/css-address.ts';
import { UPLOADING_ATTR } from '#shared/page/editor-marks.ts';
import { isDocumentHost } from '#shared/shell/local-hosts.ts';
import { decoded } from '#shared/text/decoded.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { cleanEditorChromeFrom, dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { __uploadMediaFile, readAsDataUrl } from '../pictures/media-upload.ts';
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { rangeAtTextOffset, textOffsetAt } from '../session/text-offsets.ts';
import { besideTyping, changeLineAsStep } from '../session/text-session.ts';
import { changeInside } from '../tables/inside-change.ts';

/** What stands in for the files until they have arrived; to be put into the page by the caller. */
export function picturePlaceholders(files: readonly File[]): HTMLImageElement[] {
  return files.map((file) => {
    const picture = document.createElement('img');
    picture.id = `lx-pasted-${crypto.randomUUID()}`;
    picture.src = URL.createObjectURL(file);
    picture.alt = '';
    picture.style.opacity = '0.5';
    picture.setAttribute(UPLOADING_ATTR, '');
    return picture;
  });
}

/**
 * Uploads one file after the other. The pictures become part of the page together, as one undo step; one that was taken
 * away in the meantime stays away.
 */
export async function uploadPasted(
  files: readonly File[],
  placeholders: readonly HTMLImageElement[],
  aimedAt: Element | null,
): Promise<void> {
  const ids = placeholders.map(({ id }) => id);
  const shown = placeholders.map(({ src }) => src);
  const stored = new Map<string, StoredPicture>();
  const places = new Map(placeholders.map((picture) => [picture.id, placeOf(picture)]));
  const there = (id: string) =>
    (document.getElementById(id) as HTMLImageElement | null) ?? putAgain(places.get(id)!);
  for (const [index, file] of files.entries()) {
    const id = ids[index]!;
    const picture = there(id) && (await storePicture(file));
    if (!picture) continue;
    stored.set(id, picture);
    const place = there(id);
    if (place) fill(place, picture);
  }
  const standing = [...stored].flatMap(([id, picture]) => {
    const place = there(id);
    if (!place) return [];
    fill(place, picture);
    place.removeAttribute('id');
    return [place];
  });
  for (const [index, id] of ids.entries()) if (stored.has(id)) URL.revokeObjectURL(shown[index]!);
  if (standing.length) takeIn(standing);
  const place = editingElement ?? aimedAt;
  if (place?.isConnected) {
    sendContentChanged(buildCssSelector(place), {
      elements: standing.map((picture) => picture.parentElement!),
    });
  } else {
    sendContentChanged('body');
  }
}

/** The pictures, films and sounds in what was pasted, which may be one itself. */
export function mediaIn(pasted: readonly Element[]): Element[] {
  return pasted.flatMap((el) => [el, ...el.querySelectorAll(MEDIA)]).filter((el) => el.matches(MEDIA));
}

/**
 * Puts the pictures of pasted markup beside the page, so that they are there when their first home is not: another site, or the
 * folder of another page. Films and sounds come from other pages only. What a site keeps from other pages, the shell fetches; what
 * it can't have either keeps its address. Whoever pastes hears of what stays with another page.
 */
export async function fetchPastedPictures(media: readonly Element[]): Promise<void> {
  const left: string[] = [];
  const ofOtherWorkspaces: string[] = [];
  for (const address of new Set(media.flatMap(addressesOf))) {
    if (isOfOtherWorkspace(address)) {
      ofOtherWorkspaces.push(address);
      continue;
    }
    const isOfOtherPage = OTHER_PAGES_MEDIA.test(address);
    const url = URL.parse(address, document.baseURI);
    const file = url && (await fetchFile(url.href, isOfOtherPage));
    const isStored = !!file && (await storeBeside(address, file));
    if (isOfOtherPage && !isStored) left.push(address);
    else if (!file && /^https?:/i.test(address)) postToHost('picture:fetch', { address });
  }
  left.push(...(await bringAcross(ofOtherWorkspaces)));
  if (left.length) postToHost('picture:left');
}

/**
 * A page gets what lies in another workspace once its file names it, and only where all who write in it may see that. The host in the
 * address is that of the page from which it was copied, and gone with it. Answers what stays there.
 */
async function bringAcross(addresses: readonly string[]): Promise<readonly string[]> {
  let left = addresses;
  for (const wait of left.length ? SAVED_WITHIN_MS : []) {
    await new Promise((resolve) => setTimeout(resolve, wait));
    const refused: string[] = [];
    for (const address of left) {
      const file = await fetchFile(location.origin + new URL(address).pathname, true);
      if (!file || !(await storeBeside(address, file))) refused.push(address);
    }
    left = refused;
  }
  return left;
}

/** Soon, as the person may leave the page right after the paste. */
const SAVED_WITHIN_MS = [1000, 4000, 10_000];

function isOfOtherWorkspace(address: string): boolean {
  const url = URL.parse(address);
  return url !== null && isDocumentHost(url.host) && OWN_FILES.test(url.pathname);
}

const OWN_FILES = /^\/api\/v1\/(?:preview|media\/raw)\//;

/** Takes in what the shell has fetched. A paste that is done again brings the old addresses. */
export function installFetchedPictures(): void {
  onHostMessage('picture:fetched', ({ address, picture }) => {
    const file = pictureFile(picture, address, false);
    if (file) void storeBeside(address, file);
  });
  afterHistoryStep(() => {
    if (storedBeside.size) showStored(storedBeside);
  });
}

/** By the addresses where the files were before. */
const storedBeside = new Map<string, string>();

/** What shows a file of its own. Slides have pictures behind their words, and drawings hold some, too. */
const MEDIA = 'img, video, audio, source, track, image, [style*="url(" i]';
const ADDRESS_ATTRS = ['src', 'poster', 'href', 'xlink:href'];

function addressesOf(el: Element): string[] {
  const isOurs = (address: string) => OTHER_PAGES_MEDIA.test(address) || isOfOtherWorkspace(address);
  const named = ADDRESS_ATTRS.map((name) => el.getAttribute(name) ?? '').filter(
    (address) => isOurs(address) || (el.localName === 'img' && /^(?:https?:|data:image\/)/i.test(address)),
  );
  const behind = [...(el.getAttribute('style') ?? '').matchAll(CSS_ADDRESS)].map(([, , address]) => address!);
  return [...named, ...behind.filter(isOurs)];
}

async function storeBeside(address: string, file: File): Promise<boolean> {
  try {
    const stored = await __uploadMediaFile(file);
    if (!address.startsWith('data:')) storedBeside.set(address, stored);
    showStored(new Map([[address, stored]]));
    return true;
  } catch (error) {
    reportFailure(error);
    return false;
  }
}

/** Their paragraph may have been drawn anew in the meantime: whatever shows a file by now gets its new address. */
function showStored(places: ReadonlyMap<string, string>): void {
  for (const el of document.querySelectorAll(MEDIA)) {
    for (const name of ADDRESS_ATTRS) {
      const stored = places.get(el.getAttribute(name) ?? '');
      if (stored) moveTo(el, name, stored);
    }
    const style = el.getAttribute('style') ?? '';
    const moved = style.replace(CSS_ADDRESS, (all, quote, address) =>
      places.has(address) ? `url(${quote}${places.get(address)}${quote})` : all,
    );
    if (moved !== style) moveTo(el, 'style', moved);
  }
}

/** What belongs to a page lies beside it, in a folder of this name. Other files of the workspace stand for themselves. */
const OTHER_PAGES_MEDIA = /^(?![a-z][a-z\d+.-]*:|\/).+\/media\/[^/]+$/i;
const MAX_BYTES = 25 * 1024 * 1024;
const EXTENSIONS: Readonly<Record<string, string>> = { jpeg: 'jpg', 'svg+xml': 'svg' };

interface PastedPlace {
  picture: HTMLImageElement;
  block: Element;
  blockId: string;
  offset: number;
}

function placeOf(picture: HTMLImageElement): PastedPlace {
  const holder = picture.parentElement!;
  const block = holder.closest(TEXT_BLOCKS) ?? holder;
  const offset = textOffsetAt(block, holder, [...holder.childNodes].indexOf(picture)) ?? 0;
  return { picture, block, blockId: getOrAssignElementId(block), offset };
}

/** An undo or a colleague's change may have drawn its paragraph anew, without it. Who has deleted it has kept the paragraph. */
function putAgain(place: PastedPlace): HTMLImageElement | null {
  const [block] = place.block.isConnected ? [] : liveElementsByIds([place.blockId]);
  const range = block && rangeAtTextOffset(block, place.offset);
  if (!range) return null;
  place.block = block;
  besideTyping(() => range.insertNode(place.picture));
  return place.picture;
}

type StoredPicture = Pick<HTMLImageElement, 'src' | 'alt'>;

/** Null when there is no picture to show. */
export async function storePicture(file: File): Promise<StoredPicture | null> {
  try {
    return { src: await __uploadMediaFile(file), alt: file.name.replace(/\.[^.]*$/, '') || UNNAMED };
  } catch (error) {
    reportFailure(error);
  }
  try {
    return { src: await readAsDataUrl(file), alt: UNNAMED };
  } catch {
    return null;
  }
}

function fill(picture: HTMLImageElement, { src, alt }: StoredPicture): void {
  if (picture.getAttribute('src') !== src) picture.src = src;
  picture.alt = alt;
  picture.style.opacity = '';
  dropEmptyStyle(picture);
}

const UNNAMED = 'pasted image';

function reportFailure(error: unknown): void {
  try {
    postToHost('page-client-error', {
      op: '[paste-image-upload]',
      message: String((error as Error)?.message ?? error),
    });
  } catch {
    // The person has the picture; only the count of failures misses one.
  }
}

/** Everything that still carries the mark of an upload counts as not there, so an arrived picture is a new element. */
function takeIn(pictures: readonly HTMLImageElement[]): void {
  const settle = () => {
    for (const picture of pictures) {
      const own = picture.cloneNode() as HTMLImageElement;
      own.removeAttribute(UPLOADING_ATTR);
      // In this order a caret behind the one stands behind the other.
      picture.before(own);
      picture.remove();
      const filler = own.nextSibling;
      if (filler?.nodeName === 'BR' && !filler.nextSibling) filler.remove();
    }
  };
  if (editingElement && pictures.every((picture) => editingElement!.contains(picture))) {
    changeLineAsStep('Paste picture', settle);
    return;
  }
  besideTyping(() => changeInside(pictures[0]!.parentElement!, settle));
}

async function fetchFile(address: string, isOwn: boolean): Promise<File | null> {
  try {
    const answer = await fetch(address, isOwn ? {} : { credentials: 'omit', referrerPolicy: 'no-referrer' });
    // Long films aren't even read.
    const isSmall = Number(answer.headers.get('content-length')) <= MAX_BYTES;
    return answer.ok && isSmall ? pictureFile(await answer.blob(), address, isOwn) : null;
  } catch {
    return null;
  }
}

/** Named as it was at its address. Null for what isn't wanted. */
function pictureFile(blob: Blob, address: string, isOwn: boolean): File | null {
  const [, group, kind] = /^(image|video|audio|text(?=\/vtt))\/([\w.+-]+)/.exec(blob.type) ?? [];
  if (!kind || (group !== 'image' && !isOwn) || blob.size > MAX_BYTES) return null;
  const named = address.startsWith('data:') ? '' : (new URL(address).pathname.split('/').at(-1) ?? '');
  const ending = group === 'image' ? (EXTENSIONS[kind] ?? kind) : named.split('.').at(-1);
  const stem = decoded(named)
    .replace(/\.[^.]*$/, '')
    .replace(/[^\p{L}\p{N}._-]+/gu, '-')
    .slice(0, 80);
  return new File([blob], `${stem || 'pasted'}.${ending}`, { type: blob.type });
}

/** Where a file is stored is no edit of the person. */
function moveTo(el: Element, attribute: string, value: string): void {
  const move = () => el.setAttribute(attribute, value);
  if (editingElement && !isCaretTextHost(editingElement) && editingElement.contains(el)) besideTyping(move);
  else move();
  const elementId = getOrAssignElementId(el);
  const reported = attribute === 'style' ? styleOf(el) : value;
  sendContentChanged('body', { machine: true, attributeOps: [{ elementId, attribute, value: reported }] });
}

/** Without what the editor has added to it. */
function styleOf(el: Element): string | null {
  const copy = document.createElement('template').content.ownerDocument.importNode(el);
  cleanEditorChromeFrom(copy);
  return copy.getAttribute('style');
}
