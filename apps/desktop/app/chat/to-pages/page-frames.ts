// What stands around the content of a page that is made from somebody's file: a deck of slides, or a document.

import { blankDocumentLang } from '#shared/page/format/blank-document.ts';
import { DOC_V1, PRESENTATION_V1, VISUAL_CONTRACT_ATTR } from '#shared/page/format/visual-contracts.ts';
import { escapeWords } from '#shared/text/escape-html.ts';
import { detectTextLanguage } from '#shared/text/text-language.ts';

/** For text between tags and inside attribute values of either quote. */
export function esc(text: unknown): string {
  return escapeWords(text).replaceAll("'", '&#39;');
}

/** The opening of a deck. `slide` gives its slides another shape than 16 by 9. */
export function HEAD(title: string, slide = { width: 16, height: 9 }): string {
  return `${headOf(title, PRESENTATION_V1.renderCss, deckStyle(slide))}
<script defer src="${PRESENTATION_V1.renderRuntime}"></script>
</head>
<body>
<div ${VISUAL_CONTRACT_ATTR}="${PRESENTATION_V1.id}" ${PRESENTATION_V1.shell!.wrapper}>
`;
}

export const FOOT = `
</div>
</body>
</html>
`;

export function DOC_HEAD(title: string): string {
  return `${headOf(title, DOC_V1.renderCss, SHEET_STYLE)}
</head>
<body>
<article ${VISUAL_CONTRACT_ATTR}="${DOC_V1.id}" data-lx-doc>
<section data-lx-doc-tab data-lx-doc-tab-title="${esc(title)}">
`;
}

export const DOC_FOOT = `
</section>
</article>
</body>
</html>
`;

/** The page in the language that its words are in; where they are too few to tell, in the one of whoever has it made. */
export function inItsLanguage(html: string, otherwise: string): string {
  const words = html.slice(html.indexOf('<body>')).replace(/<[^>]*>/g, ' ');
  const [latin, others, dense] = [/\p{Script=Latin}/gu, NOT_LATIN, DENSE].map(
    (letters) => words.match(letters)?.length ?? 0,
  );
  // A name in Arabic letters, or a list of languages, doesn't turn an English page round.
  // Chinese says in two letters what takes English a word, and names products in English.
  const most = latin! > others! + dense! ? words.replace(NOT_LATIN, '') : words;
  const { lang, dir } = blankDocumentLang(detectTextLanguage(most) ?? otherwise);
  return html.replace(ENGLISH, `<html lang="${esc(lang)}"${dir ? ` dir="${dir}"` : ''}>`);
}

const NOT_LATIN = /(?!\p{Script=Latin})\p{L}/gu;
const DENSE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu;
const ENGLISH = '<html lang="en">';

function headOf(title: string, look: string, style: string): string {
  return `<!doctype html>
${ENGLISH}
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${esc(title)}</title>
<link rel="stylesheet" href="${look}">
<style>
${style}
</style>`;
}

/** Bullets can be seen on light and on dark slides. */
function deckStyle({ width, height }: { width: number; height: number }): string {
  return `[data-lumivex-slide] { container-type: inline-size; position: relative; aspect-ratio: ${width} / ${height}; overflow: hidden; }
[data-lumivex-box] { box-sizing: border-box; position: absolute; }
[data-lumivex-box] :is(p, li) { margin: 0; }
[dir=rtl] [data-lumivex-box] :is(ul, ol) { padding: 0 1.2em 0 0 !important; }
[data-lumivex-box] li::marker { color: #7f7f7f; font-size: 2cqw; }
[data-lumivex-box] table { font-size: 1.5cqw; }
[data-lumivex-box] td { padding: 0.3em 0.5em; line-height: 1.2; }
.sv-hidden-text { position: absolute; width: 1px; height: 1px; margin: 0; overflow: hidden; clip-path: inset(50%); }`;
}

const SHEET_STYLE = `.sv-sheet { margin: 1em 0 2em; overflow-x: auto; }
.sv-sheet table { border-collapse: collapse; font-variant-numeric: tabular-nums; }
.sv-sheet :is(th, td) { padding: 0.35em 0.7em; border: 1px solid #8884; text-align: start; vertical-align: top; }
.sv-sheet th { background: #8881; }`;
