// The page that a new document starts as: one tab with a place for its title and a first line to write on, or an
// outline with a hint under each heading.
import { PAGE_SIZE_ATTR } from '../../documents/document-markup.ts';
import { escapeHtml } from '../../text/escape-html.ts';
import { DOC_COVER_VALUES } from './document-values.ts';
import { DOC_V1, VISUAL_CONTRACT_ATTR } from './visual-contracts.ts';

export interface BlankDocumentOptions {
  /** The language that will be written in. */
  lang?: string;
  /** The name of the first tab. */
  tabLabel?: string;
  /** What the empty title and the empty first line say until something is written. */
  titleHint?: string;
  bodyHint?: string;
  /** Headings to begin with, each with a few words on what belongs under it. */
  sections?: { title: string; holds?: string }[];
  /** One of the document covers; null for none. */
  cover?: string | null;
}

export function blankDocumentHtml(title: string, options: BlankDocumentOptions = {}): string {
  const { lang, dir } = blankDocumentLang(options.lang);
  const name = title.trim() || 'Document';
  const root = [
    `${VISUAL_CONTRACT_ATTR}="${DOC_V1.id}"`,
    'data-lx-doc',
    'data-lx-doc-look="modern"',
    usesLetterPaper(lang) ? '' : `${PAGE_SIZE_ATTR}="a4"`,
    isCover(options.cover) ? `data-lx-doc-cover="${options.cover}"` : '',
  ].filter(Boolean);
  return [
    '<!doctype html>',
    `<html lang="${escapeHtml(lang)}"${dir ? ` dir="${dir}"` : ''}>`,
    '<head>',
    '<meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<title>${escapeHtml(name)}</title>`,
    `<link rel="stylesheet" href="${DOC_V1.renderCss}">`,
    '</head>',
    '<body>',
    `<article ${root.join(' ')}>`,
    `<section data-lx-doc-tab data-lx-doc-tab-title="${escapeHtml(options.tabLabel ?? 'Tab 1')}">`,
    ...tabContent(name, options),
    '</section>',
    '</article>',
    '</body>',
    '</html>',
    '',
  ].join('\n');
}

/** A document on the paper that people who write in this language print on, unless it names its own. */
export function onUsualPaper(html: string, lang?: string | null): string {
  if (usesLetterPaper(blankDocumentLang(lang).lang)) return html;
  return html.replace(DOCUMENT, (tag) =>
    tag.includes(PAGE_SIZE_ATTR) ? tag : `${tag.slice(0, -1)} ${PAGE_SIZE_ATTR}="a4">`,
  );
}

const DOCUMENT = /<article\b(?=[^>]*\sdata-lx-doc[\s=>])[^>]*>/;

/** The page's `lang` and, for a language that is written from right to left, its `dir`. */
export function blankDocumentLang(tag?: string | null): { lang: string; dir?: 'rtl' } {
  const locale = readLocale(tag);
  if (!locale) return { lang: 'en' };
  const script = locale.maximize().script ?? '';
  return RIGHT_TO_LEFT_SCRIPTS.has(script)
    ? { lang: locale.toString(), dir: 'rtl' }
    : { lang: locale.toString() };
}

const RIGHT_TO_LEFT_SCRIPTS = new Set(['Arab', 'Hebr', 'Thaa', 'Syrc', 'Nkoo', 'Adlm', 'Rohg', 'Mand', 'Samr']);

/** Where people print on Letter; everybody else uses A4. */
const LETTER_REGIONS = new Set([
  'US',
  'CA',
  'MX',
  'PH',
  'CL',
  'CO',
  'VE',
  'GT',
  'CR',
  'PA',
  'DO',
  'SV',
  'NI',
  'PR',
]);

function tabContent(name: string, options: BlankDocumentOptions): string[] {
  const sections = (options.sections ?? []).filter((section) => section.title.trim());
  if (!sections.length) {
    return [
      emptyBlock('h1', options.titleHint ?? 'Title'),
      emptyBlock('p', options.bodyHint ?? 'Start writing'),
    ];
  }
  return [
    `<h1>${escapeHtml(name)}</h1>`,
    ...sections.flatMap(({ title, holds }) => [
      `<h2>${escapeHtml(title.trim())}</h2>`,
      emptyBlock('p', holds?.trim() ?? '', ' data-lx-slot'),
    ]),
  ];
}

/** A block that shows its hint until it holds text. The line break gives the caret a line to stand on. */
function emptyBlock(tag: string, hint: string, more = ''): string {
  return `<${tag} data-lx-placeholder="${escapeHtml(hint)}"${more}><br></${tag}>`;
}

function isCover(cover: string | null | undefined): boolean {
  return DOC_COVER_VALUES.some((value) => value === cover);
}

function usesLetterPaper(lang: string): boolean {
  return LETTER_REGIONS.has(readLocale(lang)?.maximize().region ?? 'US');
}

function readLocale(tag: string | null | undefined): Intl.Locale | null {
  try {
    return tag ? new Intl.Locale(tag) : null;
  } catch {
    return null;
  }
}
