// What the staff see and change of the design kits.
import {
  KIT_AXES,
  type KitFacetCounts,
  type KitSearch,
  type KitVersion,
  type TemplateKit,
  type TemplateKits,
} from '#shared/service/admin/template-kits.ts';
import { searchKits } from '../../../desktop/main/design-kits/kit-search.ts';
import type { Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { staff } from '../staff-route.ts';
import { touchedOf } from '../touched.ts';
import { kitReviewOf, type ReviewedKit } from './kit-review.ts';
import { kitTranslations, translateKits } from './kit-translation.ts';

/**
 * Each text of a search is cut to this length by itself, so a prompt and its answers together can
 * be longer.
 */
const MOST_LETTERS = 8000;
const MOST_KITS = 100;

/**
 * Review and changes are fetched once and shared by the handlers, while the designs are read anew
 * on each request. An enable or disable therefore shows in the next list, count or search without
 * anything to refresh.
 */
export function templateKitStaffRoutes(world: World): Routes {
  const review = kitReviewOf(world);
  const touched = touchedOf(world);
  // Designs still waiting for a decision are left out here, so the list, the facets and the
  // versions can't show them. A revision is compared as text because it comes from the query: 3
  // matches "3", not "03". No version, or an empty one, lets all revisions through.
  const decided = async (version: string | null): Promise<ReviewedKit[]> =>
    (await review.all()).filter(
      ({ kit, state }) => state !== 'waiting' && (!version || String(kit.revision) === version),
    );
  /** The list, and the numbers above it, leave out designs that were taken back, unless these are asked for. */
  const listed = async (query: URLSearchParams): Promise<TemplateKit[]> =>
    (await decided(query.get('version')))
      .filter(({ state }) => state === 'on' || query.get('includeDisabled') === 'true')
      .map(recordOf);
  // Makes the handler for both directions. The answer repeats what was asked for, and only once
  // the review has accepted the design's name.
  const offer = (enabled: boolean) =>
    staff('admin', async ({ param }) => {
      if (!(await review.offer(param('kit'), enabled))) return refusal(404, 'There is no such design.');
      return { enabled };
    });

  return {
    'GET /sys-admin/template-kits': staff('admin', async ({ query }): Promise<TemplateKits> => {
      const words = (query.get('q') ?? '').trim().toLowerCase();
      // An axis that the query leaves out reads as null and lets every design pass; a named one
      // has to match exactly. Without search words the text is empty, which any name includes.
      const found = (await listed(query))
        .filter((kit) => KIT_AXES.every((axis) => [null, kit.facets[axis]].includes(query.get(axis))))
        .filter((kit) => `${kit.slug} ${kit.displayName}`.toLowerCase().includes(words));
      // Zero, or something that is no number, falls back to the default as a missing limit does.
      const limit = Number(query.get('limit')) || MOST_KITS;
      // The total is taken before the cut: of 150 found with a limit of 100, 100 are sent and the
      // total says 150.
      return { kits: found.slice(0, limit), total: found.length };
    }),
    'GET /sys-admin/template-kits/facets': staff('admin', async ({ query }): Promise<KitFacetCounts> => {
      // Only the version and includeDisabled narrow these counts. Search words and chosen axes
      // don't.
      const kits = await listed(query);
      const axes = KIT_AXES.map((axis) => {
        // Values come in the order in which designs first have them: airy, dense, airy gives airy
        // 2, dense 1. A value that no design has is missing, not zero.
        const values = Map.groupBy(kits, ({ facets }) => facets[axis]!);
        return [axis, [...values].map(([value, { length }]) => ({ value, count: length }))];
      });
      return { axes: Object.fromEntries(axes) };
    }),
    'GET /sys-admin/template-kits/versions': staff('admin', async (): Promise<KitVersion[]> => {
      // Designs that were taken back count here too, so a version can have more than the plain
      // list shows.
      const versions = Map.groupBy(await decided(null), ({ kit }) => String(kit.revision));
      return [...versions].map(([version, { length }]) => ({ version, kits: length }));
    }),
    'GET /sys-admin/template-kits/pending': staff('admin', async (): Promise<TemplateKit[]> => {
      return (await review.all()).filter(({ state }) => state === 'waiting').map(recordOf);
    }),
    'POST /sys-admin/template-kits/:kit/enable': offer(true),
    'POST /sys-admin/template-kits/:kit/disable': offer(false),
    'GET /sys-admin/template-kits/translation': staff('admin', async () =>
      kitTranslations(touched, (await review.offered()).length, Date.now()),
    ),
    'POST /sys-admin/template-kits/translation/start': staff('admin', async ({ json }) => {
      // Left out, it means all languages. A language that isn't known starts nothing and is
      // answered with a reason.
      const { language } = await json();
      return translateKits(touched, (await review.offered()).length, Date.now(), language);
    }),
    'POST /sys-admin/template-kits/search': staff('admin', async ({ json }): Promise<KitSearch | Response> => {
      const { prompt, intake, searchText, textOnly, limit } = await json();
      // The page answer says what format is wanted and goes to the search separately, so it must
      // not be among the words. A missing intake becomes an empty object.
      const { page, ...answers } = Object(intake) as Record<string, unknown>;
      const asked = [prompt, ...Object.values(answers)].map(textIn).join(' ').trim();
      const reading = textIn(searchText);
      // Either source is enough: words asked for, or a search text from an earlier answer.
      if (!asked && !reading) return refusal(400, 'Say what the page is to be.');
      const { results, searchText: text } = searchKits(await review.offered(), {
        prompt: asked,
        searchText: reading,
        visualFormat: textIn(page),
        limit: Number(limit) || undefined,
      });
      // The search has run in either case; only a literal true leaves its results out.
      return textOnly === true ? { searchText: text } : { results, searchText: text };
    }),
  };
}

/**
 * Both a waiting design and one taken back read as not enabled. The brief is spread after the
 * first fields and would replace those of the same name, but not the facets below it.
 */
function recordOf({ kit, brief, state }: ReviewedKit): TemplateKit {
  const { slug, name, revision, facets, look, seed } = kit;
  const { register, audience, density, artDirection } = facets;
  return {
    slug,
    displayName: name,
    version: String(revision),
    faces: Object.keys(seed.faces),
    enabled: state === 'on',
    ...brief,
    facets: { register, audience, density, artDirection },
    secondary: {
      spine: facets.palette,
      typefaces: { display: familyIn(look.display), body: familyIn(look.body) },
      background: facets.background,
    },
  };
}

/**
 * Whatever isn't a string counts as nothing said, so a number or a list among the answers can't
 * break the search.
 */
const textIn = (value: unknown): string => (typeof value === 'string' ? value.slice(0, MOST_LETTERS) : '');

/**
 * The first family of a font stack without its double quotes: "Gill Sans", serif gives Gill Sans.
 */
const familyIn = (stack: string): string => stack.split(',')[0]!.replaceAll('"', '').trim();
