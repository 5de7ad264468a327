// The routes of design kits. The kits that come with the program are answered here; for others a service is asked, if there is
// one. A page that gets another design is kept as a version first, whatever was kept before.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { childRel, parentRel } from '#shared/files/local-key.ts';
import { onUsualPaper } from '#shared/page/format/blank-document.ts';
import { type FromKitRoutes, PLAIN_KIT } from '#shared/page/making/kit-request.ts';
import { mirroredBoxes } from '#shared/page/slide-operations.ts';
import { FACET_VOCAB } from '#shared/service/designs.ts';
import { codeOf } from '../files/atomic-write.ts';
import { json, type LocalApiAnswer, LocalHttpError } from '../local-api/answers.ts';
import type { ApiCall, TableFor } from '../local-api/api-call.ts';
import { pageTitle } from '../local-api/reading/page-text.ts';
import { revisionOfBytes } from '../workspace/file-revision.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { RevisionConflict } from '../workspace/write-fence.ts';
import { inLanguage, inLanguageOf, isRightToLeft, kitAssetFolder, titledPage } from './kit-markup.ts';
import { kitPreview } from './kit-preview.ts';
import { type KitWish, kitPageOf, popularKits, sampleKits, searchKits } from './kit-search.ts';
import { themedSeed } from './kit-theme.ts';
import { MAX_SLIDES, MAX_TEXTS } from './kit-words.ts';
import { type KitStock, plainSeed, SHIPPED_STOCK } from './shipped-kits.ts';
import { type KitSeed, kitStartPage } from './start-page.ts';

/** A kit as it travels, with its pictures and styles by their places in it, in base64. */
export interface SentKitSeed extends KitSeed {
  /**
   * `keepAssets` writes only the places that match `ASSET` and hold a string, and skips the rest
   * without an error.
   */
  assets?: Record<string, string>;
}

/**
 * Gets a slug that `seedOf` has already checked. `wanted` carries `revision` and `language` only
 * if the request gave them. Null ends in a 404.
 */
export type FindKitSeed = (slug: string, wanted: URLSearchParams) => Promise<SentKitSeed | null>;

/** Answers for the kits of the program, below "/templates/"; null for all others. */
export async function shippedKitAnswer(
  call: ApiCall,
  staticRoot: string,
  stock: KitStock = SHIPPED_STOCK,
): Promise<LocalApiAnswer | null> {
  // With a `part`, the slug is left out of `asked`, so "/templates/popular/preview" means a kit
  // called "popular", while "/templates/popular" is the list. A path that doesn't match leaves
  // `slug` empty and ends in null below.
  const [, slug = '', part] = /^\/templates\/([\w-]+)(?:\/(preview|seed))?$/.exec(call.path) ?? [];
  const asked = `${call.method} ${part ? '' : slug}`;
  if (asked === 'GET popular') return json(200, popularKits(await stock.offered(), wishIn(call.query)));
  if (asked === 'GET sample') return json(200, sampleKits(await stock.offered(), wishIn(call.query)));
  if (asked === 'POST search') return json(200, searchKits(await stock.offered(), wishSent(call.json())));
  const kit = call.method === 'GET' && part ? await stock.kit(slug) : null;
  if (!kit) return null;
  if (part === 'seed') return json(200, { ...kit.seed, assets: {} });
  // A missing face and a kind without designs, such as "sheet", both show the document face.
  const face = kitPageOf(call.query.get('face')) ?? 'doc';
  const choice = { colour: call.query.get('colour') ?? '', font: call.query.get('font') ?? '' };
  return { status: 200, headers: PREVIEW_HEADERS, body: await kitPreview(kit, face, staticRoot, choice) };
}

