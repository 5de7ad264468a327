/** Finds formulas that are written in TeX inside ordinary text. It knows no page: text goes in, places come out. */

export interface TexSpan {
  /** Where the opening delimiter begins, and where the closing one ends. */
  start: number;
  end: number;
  /** What stands between them. */
  tex: string;
  display: boolean;
  delim: '\\(' | '\\[' | '$$' | '$';
}

/** Amounts of money are no formulas: see `isMoney`. Without `dollars` only the forms with a backslash count. */
export function findTexSpans(text: string, { dollars = true } = {}): TexSpan[] {
  const spans: TexSpan[] = [];
  // Behind the last closing bracket no opening one is worth a search through the rest of the text.
  const lastClosing: Record<string, number> = { '(': text.lastIndexOf('\\)'), '[': text.lastIndexOf('\\]') };
  let at = 0;
  while (at < text.length) {
    const char = text[at];
    if (char !== '\\' && !(char === '$' && dollars)) {
      at++;
      continue;
    }
    const isOpenForGood = char === '\\' && at > (lastClosing[text[at + 1]!] ?? text.length);
    const span = isOpenForGood ? null : spanAt(text, at);
    if (span) spans.push(span);
    at = span?.end ?? at + (char === '\\' || text[at + 1] === '$' ? 2 : 1);
  }
  return spans;
}

/** The formula that is all of the text, or null. */
export function onlyDisplaySpan(text: string): TexSpan | null {
  const trimmed = text.trim();
  const [span, ...others] = findTexSpans(trimmed);
  return span?.display && !others.length && span.start === 0 && span.end === trimmed.length ? span : null;
}

/** A formula as somebody typed it, without the delimiters around it. `display` is there when they said it. */
export function stripTexDelimiters(typed: string): { tex: string; display?: boolean } {
  const tex = typed.trim();
  const block = /^\$\$(.*)\$\$$/s.exec(tex) ?? /^\\\[(.*)\\\]$/s.exec(tex);
  const found = block ?? /^\\\((.*)\\\)$/s.exec(tex) ?? /^\$(?!\$)(.*)\$$/s.exec(tex);
  return found ? { tex: found[1]!.trim(), display: block !== null } : { tex };
}

function spanAt(text: string, start: number): TexSpan | null {
  const opening = text.slice(start, start + 2);
  if (opening === '\\(' || opening === '\\[') {
    return enclosed(text, start, opening, opening === '\\(' ? '\\)' : '\\]');
  }
  if (opening === '$$') return enclosed(text, start, '$$', '$$');
  return text[start] === '$' ? inDollars(text, start) : null;
}

function enclosed(text: string, start: number, delim: '\\(' | '\\[' | '$$', closing: string): TexSpan | null {
  const close = text.indexOf(closing, start + 2);
  const tex = close < 0 ? '' : text.slice(start + 2, close).trim();
  return tex ? { start, end: close + 2, tex, display: delim !== '\\(', delim } : null;
}

/** "100$" is a sum, "$B$2" a cell, and "Income ($)" is counted in dollars. Chinese has no blank before a formula. */
export function mayOpenFormula(text: string, dollar: number): boolean {
  return /[^\s),;]/.test(text[dollar + 1] ?? '') && !/[\p{Script=Latin}\d]/u.test(text[dollar - 1] ?? '');
}

/** "$5 and $6" are sums, "$B:$D" are columns, "$A1+$B1" cells and "$HOME/$USER" is a place: none of these ends a formula. */
export function mayCloseFormula(text: string, dollar: number): boolean {
  const [before, after = ''] = [text.slice(Math.max(0, dollar - 2), dollar), text[dollar + 1]];
  if (!/[^\s(]$/.test(before) || /\d/.test(after)) return false;
  return (
    !(/[:,/@-]$/.test(before) && /[\p{L}{]/u.test(after)) && !(ENDS_NO_FORMULA.test(before) && NAME.test(after))
  );
}

/** In "$A^*$-algebra" and "$x^+$", the sign belongs to the letter. */
const ENDS_NO_FORMULA = /(?<![\^_])[+*]$|[=<>&;.(`"“„]$|\s'$/;
const NAME = /[\p{Script=Latin}_{]/u;

function inDollars(text: string, start: number): TexSpan | null {
  if (!mayOpenFormula(text, start)) return null;
  for (let at = start + 1; at < text.length && !/[\r\n]/.test(text[at]!); at++) {
    if (text[at] === '\\') at++;
    else if (text[at] === '$') {
      const tex = text.slice(start + 1, at);
      return tex && mayCloseFormula(text, at) && !isMoney(tex)
        ? { start, end: at + 1, tex, display: false, delim: '$' }
        : null;
    }
  }
  return null;
}

/** "5 apples cost" between two dollar signs: a number, and then words that are no names of TeX. */
function isMoney(tex: string): boolean {
  return /^\d/.test(tex) && /(?<![\\A-Za-z])[A-Za-z]{2,}/.test(tex.replace(/\\[A-Za-z]+/g, ''));
}
