/**
 * A style attribute, read and written as text. Browsers respell the whole attribute when a script sets one property;
 * here every other declaration keeps its bytes, and one that is added and taken away again leaves no trace.
 */

/** The value as it is written, without "!important"; null when the style doesn't set the property itself. */
export function declarationIn(style: string, property: string): string | null {
  const name = cssName(property);
  const found = pieces(style).findLast((piece) => nameOf(piece) === name);
  return found === undefined ? null : writtenValue(found).replace(/(?<!\s)\s*!\s*important$/i, '');
}

/** The style with one value changed, added behind the others, or taken away by the empty text. */
export function withDeclaration(style: string, property: string, value: string): string {
  const name = cssName(property);
  const all = pieces(style);
  const at = all.findLastIndex((piece) => nameOf(piece) === name);
  if (!value) return at < 0 ? style : all.filter((piece) => nameOf(piece) !== name).join(';');
  if (at >= 0) {
    const before = all[at]!;
    const start = colonIn(before) + 1;
    const [, space, rest] = /^(\s*)([\s\S]*)$/.exec(before.slice(start))!;
    all[at] = before.slice(0, start) + space + value + /\s*$/.exec(rest!)![0];
    return all.join(';');
  }
  const written = all.filter((piece) => piece.trim());
  const indent =
    written.length > 1 ? /^\s*/.exec(written.at(-1)!)![0] : /:\s/.test(written[0] ?? '') ? ' ' : '';
  const space = /:(\s*)/.exec(written[0] ?? '')?.[1] ?? '';
  const added = `${written.length ? indent : ''}${name}:${space}${value}`;
  const endsOpen = !all.at(-1)!.trim();
  all.splice(endsOpen ? -1 : all.length, endsOpen && !written.length ? 1 : 0, added);
  return all.join(';');
}

/** `zIndex` is "z-index" in a style; custom properties keep their names. */
export function cssName(property: string): string {
  if (property.startsWith('--')) return property;
  if (property === 'cssFloat') return 'float';
  return property.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
}

/** Cut at the semicolons that end a declaration. */
function pieces(style: string): string[] {
  const found: string[] = [];
  let start = 0;
  let depth = 0;
  for (const { 0: token, index } of style.matchAll(TOKENS)) {
    if (token === '(') depth++;
    else if (token === ')') depth = Math.max(0, depth - 1);
    else if (token === ';' && !depth) {
      found.push(style.slice(start, index));
      start = index + 1;
    }
  }
  return [...found, style.slice(start)];
}

const TOKENS = /\/\*[\s\S]*?(?:\*\/|$)|"(?:\\[\s\S]|[^"\\])*"?|'(?:\\[\s\S]|[^'\\])*'?|\\[\s\S]|[();]/g;
const COMMENTS = /\/\*[\s\S]*?(?:\*\/|$)/g;

function nameOf(piece: string): string {
  const name = piece
    .slice(0, Math.max(0, colonIn(piece)))
    .replace(COMMENTS, '')
    .trim();
  return name.startsWith('--') ? name : name.toLowerCase();
}

function writtenValue(piece: string): string {
  return piece.slice(colonIn(piece) + 1).trim();
}

function colonIn(piece: string): number {
  return piece.replace(COMMENTS, (comment) => ' '.repeat(comment.length)).indexOf(':');
}
