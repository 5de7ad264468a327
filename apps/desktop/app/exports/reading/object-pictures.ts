// Charts, diagrams, signatures and the cover of a page as pictures, drawn as the page's styles show them. Formats that
// can't draw them hold these in their place.
import { DOC_ATTR, DOC_COVER_ATTR, DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { DOC_COVER_IMAGE } from '#shared/page/format/document-values.ts';
import { createLogger } from '../../core/log/logger.ts';
import { OFFSCREEN_H, OFFSCREEN_W } from '../../drive/viewer/thumbnails/offscreen-frame.ts';
import { pagePicture } from '../../drive/viewer/thumbnails/page-picture.ts';
import { descriptionOf, drawnObjects } from './drawn-objects.ts';
import { withLaidOutPage } from './laid-out-page.ts';
import { askedByPage } from './picture-fetcher.ts';

/** The page as it is where nothing is drawn, or can't be: then the words of its drawings are written. */
export async function withObjectPictures(html: string, filePath: string): Promise<string> {
  // A cheap look at the raw text spares most work for pages without drawings. It may match too
  // much, as the parsed page is asked again below.
  if (!/<svg|data-lx-(?:draw|doc-cover|crop|adjust)/i.test(html)) return html;
  const marked = readParsedHtml(html, (doc) => {
    const objects = drawnObjects(doc).filter((el) => !isSign(el));
    // To lay out a long page takes long.
    if (!objects.length && !doc.querySelector(`[${DOC_COVER_ATTR}]`)) return null;
    // The number ties an object in the laid-out page to the same object in the second parse, since
    // both are made from the same marked text.
    for (const [at, el] of objects.entries()) el.setAttribute(MARK, String(at));
    return doc.documentElement.outerHTML;
  });
  if (marked === null) return html;
  try {
    const pictures = await withLaidOutPage(marked, filePath, (page) => drawObjects(page, filePath));
    // Parsed afresh, because drawing takes the laid-out page apart. An object that got no picture
    // stays as it is, to be described in words later.
    return readParsedHtml(marked, (doc) => {
      for (const [mark, picture] of pictures) place(doc, mark, picture);
      return `<!doctype html>${doc.documentElement.outerHTML}`;
    });
  } catch (error) {
    // One failure gives up all pictures of the page and returns the text without marks.
    log.warn('drawings not pictured', error);
    return html;
  }
}

const log = createLogger('export');
const MARK = 'data-lxp-drawn';
const COVER = 'cover';
/** Up to this size they are signs beside words. */
const SIGN = 24;
/** Pixels of a picture for each one on the page. Photos are laid out as large as there is room, as they lose the rest. */
const SHARPNESS = 2;

/**
 * The width is the one on the page in CSS pixels, not that of the image data, which has SHARPNESS
 * times as many.
 */
interface ObjectPicture {
  src: string;
  width: number;
}

/** One that says so itself. */
function isSign(el: Element): boolean {
  // A missing size, or one with a unit, becomes NaN and compares as false, so such a drawing is
  // not taken for a sign.
  const isSmall = (side: string) => Number(el.getAttribute(side) || Number.NaN) <= SIGN;
  return el.localName === 'svg' && isSmall('width') && isSmall('height');
}

function place(doc: Document, mark: string, { src, width }: ObjectPicture): void {
  const picture = doc.createElement('img');
  picture.setAttribute('src', src);
  picture.setAttribute('width', String(width));
  const object = doc.querySelector(`[${MARK}="${mark}"]`);
  if (object) {
    // Must be read before the object is replaced, as its name may come from the figure around it.
    picture.setAttribute('alt', descriptionOf(object));
    object.replaceWith(picture);
  } else {
    // The cover has no element of its own to replace, so its mark finds nothing, and it goes to
    // the front of the first tab.
    const figure = doc.createElement('figure');
    figure.append(picture);
    doc.querySelector(`[${DOC_TAB_ATTR}]`)?.prepend(figure);
  }
}

interface Scene {
  mark: string;
  width: number;
  height: number;
  /** The object, alone among copies of the elements that it stands in. */
  el: Element;
}

/**
 * All objects and the cover are measured and copied before the scene styles are added and the body
 * is emptied. Afterwards the page no longer has the layout that the sizes come from.
 */
async function drawObjects(page: Document, filePath: string): Promise<Map<string, ObjectPicture>> {
  const askFor = (file: URL) => askedByPage(file, filePath);
  const objects = [...page.querySelectorAll(`[${MARK}]`)].flatMap((el): Scene[] => {
    const { width, height } = el.getBoundingClientRect();
    // What is not shown measures 0 and gets no picture, like what turns out as small as a sign.
    if (width <= SIGN || height <= SIGN) return [];
    return [
      { mark: el.getAttribute(MARK)!, width, height, el: sceneOf(el, el.cloneNode(true) as HTMLElement) },
    ];
  });
  const sheets = onSheets([...coverOf(page, askFor), ...objects]);
  page.head.appendChild(page.createElement('style')).textContent = SCENE_CSS;
  const pictures = new Map<string, ObjectPicture>();
  // One sheet after the other, since all of them use the body of the same page.
  for (const sheet of sheets) {
    const boxes = sheet.map(({ el, top, scale }) => {
      const box = page.createElement('div');
      box.style.cssText = `position:absolute;left:0;top:${top}px`;
      const room = box.appendChild(page.createElement('div'));
      // The zoom is on an inner element, so that it doesn't also scale the top of the box, which
      // is already in pixels of the sheet.
      room.style.zoom = String(scale);
      room.append(el);
      return box;
    });
    page.body.replaceChildren(...boxes);
    // An image that can't be decoded is ignored here, so that it doesn't cost the other pictures.
    await Promise.all([...page.images].map((image) => image.decode().catch(() => {})));
    const drawn = Object.assign(new Image(), { src: await pagePicture(page, askFor) });
    // A canvas draws nothing from an image that hasn't loaded yet.
    await drawn.decode();
    for (const place of sheet)
      pictures.set(place.mark, { src: cut(drawn, place), width: Math.round(place.width) });
  }
  return pictures;
}

interface Place extends Scene {
  top: number;
  scale: number;
}

/** As many below each other as a picture of the page shows. */
function onSheets(scenes: readonly Scene[]): Place[][] {
  const sheets: Place[][] = [];
  let top = 0;
  for (const scene of scenes) {
    // Larger objects are drawn less sharply, down to shrinking, so that each fits on a sheet by
    // itself. If a sheet were 1000 wide, an object of 800 would get 1.25 instead of 2, given
    // enough height.
    const scale = Math.min(SHARPNESS, OFFSCREEN_W / scene.width, OFFSCREEN_H / scene.height);
    // Rounded up, so that the next object can't begin on the last row of this one.
    const height = Math.ceil(scene.height * scale);
    if (!sheets.length || top + height > OFFSCREEN_H) {
      sheets.push([]);
      top = 0;
    }
    sheets.at(-1)!.push({ ...scene, top, scale });
    top += height;
  }
  return sheets;
}

function sceneOf(el: Element, copy: HTMLElement): Element {
  const { width, height } = el.getBoundingClientRect();
  // Sizes in percent or from the surroundings would come out differently in the bare shells, so
  // the measured box is fixed, with border and padding included.
  copy.style.cssText += `;box-sizing:border-box;width:${width}px;height:${height}px;margin:0;float:none;max-width:none`;
  return within(el, copy);
}

/**
 * Copies the ancestors without their other children, from the parent up to below the body, so that
 * selectors such as "figure svg" still match and inherited colours and fonts still arrive. An svg
 * in a figure in main comes back as main with just that figure and svg. Directly in the body, the
 * copy itself comes back.
 */
function within(el: Element, copy: Element): Element {
  let scene = copy;
  for (
    let around = el.parentElement;
    around && around !== el.ownerDocument.body;
    around = around.parentElement
  ) {
    const shell = around.cloneNode(false) as Element;
    shell.setAttribute(SHELL, '');
    shell.append(scene);
    scene = shell;
  }
  return scene;
}

/** The band above the first text is drawn by the stylesheet alone. */
function coverOf(page: Document, askFor: (file: URL) => URL): Scene[] {
  const tab = page.querySelector<HTMLElement>(`[${DOC_ATTR}][${DOC_COVER_ATTR}] > [${DOC_TAB_ATTR}]`);
  const band = tab && page.defaultView!.getComputedStyle(tab, '::before');
  const height = Number.parseFloat(band?.height ?? '');
  // Written as a negated comparison so that a height of "auto", which parses to NaN, is turned
  // away too.
  if (!tab || band?.content === 'none' || !(height > SIGN)) return [];
  const scene = page.createElement('div');
  const width = tab.offsetWidth;
  Object.assign(scene.style, { width: `${width}px`, height: `${height}px`, overflow: 'hidden' });
  const source =
    tab.parentElement!.getAttribute(DOC_COVER_ATTR) === DOC_COVER_IMAGE && ADDRESS.exec(band!.backgroundImage);
  // A photo may be larger than what a style can take along.
  const art = scene.appendChild(page.createElement(source ? 'img' : 'div'));
  if (source) art.setAttribute('src', askFor(new URL(source[1]!)).href);
  art.style.cssText = 'display:block;width:100%;height:100%;object-fit:cover';
  art.style.objectPosition = band!.backgroundPosition;
  // A photo is an image element here and needs only the shift of the band; any other cover is
  // repainted through its background properties.
  for (const name of source ? ['transform', 'transform-origin'] : COVER_PAINT)
    art.style.setProperty(name, band!.getPropertyValue(name));
  return [{ mark: COVER, width, height, el: scene }];
}

const ADDRESS = /^url\("([^"]+)"\)/;
const COVER_PAINT = ['color', 'image', 'position', 'size', 'repeat', 'blend-mode'].map(
  (part) => `background-${part}`,
);

