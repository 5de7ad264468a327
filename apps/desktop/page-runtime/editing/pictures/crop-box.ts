/**
 * A cropped picture: the picture itself, whole, in a box that shows a part of it. Both sizes follow the box, so that a cropped
 * picture scales with its page. Taking the box away gives back the picture as it was.
 */
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';

/** On the box around a cropped picture, which has the picture as its direct child. */
export const CROP_BOX_ATTR = 'data-lx-crop';
/** On the picture: its inline style from before the first crop. */
export const CROP_ORIG_STYLE_ATTR = 'data-lx-crop-style';

export interface Rect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** What a crop shows of a picture, all in one unit of length. */
export interface CropWindow {
  winW: number;
  /** The whole picture as it is drawn. */
  fullW: number;
  fullH: number;
  /** Where the window begins in the picture. */
  offX: number;
  offY: number;
}

/** Pictures that are content and large enough to take hold of. */
export function isCroppableImage(el: Element | null): el is HTMLImageElement {
  if (!(el instanceof HTMLImageElement)) return false;
  const src = el.getAttribute('src');
  if (!src || /^data:image\/svg\+xml/i.test(src) || el.closest(NOT_CROPPED)) return false;
  const { width, height } = el.getBoundingClientRect();
  return width >= SMALLEST_PX && height >= SMALLEST_PX;
}

/** Where the picture is painted inside its box; it can reach beyond. */
export function imageContentRect(img: HTMLImageElement, width: number, height: number): Rect {
  const whole = { x: 0, y: 0, w: width, h: height };
  const { naturalWidth, naturalHeight } = img;
  if (!naturalWidth || !naturalHeight || !width || !height) return whole;
  const { objectFit, objectPosition } = getComputedStyle(img);
  const ratio = naturalWidth / naturalHeight;
  const isWider = ratio > width / height;
  let w = width;
  let h = height;
  switch (objectFit) {
    case 'contain':
    case 'scale-down':
      if (isWider) h = width / ratio;
      else w = height * ratio;
      // This one only ever makes a picture smaller.
      if (objectFit === 'scale-down' && w > naturalWidth) [w, h] = [naturalWidth, naturalHeight];
      break;
    case 'cover':
      if (isWider) w = height * ratio;
      else h = width / ratio;
      break;
    case 'none':
      [w, h] = [naturalWidth, naturalHeight];
      break;
    default:
      return whole;
  }
  const [across, down] = (objectPosition || '50% 50%').trim().split(/\s+/);
  return { x: placed(across, width - w), y: placed(down, height - h), w, h };
}

/** The picture's style inside its box. Margins in percent refer to the box's width, the vertical ones too. */
export function cropImageDecls({
  winW,
  fullW,
  fullH,
  offX,
  offY,
}: CropWindow): [property: string, value: string][] {
  const ofWindow = (length: number) => percent(length, Math.max(1, winW));
  return [
    ['display', 'block'],
    ['max-width', 'none'],
    ['width', ofWindow(fullW)],
    ['height', 'auto'],
    ['aspect-ratio', `${round(Math.max(1, fullW))} / ${round(Math.max(1, fullH))}`],
    ['margin', `${ofWindow(-offY)} 0 0 ${ofWindow(-offX)}`],
  ];
}

/** The box of a cropped picture, or null. */
export function cropBoxOf(img: Element): HTMLElement | null {
  const parent = img.parentElement;
  return parent?.hasAttribute(CROP_BOX_ATTR) ? parent : null;
}

/**
 * Shows only `crop` of the picture, which is painted at `content`. Both are measured in the picture's own box, in pixels of
 * the page's layout.
 */
