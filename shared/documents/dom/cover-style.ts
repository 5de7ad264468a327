// The picture of a document's cover is named by attributes of its root. A style in the head follows them, so that the page
// shows its cover wherever it is opened. The frame and the shell's copy of the page run the same steps.
import { type DocCoverFrame, parseDocCoverFrame } from '../cover.ts';
import { DOC_ATTR, DOC_COVER_FRAME_ATTR, DOC_COVER_SRC_ATTR, DOC_TAB_ATTR } from '../document-markup.ts';

export const DOC_COVER_STYLE_ATTR = 'data-lx-doc-cover-style';

/** Answers the style, or null for a document without a picture. */
export function followDocCover(doc: Document): HTMLStyleElement | null {
  const root = doc.querySelector(`[${DOC_ATTR}]`);
  const source = root?.getAttribute(DOC_COVER_SRC_ATTR);
  let style = doc.querySelector<HTMLStyleElement>(`style[${DOC_COVER_STYLE_ATTR}]`);
  if (!source || !doc.head) {
    style?.remove();
    return null;
  }
  const css = docCoverCss(source, parseDocCoverFrame(root!.getAttribute(DOC_COVER_FRAME_ATTR)));
  if (!style) {
    style = doc.createElement('style');
    style.setAttribute(DOC_COVER_STYLE_ATTR, '');
    doc.head.append(style);
  }
  if (style.textContent !== css) style.textContent = css;
  return style;
}

/**
 * The picture covers the band at its own place. To be larger, the band is drawn larger around that place, and cut back to
 * its size.
 */
export function docCoverCss(source: string, { x, y, zoom }: DocCoverFrame): string {
  const rules = [
    `background:#ece8e2 url("${inCss(source)}") ${x}% ${y}%/cover no-repeat`,
    'background-blend-mode:normal',
  ];
  if (zoom > 100) {
    const cut = 1 - 100 / zoom;
    const edges = [y, 100 - x, 100 - y, x].map((side) => `${Number((side * cut).toFixed(3))}%`);
    rules.push(
      `transform:scale(${zoom / 100})`,
      `transform-origin:${x}% ${y}%`,
      `clip-path:inset(${edges.join(' ')})`,
    );
  }
  return `[data-lx-doc-cover="image"]>[${DOC_TAB_ATTR}]:first-of-type::before{${rules.join(';')}}`;
}

/** Nothing in an address can end its text or its style. */
function inCss(address: string): string {
  return address.replace(/["'\\<>\s]/g, (char) => encodeURIComponent(char).replace("'", '%27'));
}
