// Papers of one sort that don't answer for each other: a home's insurance doesn't say when a car's ends, nor a hotel's booking which seat a flight has.
import { fold } from '#shared/text/fold.ts';
import { matchFamilies } from '../families/match-families.ts';
import { termRe } from '../sensitive/term-patterns.ts';

interface Kind {
  sort: 'insurance' | 'travel' | 'identity';
  families: readonly string[];
  /** By which a paper says it that doesn't name itself: "Homeowners, declarations page". */
  words?: RegExp;
}

const KINDS: readonly Kind[] = [
  {
    sort: 'insurance',
    families: ['car-insurance'],
    words: termRe('car|auto|vehicle|motor|kfz|coche|voiture|automobile|ô tô|xe'),
  },
  {
    sort: 'insurance',
    families: ['home-insurance'],
    words: termRe(
      'home|homeowner|homeowners|renters|dwelling|household|hausrat|wohngebäude|hogar|habitation|casa|inboedel',
    ),
  },
  {
    sort: 'insurance',
    families: ['health-insurance'],
    words: termRe('health|medical|dental|kranken|salud|santé|salute|saúde|y tế'),
  },
  {
    sort: 'insurance',
    families: ['travel-insurance'],
    words: termRe('travel|trip|reise|viaje|voyage|viaggio|viagem'),
  },
  // Asked for a car's insurance, they have an end, too.
  { sort: 'insurance', families: ['vehicle-registration', 'vehicle-title'] },
  {
    sort: 'travel',
    families: ['flight-ticket', 'boarding-pass'],
    words: termRe('flight|airline|airlines|boarding|flug|vuelo|vol|volo|voo|vlucht'),
  },
  {
    sort: 'travel',
    families: ['train-ticket'],
    words: termRe('train|rail|railway|bahn|zug|tren|treno|comboio|trein'),
  },
  {
    sort: 'travel',
    families: ['hotel-booking'],
    words: termRe('hotel|hôtel|hostel|guesthouse|pension|khách sạn'),
  },
  { sort: 'identity', families: ['residence-permit'] },
  { sort: 'identity', families: ['id-card'] },
];
const FIRST_LINES = 3;
const MOST_READ = 400;

/** Of the kind that a question names, or, where no paper says that it is, those that say no other. All, where it names none. */
export function ofAskedKind<T extends { rec: { name: string; text: string } }>(
  papers: readonly T[],
  question: string,
): readonly T[] {
  const asked = namedIn(question);
  if (asked.length === 0) return papers;
  const sorts = new Set(asked.map(({ sort }) => sort));
  const said = new Map(papers.map((paper) => [paper, saidBy(paper.rec).filter(({ sort }) => sorts.has(sort))]));
  const own = papers.filter((paper) => said.get(paper)!.some((kind) => asked.includes(kind)));
  return own.length > 0 ? own : papers.filter((paper) => said.get(paper)!.length === 0);
}

function namedIn(text: string): Kind[] {
  const named = matchFamilies(text).map(({ family }) => family);
  return KINDS.filter(({ families }) => families.some((family) => named.includes(family)));
}

function saidBy({ name, text }: { name: string; text: string }): Kind[] {
  const lines = text.split('\n', 40).filter((line) => line.trim());
  const top = [name.replace(/[_.-]+/g, ' '), ...lines.slice(0, FIRST_LINES)].join('\n').slice(0, MOST_READ);
  const named = namedIn(top);
  if (named.length > 0) return named;
  const folded = fold(top.normalize('NFC'));
  return KINDS.filter(({ words }) => words?.test(folded));
}
