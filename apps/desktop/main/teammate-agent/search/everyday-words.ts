// Everyday words that name a paper only where they are said so: "your ID", "dad's will", "my salary", "when do we check in".
import { fileSearchWords } from '#shared/asks/fields/search-words.ts';
import { fold } from '#shared/text/fold.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

const FAMILIES: Readonly<Record<string, readonly string[]>> = {
  id: ['id-card', 'passport', 'driving-licence'],
  will: ['will'],
  license: ['driving-licence'],
  salary: ['payslip'],
  wages: ['payslip'],
};

/** "The ID number", "the will to live" and "your license plate" are something else. */
const OWNED =
  /(?<![\p{L}'’])(?:the|my|your|his|her|our|their|\p{L}+['’]s)\s+(id|will|(?<!the\s+)license|salary|wages)(?=\s*(?:$|[^\p{L}\s]|(?:and|or|please|pls|thanks|from|for|scan|copy|pdf)(?!\p{L})))/giu;

/** Where nothing else is said, the bill is meant. */
const ELECTRICITY =
  /^(?:(?:the|our|my|your)\s+)?(electricity|electricidad|electricite|strom)(?:\s+(?:for|from|in|of|vom|im|fur|de|du|del))?$/;

/** A passport in a third of Europe's languages, and a boarding pass with any other word. */
const PASS =
  /^(?:(?:mijn|jouw|je|min|mitt|mit|din|ditt|dit|minu|sinu|muj|tvuj|moj|tvoj|kopie|kopia|kopi)\s+)*(pass|pas|passi|passet)[\s.!?]*$/;

/** "In two minutes" names none. */
const MINUTES =
  /^(?:(?:the|our|last|latest|signed|meeting) )*(minute)s(?:\s+(?:from|for|on|of(?! (?:the |our |last )?meeting))(?!\p{L}).*)?$/u;

/** "Check in the drawer" is after no hotel, and "the boarding pass for check-in" neither. */
const CHECK_IN =
  /(?<!\p{L})(?:(?:we|i|you|they|is|(?<!for )the)\s+check[ -]?(?:in|out)|^check[ -]?(?:in|out)(?=\s+(?:time|date|day)))(?=\s*(?:$|[^\p{L}\s]|(?:time|date|day|at|on)(?!\p{L})))/u;

/** `timeless` is the text without the times that it names. */
export function papersOfEverydayWords(text: string, timeless = text): UnderstoodAsk['families'] {
  const owned = [...text.normalize('NFC').matchAll(OWNED)].flatMap(([, said]) => {
    const word = fold(said!);
    return FAMILIES[word]!.map((family) => ({ family, words: [word] }));
  });
  const rest = fold(fileSearchWords(timeless));
  const [, electricity] = ELECTRICITY.exec(rest) ?? [];
  const [, minutes] = MINUTES.exec(rest) ?? [];
  const [, pass] = PASS.exec(fold(text).trim()) ?? [];
  return [
    ...owned,
    ...(electricity ? [{ family: 'electric-bill', words: [electricity] }] : []),
    ...(minutes ? [{ family: 'meeting-notes', words: [minutes] }] : []),
    ...(pass ? [{ family: 'passport', words: [pass] }] : []),
    ...(CHECK_IN.test(fold(text)) ? [{ family: 'hotel-booking', words: ['hotel'] }] : []),
  ];
}
