// A block with linked values, as it travels to the service and back: each chip is a token with its number and words, as
// in "It costs ⟦1:120 USD⟧ a year".

export type ChipPart = string | { chip: number; words?: string };

export function chipToken(chip: number, words = ''): string {
  return words ? `⟦${chip}:${words}⟧` : `⟦${chip}⟧`;
}

/** The text in parts; null unless every chip stands in it exactly once. */
export function readChipTokens(text: string, count: number): ChipPart[] | null {
  const parts: ChipPart[] = [];
  const seen = new Set<number>();
  let end = 0;
  for (const { index, 0: token, 1: number, 2: words } of text.matchAll(TOKEN)) {
    const chip = Number(number);
    if (chip < 1 || chip > count || seen.has(chip)) return null;
    seen.add(chip);
    if (index > end) parts.push(text.slice(end, index));
    const trimmed = words?.trim();
    parts.push(trimmed ? { chip, words: trimmed } : { chip });
    end = index + token.length;
  }
  if (seen.size !== count) return null;
  if (end < text.length) parts.push(text.slice(end));
  return parts;
}

const TOKEN = /⟦(\d+)(?::([^⟧]*))?⟧/g;
