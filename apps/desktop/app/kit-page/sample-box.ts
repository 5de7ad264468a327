// Files that exist only here, as the search engine of a computer would tell the first box of them: it reads on while the
// box is open.
import type {
  BoxReading,
  CardKind,
  FeedMatch,
  FirstBoxCard,
  UnderstoodCard,
} from '#shared/teammate/records/understood.ts';
import type { BoxMine } from '../teammate/onboarding/box/screen/feed.ts';

/**
 * `seen` has two uses: it is searched together with the name, and it becomes the snippet whose
 * spans are marked. Both rely on it being the same string.
 */
type Sample = [kind: CardKind, folder: string, name: string, why: UnderstoodCard['why'], seen: string];

/**
 * The order counts: card n takes entry n modulo the length, twelve now. Adding or moving an entry
 * changes which cards end up private and what later ids stand for.
 */
const SAMPLES: Sample[] = [
  [
    'doc',
    'Documents/Flat',
    'Lease Marina Street 14.pdf',
    'content',
    'The tenant may keep one cat in the flat on the second floor.',
  ],
  ['picture', 'Pictures/Summer', 'IMG_2041.jpg', 'shows', 'harbour, sailing boat, sunset'],
  [
    'doc',
    'Documents/Taxes',
    'Invoice 2024-117.pdf',
    'content',
    'Two days of drawing plans for the boathouse, 1,240 euros.',
  ],
  ['video', 'Films', 'First steps.mp4', 'shows', 'garden, child walking, grandmother'],
  [
    'doc',
    'Documents/Letters',
    'To the school.docx',
    'content',
    'Nora will miss the swimming lesson because of her ear.',
  ],
  ['picture', 'Scans', 'Scan 0012.png', 'image-text', 'Guarantee for the washing machine until March 2027'],
  [
    'doc',
    'Documents/Recipes',
    'Plum cake.docx',
    'content',
    'Let the dough rest for an hour before the plums go on it.',
  ],
  [
    'doc',
    'Documents/Work',
    'Minutes 12 May.docx',
    'content',
    'The new timetable begins in September; Ben asks the drivers.',
  ],
  ['picture', 'Pictures/Nora', 'IMG_1877.jpg', 'shows', 'birthday cake, candles, table'],
  ['doc', 'Documents/Car', 'Insurance 2025.pdf', 'content', 'The excess for damage by hail is 150 euros.'],
  ['video', 'Films', 'Regatta.mp4', 'shows', 'boats, wind, orange buoy'],
  [
    'doc',
    'Documents/Garden',
    'What to plant.xlsx',
    'content',
    'Beans after the last frost, garlic in October.',
  ],
];

const TINTS = ['#7fb6ae', '#d9a441', '#8aa4c8', '#c98a7a', '#94b07a', '#b79ac4'];
/** So many more are read each second. */
const READS_A_SECOND = 24;
/**
 * The most cards one answer of `since` holds. With 60 cards all read, cursor 0 gives 40 cards and
 * cursor 40 gives the remaining 20, so a caller has to ask again from the returned cursor.
 */
const LONGEST_ANSWER = 40;

/** Every ninth card is private. */
export function sampleCards(count: number): FirstBoxCard[] {
  // The result depends on `count` alone, so two calls with the same number give equal cards with
  // the ids f0, f1 and so on.
  return Array.from({ length: count }, (_, n): FirstBoxCard => {
    const [kind, folder, name, why, seen] = SAMPLES[n % SAMPLES.length]!;
    // True for n = 8, 17, 26 and so on. Such a card carries its id and kind and nothing else, so
    // there is no name or text that could be shown or searched.
    if (n % 9 === 8) return { id: `f${n}`, kind, private: true };
    // Keeps names apart once the samples repeat. Card 13 is in round 1 and becomes “IMG_2041
    // 2.jpg”: the lookahead matches the empty place before the extension, so the number goes in
    // there and nothing is replaced.
    const round = Math.floor(n / SAMPLES.length);
    return {
      id: `f${n}`,
      kind,
      folder,
      name: round ? name.replace(/(?=\.\w+$)/, ` ${round + 1}`) : name,
      why,
      seen,
    };
  });
}

