/** Where a document's cover is, where it would be, and how it is painted. The band is drawn by the stylesheet alone. */
import { DOC_COVER_ATTR, DOC_MODE_ATTR, DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { chromeElement, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { documentRoot } from '../../editing/session/document-places.ts';

/** A background, as CSS values. */
export interface CoverPaint {
  image: string;
  size: string;
  position: string;
  repeat: string;
  color: string;
  blend: string;
}

export function firstTab(): HTMLElement | null {
  return documentRoot()?.querySelector<HTMLElement>(`[${DOC_TAB_ATTR}]`) ?? null;
}

export function isPaged(): boolean {
  return documentRoot()?.getAttribute(DOC_MODE_ATTR) === 'paged';
}

/** In pixels of the frame; null while no cover shows. */
export function docCoverRect(): DOMRect | null {
  const tab = firstTab();
  const band = tab && shownBand(tab);
  if (!band || !documentRoot()?.hasAttribute(DOC_COVER_ATTR)) return null;
  const box = tab.getBoundingClientRect();
  const paper = getComputedStyle(tab);
  // The view may be larger or smaller than the page is laid out.
  const scale = box.width / tab.offsetWidth || 1;
  const px = (length: string) => (Number.parseFloat(length) || 0) * scale;
  const left = box.left + px(paper.paddingLeft) + px(band.marginLeft);
  const right = box.right - px(paper.paddingRight) - px(band.marginRight);
  const top = box.top + px(paper.paddingTop) + px(band.marginTop);
  return new DOMRect(left, top, right - left, px(band.height));
}

/** The empty room above the first text, in which a cover can be added. */
export function roomAboveTitle(): DOMRect | null {
  const tab = firstTab();
  if (!tab || isPaged() || documentRoot()!.hasAttribute(DOC_COVER_ATTR)) return null;
  let child = tab.firstElementChild;
  while (child && isOverlayElement(child)) child = child.nextElementSibling;
  const first = child?.getBoundingClientRect();
  if (!first?.height) return null;
  const top = Math.max(tab.getBoundingClientRect().top, first.top - 64);
  return first.top - top > 20
    ? new DOMRect(first.left, top, Math.max(160, first.width), first.top - top)
    : null;
}

export function bandPaint(): CoverPaint | null {
  const tab = firstTab();
  const band = tab && shownBand(tab);
  if (!band) return null;
  return {
    image: band.backgroundImage,
    size: band.backgroundSize,
    position: band.backgroundPosition,
    repeat: band.backgroundRepeat,
    color: band.backgroundColor,
    blend: band.backgroundBlendMode,
  };
}

/** The images of a painted cover and, behind the last comma, the colour below them. */
export function coverArt(name: string): string {
  const probe = chromeElement('div', 'doc-cover-probe');
  probe.setAttribute('data-lx-doc', '');
  probe.setAttribute(DOC_COVER_ATTR, name);
  probe.style.display = 'none';
  document.body.append(probe);
  const art = getComputedStyle(probe).getPropertyValue('--lx-doc-cover-art').trim();
  probe.remove();
  return art;
}

/** How a painted cover looks away from its band. */
export function artPaint(name: string): CoverPaint | null {
  const art = coverArt(name);
  if (!art) return null;
  const [, images = art, color = NO_PICTURE] = /^(.*),\s*(#[0-9a-f]{3,8})$/is.exec(art) ?? [];
  const isOnePicture = name === 'tide';
  return {
    image: images,
    size: isOnePicture ? '100% 100%' : '60px 60px, auto, auto, auto, auto, auto',
    position: 'center',
    repeat: 'repeat',
    color,
    blend: isOnePicture ? 'normal' : 'soft-light, normal, normal, normal, normal, normal',
  };
}

export function picturePaint(source: string): CoverPaint | null {
  if (!source || !URL.canParse(source, document.baseURI)) return null;
  const address = new URL(source, document.baseURI).href.replace(/["\\]/g, encodeURIComponent);
  return {
    image: `url("${address}")`,
    size: 'cover',
    position: 'center',
    repeat: 'no-repeat',
    color: NO_PICTURE,
    blend: 'normal',
  };
}

export function paintStyles({ image, size, position, repeat, color, blend }: CoverPaint) {
  return {
    backgroundImage: image,
    backgroundSize: size,
    backgroundPosition: position,
    backgroundRepeat: repeat,
    backgroundColor: color,
    backgroundBlendMode: blend,
  };
}

const NO_PICTURE = '#ece8e2';

function shownBand(tab: HTMLElement): CSSStyleDeclaration | null {
  const band = getComputedStyle(tab, '::before');
  const isShown = band.display !== 'none' && band.content !== 'none' && Number.parseFloat(band.height) > 0;
  return isShown && tab.offsetWidth > 0 ? band : null;
}
