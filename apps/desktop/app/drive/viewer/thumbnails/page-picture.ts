// The first screen of a loaded page as a picture: a copy of its elements inside an SVG, which the browser draws as it
// would draw the page. A picture can load nothing, so the page's styles, fonts and pictures are written into it.
import { dataAddressOf } from '../../../core/host/data-address.ts';
import { OFFSCREEN_H, OFFSCREEN_W } from './offscreen-frame.ts';

/** The teal that the editor draws around what is chosen, which an old save may have kept. */
export const CHROME_OUTLINE_RE = /rgba?\(\s*(?:13,\s*148,\s*136|15,\s*118,\s*110)\b|#0d9488|#0f766e/i;

/** A data URL. `askFor` answers the address by which the page gets a file of the app, and null for what it doesn't get. */
export async function pagePicture(page: Document, askFor: AskFor = (file) => file): Promise<string> {
  const view = page.defaultView!;
  const blank = document.implementation.createHTMLDocument();
  const embedding: Promise<void>[] = [];
  const root = copyOf(page.documentElement, { blank, view, embedding, askFor }) as HTMLElement;
  root.setAttribute(ROOT_MARK, '');
  const css = [...page.styleSheets, ...page.adoptedStyleSheets].map((sheet) => rulesOf(sheet, page)).join('\n');
  const style = root.appendChild(blank.createElement('style'));
  style.textContent =
    (await withFilesInside(css, page.baseURI, askFor)).replace(/:root\b/g, `[${ROOT_MARK}]`) + AT_REST;
  spreadGround(root, page);
  await Promise.all(embedding);

  const markup = new XMLSerializer().serializeToString(root).replace(NOT_IN_XML, '');
  const size = `width="${OFFSCREEN_W}" height="${OFFSCREEN_H}"`;
  // Lengths in `rem` are measured by the outermost element.
  const rem = view.getComputedStyle(page.documentElement).fontSize;
  const frame = `all: initial; display: block; font-size: ${rem}`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size} style="${frame}"><foreignObject ${size} style="font-size: initial">${markup}</foreignObject></svg>`;
  return dataAddressOf(new Blob([svg], { type: 'image/svg+xml' }));
}

/** Takes the marks of editing from one node of the copy. */
export function unmarkClone(node: Node): void {
  const { style } = node as Partial<ElementCSSInlineStyle>;
  if (node.nodeType !== Node.ELEMENT_NODE || !style) return;
  if (CHROME_OUTLINE_RE.test(`${style.outline} ${style.outlineColor}`))
    style.setProperty('outline', 'none', 'important');
  style.setProperty('caret-color', 'transparent', 'important');
}

const ROOT_MARK = 'data-pictured-root';
/** What would fade or slide in has arrived. */
const AT_REST = `*, ::before, ::after {
  animation-duration: 0s !important; animation-delay: 0s !important; scrollbar-width: none !important;
}`;
const LEFT_OUT = new Set(['head', 'script', 'noscript', 'style', 'link', 'template', 'source']);
const XML_NAME = /^(?!xmlns|on)[a-z_][\w.-]*$/i;
/** One of them would spoil the whole picture. */
const NOT_IN_XML = /[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/g;
/** Their later children don't move the earlier ones. */
const FLOWS = new Set(['block', 'flow-root', 'table-row-group']);
const MOST_FILES = 16;
const MOST_FILE_BYTES = 4_000_000;
const FILE_PATIENCE_MS = 4000;

type AskFor = (file: URL) => URL | null;

interface Copying {
  /** A document without a window: what is made in it loads and runs nothing. */
  blank: Document;
  view: Window;
  embedding: Promise<void>[];
  askFor: AskFor;
}

function copyOf(element: Element, copying: Copying): Element {
  const { blank, view } = copying;
  const name = /^[a-z][\w.-]*$/i.test(element.localName) ? element.localName : 'span';
  const copy = blank.createElementNS(element.namespaceURI, name);
  for (const { name, value } of element.attributes) {
    if (XML_NAME.test(name) || name === 'xlink:href') copy.setAttribute(name.replace('xlink:', ''), value);
  }
  unmarkClone(copy);
  if (isInView(element)) embedPictures(element, copy as HTMLElement, copying);
  // Of a long page only the beginning is copied.
  const { display, height } = view.getComputedStyle(element);
  for (const child of drawnIn(element, copy)) {
    if (child.nodeType === Node.TEXT_NODE) copy.append(child.nodeValue!);
    if (child.nodeType !== Node.ELEMENT_NODE || LEFT_OUT.has((child as Element).localName)) continue;
    if (FLOWS.has(display) && (child as Element).getBoundingClientRect().top > OFFSCREEN_H) {
      (copy as HTMLElement).style?.setProperty('min-height', height);
    } else copy.append(copyOf(child as Element, copying));
  }
  return copy;
}

/** What is drawn into an element stands in its shadow root, which a picture doesn't have: it takes the place of the content. */
function drawnIn(element: Element, copy: Element): Iterable<ChildNode> {
  const { shadowRoot } = element;
  if (!shadowRoot || shadowRoot.querySelector('slot')) return element.childNodes;
  const css = [...shadowRoot.querySelectorAll('style')].map((style) => style.textContent).join('\n');
  const style = copy.appendChild(copy.ownerDocument.createElement('style'));
  style.textContent = `@scope { ${css.replaceAll(':host', ':scope')} }`;
  return shadowRoot.childNodes;
}

function isInView(element: Element): boolean {
  const { top, left, width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0 && top < OFFSCREEN_H && left < OFFSCREEN_W;
}

/** What a picture, a canvas or a film shows now becomes the ground of an empty box of its size. */
function embedPictures(element: Element, copy: HTMLElement, copying: Copying): void {
  const { view, embedding, askFor } = copying;
  const inline = copy.getAttribute('style') ?? '';
  if (['img', 'canvas', 'video'].includes(element.localName)) {
    const { width, height, objectFit, objectPosition } = view.getComputedStyle(element);
    const shown = stillOf(element as HTMLImageElement);
    const fit = objectFit === 'fill' ? '100% 100%' : objectFit === 'cover' ? 'cover' : 'contain';
    Object.assign(copy.style, { width, height });
    if (element.localName === 'img') {
      copy.removeAttribute('srcset');
      copy.removeAttribute('loading');
      copy.setAttribute('src', shown ?? NO_PICTURE);
    } else if (shown) {
      // Where no script runs, a canvas is only its stand-in content.
      if (view.getComputedStyle(element).display === 'inline') copy.style.display = 'inline-block';
      copy.style.background = `url("${shown}") ${objectPosition} / ${fit} no-repeat`;
    }
  } else if (inline.includes('url(')) {
    embedding.push(
      withFilesInside(inline, element.baseURI, askFor).then((css) => copy.setAttribute('style', css)),
    );
  }
}

const NO_PICTURE = "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg'/%3E";

/** Null for what hasn't loaded, and for what is another site's and can't be read. */
function stillOf(source: HTMLImageElement): string | null {
  try {
    const shown = source.getBoundingClientRect();
    const [wide, high] = [source.naturalWidth || shown.width, source.naturalHeight || shown.height];
    const scale = Math.min(1, Math.max(shown.width / wide, shown.height / high), OFFSCREEN_W / wide);
    const canvas = Object.assign(document.createElement('canvas'), {
      width: wide * scale,
      height: high * scale,
    });
    canvas.getContext('2d')!.drawImage(source, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/webp');
  } catch {
    return null;
  }
}

/** With whole addresses, and without the fonts that the page doesn't use. Another site's sheet can't be read. */
function rulesOf(sheet: CSSStyleSheet, page: Document): string {
  try {
    const texts = [...sheet.cssRules].map((rule) => {
      if ('styleSheet' in rule) return rule.styleSheet ? rulesOf(rule.styleSheet as CSSStyleSheet, page) : '';
      if (rule.cssText.startsWith('@font-face') && !isUsed(rule as CSSFontFaceRule, page)) return '';
      return rule.cssText.replace(ADDRESS, (all, address) => {
        const whole = URL.parse(address, sheet.href ?? page.baseURI);
        return whole ? `url("${whole}")` : all;
      });
    });
    return sheet.disabled ? '' : `@media ${sheet.media.mediaText || 'all'} {${texts.join('\n')}}`;
  } catch {
    return '';
  }
}

function isUsed({ style }: CSSFontFaceRule, { fonts }: Document): boolean {
  const plain = (family: string): string => family.replace(/["']/g, '');
  const family = plain(style.getPropertyValue('font-family'));
  return [...fonts].some((face) => face.status === 'loaded' && plain(face.family) === family);
}

/** As the browser writes them; neither data nor a place in the page itself. */
const ADDRESS = /url\("(?!data:|#)([^"]+)"\)/g;

/** Only files of the page's own host are asked for. */
async function withFilesInside(css: string, base: string, askFor: AskFor): Promise<string> {
  const named = new Set([...css.matchAll(ADDRESS)].map(([, address]) => address!));
  const own = [...named].flatMap((address) => {
    const file = URL.parse(address, base);
    const asked = file?.origin === location.origin ? askFor(file) : null;
    return asked ? [{ address, asked }] : [];
  });
  const files = new Map<string, string>();
  const embed = async ({ address, asked }: (typeof own)[number]): Promise<void> => {
    const response = await fetch(asked, { signal: AbortSignal.timeout(FILE_PATIENCE_MS) });
    const file = await response.blob();
    if (response.ok && file.size <= MOST_FILE_BYTES) files.set(address, await dataAddressOf(file));
  };
  await Promise.allSettled(own.slice(0, MOST_FILES).map(embed));
  return css.replace(ADDRESS, (all, address) => (files.has(address) ? `url("${files.get(address)}")` : all));
}

/** A window is filled with the ground of the page's body, however small that is. */
function spreadGround(root: HTMLElement, { documentElement, body, defaultView }: Document): void {
  const [outer, inner] = [documentElement, body].map((element) => defaultView!.getComputedStyle(element));
  root.style.minHeight = `${OFFSCREEN_H}px`;
  // Or the first margin inside it would push it down.
  if (outer!.display === 'block') root.style.display = 'flow-root';
  if (outer!.backgroundColor !== 'rgba(0, 0, 0, 0)' || outer!.backgroundImage !== 'none') return;
  root.style.backgroundColor = inner!.backgroundColor;
  if (inner!.backgroundImage.includes('url(')) return;
  root.style.backgroundImage = inner!.backgroundImage;
  root.querySelector('body')?.style.setProperty('background', 'none', 'important');
}
