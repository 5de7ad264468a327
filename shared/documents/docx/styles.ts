// The named styles of a Word file, as far as a page keeps them: headings, titles, code, and the document's defaults.
import type { Element } from 'domhandler';
import { WORD_LINE } from '../line-spacing.ts';
import { attr, childrenOf, type DocxArchive, first, isSet } from './archive.ts';

export interface DocxStyle {
  name: string;
  basedOn?: string;
  outline?: number;
  font?: string;
  /** What it says of letters, paragraphs and tables. */
  element: Element;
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
  /** The style of paragraphs that name none. What it says of letters and spacing is a part of the defaults. */
  normal?: string | undefined;
  defaults: DocxDefaults;
  /** Of the document's theme, which styles and words can name in place of a face. */
  faces: ThemeFaces;
}

export interface ThemeFaces {
  major?: string | undefined;
  minor?: string | undefined;
}

/**
 * "Plain Text" and "Source" are for letters and for what stands under figures, "Postal Code" and "Code of Conduct" for people. Whatever is in
 * the letters of a typewriter is code without a style.
 */
const CODE_STYLE =
  /^(?:(?:html|source|program|computer|inline|quell) ?)?code(?: ?(?:block|box|snippet|text|lines?|inline|char|example|sample|listing))?s? ?\d*$|verbatim|^listings?$/i;
const QUOTE_STYLE = /^(?:intense ?)?quot(?:e|ations)$/i;
const MONO_FACE =
  /mono|courier|consolas|menlo|monaco|lucida console|fira code|source code|cascadia|inconsolata|terminal/i;

export function readStyles(archive: DocxArchive): DocxStyles {
  const root = first(archive.main('styles').xml, 'styles');
  const styles = new Map<string, DocxStyle>();
  const faces = themeFaces(archive);
  let normal: string | undefined;
  for (const style of childrenOf(root, 'style')) {
    const id = attr(style, 'styleId');
    if (!id) continue;
    const read: DocxStyle = { name: attr(first(style, 'name'), 'val') ?? id, element: style };
    const [basedOn, font] = [attr(first(style, 'basedOn'), 'val'), faceOf(first(style, 'rPr'), faces)];
    const outline = Number(attr(first(style, 'pPr', 'outlineLvl'), 'val') ?? Number.NaN);
    if (basedOn) read.basedOn = basedOn;
    if (font) read.font = font;
    if (outline >= 0 && outline <= 8) read.outline = outline;
    styles.set(id, read);
    const isDefault = isSet(style, 'default');
    if (isDefault && attr(style, 'type') === 'paragraph') normal = id;
  }
  const defaults = readDefaults(first(root, 'docDefaults'), styles.get(normal ?? ''), faces);
  return { styles, normal, defaults, faces };
}

function themeFaces(archive: DocxArchive): ThemeFaces {
  const fonts = first(archive.main('theme').xml, 'theme', 'themeElements', 'fontScheme');
  const face = (kind: string) => attr(first(fonts, `${kind}Font`, 'latin'), 'typeface') || undefined;
  return { major: face('major'), minor: face('minor') };
}

/** The id of a paragraph's own style. */
export function styleOf(paragraph: Element): string | undefined {
  return attr(first(paragraph, 'pPr', 'pStyle'), 'val');
}

