// Where sentences end. A point ends none behind "Dr", "p.m" or the "15" of a day, and no sentence begins with a small letter.

/** The sentences of a text, each with its mark and without the blanks between them. */
export function sentencesOf(text: string): string[] {
  const sentences: string[] = [];
  let from = 0;
  for (const { 0: blanks, index } of text.matchAll(SENTENCE_END)) {
    const to = index + blanks.length;
    if (goesOn(text.slice(from, index), text.slice(to, to + 2))) continue;
    sentences.push(text.slice(from, index).trim());
    from = to;
  }
  return [...sentences, text.slice(from).trim()].filter(Boolean);
}

/** The text in pieces of at most `most` characters, cut between sentences, or between words where one is longer. */
export function inPieces(text: string, most: number): string[] {
  const pieces: string[] = [];
  for (const sentence of sentencesOf(text)) {
    const last = pieces.at(-1);
    if (last !== undefined && last.length + 1 + sentence.length <= most) {
      pieces[pieces.length - 1] = `${last} ${sentence}`;
    } else pieces.push(...betweenWords(sentence, most));
  }
  return pieces;
}

/** Behind the mark, and quotes and brackets that close there. Full-width marks need no blank. */
const SENTENCE_END = /(?<=[.!?…।॥۔؟։။።。]["'”’»)\]]*)\s+|(?<=[。！？]["'”’」』）]*)(?!["'”’」』）]|\s|$)/g;

/** Behind a number of one or two digits, a letter alone or a usual abbreviation. Behind a year, a sentence ends. */
const NO_END =
  /(?:^|[^\p{L}\p{N}'’])(?:\p{N}{1,2}|\p{L}|dr|prof|mr|mrs|ms|mx|st|mt|vs|ca|approx|bzw|evtl|geb|gen|ggf|hr|fr|inkl|ing|inc|jr|lt|sr|sgt|ltd|med|mlle|mme|rev|sig|sra|srta|str|vgl|zzgl|ул|пл|[ap]\.\s?m)\.$/iu;
/** "No. 7" goes on, and "He said no." ends. */
const BEFORE_NUMBER =
  /(?:^|[^\p{L}\p{N}])(?:nos?|nr|núm|abb|abs|art|bd|cap|chap|fig|kap|op|pp|tel|vol|jan|feb|aug|sept?|o[ck]t|nov|de[cz])\.$/iu;

function goesOn(before: string, after: string): boolean {
  return /^\p{Ll}/u.test(after) || NO_END.test(before) || (/^\p{N}/u.test(after) && BEFORE_NUMBER.test(before));
}

function betweenWords(sentence: string, most: number): string[] {
  const pieces: string[] = [];
  let rest = sentence;
  while (rest.length > most) {
    const blank = rest.lastIndexOf(' ', most);
    const end = blank > 0 ? blank : most - (/[\ud800-\udbff]/.test(rest[most - 1]!) ? 1 : 0);
    pieces.push(rest.slice(0, end));
    rest = rest.slice(end).trimStart();
  }
  return [...pieces, rest].filter(Boolean);
}
