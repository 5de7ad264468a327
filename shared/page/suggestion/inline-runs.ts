// The marks inside a line of a suggestion: bold, italic, strike, underline, highlight, colours, links and equations.
import { findTexSpans } from '#shared/math/tex-spans.ts';
import { DEFAULT_HIGHLIGHT, hasMarks, type InlineRun, mergeRuns } from './lines.ts';

type Marks = Omit<InlineRun, 'text' | 'math'>;

/** Before a sign that belongs to the word before the markup, and marks nothing. It is never shown. */
export const BEHIND_WORD = '\uE002';

/** Reads inline markup. What is not closed stays text, but for markers that stand alone. */
export function inlineRuns(markup: string, marks: Marks = {}, equations?: string[]): InlineRun[] {
  if (!equations) {
    const found: string[] = [];
    return inlineRuns(holdEquations(markup, found), marks, found);
  }
  const runs: InlineRun[] = [];
  let from = 0;
  for (const match of markup.matchAll(MARK_RE)) {
    runs.push(...plainRuns(markup.slice(from, match.index), marks, equations));
    from = match.index + match[0].length;
    const { span, attrs, bold, strike, under, high, words, href, italic, italic2 } = match.groups!;
    const [inner, added] = ((): [string, Marks] => {
      if (span !== undefined) return [span, spanAttrs(attrs!)];
      if (bold !== undefined) return [bold, { b: true }];
      if (strike !== undefined) return [strike, { s: true }];
      if (under !== undefined) return [under, { u: true }];
      if (high !== undefined) return [high, { bg: marks.bg ?? DEFAULT_HIGHLIGHT }];
      if (words !== undefined) {
        const target = safeHref(href!);
        return [words, target ? { href: target } : {}];
      }
      return [(italic ?? italic2)!, { i: true }];
    })();
    runs.push(...inlineRuns(inner, { ...marks, ...added }, equations));
  }
  runs.push(...plainRuns(markup.slice(from), marks, equations));
  return mergeRuns(runs);
}

/** The colours that a coloured span names; any other value is no colour. */
export function spanAttrs(attrs: string): { color?: string; bg?: string } {
  const found: { color?: string; bg?: string } = {};
  const named = /\b(color|bg)\s*=\s*(?:"([^"]*)"|([^"]*?))(?=\s+[\w-]+\s*=|\s*$)/gi;
  for (const [, name, quoted, bare] of attrs.matchAll(named)) {
    const value = (quoted ?? bare ?? '').trim();
    if (COLOUR.test(value)) found[name!.toLowerCase() as 'color' | 'bg'] = value;
  }
  return found;
}

/** Writes a run as markup. Spaces at its ends stay outside the marks. */
export function runMd(run: InlineRun): string {
  if (!hasMarks(run) || !run.text.trim()) return run.text;
  const [, before, written, after] = /^(\s*)([\s\S]*?)(\s*)$/.exec(run.text)!;
  let core = written!;
  if (run.i) core = `*${core}*`;
  if (run.b) core = `**${core}**`;
  if (run.s) core = `~~${core}~~`;
  if (run.u) core = `++${core}++`;
  if (run.href) core = `[${core}](${run.href})`;
  else if (run.bg === DEFAULT_HIGHLIGHT && !run.color) core = `==${core}==`;
  else if (run.color || run.bg) {
    const colours = [
      run.color && `color=${run.color}`,
      run.bg && run.bg !== DEFAULT_HIGHLIGHT && `bg=${run.bg}`,
    ];
    core = `[${core}]{${colours.filter(Boolean).join(' ')}}`;
  }
  return before + core + after;
}

export function runsMd(runs: readonly InlineRun[]): string {
  return runs.map(runMd).join('');
}

/** A web or mail address, or one without a scheme; null for anything that could run. */
export function safeHref(href: string): string | null {
  // Browsers pass over these when they look for a scheme.
  const address = href.replace(/[\p{Cc}\s]/gu, '');
  if (!address) return null;
  const scheme = /^([a-z][a-z\d+.-]*):/i.exec(address)?.[1]?.toLowerCase();
  return !scheme || ['http', 'https', 'mailto'].includes(scheme) ? address : null;
}

/** The TeX of a run, as it stands in text. */
export function mathRun(tex: string, marks: Marks = {}): InlineRun {
  return { ...marks, text: `\\(${tex}\\)`, math: tex };
}

const COLOUR = /^(?:#[\da-f]{3,8}|(?:rgb|hsl)a?\([\d\s.,%]+\)|[a-z]{3,20})$/i;

/**
 * Behind a letter or number, "++" and "==" are signs, as in "C++" and "x==y", unless a single word stands between two. Behind a
 * bracket they are as well, as in "f(x)==0", but not where Chinese goes on without a space.
 */
const opening = (sign: string) =>
  String.raw`(?:(?<![A-Za-z\d${BEHIND_WORD}]|[)\]](?=${sign}[!-~]))${sign}(?=\S)|(?<!${BEHIND_WORD})${sign}(?=[\p{L}\p{M}\p{N}]+${sign}))`;
const UNDERLINE = String.raw`\+\+`;

const MARK_RE = new RegExp(
  [
    String.raw`\[(?<span>(?:[^[\]]|\[[^\]]*\])+)\]\{(?<attrs>[^}]*)\}`,
    String.raw`\*\*(?=\S)(?<bold>.+?)\*\*(?!\*)`,
    String.raw`~~(?=\S)(?<strike>.+?)~~`,
    String.raw`${opening(UNDERLINE)}(?<under>.+?)(?<!\s)${UNDERLINE}`,
    String.raw`${opening('==')}(?<high>.+?)(?<!\s)==`,
    String.raw`\[(?<words>[^[\]]+)\]\((?<href>[^()\s]*(?:\([^()\s]*\)[^()\s]*)*)\)`,
    String.raw`(?<!\d(?=\*\d)|${BEHIND_WORD})\*(?![\s*])(?<italic>(?:[^*]|\*\*)+?)(?<!\s)\*(?!\*)`,
    String.raw`(?<![\p{L}\p{N}_${BEHIND_WORD}])_(?![\s_])(?<italic2>[^_]+?)(?<!\s)_(?![\p{L}\p{N}_])`,
  ].join('|'),
  'gsu',
);

/** Each equation becomes one letter pair with its number, so that marks never look inside TeX. */
function holdEquations(markup: string, found: string[]): string {
  const clean = markup.replace(/[\uE000\uE001]/g, '');
  let held = '';
  let from = 0;
  for (const { start, end, tex } of findTexSpans(clean)) {
    held += `${clean.slice(from, start)}\uE000${found.length}\uE001`;
    found.push(tex);
    from = end;
  }
  return held + clean.slice(from);
}

function plainRuns(text: string, marks: Marks, equations: readonly string[]): InlineRun[] {
  return text.split(/(\uE000\d+\uE001)/).flatMap((part, at): InlineRun[] => {
    if (at % 2) {
      const tex = equations[Number(part.slice(1, -1))];
      return tex ? [mathRun(tex, marks)] : [];
    }
    const bare = part.replace(/\*\*|~~|(?<![A-Za-z\d)\]\uE002])(?:\+\+|==)(?=\S|$)|(?<!_)__(?!_)|\uE002/g, '');
    return bare ? [{ ...marks, text: bare }] : [];
  });
}
