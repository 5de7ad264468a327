// The named styles of a Word file, as far as a page keeps them: headings, titles, code, and the document's defaults.
import type { Element } from 'domhandler';
import { WORD_LINE } from '../line-spacing.ts';
import { attr, childrenOf, type DocxArchive, first, isOn } from './archive.ts';

export interface DocxStyle {
  name: string;
  basedOn?: string;
  outline?: number;
  font?: string;
  bold?: boolean;
  italic?: boolean;
  /** The list that its paragraphs belong to. */
  numbering?: Element;
}

export interface DocxDefaults {
  font?: string;
  sizePt?: number;
  lineHeight?: string;
  beforePt?: number;
  afterPt?: number;
}

export interface DocxStyles {
  styles: ReadonlyMap<string, DocxStyle>;
  defaults: DocxDefaults;
}

const CODE_STYLE = /\b(?:code|source|preformatted|verbatim|listing|plain ?text)\b|^code|code$/i;
const MONO_FACE =
  /mono|courier|consolas|menlo|monaco|lucida console|fira code|source code|cascadia|inconsolata|terminal/i;

export function readStyles(archive: DocxArchive): DocxStyles {
  const root = first(archive.xml('word/styles.xml'), 'styles');
  const styles = new Map<string, DocxStyle>();
  for (const style of childrenOf(root, 'style')) {
    const id = attr(style, 'styleId');
    if (!id) continue;
    const read: DocxStyle = { name: attr(first(style, 'name'), 'val') ?? id };
    const [basedOn, font] = [attr(first(style, 'basedOn'), 'val'), faceOf(first(style, 'rPr'))];
    const outline = Number(attr(first(style, 'pPr', 'outlineLvl'), 'val') ?? Number.NaN);
    if (basedOn) read.basedOn = basedOn;
    if (font) read.font = font;
    if (outline >= 0 && outline <= 8) read.outline = outline;
    const [bold, italic] = [isOn(first(style, 'rPr', 'b')), isOn(first(style, 'rPr', 'i'))];
    if (bold !== undefined) read.bold = bold;
    if (italic !== undefined) read.italic = italic;
    const numbering = first(style, 'pPr', 'numPr');
    if (numbering) read.numbering = numbering;
    styles.set(id, read);
  }
  return { styles, defaults: readDefaults(first(root, 'docDefaults')) };
}

/** The face that a run's properties name. */
export function faceOf(properties: Element | undefined): string | undefined {
  const fonts = first(properties, 'rFonts');
  return attr(fonts, 'ascii') ?? attr(fonts, 'hAnsi');
}

export function isMonoFace(face: string | undefined): boolean {
  return face !== undefined && MONO_FACE.test(face);
}

/** What stands over the contents looks like a heading and is none: the contents would list themselves. */
const OVER_CONTENTS = /^(?:toc|contents) ?heading$/i;

/** 1 to 9, or null. */
export function headingLevel({ styles }: DocxStyles, id: string | undefined): number | null {
  for (const [own, style] of chainOf(styles, id)) {
    if (OVER_CONTENTS.test(style?.name ?? own)) return null;
    const level = /^heading\s*([1-9])$/i.exec(own)?.[1] ?? /^heading\s*([1-9])$/i.exec(style?.name ?? '')?.[1];
    if (level) return Number(level);
    if (style?.outline !== undefined) return style.outline + 1;
  }
  return null;
}

export function namedStyle({ styles }: DocxStyles, id: string | undefined): 'title' | 'subtitle' | null {
  for (const [own, style] of chainOf(styles, id)) {
    const name = [own, style?.name ?? ''].map((text) => text.toLowerCase());
    if (name.includes('title')) return 'title';
    if (name.includes('subtitle') || OVER_CONTENTS.test(style?.name ?? own)) return 'subtitle';
  }
  return null;
}

export function styleIsCode({ styles }: DocxStyles, id: string | undefined): boolean {
  for (const [own, style] of chainOf(styles, id)) {
    if (!style) return false;
    if (CODE_STYLE.test(own) || CODE_STYLE.test(style.name)) return true;
  }
  return false;
}

/** What a style or the first of those that it is based on says. */
export function inherited<Key extends keyof DocxStyle>(
  { styles }: DocxStyles,
  id: string | undefined,
  key: Key,
): DocxStyle[Key] | undefined {
  for (const [, style] of chainOf(styles, id)) if (style?.[key] !== undefined) return style[key];
  return undefined;
}

/** The document's own type and spacing; empty when it names none. */
export function defaultsCss({ font, sizePt, lineHeight, beforePt, afterPt }: DocxDefaults): string {
  // A face stands inside quotes, in a style element.
  const face = font?.replace(/["\\<>{};\r\n]/g, '').trim();
  const tab = [
    face && `font-family:"${face}",system-ui,sans-serif`,
    sizePt && `font-size:${sizePt}pt`,
    lineHeight && `line-height:${lineHeight}`,
  ].filter(Boolean);
  const paragraph = [
    beforePt !== undefined && `margin-top:${beforePt}pt`,
    afterPt !== undefined && `margin-bottom:${afterPt}pt`,
  ].filter(Boolean);
  const rules = [
    tab.length && `[data-lx-doc-tab]{${tab.join(';')}}`,
    paragraph.length && `[data-lx-doc-tab] p{${paragraph.join(';')}}`,
  ].filter(Boolean);
  return rules.length ? `<style>${rules.join('\n')}</style>` : '';
}

/** A style and those that it is based on. The last one may not be in the file. */
function* chainOf(
  styles: ReadonlyMap<string, DocxStyle>,
  id: string | undefined,
): Generator<[id: string, style: DocxStyle | undefined]> {
  const seen = new Set<string>();
  for (let next = id; next !== undefined && !seen.has(next); next = styles.get(next)?.basedOn) {
    seen.add(next);
    yield [next, styles.get(next)];
  }
}

function readDefaults(root: Element | undefined): DocxDefaults {
  const run = first(root, 'rPrDefault', 'rPr');
  const spacing = first(root, 'pPrDefault', 'pPr', 'spacing');
  const defaults: DocxDefaults = {};
  const number = (text: string | undefined) =>
    text && Number.isFinite(Number(text)) ? Number(text) : undefined;
  const [font, size] = [faceOf(run), number(attr(first(run, 'sz'), 'val'))];
  const [before, after] = [number(attr(spacing, 'before')), number(attr(spacing, 'after'))];
  const line = number(attr(spacing, 'line'));
  if (font) defaults.font = font;
  if (size) defaults.sizePt = size / 2;
  if (before !== undefined) defaults.beforePt = before / 20;
  if (after !== undefined) defaults.afterPt = after / 20;
  if (line) {
    // Counted in 240ths of a line, or in twentieths of a point.
    const isExact = ['exact', 'atLeast'].includes(attr(spacing, 'lineRule') ?? '');
    defaults.lineHeight = isExact ? `${line / 20}pt` : String(Math.round((line / 240) * WORD_LINE * 100) / 100);
  }
  return defaults;
}
