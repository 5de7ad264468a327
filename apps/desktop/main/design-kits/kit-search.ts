// Finds designs for a request in a person's words, and for what they choose of the facets. A table of words tells what a request asks for;
// where it tells nothing, the design that fits best says how it is.
import { FACET_VOCAB, type KitSample, type KitShelf } from '#shared/service/designs.ts';
import { isFacet, readFacetLine } from '#shared/service/facet-line.ts';
import { themeOptions } from './kit-theme.ts';
import type { KitFacets, ShippedKit } from './shipped-kits.ts';

/** What kind of page the designs are shown on. */
export type KitPage = 'presentation' | 'doc' | 'webpage';

export interface KitWish {
  /** The person's own words. */
  prompt?: string;
  /** How they were read before, or more words. */
  searchText?: string;
  /** A part of the name. */
  q?: string;
  facets?: Readonly<Record<string, readonly string[]>>;
  visualFormat?: string | null;
  offset?: number;
  limit?: number;
}

const USUAL_LIMIT = 40;

/** Null for kinds that have no designs. */
export function kitPageOf(visualFormat: string | null | undefined): KitPage | null {
  const name = (visualFormat || 'doc').replace(/@v\d+$/, '');
  if (name === 'presentation') return 'presentation';
  if (/^(?:doc|document)$/.test(name)) return 'doc';
  return /^(?:webpage|form|fluid)$/.test(name) ? 'webpage' : null;
}

/** In the order in which the kits are given. */
export function popularKits(kits: readonly ShippedKit[], wish: KitWish): KitShelf {
  return shelf(kits, wish);
}

export function searchKits(kits: readonly ShippedKit[], wish: KitWish): KitShelf {
  const { prompt = '', searchText = '' } = wish;
  const isRead = readFacetLine(searchText).length > 0;
  const words = wordsIn(`${prompt} ${isRead ? '' : searchText}`);
  const best = isRead ? undefined : ranked(kits, words, facetsAsked(words))[0];
  const reading = best ? facetLine({ ...best.facets, ...facetsAsked(words) }, best.facets.palette) : searchText;
  // Whoever comes back with the reading finds the same order.
  return { ...shelf(ranked(kits, words, facetsOfLine(reading)), wish), searchText: reading };
}

/** Designs to look at meanwhile: first those that have the wished facets, then all others. */
export function sampleKits(kits: readonly ShippedKit[], wish: KitWish): KitSample {
  const page = kitPageOf(wish.visualFormat);
  const matching = kits.filter((kit) => hasFacets(kit, wish.facets ?? {}));
  const ordered = page ? [...matching, ...kits.filter((kit) => !matching.includes(kit))] : [];
  const { offset = 0, limit = USUAL_LIMIT } = wish;
  const results = ordered.slice(offset, offset + limit).map((kit) => offered(kit, page!));
  return {
    results,
    totalKits: kits.length,
    total: ordered.length,
    matched: page ? matching.length : 0,
    hasMore: offset + results.length < ordered.length,
  };
}

function shelf(kits: readonly ShippedKit[], wish: KitWish): KitShelf {
  const { q = '', facets = {}, offset = 0, limit = USUAL_LIMIT } = wish;
  const page = kitPageOf(wish.visualFormat);
  const typed = q.trim().toLowerCase();
  const named = page ? kits.filter(({ name }) => name.toLowerCase().includes(typed)) : [];
  const found = named.filter((kit) => hasFacets(kit, facets));
  const results = found.slice(offset, offset + limit).map((kit) => offered(kit, page!));
  return {
    enabled: true,
    results,
    matchCount: found.length,
    total: page ? kits.length : 0,
    hasMore: offset + results.length < found.length,
    facets: countFacets(named, facets),
    selectedFacets: Object.fromEntries(Object.entries(facets).map(([axis, values]) => [axis, [...values]])),
  };
}

function offered(kit: ShippedKit, page: KitPage): KitShelf['results'][number] {
  const { slug, name, revision } = kit;
  const { palette: _, ...facets } = kit.facets;
  const face = page === 'doc' ? '' : `?face=${page}`;
  const previewUrl = `/api/v1/templates/${slug}/preview${face}`;
  return { slug, displayName: name, revision, previewUrl, theme: themeOptions(kit), ...facets };
}

