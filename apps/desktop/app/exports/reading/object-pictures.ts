// Charts, diagrams, signatures and the cover of a page as pictures, drawn as the page's styles show them. Formats that
// can't draw them hold these in their place.
import { DOC_ATTR, DOC_COVER_ATTR, DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { createLogger } from '../../core/log/logger.ts';
import { OFFSCREEN_H, OFFSCREEN_W } from '../../drive/viewer/thumbnails/offscreen-frame.ts';
import { pagePicture } from '../../drive/viewer/thumbnails/page-picture.ts';
import { descriptionOf, drawnObjects } from './drawn-objects.ts';
import { withLaidOutPage } from './laid-out-page.ts';

/** The page as it is where nothing is drawn, or can't be: then the words of its drawings are written. */
export async function withObjectPictures(html: string, filePath: string): Promise<string> {
  if (!/<svg|data-lx-draw|data-lx-doc-cover/i.test(html)) return html;
  const marked = readParsedHtml(html, (doc) => {
    for (const [at, el] of drawnObjects(doc).entries()) el.setAttribute(MARK, String(at));
    return doc.documentElement.outerHTML;
  });
  try {
    const pictures = await withLaidOutPage(marked, filePath, drawObjects);
    return readParsedHtml(marked, (doc) => {
      for (const [mark, picture] of pictures) place(doc, mark, picture);
      return `<!doctype html>${doc.documentElement.outerHTML}`;
    });
  } catch (error) {
    log.warn('drawings not pictured', String(error).slice(0, 80));
    return html;
  }
}

const log = createLogger('export');
const MARK = 'data-lxp-drawn';
const COVER = 'cover';
/** Smaller ones are signs beside words. */
const SMALLEST = 24;
/** Pixels of a picture for each one on the page. */
const SHARPNESS = 2;

interface ObjectPicture {
  src: string;
  width: number;
}

function place(doc: Document, mark: string, { src, width }: ObjectPicture): void {
  const picture = doc.createElement('img');
  picture.setAttribute('src', src);
  picture.setAttribute('width', String(width));
  const object = doc.querySelector(`[${MARK}="${mark}"]`);
  if (object) {
    picture.setAttribute('alt', descriptionOf(object));
    object.replaceWith(picture);
  } else {
    const figure = doc.createElement('figure');
    figure.append(picture);
    doc.querySelector(`[${DOC_TAB_ATTR}]`)?.prepend(figure);
  }
}

/** Draws one after the other, each alone on the page among copies of the elements that it stands in. */
async function drawObjects(page: Document): Promise<Map<string, ObjectPicture>> {
  const objects = [...page.querySelectorAll(`[${MARK}]`)].flatMap((el) => {
    const { width, height } = el.getBoundingClientRect();
    if (width < SMALLEST || height < SMALLEST) return [];
    return [
      { mark: el.getAttribute(MARK)!, width, height, scene: sceneOf(el, el.cloneNode(true) as HTMLElement) },
    ];
  });
  const all = [...coverOf(page), ...objects];
  const style = page.head.appendChild(page.createElement('style'));
  style.textContent = SCENE_CSS;
  const pictures = new Map<string, ObjectPicture>();
  for (const { mark, width, height, scene } of all) {
    const scale = Math.min(1, OFFSCREEN_W / width, OFFSCREEN_H / height);
    page.body.replaceChildren(scene);
    page.body.style.zoom = String(scale);
    await Promise.all([...page.images].map((image) => image.decode().catch(() => {})));
    const type = mark === COVER ? 'image/jpeg' : 'image/png';
    const src = await cut(await pagePicture(page), [width * scale, height * scale], SHARPNESS / scale, type);
    pictures.set(mark, { src, width: Math.round(width) });
  }
  return pictures;
}

function sceneOf(el: Element, copy: HTMLElement): Element {
  const { width, height } = el.getBoundingClientRect();
  copy.style.cssText += `;box-sizing:border-box;width:${width}px;height:${height}px;margin:0;float:none;max-width:none`;
  return within(el, copy);
}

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
function coverOf(page: Document): { mark: string; width: number; height: number; scene: Element }[] {
  const tab = page.querySelector<HTMLElement>(`[${DOC_ATTR}][${DOC_COVER_ATTR}] > [${DOC_TAB_ATTR}]`);
  const band = tab && page.defaultView!.getComputedStyle(tab, '::before');
  const height = Number.parseFloat(band?.height ?? '');
  if (!tab || band?.content === 'none' || !(height >= SMALLEST)) return [];
  const copy = page.createElement('div');
  const width = tab.offsetWidth;
  Object.assign(copy.style, { width: `${width}px`, height: `${height}px` });
  for (const name of COVER_PAINT) copy.style.setProperty(name, band!.getPropertyValue(name));
  return [{ mark: COVER, width, height, scene: copy }];
}

const COVER_PAINT = [
  ...['color', 'image', 'position', 'size', 'repeat', 'blend-mode'].map((part) => `background-${part}`),
  ...['transform', 'transform-origin', 'clip-path'],
];

const SHELL = 'data-lxp-shell';
const SCENE_CSS = `
html, body, [${SHELL}] {
  position: static !important; display: block !important; width: auto !important; max-width: none !important;
  height: auto !important; min-height: 0 !important; margin: 0 !important; padding: 0 !important; border: 0 !important;
  background: none !important; box-shadow: none !important; float: none !important; columns: auto !important;
  transform: none !important; opacity: 1 !important; overflow: visible !important;
}
[${SHELL}]::before, [${SHELL}]::after { content: none !important; display: none !important; }`;

/** The upper left part of a picture. */
async function cut(
  src: string,
  [width, height]: [number, number],
  sharpness: number,
  type: string,
): Promise<string> {
  const picture = Object.assign(new Image(), { src });
  await picture.decode();
  const canvas = Object.assign(document.createElement('canvas'), {
    width: Math.ceil(width * sharpness),
    height: Math.ceil(height * sharpness),
  });
  const context = canvas.getContext('2d')!;
  context.drawImage(picture, 0, 0, picture.naturalWidth * sharpness, picture.naturalHeight * sharpness);
  return canvas.toDataURL(type, 0.85);
}
