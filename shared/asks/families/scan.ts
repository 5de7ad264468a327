// Finds the names of one group in a text. The first capture of every pattern is the name itself.

import type { AliasStyle } from './all-families.ts';
import type { StartTable } from './starts.ts';

const LETTER = '[\\p{L}\\p{M}]';

/** The pattern of a part, with what may stand around its names. */
export function wrapPart(style: AliasStyle, source: string, sticky: boolean): RegExp {
  const core = `(${source})`;
  const wrapped = {
    cjk: core,
    suffix: `(?<!${LETTER})${core}${LETTER}{0,6}(?!${LETTER})`,
    compound: `(?<![\\p{N}_])${core}(?:en|n|s|e)?(?!${LETTER})`,
    arabic: `(?<!${LETTER})[وفبلك]?(?:ال)?${core}${LETTER}{0,3}(?!${LETTER})`,
    strict: `(?<!${LETTER})${core}(?!${LETTER})`,
  }[style];
  return new RegExp(wrapped, sticky ? 'guy' : 'gu');
}

/** With a table of starts: patterns are tried only where one of their names can begin. */
export function scanAt(
  text: string,
  starts: StartTable,
  parts: readonly RegExp[],
  report: (match: RegExpExecArray) => void,
): void {
  for (let at = 0; at < text.length; ) {
    const match = matchAt(text, at, starts, parts);
    if (match) report(match);
    at += match?.[0].length || 1;
  }
  for (const part of parts) part.lastIndex = 0;
}

/** Without one: each pattern looks for its next match, and the first of them counts. */
export function scanGroup(
  text: string,
  parts: readonly RegExp[],
  report: (match: RegExpExecArray) => void,
): void {
  const next: (RegExpExecArray | null | undefined)[] = parts.map(() => undefined);
  for (let at = 0; at <= text.length; ) {
    let first: RegExpExecArray | undefined;
    parts.forEach((part, index) => {
      let match = next[index];
      if (match === undefined || (match && match.index < at)) {
        part.lastIndex = at;
        match = part.exec(text);
        next[index] = match;
      }
      if (match && (!first || match.index < first.index || isAhead(match, first))) first = match;
    });
    if (!first) break;
    report(first);
    at = first.index + (first[0].length || 1);
  }
  for (const part of parts) part.lastIndex = 0;
}

function matchAt(
  text: string,
  at: number,
  { first, before, alone, pairs }: StartTable,
  parts: readonly RegExp[],
): RegExpExecArray | undefined {
  if (!first[text.charCodeAt(at)]) return undefined;
  const previous = text[at - 1];
  if (previous !== undefined && before !== 'none') {
    if ((before === 'word' ? /[a-z0-9_]/i : /[0-9_]/).test(previous)) return undefined;
  }
  const unit = text[at]!;
  let candidates = (alone.get(unit) ?? 0) | (pairs.get(unit + (text[at + 1] ?? '')) ?? 0);
  for (let part = 0; candidates !== 0; part++, candidates >>>= 1) {
    if (!(candidates & 1)) continue;
    parts[part]!.lastIndex = at;
    const match = parts[part]!.exec(text);
    if (match) return match;
  }
  return undefined;
}

/** Of two matches at one place, the one whose name begins earlier: less was taken for an article before it. */
function isAhead(match: RegExpExecArray, other: RegExpExecArray): boolean {
  return match.index === other.index && leadRank(match) < leadRank(other);
}

function leadRank(match: RegExpExecArray): number {
  return match[0].indexOf(match[1]!);
}
