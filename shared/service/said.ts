// What the program on this computer says when it can't do something. It says so in English; windows in other languages find their own
// words under a key that is made of the sentence.

/** Of "Files can be 20 MB at most.": `said.filesCanBeNMbAtMost`, with 20 for the gap `{n}` of its text. */
export function saidKey(sentence: string): { key: string; n?: string } {
  const n = /\d+/.exec(sentence)?.[0];
  const words = sentence
    .replace(/\d+|\{n\}/, 'n')
    .replace(/['’]/g, '')
    .toLowerCase()
    .match(/[a-z\d]+/g);
  const [first = '', ...more] = (words ?? []).slice(0, MOST_WORDS);
  const key = `said.${first}${more.map((word) => word[0]!.toUpperCase() + word.slice(1)).join('')}`;
  return n === undefined ? { key } : { key, n };
}

const MOST_WORDS = 9;
