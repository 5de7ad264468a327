// Guesses the encoding of an old page that names none, as browsers do. Without another likely one it is the one of western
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

export function likelyEncoding(bytes: Uint8Array): string {
  const sample = bytes.subarray(0, 200_000);
  // In western texts accents stand alone; elsewhere whole words are beyond ASCII.
  const words =
    Buffer.from(sample)
      .toString('latin1')
      .match(/[\x80-\xff]+/g) ?? [];
  if (words.join('').length < words.length * 2) return WESTERN;
  const scores = COMMON_LETTERS.map(([encoding, letters]) => ({
    encoding,
    share: shareOf(letters, encoding, sample),
  }));
  const best = scores.reduce((a, b) => (b.share > a.share ? b : a));
  return best.share > 0.4 ? best.encoding : WESTERN;
}

function shareOf(letters: string, encoding: string, bytes: Uint8Array): number {
  const beyondAscii = new TextDecoder(encoding).decode(bytes).match(/[^\0-\x7f]/g) ?? [];
  return beyondAscii.filter((letter) => letters.includes(letter)).length / (beyondAscii.length || 1);
}
