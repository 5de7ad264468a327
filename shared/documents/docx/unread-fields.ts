// Fields that hold no words of their own: a word processor draws them from their instruction. Older documents have signs and small
// formulas in them, and Asian ones encircled letters.
import { withCommonSigns } from '../symbol-fonts.ts';

/** Nobody has written more into one. */
const LONGEST = 4000;

/** What such a field shows, as plain words; empty for any other. */
export function wordsOfInstruction(instruction: string): string {
  if (instruction.length > LONGEST) return '';
  const [, kind = '', said = ''] = /^\s*(SYMBOL|EQ)\s+(.*)$/is.exec(instruction) ?? [];
  return kind.toUpperCase() === 'EQ' ? formulaWords(said) : signIn(said);
}

function signIn(said: string): string {
  const code = Number(/^(?:0x[\da-f]+|\d+)/i.exec(said)?.[0]);
  if (!(code > 0x20 && code <= 0xffff)) return '';
  const font = /\\f\s+(?:"([^"]*)"|(\S+))/i.exec(said);
  return withCommonSigns(String.fromCharCode(code), font?.[1] ?? font?.[2] ?? '');
}

/** From the inside: `\f(1;2)` is 1/2, and `\o\ac(○,5)` a 5 with a ring around it. */
function formulaWords(said: string): string {
  let words = said;
  for (let before = ''; before !== words; ) {
    before = words;
    words = words.replace(
      /((?:\\[a-z]+\s*(?:-?\d+\s*)?)+)\(([^()]*)\)/gi,
      (_, switches: string, inside: string) => {
        const parts = inside.split(/[,;]/).map((part) => part.trim());
        const name = /\\([a-z])/i.exec(switches)![1]!.toLowerCase();
        if (name === 'f') return parts.join('/');
        if (name === 'r') return `√${parts.at(-1)}`;
        return name === 'o' ? parts.at(-1)! : parts.join(' ');
      },
    );
  }
  return words.replace(/\\(?:\*\s*)?[a-z]+\d*|\\/gi, '').trim();
}
