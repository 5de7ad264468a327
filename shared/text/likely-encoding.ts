// Guesses the encoding of an old page or text that names none, as browsers do. Without another likely one it is the one of western
// Europe.

export const WESTERN = 'windows-1252';

/** For each encoding the letters that make up most of every text in its languages. */
const COMMON_LETTERS: [encoding: string, letters: string][] = [
  ['windows-1251', 'оеаинтсрвлкмдпу'],
  ['koi8-r', 'оеаинтсрвлкмдпу'],
  ['windows-1253', 'αοιετσνηυρπκμλς'],
  ['windows-1255', 'יוהלאתרמבשנ'],
  ['windows-1256', 'اليمونرتبةعدسفهك'],
  ['shift_jis', 'のにはをたがでとしてれさいるな'],
  ['euc-jp', 'のにはをたがでとしてれさいるな'],
];

/**
 * Chinese and Korean texts have no few letters that make up most of them, and names and places in Japanese have none either. But nearly
 * all that is written there stands in one part of the encoding: these are the pairs of bytes.
 */
const COMMON_PAIRS: [encoding: string, pairs: RegExp][] = [
  ['euc-kr', /^[\xa1\xb0-\xc8][\xa1-\xfe]$/],
  ['euc-jp', /^[\xa1\xa4\xa5\xb0-\xcf][\xa1-\xfe]$/],
  ['gb18030', /^[\xa1\xa3\xb0-\xd7][\xa1-\xfe]$/],
  ['big5', /^[\xa1-\xc6][\x40-\x7e\xa1-\xfe]$/],
  ['shift_jis', /^[\x81-\x83\x88-\x97][\x40-\x7e\x80-\xfc]$/],
];

export function likelyEncoding(bytes: Uint8Array): string {
  const sample = bytes.subarray(0, 200_000);
  // In western texts accents stand alone; elsewhere whole words are beyond ASCII.
  const latin = oneSignEach(sample);
  const words = latin.match(/[\x80-\xff]+/g) ?? [];
  const inWord = words.join('').length / words.length;
  // The second byte of a letter in Taiwan is often one of ASCII.
  if (inWord < 2) return inWord > 1.3 && inPairs(latin) === 'big5' ? 'big5' : WESTERN;
  const scores = COMMON_LETTERS.map(([encoding, letters]) => ({
    encoding,
    share: shareOf(letters, encoding, sample),
  }));
  const best = scores.reduce((a, b) => (b.share > a.share ? b : a));
  if (best.share > 0.6) return best.encoding;
  return inPairs(latin) ?? (best.share > 0.4 ? best.encoding : WESTERN);
}

/** The sign whose number the byte is. */
function oneSignEach(bytes: Uint8Array): string {
  let signs = '';
  for (let at = 0; at < bytes.length; at += 8192)
    signs += String.fromCharCode(...bytes.subarray(at, at + 8192));
  return signs;
}

function inPairs(latin: string): string | undefined {
  const pairs = latin.match(/[\x81-\xfe][\x40-\xfe]|[\x80-\xff]/g) ?? [];
  // A dash and a wide space make a pair, too.
  if (new Set(pairs).size < 4) return undefined;
  // Half of all words in other alphabets have an odd number of letters, and leave a byte alone.
  const weight = pairs.reduce((sum, pair) => sum + (pair.length === 2 ? 1 : 5), 0);
  const shares = COMMON_PAIRS.map(([encoding, common]) => ({
    encoding,
    share: pairs.filter((pair) => common.test(pair)).length / (weight || 1),
  }));
  const best = shares.reduce((a, b) => (b.share > a.share ? b : a));
  return best.share > 0.9 ? best.encoding : undefined;
}

function shareOf(letters: string, encoding: string, bytes: Uint8Array): number {
  const beyondAscii = new TextDecoder(encoding).decode(bytes).match(/[^\0-\x7f]/g) ?? [];
  return beyondAscii.filter((letter) => letters.includes(letter)).length / (beyondAscii.length || 1);
}
