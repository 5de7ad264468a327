// Papers that are known by their title alone, for it has a line to itself. Whoever writes about such papers says more there.

import type { PaperText } from './paper-text.ts';
import { type TermList, termList, termsIn, textWords } from './terms.ts';

const HEAD_LINES = 5;
/** For which year a paper is, and its number: "Einkommensteuererklärung für das Jahr 2025", "令和7年分 確定申告書". */
const YEAR_AND_NUMBER = termList(
  'year|tax year|año|ejercicio|del ejercicio|année|exercice|jahr|für|für das jahr|ano|exercício|anno|jaar|over|rok|za rok|год|за|за год|г|по форме|yılı|yıl|tahun|' +
    'سنة|لسنة|عام|السنة|वर्ष|年|年分|年度|令和|平成|民國|中華民國|年度分|課稅年度|년|년도|귀속|년도분|' +
    'no|nr|n|n°|num|número|numéro|nummer|numer|номер|nomor|رقم|संख्या|第|号|號|編號|编号|번호',
);

/** Whether one of the first lines is such a title, and figures stand elsewhere in the paper. */
export function hasTitleLine({ folded }: PaperText, titles: TermList): boolean {
  let seen = 0;
  for (let start = 0; start < folded.length && seen < HEAD_LINES; ) {
    const end = folded.indexOf('\n', start) < 0 ? folded.length : folded.indexOf('\n', start);
    const line = folded.slice(start, end);
    if (/\S/.test(line)) seen++;
    if (isTitle(line, titles)) return /\d/.test(folded.slice(0, start)) || /\d/.test(folded.slice(end));
    start = end + 1;
  }
  return false;
}

const LONGEST_TITLE = 120;

function isTitle(line: string, titles: TermList): boolean {
  if (line.length > LONGEST_TITLE) return false;
  const rest = without(titles, line);
  return rest !== line && !/\p{L}/u.test(without(YEAR_AND_NUMBER, rest));
}

function without(terms: TermList, line: string): string {
  let rest = line;
  for (const [start, end] of termsIn(terms, textWords(line)))
    rest = rest.slice(0, start) + ' '.repeat(end - start) + rest.slice(end);
  return rest;
}
