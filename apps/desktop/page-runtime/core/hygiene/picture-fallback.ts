/**
 * A picture that does not load shows a stand-in of its own size, with its description, so that the layout holds and
 * the person sees which picture is missing. The page keeps the picture's own address.
 */
import { postToHost } from '../frame/host-link.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { IMG_AUTHORED_SRC_ATTR, IMG_FALLBACK_ATTR, IMG_STANDIN_ATTR } from '../operations/taken-attributes.ts';
import { onAttributesChanged, onElementsAdded, whenParsed } from './page-watch.ts';

export const IMG_FALLBACK_ATTACHED = new WeakSet<HTMLImageElement>();

/** Watches one picture; a picture that has already failed gets its stand-in at once. */
export function attachImgFallback(img: HTMLImageElement): void {
  if (IMG_FALLBACK_ATTACHED.has(img)) return;
  IMG_FALLBACK_ATTACHED.add(img);
  img.addEventListener('error', () => showStandIn(img));
  if (img.complete && img.naturalWidth === 0 && img.getAttribute('src')) showStandIn(img);
}

export function installPictureFallback(): void {
  onElementsAdded(armPictures);
  whenParsed(() => {
    for (const img of document.images) if (!isOverlayElement(img)) tellOfFailure(img);
    armPictures(document);
    watchAddresses();
  });
}

/** Of a picture that the page had when it was opened: one that is put in now may still be on its way. */
function tellOfFailure(img: HTMLImageElement): void {
  const source = img.getAttribute('src');
  if (!source || source.startsWith('data:')) return;
  const tell = () =>
    postToHost('page-client-error', { kind: 'resource', message: 'A picture did not load', source });
  if (img.complete && img.naturalWidth === 0) tell();
  else if (!img.complete) img.addEventListener('error', tell, { once: true });
}

function watchAddresses(): void {
  onAttributesChanged(['src'], (records) => {
    for (const { target } of records) {
      if (!(target instanceof HTMLImageElement) || isOverlayElement(target) || showsStandIn(target)) continue;
      // A new address gets its own chance.
      forgetStandIn(target);
      attachImgFallback(target);
    }
  });
}

function armPictures(root: Document | Element): void {
  if (root instanceof HTMLImageElement) attachImgFallback(root);
  for (const img of root.querySelectorAll('img')) if (!isOverlayElement(img)) attachImgFallback(img);
}

function showStandIn(img: HTMLImageElement): void {
  if (img.hasAttribute(IMG_FALLBACK_ATTR)) return;
  img.setAttribute(IMG_FALLBACK_ATTR, '1');
  const width = sizeOf(img.width || img.naturalWidth, img.getAttribute('width'), 100, 800);
  const height = sizeOf(img.height || img.naturalHeight, img.getAttribute('height'), 60, 500);
  const label = (img.alt || img.title || 'image').slice(0, 80);
  const standIn = drawStandIn(width, height, label);
  const src = img.getAttribute('src');
  if (src && src !== standIn) img.setAttribute(IMG_AUTHORED_SRC_ATTR, src);
  img.setAttribute(IMG_STANDIN_ATTR, standIn);
  img.setAttribute('src', standIn);
}

/** The attribute goes first: a picture that failed shows its description and is as wide as those words. */
function sizeOf(shown: number, attribute: string | null, least: number, otherwise: number): number {
  const size = Number.parseInt(attribute ?? '', 10) || shown;
  return size >= least ? Math.round(size) : otherwise;
}

function showsStandIn(img: HTMLImageElement): boolean {
  return img.hasAttribute(IMG_FALLBACK_ATTR) && img.getAttribute('src') === img.getAttribute(IMG_STANDIN_ATTR);
}

function forgetStandIn(img: HTMLImageElement): void {
  for (const name of [IMG_FALLBACK_ATTR, IMG_AUTHORED_SRC_ATTR, IMG_STANDIN_ATTR]) img.removeAttribute(name);
}

/** Drawn here: a picture service would learn the descriptions of the person's pictures. */
function drawStandIn(width: number, height: number, label: string): string {
  const size = Math.max(11, Math.min(18, Math.round(width / 28)));
  const text = label.replace(/[&<>"]/g, (c) => `&#${c.charCodeAt(0)};`);
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"` +
    ` viewBox="0 0 ${width} ${height}" style="background:#eceef0">` +
    `<text x="50%" y="50%" fill="#5b6168" font-family="system-ui,sans-serif" font-size="${size}"` +
    ` text-anchor="middle" dominant-baseline="middle">${text}</text></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
