// The parts that equations are put together from.

export interface SnippetGroup {
  /** `equation.group.NAME` is its text. */
  name: 'structure' | 'operators' | 'relations' | 'greek';
  snippets: readonly string[];
}

export const SNIPPETS: readonly SnippetGroup[] = [
  {
    name: 'structure',
    snippets: [
      ...['\\frac{}{}', '\\sqrt{}', '\\sqrt[n]{}', 'x^{}', 'x_{}', '\\left({}\\right)', '\\left|{}\\right|'],
      ...['\\sum_{i=1}^{n}{}', '\\prod_{i=1}^{n}{}', '\\int_{a}^{b}{}', '\\lim_{x \\to 0}{}', '\\binom{}{}'],
      ...['\\vec{}', '\\overline{}', '\\begin{pmatrix}{} & b \\\\ c & d\\end{pmatrix}'],
      '\\begin{cases}{} & x > 0 \\\\ 0 & x \\le 0\\end{cases}',
    ],
  },
  {
    name: 'operators',
    snippets: ['\\times ', '\\cdot ', '\\div ', '\\pm ', '\\infty ', '\\partial ', '\\nabla '],
  },
  { name: 'relations', snippets: ['\\le ', '\\ge ', '\\ne ', '\\approx ', '\\in ', '\\subset ', '\\to '] },
  {
    name: 'greek',
    snippets: [
      ...['\\alpha ', '\\beta ', '\\gamma ', '\\delta ', '\\theta ', '\\lambda ', '\\pi ', '\\sigma '],
      ...['\\Delta ', '\\Omega '],
    ],
  },
];

/** Puts a snippet in place of what is selected. The caret lands in its first empty braces, or behind it. */
export function insertSnippet(
  tex: string,
  start: number,
  end: number,
  snippet: string,
): { tex: string; caret: number } {
  const gap = snippet.indexOf('{}');
  return {
    tex: tex.slice(0, start) + snippet + tex.slice(end),
    caret: start + (gap < 0 ? snippet.length : gap + 1),
  };
}

/** What its button shows: empty braces stand as boxes. */
export function shownSnippet(snippet: string): string {
  return snippet.replaceAll('{}', '{\\square}');
}