export function cropPicture(img: HTMLImageElement, crop: Rect, content: Rect): HTMLElement {
  const old = cropBoxOf(img);
  const left = img.offsetLeft + crop.x + (img.offsetParent === old ? (old?.offsetLeft ?? 0) : 0);
  const top = img.offsetTop + crop.y + (img.offsetParent === old ? (old?.offsetTop ?? 0) : 0);
  const width = flowingWidth(img, old, crop);
  const box = old ?? boxInPlaceOf(img);
  const { style } = box;
  if (style.left.endsWith('%') || style.top.endsWith('%')) {
    // Placed by shares of what is around it: the part that is kept stays where it is.
    const { clientWidth = 1, clientHeight = 1 } = box.offsetParent ?? {};
    style.left = percent(left, clientWidth);
    style.top = percent(top, clientHeight);
    style.width = percent(crop.w, clientWidth);
  } else {
    style.width = width;
  }
  style.aspectRatio = `${round(crop.w)} / ${round(crop.h)}`;
  const { filter, opacity } = img.style;
  img.removeAttribute('style');
  const shown = { fullW: content.w, fullH: content.h, offX: crop.x - content.x, offY: crop.y - content.y };
  for (const [property, value] of cropImageDecls({ winW: crop.w, ...shown }))
    img.style.setProperty(property, value);
  Object.assign(img.style, { filter, opacity });
  return box;
}

/**
 * Puts the picture back in place of its box, as it was before the first crop. Where it stands, and how light it is, have
 * been changed since, and stay.
 */
export function uncropPicture(img: HTMLImageElement, box: HTMLElement): void {
  const place = placeOfWhole(img, box);
  const { filter, opacity } = img.style;
  for (const name of box.getAttributeNames()) {
    if (isObjectAttr(name)) img.setAttribute(name, box.getAttribute(name)!);
  }
  box.before(img);
  box.remove();
  const style = img.getAttribute(CROP_ORIG_STYLE_ATTR);
  if (style) img.setAttribute('style', style);
  else img.removeAttribute('style');
  img.removeAttribute(CROP_ORIG_STYLE_ATTR);
  const placed = [...img.style].filter((name) => PLACEMENT.test(name) && !place.has(name));
  const now = [
    ...placed.map((name) => [name, ''] as const),
    ...place,
    ['filter', filter],
    ['opacity', opacity],
  ];
  for (const [name, value] of now) {
    if (!isAlike(img.style.getPropertyValue(name!), value!)) img.style.setProperty(name!, value!);
  }
  dropEmptyStyle(img);
}

/** The picture's window turns with it: it shows the same part afterwards. `degrees` are quarter turns to the right. */
export function turnCrop(img: HTMLImageElement, box: HTMLElement, degrees: number): void {
  const [winW, winH, fullW, fullH] = [box.offsetWidth, box.offsetHeight, img.offsetWidth, img.offsetHeight];
  const [offX, offY] = marginsOf(img, box).map((margin) => -margin) as [number, number];
  const [right, below] = [fullW - offX - winW, fullH - offY - winH];
  const turned = {
    90: { winW: winH, fullW: fullH, fullH: fullW, offX: below, offY: offX },
    180: { winW, fullW, fullH, offX: right, offY: below },
    270: { winW: winH, fullW: fullH, fullH: fullW, offX: offY, offY: right },
  }[degrees as 90 | 180 | 270];
  if (!winW || !winH || !turned) return;
  for (const [property, value] of cropImageDecls(turned)) img.style.setProperty(property, value);
  if (degrees === 180) return;
  const { style } = box;
  style.aspectRatio = `${round(winH)} / ${round(winW)}`;
  const [, known, full] = /^calc\(([\d.]+) \* (.+)\)$/.exec(style.width) ?? [];
  if (known) style.width = `calc(${share((Number(known) * winH) / winW)} * ${full})`;
  else if (style.width.endsWith('%')) style.width = percent(Number.parseFloat(style.width) * winH, 100 * winW);
  else style.width = `${round(winH)}px`;
}

/** How far the picture begins to the right of its box, and below it, in pixels. */
function marginsOf(img: HTMLElement, box: HTMLElement): [x: number, y: number] {
  const { marginLeft, marginTop } = img.style;
  return [marginLeft, marginTop].map(
    (margin) => ((Number.parseFloat(margin) || 0) * box.offsetWidth) / 100,
  ) as [number, number];
}

