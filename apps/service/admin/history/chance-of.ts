// Chance that is the same for everybody who asks: what follows from it needs no place to be kept.

/** From 0 up to 1, always the same for the same words. */
export function chanceOf(...words: (string | number)[]): number {
  return mixed(hashOf(words)) / 2 ** 32;
}

/** One after the other, for what needs many. */
export function chancesOf(...words: (string | number)[]): () => number {
  let state = hashOf(words);
  return () => {
    state = (state + 0x9e3779b9) | 0;
    return mixed(state) / 2 ** 32;
  };
}

/** Each with its share of the whole: `[['web', 3], ['desktop', 1]]`. */
export function pick<Thing>(shares: readonly (readonly [Thing, number])[], chance: number): Thing {
  let left = chance * shares.reduce((sum, [, share]) => sum + share, 0);
  return (shares.find(([, share]) => (left -= share) < 0) ?? shares.at(-1)!)[0];
}

function hashOf(words: readonly (string | number)[]): number {
  let hash = 0x811c9dc5;
  // Closed one by one: "a", "bc" isn't "ab", "c".
  for (const word of words) {
    const text = `${word}|`;
    for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  }
  return hash;
}

/** Likeness between neighbours goes, such as that of two dates. */
function mixed(hash: number): number {
  let mix = hash ^ (hash >>> 16);
  mix = Math.imul(mix, 0x85ebca6b);
  mix ^= mix >>> 13;
  mix = Math.imul(mix, 0xc2b2ae35);
  return (mix ^ (mix >>> 16)) >>> 0;
}
