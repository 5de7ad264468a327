/**
 * Tools stand in the same document as the person's page. Their stylesheets are rewritten so that neither reaches the
 * other: every rule holds inside tools only, and there it beats whatever the page's own styles say.
 *
 *   .lxk-chip:hover { color: teal }
 *   .lxk-chip:where([data-lxk-tool], [data-lxk-tool] *):not(#lxk#lxk#lxk):hover { color: teal !important }
 *
 * Rules are written flat, without nesting. Important rules would beat animations, so what animations move stays
 * ordinary: `MOVES`.
 */

/** On the outermost element of every tool. */
export const TOOL_ROOT_ATTR = 'data-lxk-tool';

/** Outweighs three ids, and matches everything in a tool. */
export const OUTWEIGHS_THE_PAGE = ':not(#lxk#lxk#lxk)';

export function isolatedCss(css: string): string {
  return css
    .replace(/\/\*.*?\*\//gs, '')
    .replace(/([^{}]+)\{([^{}]*)\}/g, (rule, selectors: string, declarations: string) =>
      /^\s*(?:@|from\b|to\b|[\d.]+%)/.test(selectors)
        ? rule
        : `${splitAt(selectors, ',').map(insideTools).join(',')}{${splitAt(declarations, ';').map(important).join(';')}}`,
    );
}

const INSIDE_TOOLS = `:where([${TOOL_ROOT_ATTR}],[${TOOL_ROOT_ATTR}] *)${OUTWEIGHS_THE_PAGE}`;
const MOVES = /^(?:opacity|transform|translate|scale|rotate|filter|clip-path|stroke-dashoffset)$/;

/** The last part of a selector names the element that is styled; the mark goes behind its tag name. */
function insideTools(selector: string): string {
  const last = splitAt(selector.trim(), ' ').at(-1) ?? '';
  const before = selector.trim().slice(0, selector.trim().length - last.length);
  return before + last.replace(/^(?:[a-z][\w-]*|\*)?/i, (tag) => tag + INSIDE_TOOLS);
}

function important(declaration: string): string {
  const name = declaration.slice(0, declaration.indexOf(':')).trim();
  if (!name || name.startsWith('--') || MOVES.test(name) || declaration.includes('!important'))
    return declaration;
  return `${declaration} !important`;
}

/** Splits a text at a character, but not inside brackets or quotes. */
function splitAt(text: string, separator: string): string[] {
  if (!/["'([]/.test(text)) return text.split(separator);
  const parts: string[] = [];
  let from = 0;
  let depth = 0;
  let quote = '';
  for (let i = 0; i < text.length; i++) {
    const char = text[i]!;
    if (quote) {
      if (char === quote) quote = '';
    } else if (char === '"' || char === "'") quote = char;
    else if (char === '(' || char === '[') depth++;
    else if (char === ')' || char === ']') depth--;
    else if (char === separator && depth === 0) {
      parts.push(text.slice(from, i));
      from = i + 1;
    }
  }
  return [...parts, text.slice(from)];
}