/** The styles that place the box, for the whole picture. */
function placeOfWhole(img: HTMLElement, box: HTMLElement): Map<string, string> {
  const { style } = box;
  const place = new Map(
    [...style].filter((name) => PLACEMENT.test(name)).map((name) => [name, style.getPropertyValue(name)]),
  );
  // The crop has centred the box as the page's styles centre the picture.
  if (style.margin === '0px auto')
    for (const name of place.keys()) if (name.startsWith('margin')) place.delete(name);
  const { clientWidth, clientHeight } = box.offsetParent ?? {};
  if (!clientWidth || !clientHeight) return place;
  const [x, y] = marginsOf(img, box);
  if (style.left.endsWith('%'))
    place.set('left', percent(Number.parseFloat(style.left) * clientWidth + x * 100, 100 * clientWidth));
  if (style.top.endsWith('%'))
    place.set('top', percent(Number.parseFloat(style.top) * clientHeight + y * 100, 100 * clientHeight));
  return place;
}

/** Lengths that were worked out there and back differ by a hair. */
function isAlike(one: string, other: string): boolean {
  if (one === other) return true;
  const isShare = one.endsWith('%') && other.endsWith('%');
  return isShare && Math.abs(Number.parseFloat(one) - Number.parseFloat(other)) < 0.2;
}

/** The part's share of the picture's own width, so that both give way alike where the page is narrower. */
function flowingWidth(img: HTMLImageElement, old: HTMLElement | null, crop: Rect): string {
  const known = /^calc\(([\d.]+) \* (.+)\)$/.exec(old?.style.width ?? '');
  if (old && known) return `calc(${share((crop.w / old.offsetWidth) * Number(known[1]))} * ${known[2]})`;
  if (old) return `${round(crop.w)}px`;
  const written =
    img.style.width || (img.style.height ? '' : `${img.getAttribute('width') ?? img.naturalWidth}px`);
  const full = /^[\d.]+(?:px|%|em|rem)$/.test(written) ? written : `${img.offsetWidth}px`;
  return `calc(${share(crop.w / img.offsetWidth)} * min(${full}, 100%))`;
}

const NOT_CROPPED =
  '[data-veskarune-embed], [data-veskarune-audio], [data-lx-media], [data-veskarune-data-view], [data-lx-dataset]';
const SMALLEST_PX = 40;

/** Where an object stands is the box's matter once there is one. */
const PLACEMENT =
  /^(?:position|inset|top|right|bottom|left|float|clear|margin|z-index|transform|rotate|scale|border|box-shadow|align-self|justify-self|grid-)/;

function boxInPlaceOf(img: HTMLImageElement): HTMLElement {
  const box = document.createElement('span');
  box.setAttribute(CROP_BOX_ATTR, '');
  img.setAttribute(CROP_ORIG_STYLE_ATTR, img.getAttribute('style') ?? '');
  const { display, marginLeft, marginRight } = getComputedStyle(img);
  const isBlock = display === 'block' || display === 'flex' || display === 'grid';
  box.style.display = isBlock ? 'block' : 'inline-block';
  const side = Number.parseFloat(marginLeft);
  if (isBlock && side > 0 && Math.abs(side - Number.parseFloat(marginRight)) < 1) box.style.margin = '0 auto';
  for (const name of img.style) {
    if (PLACEMENT.test(name)) box.style.setProperty(name, img.style.getPropertyValue(name));
  }
  box.style.maxWidth = '100%';
  box.style.overflow = 'hidden';
  for (const name of img.getAttributeNames()) {
    if (!isObjectAttr(name)) continue;
    box.setAttribute(name, img.getAttribute(name)!);
    img.removeAttribute(name);
  }
  img.before(box);
  box.append(img);
  dropEmptyStyle(img);
  return box;
}

/** What marks a picture as an object of its page, and says how text flows around it. */
function isObjectAttr(name: string): boolean {
  return /^data-lx-(?:object|element|flow|align|group)$|^data-lumivex-box$/.test(name);
}

function placed(token: string | undefined, free: number): number {
  if (token === 'left' || token === 'top') return 0;
  if (token === 'right' || token === 'bottom') return free;
  if (token === undefined || token === 'center') return free / 2;
  const number = Number.parseFloat(token);
  if (Number.isNaN(number)) return free / 2;
  return token.endsWith('%') ? (free * number) / 100 : number;
}

function percent(length: number, of: number): string {
  return `${Number(((length / of) * 100).toFixed(4))}%`;
}

function share(part: number): number {
  return Number(part.toFixed(4));
}

function round(length: number): number {
  return Number(length.toFixed(2));
}
