// The blocks of a plain page, and the words in them, as Markdown.
import { mathmlToLinear } from '#shared/math/mathml-linear.ts';
import { codeOf } from '../reading/code-text.ts';
import { EQUATION_NUMBER_ATTR } from '../reading/counted-words.ts';
import { gridOf } from '../reading/table-grid.ts';

export type MathForm = 'tex' | 'linear';

/** Stands on the empty lines of code, which are no gap between blocks. It goes when the text is finished. */
export const EMPTY_LINE = '\ufddf';

/** What gives no text. */
export const SKIP =
  '[data-veskarune-overlay], [data-lxp-page-gap], [data-lxp-page-fill], [data-lxp-running], script, style, template, ' +
  '[hidden], nav[data-lx-doc-nav]';

/** How the conversion that runs now writes equations, and what the page says. */
let MATH: MathForm = 'tex';
let textOf = (text: string): string => text;

/** The blocks in the element, an empty line behind each. */
export function writeMarkdown(scope: Element, math: MathForm, asText: (text: string) => string): string {
  MATH = math;
  textOf = asText;
  return blocksMd(scope);
}

/** The words of a node, with their marks. */
export function inlineMd(node: Node): string {
  if (node instanceof Text) return textOf(node.data.replace(/\s+/g, ' '));
  if (!(node instanceof Element) || node.matches(SKIP)) return '';
  if (node.hasAttribute('data-lx-equation')) return equationText(node);
  switch (node.localName) {
    case 'strong':
    case 'b':
      return marked(node, '**', 'strong, b');
    case 'em':
    case 'i':
      return marked(node, '*', 'em, i');
    case 's':
    case 'strike':
    case 'del':
      return marked(node, '~~', 's, strike, del');
    case 'code':
      return `\`${textOf(node.textContent ?? '')}\``;
    case 'br':
      return '  \n';
    case 'a': {
      const href = node.getAttribute('href') ?? '';
      return around(innerMd(node), (text) =>
        href && !href.startsWith('#') ? `[${text}](${textOf(href)})` : text,
      );
    }
    case 'img': {
      const src = node.getAttribute('src');
      return src ? `![${textOf(node.getAttribute('alt') ?? '')}](${textOf(src)})` : '';
    }
    case 'sup':
      return `^${innerMd(node)}^`;
    case 'sub':
      return `~${innerMd(node)}~`;
    default:
      return innerMd(node);
  }
}

function equationText(el: Element): string {
  const tex = el.getAttribute('data-lx-tex')?.trim() ?? '';
  const math = el.querySelector('math');
  const linear = math ? mathmlToLinear(new XMLSerializer().serializeToString(math)) : '';
  const number = el.getAttribute(EQUATION_NUMBER_ATTR);
  if (MATH === 'linear' || !tex) return textOf((linear || tex) + (number ? `  (${number})` : ''));
  if (el.getAttribute('data-lx-equation') !== 'block') return `$${textOf(tex)}$`;
  return `$$${textOf(tex)}${number ? ` \\tag{${number}}` : ''}$$`;
}

function innerMd(el: Element): string {
  return [...el.childNodes].map(inlineMd).join('');
}

/** A mark inside its like would end it. */
function marked(el: Element, mark: string, like: string): string {
  const inner = innerMd(el);
  return el.parentElement?.closest(like) ? inner : around(inner, (text) => mark + text + mark);
}

/** Marks hold only around letters, so the space at the ends stays outside them. */
function around(inner: string, mark: (text: string) => string): string {
  const text = inner.trim();
  if (!text) return inner;
  const from = inner.indexOf(text);
  return inner.slice(0, from) + mark(text) + inner.slice(from + text.length);
}

function blocksMd(scope: Element): string {
  return [...scope.children].map((el) => `${blockMd(el)}\n\n`).join('');
}

