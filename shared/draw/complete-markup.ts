// Makes a drawing of bare markup: a canvas with its frame, shapes with outlines, names and words in their place, and links
// that find their way. What the markup says itself is never overwritten.
import { escapeHtml } from '../text/escape-html.ts';
import { routeLinks } from './route-links.ts';
import { DEFAULT_TEXT_INSET, outline, shapeById } from './shapes.ts';
import { attributeIn, type Declarations, withAttribute, withStyle } from './tag-text.ts';

/**
 * The passes run from the inside out, each over the whole text. withLabels has to come after
 * withShapes, because it picks the inset by the shape id, which withShapes may have replaced.
 * Running it again on its own result changes nothing, as styles and outlines that are there are
 * left alone.
 */
export function completeDrawMarkup(
  html: string,
  { idPrefix = 'd', reroute = false }: { idPrefix?: string; reroute?: boolean } = {},
): string {
  if (!/data-lx-draw\b/i.test(html)) return html;
  return withLabels(withShapes(withCanvases(routeLinks(html, { idPrefix, reroute }))));
}

const CANVAS: Declarations = [
  ['position', 'relative'],
  ['width', '100%'],
  ['aspect-ratio', '16/7'],
  ['min-height', '180px'],
];

const LABEL: Declarations = [
  ['display', 'flex'],
  ['align-items', 'center'],
  ['justify-content', 'center'],
  ['text-align', 'center'],
  ['overflow', 'hidden'],
  ['color', '#202124'],
  ['font-size', '13px'],
];

/**
 * Quoted values are swallowed whole, so a closing bracket inside an attribute doesn't end the tag
 * early.
 */
const TAG = /<div\b(?:[^>"']|"[^"]*"|'[^']*')*>/gi;

function withCanvases(html: string): string {
  return html.replace(TAG, (tag) => {
    if (!/\sdata-lx-draw[\s=>]/i.test(tag)) return tag;
    // Any way of giving it a ground is one.
    const hasGround = /(?:^|;)\s*background[\w-]*\s*:/i.test(attributeIn(tag, 'style') ?? '');
    return withStyle(tag, hasGround ? CANVAS : [...CANVAS, ['background', '#fff']]);
  });
}

function withShapes(html: string): string {
  return html.replace(TAG, (tag, at: number) => {
    const asked = attributeIn(tag, 'data-lx-shape');
    // An outline counts as drawn when an svg is the first thing inside the tag; without this check
    // a second run would put in another one.
    if (asked === null || /^\s*<svg\b/i.test(html.slice(at + tag.length, at + tag.length + 200))) return tag;
    const shape = shapeById(asked) ?? shapeById('round-rectangle')!;
    let complete = shape.id === asked ? tag : withAttribute(tag, 'data-lx-shape', shape.id);
    complete = withStyle(complete, [['position', 'absolute']]);
    if (!/\srole\s*=/i.test(complete)) {
      complete = withAttribute(withAttribute(complete, 'role', 'img'), 'aria-label', escapeHtml(shape.label));
    }
    return complete + outline(shape.id);
  });
}

function withLabels(html: string): string {
  // Holds the inset from a shape's tag to the first text tag after it and is then cleared, so a
  // second text in the same shape is left as it is.
  let inset: readonly number[] | null = null;
  return html.replace(TAG, (tag) => {
    if (/\sdata-lx-shape\s*=/i.test(tag)) {
      const id = /\sdata-lx-shape\s*=\s*"([^"]*)"/i.exec(tag)?.[1];
      inset = id === undefined ? null : (shapeById(id)?.textInset ?? DEFAULT_TEXT_INSET);
      return tag;
    }
    if (!inset || !/\sdata-lx-shape-text[\s=>]/i.test(tag)) return tag;
    // The four insets go clockwise from the top: a pill's begin with 10 and 16, which gives
    // top:10%;right:16%.
    const sides = ['top', 'right', 'bottom', 'left'].map((side, at) => [side, `${inset![at]}%`] as const);
    inset = null;
    return withStyle(tag, [['position', 'absolute'], ...sides, ...LABEL]);
  });
}
