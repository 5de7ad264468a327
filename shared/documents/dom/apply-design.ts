// Dresses a document in a design and in a colour theme. Both live in the page alone: a style in its head and a mark on
// its root. The frame and the shell's copy of the page are dressed by the same steps.
import type { DocDesign } from '../../frame/content-report.ts';
import { FONT_HOST } from '../design-styles.ts';
import { DOC_THEME_ATTR, docThemeById, docThemeCss } from '../doc-themes.ts';

export const DOC_DESIGN_ATTR = 'data-lx-doc-design';
export const DOC_LOOK_ATTR = 'data-lx-doc-look';

/** Without a design the document has the plain look. Answers whether anything changed. */
export function applyDocDesign(doc: Document, design: DocDesign | null): boolean {
  return dress(doc, [DOC_DESIGN_ATTR, DOC_LOOK_ATTR], (root, head) => {
    for (const node of [...head.children].filter(isDesignNode)) node.remove();
    if (!design?.slug) {
      root.removeAttribute(DOC_DESIGN_ATTR);
      root.setAttribute(DOC_LOOK_ATTR, 'modern');
      return;
    }
    const anchor = head.querySelector('link[rel="stylesheet" i][href*="/static/doc/"]');
    const fonts = design.fonts.filter((address) => FONT_HOST.test(address)).toReversed();
    const nodes = [
      styleOf(doc, DOC_DESIGN_ATTR, design.slug, design.css.trim()),
      ...fonts.map((href) => Object.assign(doc.createElement('link'), { rel: 'stylesheet', href })),
    ];
    for (const node of nodes) {
      if (anchor) anchor.after(node);
      else head.append(node);
    }
    root.setAttribute(DOC_DESIGN_ATTR, design.slug);
    root.removeAttribute(DOC_LOOK_ATTR);
  });
}

/** What the document wears, as it can be put on again. A design that came with the page has no name. */
export function wornDocDesign(doc: Document): DocDesign | null {
  const nodes = [...(doc.head?.children ?? [])].filter(isDesignNode);
  const css = nodes.filter(({ localName }) => localName === 'style').map((style) => style.textContent!.trim());
  if (css.length === 0) return null;
  const slug = doc.querySelector('[data-lx-doc]')?.getAttribute(DOC_DESIGN_ATTR) || 'own';
  const fonts = nodes.flatMap((node) => node.getAttribute('href') ?? []);
  return { slug, name: slug, css: css.join('\n'), fonts };
}

/** An id that names no theme takes the theme away. Answers whether anything changed. */
export function applyDocTheme(doc: Document, id: string | null): boolean {
  const theme = docThemeById(id);
  return dress(doc, [DOC_THEME_ATTR], (root, head) => {
    for (const style of head.querySelectorAll(`style[${DOC_THEME_ATTR}]`)) style.remove();
    if (theme) head.append(styleOf(doc, DOC_THEME_ATTR, theme.id, docThemeCss(theme)));
    if (!theme) root.removeAttribute(DOC_THEME_ATTR);
    else if (root.getAttribute(DOC_THEME_ATTR) !== theme.id) root.setAttribute(DOC_THEME_ATTR, theme.id);
  });
}

/** Whether this child of the head goes when the document gets another design. */
export function isDesignNode(node: Element): boolean {
  if (node.localName === 'link') {
    return node.matches('[rel="stylesheet" i]') && FONT_HOST.test(node.getAttribute('href') ?? '');
  }
  if (node.localName !== 'style') return false;
  if (node.hasAttribute(DOC_DESIGN_ATTR)) return true;
  const isKept =
    node
      .getAttributeNames()
      .some((name) => /^data-(?:lx-doc-(?:theme|cover-style)$|lx-sk-css$|veskarune)/.test(name)) ||
    /^(?:veska-?rune|qz-|lx-)/i.test(node.id);
  return !isKept && /\[data-lx-doc[\]\s=-]/.test(node.textContent ?? '');
}

function dress(doc: Document, marks: string[], change: (root: Element, head: HTMLElement) => void): boolean {
  const root = doc.querySelector('[data-lx-doc]');
  const { head } = doc;
  if (!root || !head) return false;
  const state = () => JSON.stringify([head.innerHTML, ...marks.map((name) => root.getAttribute(name))]);
  const before = state();
  change(root, head);
  return state() !== before;
}

function styleOf(doc: Document, mark: string, value: string, css: string): HTMLStyleElement {
  const style = doc.createElement('style');
  style.setAttribute(mark, value);
  // In the saved page an end tag inside the styles would end them, and what follows would be markup.
  style.textContent = `\n${css.replace(/<\/(style)/gi, '<\\/$1')}\n`;
  return style;
}
