// Scene cards and drawings arrive as text, often from a model. Only what belongs on a page is taken in.
import { CSS_ADDRESS } from '../../page/css-address.ts';
import { EDITING_CLASS, EMBED_RUNTIME_ATTR, isChromeAttrName, OVERLAY_ATTR } from '../../page/editor-marks.ts';
import { isSceneToken, MAX_SCENE_MARKUP } from '../scene-operations.ts';

export const SCENE_ATTR = 'data-lxm-scene';

/** The card of one scene, for this document; null when the text is none. */
export function parseCard(html: unknown, doc: Document): HTMLElement | null {
  const card = onlyElement(html);
  if (card?.localName !== 'li' || !isSceneToken(card.getAttribute(SCENE_ATTR))) return null;
  cleanCard(card);
  return doc.importNode(card, true) as HTMLElement;
}

/** Takes off what scripts and the editor have left on it. */
export function cleanCard(card: Element): void {
  for (const el of card.querySelectorAll(`script, [${OVERLAY_ATTR}], [${EMBED_RUNTIME_ATTR}]`)) el.remove();
  for (const el of [card, ...card.querySelectorAll('*')]) {
    for (const name of el.getAttributeNames()) {
      if (/^on/i.test(name) || isChromeAttrName(name)) el.removeAttribute(name);
    }
    if (!el.classList.contains(EDITING_CLASS)) continue;
    el.classList.remove(EDITING_CLASS);
    if (!el.classList.length) el.removeAttribute('class');
  }
}

/** The inside of an icon, rewritten from what is known to be harmless; null when it holds anything else. */
export function cleanIconBody(body: unknown): string | null {
  if (typeof body !== 'string' || !body.trim() || body.length > 4000) return null;
  const svg = onlyElement(`<svg>${body}</svg>`);
  if (!svg?.childElementCount) return null;
  const shapes = [...svg.children].map((shape) => {
    if (!ICON_SHAPES.has(shape.localName)) return null;
    const attributes = [...shape.attributes]
      .filter(({ name, value }) => ICON_ATTRIBUTES.has(name) && /^[A-Za-z0-9 .,-]*$/.test(value))
      .map(({ name, value }) => ` ${name}="${value}"`);
    return `<${shape.localName}${attributes.join('')}/>`;
  });
  return shapes.includes(null) ? null : shapes.join('');
}

/** A drawing that runs nothing and fetches nothing; null when the text is no drawing. */
export function cleanArtSvg(text: unknown): string | null {
  const svg = onlyElement(text);
  if (svg?.localName !== 'svg') return null;
  for (const el of [...svg.querySelectorAll('*')].reverse()) {
    if (!ART_ELEMENTS.has(el.localName.toLowerCase())) el.remove();
  }
  for (const el of [svg, ...svg.querySelectorAll('*')]) {
    for (const { name, value } of [...el.attributes]) if (isUnsafe(name, value)) el.removeAttribute(name);
  }
  const view = svg.getAttribute('viewBox') ?? '';
  if (!/^\s*-?[\d.]+[\s,]+-?[\d.]+[\s,]+[\d.]+[\s,]+[\d.]+\s*$/.test(view)) return null;
  const clean = svg.outerHTML;
  return clean.length <= MAX_SCENE_MARKUP ? clean : null;
}

const ICON_SHAPES = new Set(['path', 'circle', 'ellipse', 'rect', 'line', 'polyline', 'polygon']);
const ICON_ATTRIBUTES = new Set(
  (
    'd cx cy r rx ry x y x1 y1 x2 y2 width height points fill stroke stroke-width stroke-linecap stroke-linejoin ' +
    'fill-rule clip-rule opacity'
  ).split(' '),
);
const ART_ELEMENTS = new Set(
  (
    'g defs symbol use title desc path circle ellipse rect line polyline polygon text tspan textpath marker pattern mask ' +
    'clippath lineargradient radialgradient stop filter fegaussianblur feoffset feblend feflood fecomposite fecolormatrix ' +
    'femerge femergenode fedropshadow femorphology feturbulence fedisplacementmap fecomponenttransfer fefunca fefuncr ' +
    'fefuncg fefuncb'
  ).split(' '),
);
const LINKS = /^(?:xlink:)?(?:href|src)$/i;
const LOCAL = /^#[\w-]+$/;

function isUnsafe(name: string, value: string): boolean {
  if (/^on/i.test(name) || /^\s*javascript:/i.test(value)) return true;
  if (LINKS.test(name)) return !LOCAL.test(value.trim());
  const targets = [...value.matchAll(CSS_ADDRESS)].filter(([, , to]) => LOCAL.test(to!));
  if (targets.length !== (value.match(/url\(/gi) ?? []).length) return true;
  return name === 'style' && /expression\s*\(|@import|javascript:|behaviou?r\s*:|\\/i.test(value);
}

/** Parsed where nothing runs or loads. */
function onlyElement(html: unknown): Element | null {
  if (typeof html !== 'string' || !html.trim() || html.length > MAX_SCENE_MARKUP) return null;
  const inert = document.implementation.createHTMLDocument('');
  const template = inert.createElement('template');
  template.innerHTML = html.trim();
  const { childNodes, firstElementChild } = template.content;
  return childNodes.length === 1 ? firstElementChild : null;
}
