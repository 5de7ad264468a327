// One slide as it is written: pictures and texts in the order in which they lie on it. Lengths are inches.
import { SLIDE_H_IN, SLIDE_W_IN } from '#shared/exports/deck/slide-size.ts';
import { xmlEscape } from '#shared/exports/xml-escape.ts';
import { EXPORT_BADGE_BRAND, EXPORT_BADGE_PREFIX, EXPORT_BADGE_URL } from '../badge.ts';
import { NAMESPACES, shapeTree } from './master.ts';
import { emu, type Relations, relations } from './package-parts.ts';
import type { EdgeColours } from './png-alpha.ts';
import { linkXml, runXml } from './text-xml.ts';

export interface SlideDraft {
  shapes: string[];
  relations: Relations;
}

export interface Frame {
  x: number;
  y: number;
  w: number;
  h: number;
  /** In degrees, clockwise around its middle. */
  rotation?: number;
}

export function newSlide(): SlideDraft {
  const slide = { shapes: [], relations: relations() };
  slide.relations.add('slideLayout', '../slideLayouts/slideLayout1.xml');
  return slide;
}

export interface PictureLook {
  /** It can't be dragged away by accident. */
  isFixed?: boolean;
  /** For those who can't see it. */
  description?: string;
}

/** `file` is the picture's path from the slide. */
export function addPicture(
  slide: SlideDraft,
  name: string,
  file: string,
  frame: Frame,
  { isFixed, description }: PictureLook,
): void {
  const source = slide.relations.add('image', file);
  slide.shapes.push(
    `<p:pic><p:nvPicPr>${named(slide, name, { description })}<p:cNvPicPr><a:picLocks ${isFixed ? FIXED : ''}noChangeAspect="1"/></p:cNvPicPr><p:nvPr/></p:nvPicPr>` +
      `<p:blipFill><a:blip r:embed="${source}"/><a:stretch><a:fillRect/></a:stretch></p:blipFill>` +
      `<p:spPr>${placed(frame)}</p:spPr></p:pic>`,
  );
}

const FIXED = 'noGrp="1" noRot="1" noMove="1" noResize="1" ';

export interface TextFrame extends Frame {
  /** Its lines may break. */
  wraps: boolean;
  /** The text stands in the middle of its height. */
  isMiddle?: boolean;
  /** It names the slide. */
  isTitle?: boolean;
  /** An address to which a press anywhere on it leads. */
  link?: string;
}

/** `paragraphs` is markup. Answers the id of the shape. */
export function addText(slide: SlideDraft, name: string, frame: TextFrame, paragraphs: string): number {
  const { wraps, isMiddle, isTitle, link } = frame;
  const body = `wrap="${wraps ? 'square' : 'none'}" lIns="0" tIns="0" rIns="0" bIns="0" anchor="${isMiddle ? 'ctr' : 't'}"`;
  const kind = isTitle
    ? '<p:cNvSpPr/><p:nvPr><p:ph type="title"/></p:nvPr>'
    : '<p:cNvSpPr txBox="1"/><p:nvPr/>';
  slide.shapes.push(
    `<p:sp><p:nvSpPr>${named(slide, name, { link })}${kind}</p:nvSpPr><p:spPr>${placed(frame)}<a:noFill/></p:spPr>` +
      `<p:txBody><a:bodyPr ${body}><a:noAutofit/></a:bodyPr><a:lstStyle/>${paragraphs}</p:txBody></p:sp>`,
  );
  return idOf(slide) - 1;
}

/** Nothing is seen there, but a press leads to the address. A shape without any fill would let it through. */
export function addLinkedPlace(slide: SlideDraft, link: string, frame: Frame): void {
  slide.shapes.push(
    `<p:sp><p:nvSpPr>${named(slide, 'Link', { link })}<p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr>${placed(frame)}` +
      '<a:solidFill><a:srgbClr val="FFFFFF"><a:alpha val="0"/></a:srgbClr></a:solidFill><a:ln><a:noFill/></a:ln></p:spPr></p:sp>',
  );
}

/** Says at the foot of the slide what made it. */
export function addBadgeSlideFooter(slide: SlideDraft): void {
  const look = { size: 9, color: '888888', typeface: 'Arial' };
  const link = linkXml(slide.relations.add('hyperlink', EXPORT_BADGE_URL, true));
  const words =
    runXml({ ...look, text: EXPORT_BADGE_PREFIX }) + runXml({ ...look, text: EXPORT_BADGE_BRAND, link });
  const frame = { x: 0, y: SLIDE_H_IN - 0.42, w: SLIDE_W_IN, h: 0.3, wraps: true };
  addText(slide, 'Badge', frame, `<a:p><a:pPr algn="ctr"/>${words}</a:p>`);
}

/** `ground` is what lies behind all, above the middle and below it; `motion` the markup of its transition and timing. */
export function slideXml(slide: SlideDraft, ground: EdgeColours | undefined, motion = ''): string {
  const behind = ground ? `<p:bg><p:bgPr>${groundFill(ground)}<a:effectLst/></p:bgPr></p:bg>` : '';
  return (
    `<p:sld ${NAMESPACES}><p:cSld>${behind}${shapeTree(slide.shapes.join(''))}</p:cSld>` +
    `<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr>${motion}</p:sld>`
  );
}

function groundFill({ above, below }: EdgeColours): string {
  const color = (value: string) => `<a:srgbClr val="${value}"/>`;
  if (above === below) return `<a:solidFill>${color(above)}</a:solidFill>`;
  const stops = [
    [0, above],
    [50_000, above],
    [50_000, below],
    [100_000, below],
  ] as const;
  const written = stops.map(([at, value]) => `<a:gs pos="${at}">${color(value)}</a:gs>`).join('');
  return `<a:gradFill><a:gsLst>${written}</a:gsLst><a:lin ang="5400000" scaled="0"/></a:gradFill>`;
}

/** The next shape's; the group around all has the first. */
function idOf({ shapes }: SlideDraft): number {
  return shapes.length + 2;
}

function named(
  slide: SlideDraft,
  name: string,
  { link, description }: { link?: string; description?: string },
): string {
  const described = description ? ` descr="${xmlEscape(description)}"` : '';
  const says = `<p:cNvPr id="${idOf(slide)}" name="${xmlEscape(name)}"${described}`;
  if (!link) return `${says}/>`;
  return `${says}><a:hlinkClick r:id="${slide.relations.add('hyperlink', link, true)}"/></p:cNvPr>`;
}

function placed({ x, y, w, h, rotation = 0 }: Frame): string {
  const turn = Math.round((((rotation % 360) + 360) % 360) * 60_000) || 0;
  return (
    `<a:xfrm${turn ? ` rot="${turn}"` : ''}><a:off x="${emu(x)}" y="${emu(y)}"/>` +
    `<a:ext cx="${emu(Math.max(w, 0))}" cy="${emu(Math.max(h, 0))}"/></a:xfrm>` +
    '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom>'
  );
}