export function fromKitRoutes(
  store: LocalStore,
  findSeed: FindKitSeed = noOther,
  stock: KitStock = SHIPPED_STOCK,
): TableFor<FromKitRoutes> {
  // Writes what `make` builds from the present text, on condition that the file is still the one
  // that was read. If somebody saved in between, the write ends in a `RevisionConflict`, and
  // everything is read and made anew. `make` can therefore run several times and must depend on
  // its argument alone.
  async function replace(rel: string, make: (before: string) => string): Promise<void> {
    for (let tries = 1; ; tries++) {
      // Only a missing file counts as empty; any other failure to read must not lead to writing
      // over a page that exists.
      const now = await store.readBytes(rel).catch((error) => {
        if (codeOf(error) === 'ENOENT') return null;
        throw error;
      });
      // The revision comes from the bytes read first. If the file changes between the two reads,
      // that revision is out of date and the write is refused, so a newer text is never paired
      // with an older revision unnoticed.
      const before = now ? await store.read(rel) : '';
      try {
        await store.write(rel, make(before), now ? revisionOfBytes(now) : '', { keepsVersion: true });
        return;
      } catch (error) {
        // The last try passes its conflict on, so a file that keeps changing can't hold the
        // request forever.
        if (!(error instanceof RevisionConflict) || tries === TRIES) throw error;
      }
    }
  }

  async function keepAssets(page: string, { slug, assets = {} }: SentKitSeed): Promise<void> {
    for (const [place, content] of Object.entries(assets)) {
      if (!ASSET.test(place) || typeof content !== 'string') continue;
      // The pictures and styles go into a folder beside the page, named after the design by
      // `kitAssetFolder`.
      const rel = store.relOf(`${store.keyOf(parentRel(page))}/${kitAssetFolder(slug)}/${place}`);
      await store.write(rel, Buffer.from(content, 'base64'));
    }
  }

  return {
    async 'POST /files/from-kit'(call) {
      // `given` keeps the theme, hints, outline, deck, `replace` and `readFrom` as they were sent.
      // They are unchecked here.
      const { folderPath, fileName, kitSlug, kitRevision, language, face, title, ...given } = call.json();
      // Asked before anything is written, so a refused deck leaves no page behind.
      if (tooMuch(given.deck))
        throw new LocalHttpError(413, 'This deck has more slides than a design can take');
      const name = typeof fileName === 'string' ? fileName : '';
      if (!isHtmlName(name)) throw new LocalHttpError(400, 'A page needs a name that ends in .html');
      const locale = typeof language === 'string' ? language : undefined;
      const seed = await seedOf(
        kitSlug,
        { revision: kitRevision, language: locale, theme: given.theme },
        findSeed,
        stock,
      );
      if (!seed) throw new LocalHttpError(404, 'There is no such design');
      const page = startPage(seed, {
        face: String(face),
        hints: given.hints,
        outline: given.outline,
        deck: given.deck,
        title: typeof title === 'string' ? title : '',
      });

      const folder = store.relOf(folderPath);
      // `readable` comes last because it judges the direction of the finished markup, after the
      // language has been set.
      const begun = readable(onUsualPaper(inLanguage(page, locale), locale));
      // Not final: `createFile` may choose another name, and both the assets and the answer must
      // follow it.
      let rel = childRel(folder, name, store.rules);
      // Only a real `true` replaces a page; the text "true" makes a new one.
      if (given.replace === true) {
        await replace(rel, (before) => {
          if (!before.trim()) return begun;
          // The title that the page has already is kept, unless the request brings one.
          const own = pageTitle(before);
          const named = own && !title ? titledPage(page, own) : page;
          const dressed = readable(inLanguageOf(inLanguage(named, locale), before));
          // Works on the finished design, since it looks for the old lines in exactly the markup
          // that will be saved.
          return withLaterWords(dressed, given.readFrom, before);
        });
      } else {
        const wishes = { ensureUnique: true, uniqueStyle: 'paren', content: begun } as const;
        ({ rel } = await store.createFile(folder, name, wishes));
      }
      // Comes after the page, because only now its final place is known. If an asset can't be
      // written, the request fails although the page is there.
      await keepAssets(rel, seed);
      return json(200, { success: true, filePath: store.keyOf(rel) });
    },
  };
}

const TRIES = 3;
/**
 * Lets through "shareddesign.css" and files directly in "media", such as "media/photo.min.png".
 * "media/../x" and "media/a/b.png" don't match, so a place can't lead out of the folder of the
 * design.
 */
const ASSET = /^(?:shareddesign\.css|media\/\w[\w-]*(?:\.[\w-]+)*)$/;
/** A preview is somebody else's page when it is opened by its address. */
export const PREVIEW_HEADERS = {
  'Content-Type': 'text/html; charset=utf-8',
  'Cache-Control': 'max-age=300',
  'X-Content-Type-Options': 'nosniff',
  'Content-Security-Policy':
    "sandbox; default-src 'none'; style-src 'unsafe-inline'; font-src data:; img-src data:",
};

async function noOther(): Promise<null> {
  return null;
}

/**
 * Looks in a fixed order: the plain kit, then the stock, then `findSeed`. The theme is applied
 * only to kits from the stock, and the revision and language reach only `findSeed`.
 */