/** The face that a run's properties name. */
export function faceOf(properties: Element | undefined, faces: ThemeFaces): string | undefined {
  const fonts = first(properties, 'rFonts');
  const theme = /^(major|minor)/.exec(attr(fonts, 'asciiTheme') ?? attr(fonts, 'hAnsiTheme') ?? '')?.[1];
  return (theme && faces[theme as keyof ThemeFaces]) || (attr(fonts, 'ascii') ?? attr(fonts, 'hAnsi'));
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

export function styleIsQuote({ styles }: DocxStyles, id: string | undefined): boolean {
  return [...chainOf(styles, id)].some(([own, style]) => QUOTE_STYLE.test(style?.name ?? own));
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

/** What it says of letters beyond what all words of the document have. */
export function letterStyle(
  { styles, normal }: DocxStyles,
  id: string | undefined,
  name: string,
): Element | undefined {
  for (const [own, style] of chainOf(styles, id)) {
    const found = own === normal ? undefined : first(style?.element, 'rPr', name);
    if (found) return found;
  }
  return undefined;
}

/** Of a table's style, or the first of those that it is based on. */
export function tableStyle({ styles }: DocxStyles, id: string | undefined, name: string): Element | undefined {
  for (const [, style] of chainOf(styles, id)) {
    const found = first(style?.element, 'tblPr', name);
    if (found) return found;
  }
  return undefined;
}

/** What a table's style and those that it is based on say of a part of it, such as "firstRow", or of the "wholeTable". */
export function tableStyleParts({ styles }: DocxStyles, id: string | undefined, part: string): Element[] {
  return [...chainOf(styles, id)].flatMap(([, style]) => [
    ...childrenOf(style?.element, 'tblStylePr').filter((one) => attr(one, 'type') === part),
    ...(style && part === 'wholeTable' ? [style.element] : []),
  ]);
}

/** What is said of a paragraph: first its own properties, then those of its styles. */
export function paragraphProperties({ styles, normal }: DocxStyles, own: Element | undefined): Element[] {
  const style = attr(first(own, 'pStyle'), 'val') ?? normal;
  const inherits = [...chainOf(styles, style)].flatMap(([, one]) => first(one?.element, 'pPr') ?? []);
  return own ? [own, ...inherits] : inherits;
}

/** The document's own type and spacing; empty when it names none. */
export function defaultsCss({ font, sizePt, lineHeight, beforePt, afterPt }: DocxDefaults): string {
  // A face stands inside quotes, in a style element.
  const face = plainFace(font);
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

/** Without signs that end what it is written in. */
export function plainFace(face: string | undefined): string {
  return face?.replace(/["'\\<>{};\r\n]/g, '').trim() ?? '';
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

function readDefaults(
  root: Element | undefined,
  normal: DocxStyle | undefined,
  faces: ThemeFaces,
): DocxDefaults {
  const run = first(root, 'rPrDefault', 'rPr');
  const spacing = [first(normal?.element, 'pPr', 'spacing'), first(root, 'pPrDefault', 'pPr', 'spacing')];
  const size = numberIn([first(normal?.element, 'rPr', 'sz'), first(run, 'sz')], 'val');
  const font = normal?.font ?? faceOf(run, faces);
  return { ...(font && { font }), ...(size && { sizePt: size / 2 }), ...roomOf(spacing, size && size / 2) };
}

/**
 * The space around paragraphs and between their lines. The first element that says something of each holds. `sizePt` is that of
 * the usual letters.
 */
export function roomOf(
  spacing: readonly (Element | undefined)[],
  sizePt = 10,
): Pick<DocxDefaults, 'lineHeight' | 'beforePt' | 'afterPt'> {
  const [before, after] = [numberIn(spacing, 'before'), numberIn(spacing, 'after')];
  const told = spacing.find((one) => attr(one, 'line') !== undefined);
  const line = numberIn([told], 'line');
  const rule = attr(told, 'lineRule');
  // Counted in twentieths of a point, or in 240ths of a line. Lines that are "at least" so high grow with their letters.
  const lines = rule === 'atLeast' ? Math.max(1, (line ?? 0) / 20 / sizePt / WORD_LINE) : (line ?? 0) / 240;
  return {
    ...(before !== undefined && { beforePt: before / 20 }),
    ...(after !== undefined && { afterPt: after / 20 }),
    ...(line && {
      lineHeight: rule === 'exact' ? `${line / 20}pt` : String(Math.round(lines * WORD_LINE * 100) / 100),
    }),
  };
}

/** The number that the first of these elements has by that name. */
export function numberIn(elements: readonly (Element | undefined)[], name: string): number | undefined {
  for (const element of elements) {
    const text = attr(element, name);
    if (text && Number.isFinite(Number(text))) return Number(text);
  }
  return undefined;
}