function blockMd(el: Element): string {
  if (el.matches(SKIP)) return '';
  const heading = /^h([1-6])$/.exec(el.localName);
  if (heading || el.getAttribute('data-lx-style') === 'title')
    return `${'#'.repeat(Number(heading?.[1] ?? 1))} ${lineMd(el)}`;
  if (el.hasAttribute('data-lx-equation')) return equationText(el);
  switch (el.localName) {
    case 'ul':
    case 'ol':
      return listMd(el);
    case 'pre':
      return codeMd(el);
    case 'blockquote':
      return blocksMd(el)
        .trim()
        .replace(/\n{3,}/g, '\n\n')
        .replace(/^/gm, '> ');
    case 'hr':
      return el.hasAttribute('data-lx-break') ? '' : '---';
    case 'table':
      return tableMd(el as HTMLTableElement);
    case 'figure':
      return [...el.querySelectorAll('img, figcaption')].map((part) => inlineMd(part).trim()).join('\n\n');
    default:
      return innerMd(el).trim();
  }
}

/** What lies below a row begins where its words do. */
function listMd(list: Element): string {
  const isCheck = list.getAttribute('data-lx-list') === 'check';
  const start = startOf(list);
  const sign = signOf(list);
  const rows = [...list.children].map((row, at) => {
    const mark = list.localName === 'ol' ? `${start + at}${sign} ` : '- ';
    const box = isCheck ? (row.hasAttribute('data-lx-checked') ? '[x] ' : '[ ] ') : '';
    const lists = [...row.children].filter((child) => child.matches('ul, ol'));
    const words = [...row.childNodes].filter((node) => !lists.includes(node as Element)).map(inlineMd);
    // Right below words, only a list from 1 is one.
    const inner = lists.map((own) => (own.localName === 'ol' && startOf(own) !== 1 ? '\n' : '') + listMd(own));
    const lines = [words.join('').trim(), ...inner].filter(Boolean).join('\n');
    return mark + box + lines.replace(/\n(?!\n)/g, `\n${' '.repeat(mark.length)}`);
  });
  return rows.join('\n');
}

function startOf(list: Element): number {
  return Number.parseInt(list.getAttribute('start') ?? '', 10) || 1;
}

/** Behind the numbers. With the same sign, the second of two lists in a row would go on with the first. */
function signOf(list: Element): '.' | ')' {
  let above = list.previousElementSibling;
  while (above && !above.textContent?.trim() && !above.matches('hr:not([data-lx-break]), :has(img)'))
    above = above.previousElementSibling;
  return above?.localName === 'ol' && signOf(above) === '.' ? ')' : '.';
}

function codeMd(el: Element): string {
  const code = codeOf(el);
  const language = /(?:^|\s)lang(?:uage)?-([\w+#.-]+)/.exec(
    `${el.className} ${el.querySelector('code')?.className ?? ''}`,
  );
  const [longest = ''] = (code.match(/`{3,}/g) ?? []).sort((a, b) => b.length - a.length);
  const fence = '`'.repeat(Math.max(3, longest.length + 1));
  return `${fence}${language?.[1] ?? ''}\n${textOf(code).replace(/^$/gm, EMPTY_LINE)}\n${fence}`;
}

/** The first row is its head: Markdown knows no table without one. */
function tableMd(table: HTMLTableElement): string {
  const rows = gridOf(table).map(({ cells }) => cells.map((cell) => (cell ? lineMd(cell) : '')));
  const width = Math.max(0, ...rows.map((cells) => cells.length));
  if (!width) return '';
  const lines = rows.map((cells) => {
    const all = Array.from({ length: width }, (_, at) => cells[at] ?? '');
    // Between cells a page's own strokes would end one.
    return `| ${all.map((cell) => cell.replace(/\|/g, '\\|')).join(' | ')} |`;
  });
  return [lines[0], `| ${Array(width).fill('---').join(' | ')} |`, ...lines.slice(1)].join('\n');
}

function lineMd(el: Element): string {
  return innerMd(el)
    .replace(/\s*\n\s*/g, ' ')
    .trim();
}