/** `atOnce`: everything has been read already. */
export function sampleBox(count = 60, atOnce = false): BoxMine {
  // The whole list is made at once and doesn't change afterwards. Reading on merely reveals a
  // longer beginning of it, which is why a plain index can serve as cursor.
  const cards = sampleCards(count);
  const began = Date.now();
  // Worked out from the clock when asked, so there is no timer to stop. After one second 24 cards
  // are read, and 60 are reached after two and a half; the minimum keeps it there.
  const readBy = (): number =>
    atOnce ? count : Math.min(count, Math.floor(((Date.now() - began) / 1000) * READS_A_SECOND));
  return {
    understood: {
      // The cursor is the number of cards the caller already has. Two seconds after opening,
      // cursor 0 gives 40 of the 48 cards read, with 40 as the next cursor and a total of 48.
      async since(cursor) {
        // When nothing new has been read, the end is not beyond the start, the slice is empty and
        // the cursor comes back unchanged.
        const fresh = cards.slice(cursor, Math.min(readBy(), cursor + LONGEST_ANSWER));
        const next = cursor + fresh.length;
        return { epoch: 1, cards: fresh, gone: [], cursor: next, total: readBy(), reading: reading(readBy()) };
      },
      // Searches what has been read so far, so the same words can find more a moment later. `seq`
      // goes back untouched, for the caller to tell which question is answered.
      match: async (text, seq) => matchIn(cards.slice(0, readBy()), text, seq),
    },
    // The default `{}` lets it be called with an id alone. An unknown id, a private card or a text
    // document gives null. It looks through all cards, also those not yet read.
    async thumbnail(id, { atS, size } = {}) {
      const card = cards.find((one) => one.id === id);
      return card && !card.private ? picture(card, size === 'tile' ? 160 : 640, atS) : null;
    },
  };

  // A function declaration is hoisted, so `since` above may use it although it stands after the
  // return.
  function reading(read: number): BoxReading {
    // Private cards count too, since they keep their kind.
    const of = (kind: CardKind) => ({
      read: cards.slice(0, read).filter((card) => card.kind === kind).length,
      total: cards.filter((card) => card.kind === kind).length,
    });
    const phase = read < count ? 'doc' : null;
    return { named: count, doc: of('doc'), picture: of('picture'), video: of('video'), phase };
  }
}

/**
 * Each word has to occur somewhere in the name or the seen text, in whatever order and also inside
 * a longer word. With an empty text there are no words, `every` is true, and each card that isn't
 * private is found.
 */
function matchIn(cards: readonly FirstBoxCard[], text: string, seq: number): FeedMatch {
  const words = text.toLowerCase().split(/\s+/).filter(Boolean);
  const has = (where: string): boolean => words.every((word) => where.toLowerCase().includes(word));
  const found = cards.filter(
    (card): card is UnderstoodCard => !card.private && has(`${card.name} ${card.seen}`),
  );
  const first = found[0];
  // The spans are places in `seen` of the first card found, in the order of the words. “lease cat”
  // finds the lease: “lease” is in its name alone and gives no span, while “cat” gives [24, 27].
  // Only the first occurrence of a word is marked.
  const spans = words.flatMap((word): [number, number][] => {
    const at = first?.seen.toLowerCase().indexOf(word) ?? -1;
    return at < 0 ? [] : [[at, at + word.length]];
  });
  // The reason is 'name' when the name alone holds all the words, otherwise the card's own `why`.
  // With nothing found, `first` is undefined and `top` ends up as null.
  const top = first && {
    ref: first.id,
    card: first,
    why: [has(first.name) ? ('name' as const) : (first.why ?? 'content')],
    ...(first.kind === 'video' ? { atS: 13 } : null),
    snippet: first.seen,
    spans,
  };
  return { seq, ids: found.map(({ id }) => id), found: found.length, more: false, ms: 1, top: top ?? null };
}

/** Texts have none but their first page; a film's changes by the second. */
function picture({ kind, name, seen, id }: UnderstoodCard, side: number, atS = 0): string | null {
  if (name.endsWith('.docx')) return null;
  // Drops the “f” of the id and uses the number, so a card keeps its colour between calls. Card f1
  // with a name of twelve letters gives 13 modulo 6, the second tint. An id of another form would
  // give NaN and no colour.
  const tint = TINTS[(Number(id.slice(1)) + name.length) % TINTS.length]!;
  // The sun moves to the right with the second asked for: at 0 it stands at 30, and at 13 at 121,
  // still inside the width of 160.
  const sun = 30 + atS * 7;
  // The lines of a document differ in length by arithmetic and not by chance, 120, 83, 96 and so
  // on, so the picture is the same each time.
  const drawing =
    kind === 'doc'
      ? `<path fill="#fff" d="M0 0h160v120H0z"/><text x="14" y="22" font-size="8" font-weight="700" font-family="sans-serif">${name.split('.')[0]}</text>` +
        `<path stroke="#1c232140" stroke-width="2.4" d="${Array.from({ length: 9 }, (_, n) => `M14 ${34 + n * 9}h${120 - ((n * 37) % 50)}`).join('')}"/>`
      : `<path fill="${tint}" d="M0 0h160v120H0z"/><circle cx="${sun}" cy="36" r="13" fill="#fff8e0"/>` +
        `<path fill="#1c232166" d="M0 92q40-26 80-6t80-10v44H0z"/><path fill="#fffc" d="M70 82l14-34v34z"/><title>${seen}</title>`;
  // The height is three quarters of the width, like the view box of 160 by 120: a tile is 160 by
  // 120, the large one 640 by 480.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 120" width="${side}" height="${side * 0.75}">${drawing}</svg>`;
  // The drawing has to be encoded: a bare # of a colour would start the fragment of the address
  // and cut the picture off.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
