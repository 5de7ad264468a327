// The scripted engine's own vocabulary: up to three letters make a token, and every text comes back as it was.

const SPECIAL = ['<|endoftext|>', '<|im_start|>', '<|im_end|>', '<think>', '</think>'];
const SPECIAL_FROM = 2 ** 25;
/**
 * Three letters up to 0x7F pack to at most 0x7F7F7F, below this, and the highest code point,
 * 0x10FFFF, added to it stays below SPECIAL_FROM. The three kinds of ids therefore can't meet.
 */
const RARE_FROM = 2 ** 24;

export function tokensOf(text: string, parseSpecial: boolean): number[] {
  const parts = parseSpecial ? text.split(/(<\|(?:endoftext|im_start|im_end)\|>|<\/?think>)/) : [text];
  return parts.flatMap((part, index) => {
    // Splitting by a captured group leaves the separators at the odd places.
    if (index % 2 === 1) return [SPECIAL_FROM + SPECIAL.indexOf(part)];
    return (part.match(/[\x01-\x7F]{1,3}|[^\x01-\x7F]/gu) ?? []).map((few) => {
      const first = few.codePointAt(0)!;
      // A zero character can't be packed: as a leading digit in base 256 it would vanish when
      // textOf divides the id down.
      if (first > 0x7f || first === 0) return RARE_FROM + first;
      // "Hi" becomes 72 * 256 + 105 = 18537.
      return [...few].reduce((id, letter) => id * 256 + letter.charCodeAt(0), 0);
    });
  });
}

export function textOf(tokens: readonly number[]): string {
  return tokens
    .map((id) => {
      if (id >= SPECIAL_FROM) return SPECIAL[id - SPECIAL_FROM] ?? '';
      if (id >= RARE_FROM) return String.fromCodePoint(id - RARE_FROM);
      const letters: string[] = [];
      for (let rest = id; rest > 0; rest = Math.floor(rest / 256))
        letters.unshift(String.fromCharCode(rest % 256));
      return letters.join('');
    })
    .join('');
}

export const END_TOKEN = SPECIAL_FROM + SPECIAL.indexOf('<|im_end|>');
