/** Marks every declaration of a stylesheet important, so that the page's own styles don't reach what it is for. */
export function importantize(css: string): string {
  const text = css.replace(/\/\*[\s\S]*?(?:\*\/|$)/g, '');
  const blocks: Block[] = [];
  let written = '';
  let piece = '';
  let quote = '';
  let depth = 0;
  const end = (isDeclaration: boolean, by: string) => {
    written += (isDeclaration ? important(piece) : piece) + by;
    piece = '';
  };
  for (let at = 0; at < text.length; at++) {
    const char = text[at]!;
    // An escaped character is copied with its backslash, so `\"` doesn't close a string.
    if (char === '\\') piece += char + (text[++at] ?? '');
    else if (quote || depth || !/[{};]/.test(char)) {
      piece += char;
      if (quote) quote = char === quote ? '' : quote;
      else if (char === '"' || char === "'") quote = char;
      else if (char === '(') depth++;
      else if (char === ')') depth = Math.max(0, depth - 1);
    } else if (char === '{') {
      // Blocks inside keyframes inherit the skipping; browsers ignore important declarations
      // there.
      blocks.push(blocks.at(-1) === 'skipped' ? 'skipped' : blockOf(piece.trim()));
      end(false, char);
    } else {
      // A closing brace ends a declaration too, since the last one may lack its semicolon.
      end(blocks.at(-1) === 'declarations', char);
      if (char === '}') blocks.pop();
    }
  }
  return written + piece;
}

type Block = 'declarations' | 'group' | 'skipped';

function blockOf(prelude: string): Block {
  if (/^@(?:-webkit-)?keyframes\b/i.test(prelude)) return 'skipped';
  return /^@(?:media|supports|container|layer|document|scope)\b/i.test(prelude) ? 'group' : 'declarations';
}

function important(declaration: string): string {
  // Without a colon there is nothing to mark, as with the space between the last semicolon and the
  // brace.
  if (!declaration.includes(':') || /!\s*important\s*$/i.test(declaration)) return declaration;
  // The mark goes before trailing space: `top: 0 ` becomes `top: 0!important `.
  return declaration.replace(/\s*$/, (space) => `!important${space}`);
}