async function seedOf(
  slug: unknown,
  wanted: { revision: unknown; language?: string; theme: unknown },
  findSeed: FindKitSeed,
  stock: KitStock,
): Promise<SentKitSeed | null> {
  if (typeof slug !== 'string' || !/^[\w-]{1,100}$/.test(slug)) return null;
  const query = new URLSearchParams();
  if (typeof wanted.revision === 'number') query.set('revision', String(wanted.revision));
  if (wanted.language) query.set('language', wanted.language);
  if (slug === PLAIN_KIT) return plainSeed();
  const shipped = await stock.kit(slug);
  return shipped ? themedSeed(shipped, wanted.theme) : findSeed(slug, query);
}

function startPage(seed: KitSeed, options: Parameters<typeof kitStartPage>[1]): string {
  try {
    return kitStartPage(seed, options).html;
  } catch (error) {
    // Whatever `kitStartPage` throws is answered as a bad request, with its message.
    throw new LocalHttpError(400, (error as Error).message);
  }
}

function readable(html: string): string {
  return isRightToLeft(html) ? mirroredBoxes(html) : html;
}

/** The lines in which colleagues have written on since the words were read for the design say what they say `now`. */
function withLaterWords(dressed: string, readFrom: unknown, now: string): string {
  // Example: `readFrom` has "<p>Plan A</p>" and the page now has "<p>Plan B</p>". The lines at
  // this place differ, so ">Plan A<" in the new design becomes ">Plan B<".
  if (typeof readFrom !== 'string') return dressed;
  const [was, is] = [linesOf(readFrom), linesOf(now)];
  // Lines are paired by their position alone. With another number of them the pairs would be
  // wrong, so the design stays as it is.
  if (was.length !== is.length) return dressed;
  const [before, after] = [new Set(was), new Set(is)];
  let html = dressed;
  for (const [at, line] of is.entries()) {
    // It has only another place, as all lines of a slide that was moved.
    if (after.has(was[at]!) || (line && before.has(line))) continue;
    // Designs leave out the space behind which somebody is about to write.
    const read = was[at]!.replace(/(?:&nbsp;|\s)+$/, '');
    // Two parts mean that the line stands in the design exactly once, as the whole text between
    // two tags. If it is absent or repeated, nobody can tell which one is meant, and it stays.
    const parts = read ? html.split(`>${read}<`) : [];
    if (parts.length === 2) html = parts.join(`>${line}<`);
  }
  return html;
}

/**
 * Empty texts between tags are kept, because `withLaterWords` compares by position.
 */
function linesOf(html: string): string[] {
  return Array.from(html.matchAll(/>([^<]*)</g), ([, line]) => line!.trim());
}

/** Cleaning would cut it, and the words beyond would be lost. */
function tooMuch(deck: unknown): boolean {
  const slides = (deck as { slides?: unknown } | undefined)?.slides;
  if (!Array.isArray(slides)) return false;
  return slides.length > MAX_SLIDES || slides.some((slide) => slide?.texts?.length > MAX_TEXTS);
}

/** Each facet has a parameter of its own, with its values after one another. */
function wishIn(query: URLSearchParams): KitWish {
  // "audience=child,student&mode=dark" becomes two axes with lists of two and one values. Empty
  // parameters are dropped here, as splitting them would give a list with one empty value.
  const axes = [...Object.keys(FACET_VOCAB), 'mode'].filter((axis) => query.get(axis));
  return {
    q: query.get('q') ?? '',
    facets: Object.fromEntries(axes.map((axis) => [axis, query.get(axis)!.split(',')])),
    visualFormat: query.get('visualFormat'),
    ...pageOf(query.get('offset'), query.get('limit')),
  };
}

/** What is asked stays on this computer. */
function wishSent(sent: Record<string, unknown>): KitWish {
  const text = (value: unknown) => (typeof value === 'string' ? value.slice(0, MOST_LETTERS) : '');
  const facets = Object.entries(sent.facets && typeof sent.facets === 'object' ? sent.facets : {});
  return {
    prompt: text(sent.prompt),
    searchText: text(sent.searchText),
    q: text(sent.q),
    facets: Object.fromEntries(facets.filter(([, values]) => Array.isArray(values))),
    visualFormat: text(sent.visualFormat),
    ...pageOf(sent.offset, sent.limit),
  };
}

const MOST_LETTERS = 8000;

/**
 * Zero, negative and unreadable numbers are left out, so that the defaults of the search apply.
 * "2.7" becomes 2.
 */
function pageOf(offset: unknown, limit: unknown): Pick<KitWish, 'offset' | 'limit'> {
  const from = Math.floor(Number(offset));
  const most = Math.floor(Number(limit));
  return { ...(from > 0 && { offset: from }), ...(most > 0 && { limit: most }) };
}
