// Papers of one sort that don't answer for each other: a home's insurance doesn't say when a car's ends, nor a hotel's booking which seat a flight has.
import { fold } from '#shared/text/fold.ts';
import { matchFamilies } from '../families/match-families.ts';
import { termRe } from '../sensitive/term-patterns.ts';

interface Kind {
  sort: 'insurance' | 'travel' | 'identity';
  families: readonly string[];
  /** By which a paper says it that doesn't name itself: "Homeowners, declarations page". In a question, a word of `SORTS` stands beside them. */
  words?: RegExp;
}

const SORTS: Partial<Record<Kind['sort'], RegExp>> = {
  insurance:
    /insur|versicher|assur|segur|assicur|verzeker|ubezpiecz|forsikr|forsakr|(?<!\p{L})(?:polic(?:y|e)|poliza|polizza|bao hiem)(?!\p{L})/u,
  travel:
    /booking|reservation|confirmation|record locator|buchung|reserva|prenotazione|boeking|(?<!\p{L})(?:pnr|ticket|ma dat|ma xac nhan)(?!\p{L})/u,
};

const KINDS: readonly Kind[] = [
  {
    sort: 'insurance',
    families: ['car-insurance'],
    words: termRe(
      'car|auto|vehicle|motor|truck|van|motorcycle|motorbike|scooter|kfz|motorrad|coche|moto|voiture|automobile|ô tô|xe',
    ),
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
  {
    sort: 'insurance',
    families: [],
    words: termRe('life|lebensversicherung|risikolebensversicherung|vida|vie|vita|levensverzekering|nhân thọ'),
  },
  {
    sort: 'insurance',
    families: [],
    words: termRe(
      'liability|haftpflicht|haftpflichtversicherung|privathaftpflicht|privathaftpflichtversicherung|responsabilidad civil|responsabilité civile|responsabilità civile',
    ),
  },
  {
    sort: 'insurance',
    families: [],
    words: termRe('legal|rechtsschutz|rechtsschutzversicherung|protection juridique'),
  },
  {
    sort: 'insurance',
    families: [],
    words: termRe('pet|pets|dog|cat|tierversicherung|hundeversicherung|mascota|mascotas|animaux'),
  },
  { sort: 'insurance', families: [], words: termRe('boat|yacht|barco|bateau|barca|bootsversicherung') },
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
  {
    sort: 'travel',
    families: [],
    words: termRe(
      'rental car|car rental|car hire|hire car|mietwagen|alquiler de coches|location de voiture|autonoleggio',
    ),
  },
  { sort: 'travel', families: [], words: termRe('ferry|fähre|ferri|traghetto|bus|coach|autobús|autocar') },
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
  const asked = askedIn(question);
  if (asked.length === 0) return papers;
  const sorts = new Set(asked.map(({ sort }) => sort));
  const said = new Map(papers.map((paper) => [paper, saidBy(paper.rec).filter(({ sort }) => sorts.has(sort))]));
  const own = papers.filter((paper) => said.get(paper)!.some((kind) => asked.includes(kind)));
  return own.length > 0 ? own : papers.filter((paper) => said.get(paper)!.length === 0);
}

/** Many a kind has no family of its own: "life insurance". */
function askedIn(question: string): Kind[] {
  const named = namedIn(question);
  if (named.length > 0) return named;
  const folded = fold(question.normalize('NFC'));
  return KINDS.filter(({ sort, words }) => SORTS[sort]?.test(folded) && words?.test(folded));
}

function namedIn(text: string): Kind[] {
  const named = matchFamilies(text).map(({ family }) => family);
  return KINDS.filter(({ families }) => families.some((family) => named.includes(family)));
}

function saidBy({ name, text }: { name: string; text: string }): Kind[] {
  const lines = text.split('\n', 40).filter((line) => line.trim());
  // Its name says it more surely than that of the firm above it.
  const said = [name.replace(/[_.-]+/g, ' '), lines.slice(0, FIRST_LINES).join('\n').slice(0, MOST_READ)];
  for (const source of said) {
    const named = namedIn(source);
    const folded = fold(source.normalize('NFC'));
    const kinds = named.length > 0 ? named : KINDS.filter(({ words }) => words?.test(folded));
    if (kinds.length > 0) return kinds;
  }
  return [];
}
