// The frame that web pages, quizzes and forms made here have in common: their language, and a colour of their own.
import { blankDocumentLang } from '#shared/page/format/blank-document.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import colours from './made-page.css?raw';

export interface MadePage {
  lang: string;
  title: string;
  /** Of this kind of page. */
  css: string;
  body: readonly string[];
}

/** The whole page. It needs nothing but itself. */
export function madePageHtml({ lang, title, css, body }: MadePage): string {
  const { lang: tag, dir } = blankDocumentLang(lang);
  return [
    '<!doctype html>',
    `<html lang="${escapeHtml(tag)}"${dir ? ` dir="${dir}"` : ''}>`,
    '<head>',
    '<meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<title>${escapeHtml(title)}</title>`,
    `<style>\n${withoutComments(colours + css)}</style>`,
    '</head>',
    `<body style="--hue:${hueOf(title)}">`,
    ...body.filter(Boolean),
    '</body>',
    '</html>',
    '',
  ].join('\n');
}

/** A paragraph for each part of the text that an empty line sets apart. */
export function paragraphs(text: string, attributes = ''): string {
  const parts = text.split(/\n\s*\n/).map((part) => escapeHtml(part.trim()).replace(/\s*\n\s*/g, '<br>'));
  return parts
    .filter(Boolean)
    .map((part) => `<p${attributes}>${part}</p>`)
    .join('\n');
}

/** Petrol, navy, violet, plum, brick, moss and pine: white words can be read on each. */
const HUES = [205, 255, 295, 345, 35, 130, 165];

/** The same title always has the same colour. */
function hueOf(title: string): number {
  let sum = 7;
  for (const char of title.toLowerCase()) sum = (sum * 31 + char.codePointAt(0)!) % 9973;
  return HUES[sum % HUES.length]!;
}

function withoutComments(css: string): string {
  return css.replace(/\/\*[\s\S]*?\*\/\n?/g, '').replace(/\n{2,}/g, '\n');
}
