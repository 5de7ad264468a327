// Papers that are known by their title alone, for it has a line to itself. Whoever writes about such papers says more there.

import type { PaperText } from './paper-text.ts';
import { type TermList, termList, termsIn, textWords } from './terms.ts';

/** A letterhead may stand above it. */
const HEAD_LINES = 10;
/** For which year a paper is, and its number: "Einkommensteuererklärung für das Jahr 2025", "令和7年分 確定申告書". */
const YEAR_AND_NUMBER = titleList(
  'year|tax year|año|ejercicio|del ejercicio|année|exercice|jahr|für|für das jahr|ano|exercício|anno|jaar|over|rok|za rok|год|за|за год|г|по форме|форма|yılı|yıl|tahun|' +
    'سنة|لسنة|عام|السنة|वर्ष|年|年分|年度|令和|平成|民國|中華民國|年度分|課稅年度|년|년도|귀속|년도분|' +
    'no|nr|n|n°|num|número|numéro|nummer|numer|номер|nomor|رقم|संख्या|第|号|號|編號|编号|번호',
);

/** Lists have "|" between the titles. */
export function titleList(...lists: string[]): TermList {
  return termList(dotted(lists.join('|')));
}

/** In capitals, Turkish has "I" for "ı". */
function dotted(text: string): string {
  return text.replaceAll('ı', 'i');
}

/** Whether one of the first lines, or a cell of it, is such a title, and figures stand elsewhere in the paper. */
export function hasTitleLine({ folded }: PaperText, titles: TermList): boolean {
  let seen = 0;
  for (let start = 0; start < folded.length && seen < HEAD_LINES; ) {
    const next = folded.indexOf('\n', start);
    const end = next < 0 ? folded.length : next;
    const line = folded.slice(start, end);
    if (/\S/.test(line)) seen++;
    if (line.length <= LONGEST_HEAD && line.split(CELLS).some((cell) => isTitle(cell, titles)))
      return /\d/.test(folded.slice(0, start)) || /\d/.test(folded.slice(end));
    start = end + 1;
  }
  return false;
}

const LONGEST_HEAD = 200;
const CELLS = /\t| {3,}|\|/;
/** A list of what to bring has such papers, too. */
const LIST_MARK = /^\s*(?:[-*+•·▪○●☐□✓✔]|\d{1,2}[.)](?!\d))/u;
/** "A T T E S T", "진 단 서" */
const SPREAD = /(?<=(?<![\p{L}\p{M}])\p{L}) (?=\p{L}(?![\p{L}\p{M}]))/gu;

function isTitle(cell: string, titles: TermList): boolean {
  if (LIST_MARK.test(cell)) return false;
  const line = dotted(cell.replace(SPREAD, ''));
  const rest = without(titles, line);
  return rest !== line && !/\p{L}/u.test(without(YEAR_AND_NUMBER, rest));
}

function without(terms: TermList, line: string): string {
  let rest = line;
  for (const [start, end] of termsIn(terms, textWords(line)))
    rest = rest.slice(0, start) + ' '.repeat(end - start) + rest.slice(end);
  return rest;
}