const SHELL = 'data-lxp-shell';
/**
 * The shells should hand down styles but take no room, so that the object lies in the top left
 * corner of its box, where cut looks for it. The rules are marked important to win over inline
 * styles that were copied with the ancestors.
 */
const SCENE_CSS = `
html, body, [${SHELL}] {
  position: static !important; display: block !important; width: auto !important; max-width: none !important;
  height: auto !important; min-height: 0 !important; margin: 0 !important; padding: 0 !important; border: 0 !important;
  background: none !important; box-shadow: none !important; float: none !important; columns: auto !important;
  transform: none !important; opacity: 1 !important; overflow: visible !important;
}
[${SHELL}]::before, [${SHELL}]::after { content: none !important; display: none !important; }`;

function cut(sheet: HTMLImageElement, { mark, el, top, width, height, scale }: Place): string {
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(width * SHARPNESS);
  canvas.height = Math.ceil(height * SHARPNESS);
  const context = canvas.getContext('2d')!;
  const isPhoto = mark === COVER || el.querySelector('img') !== null;
  if (isPhoto) {
    // JPEG has no transparency, and clear parts would turn black without a white ground.
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  // Brings the sheet from its own scale to SHARPNESS. At a scale of 1.25 this is 1.6: an object
  // 800 wide takes 1000 pixels on the sheet and 1600 on the canvas, and a top of 300 is moved up
  // by 480. The canvas edge cuts off the neighbours.
  const grown = SHARPNESS / scale;
  context.drawImage(sheet, 0, -top * grown, sheet.naturalWidth * grown, sheet.naturalHeight * grown);
  return canvas.toDataURL(isPhoto ? 'image/jpeg' : 'image/png', 0.85);
}
