// Short words that name a paper only beside whose it is: "your ID", "dad's will".
import { fold } from '#shared/text/fold.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

const FAMILIES: Readonly<Record<string, readonly string[]>> = {
  id: ['id-card', 'passport', 'driving-licence'],
  will: ['will'],
};

/** "The ID number" and "the will to live" are something else. */
const OWNED =
  /(?<![\p{L}'’])(?:the|my|your|his|her|our|their|\p{L}+['’]s)\s+(id|will)(?=\s*(?:$|[^\p{L}\s]|(?:and|or|please|pls|thanks|from|for|scan|copy|pdf)(?!\p{L})))/giu;

export function ownedPapers(text: string): UnderstoodAsk['families'] {
  return [...text.normalize('NFC').matchAll(OWNED)].flatMap(([, said]) => {
    const word = fold(said!);
    return FAMILIES[word]!.map((family) => ({ family, words: [word] }));
  });
}