/** Of several values of one axis, any will do. */
function hasFacets({ facets }: ShippedKit, wanted: Readonly<Record<string, readonly string[]>>): boolean {
  return Object.entries(wanted).every(
    ([axis, values]) => values.length === 0 || values.includes(facets[axis as keyof KitFacets] ?? ''),
  );
}

/** What each value would show, with what is chosen of the other axes. */
function countFacets(
  kits: readonly ShippedKit[],
  chosen: Readonly<Record<string, readonly string[]>>,
): NonNullable<KitShelf['facets']> {
  const axes = Object.keys(FACET_VOCAB) as (keyof typeof FACET_VOCAB)[];
  return Object.fromEntries(
    axes.map((axis) => {
      const { [axis]: _, ...others } = chosen;
      const counts = Map.groupBy(
        kits.filter((kit) => hasFacets(kit, others)),
        ({ facets }) => facets[axis],
      );
      return [axis, [...counts].map(([value, found]) => ({ value, count: found.length }))];
    }),
  );
}

type Asked = Partial<Omit<KitFacets, 'palette'>>;

/** Words, or their beginnings, and what they say of the wished design. The first that says something of an axis counts. */
const TELLING: readonly [words: string, asked: Asked][] = [
  ['child children kid kindergarten toddler crayon toy', { audience: 'child', register: 'playful' }],
  ['birthday playful funny worksheet', { register: 'playful' }],
  ['teen youth', { audience: 'teen', register: 'playful' }],
  ['thesis research study paper science laborator experiment', { audience: 'scholar', register: 'academic' }],
  ['student class lesson course lecture homework exam', { audience: 'student', register: 'academic' }],
  ['code engineer software technical manual', { register: 'technical', artDirection: 'typewritten' }],
  [
    'business company quarter annual finance budget investor strateg client sales report proposal board',
    { audience: 'professional', register: 'business' },
  ],
  ['gala luxur fashion wine jewel elegant award', { register: 'elegant', background: 'dark' }],
  ['dark night', { background: 'dark', mode: 'dark' }],
  ['party festival concert launch music fair sport parade', { register: 'festive' }],
  ['essay story memoir letter poem travel magazine novel', { register: 'editorial' }],
  ['simple plain minimal clean calm', { artDirection: 'minimal' }],
  ['colourful colorful bright loud bold', { background: 'colour', artDirection: 'poster' }],
];

function facetsAsked(words: readonly string[]): Asked {
  const told = TELLING.filter(([telling]) => telling.split(' ').some((word) => says(words, word)));
  return Object.assign({}, ...told.map(([, asked]) => asked).reverse());
}

function facetsOfLine(searchText: string): Asked {
  const tags = readFacetLine(searchText).filter(({ axis }) => axis !== 'palette');
  return Object.fromEntries(tags.map(({ axis, value }) => [axis, value]));
}

function ranked(kits: readonly ShippedKit[], words: readonly string[], asked: Asked): ShippedKit[] {
  const points = new Map(kits.map((kit) => [kit, pointsOf(kit, words, asked)]));
  return kits.toSorted((a, b) => points.get(b)! - points.get(a)!);
}

function pointsOf({ name, about, facets }: ShippedKit, words: readonly string[], asked: Asked): number {
  const hits = [name.toLowerCase(), ...about].filter((word) => says(words, word)).length;
  const alike = Object.entries(asked).filter(([axis, value]) => facets[axis as keyof Asked] === value).length;
  return 3 * hits + 2 * alike;
}

/** "parties" is no "party", but "children" and "child's" begin with "child". */
function says(words: readonly string[], telling: string): boolean {
  return words.some((word) => word === telling || (telling.length >= 4 && word.startsWith(telling)));
}

function wordsIn(text: string): string[] {
  return text.toLowerCase().match(/\p{L}{3,}/gu) ?? [];
}

function facetLine({ register, audience, artDirection, density, background }: Asked, palette: string): string {
  const ground = isFacet('background', background) ? `${background} background` : '';
  return [register, audience, artDirection, density, palette, ground].filter(Boolean).join(' · ');
}
