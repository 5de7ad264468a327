// Where some words stand in a text: "is" in "This is it" is its second word, and no part of the first.

/** The first place where the words stand by themselves; -1 when there is none. */
export function placeAlone(text: string, words: string): number {
  let at = words ? text.indexOf(words) : -1;
  while (at >= 0 && !standsAlone(text, at, at + words.length)) at = text.indexOf(words, at + 1);
  return at;
}

/** The same, or else the first place where they are part of others. */
export function placeOfWords(text: string, words: string): number {
  const alone = placeAlone(text, words);
  return alone < 0 && words ? text.indexOf(words) : alone;
}

function standsAlone(text: string, from: number, to: number): boolean {
  const isInWord = (at: number) => /^[\p{L}\p{M}\p{N}]{2}/u.test(text.slice(at - 1, at + 1));
  return !(from > 0 && isInWord(from)) && !isInWord(to);
}
