// What the teammate has learned about one's own papers: where they lie, which answers were right, and whose they are.
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { objectIn } from '#shared/values/given.ts';
import { isTextOf, listOr, shortTexts, wholeNumbers } from './read-values.ts';

/**
 * One list for both the type and the check in `cleanJustMe`, so a new place is added only here.
 */
const PLACES = ['desktop', 'documents', 'downloads', 'pictures', 'other'] as const;

export interface JustMe {
  roots: { path: string; place?: (typeof PLACES)[number]; addedAt: string }[];
  verdicts: JustMeVerdict[];
  /**
   * Null as well when no verdicts are left after reading.
   */
  verdictsOwner: string | null;
  /**
   * Left out rather than empty when nobody is known.
   */
  holders?: Holder[];
}

export interface JustMeVerdict {
  path: string;
  root: string;
  query: string;
  years: number[];
  kinds: string[];
  verdict: 'yes' | 'no';
  at: string;
}

export interface Holder {
  role: string;
  holder: string;
  name: string;
  owner: string;
  at: string;
}

/**
 * A new object on each call, which matters because `cleanJustMe` pushes into its lists.
 */
export function defaultJustMe(): JustMe {
  return { roots: [], verdicts: [], verdictsOwner: null };
}

/**
 * Rebuilds the whole from a value of any shape, starting with the defaults and adding only what
 * passes its check.
 */
export function cleanJustMe(raw: unknown): JustMe {
  const { roots, verdicts, verdictsOwner, holders } = objectIn(raw);
  const clean = defaultJustMe();
  for (const { path, place, addedAt } of listOr(roots)) {
    if (clean.roots.length === TEAMMATE_LIMITS.mineRootsHardMax) break;
    // The first root with a path stays and later ones are skipped, without counting towards the
    // limit.
    if (!isTextOf(path, PATH_MAX) || clean.roots.some((root) => root.path === path)) continue;
    // An unknown place is left out, but its root is kept.
    const known = PLACES.find((name) => name === place);
    clean.roots.push({ path, ...(known ? { place: known } : {}), addedAt: timeOr(addedAt) });
  }
  // The last 300 stay, so new verdicts belong at the end.
  clean.verdicts = listOr(verdicts).flatMap(readVerdict).slice(-VERDICTS_MAX);
  if (clean.verdicts.length && isOwner(verdictsOwner)) clean.verdictsOwner = verdictsOwner;
  // Going through `rememberHolder` one by one also clears doubles that were stored: the later name
  // wins.
  const known = listOr(holders).flatMap(readHolder).reduce(rememberHolder, []);
  return known.length ? { ...clean, holders: known } : clean;
}

/** A person has one name in a role; the last one given holds. */
export function rememberHolder(holders: Holder[], next: Holder): Holder[] {
  // Role, holder and owner together make the person; the name and time don't count. A second entry
  // with the same three replaces the first and moves to the end, and the list passed in isn't
  // changed.
  const isSame = ({ role, holder, owner }: Holder) =>
    role === next.role && holder === next.holder && owner === next.owner;
  return [...holders.filter((known) => !isSame(known)), next];
}

const PATH_MAX = 4096;
const VERDICTS_MAX = 300;
const EPOCH = new Date(0).toISOString();

/**
 * A verdict other than `yes` or `no` costs the entry. `at` need only be text here; it is cut to 40
 * characters and not parsed.
 */
function readVerdict(raw: Record<string, unknown>): JustMeVerdict[] {
  const { path, root, query, years, kinds, verdict, at } = raw;
  if (!isTextOf(path, PATH_MAX) || !isTextOf(root, PATH_MAX) || typeof query !== 'string') return [];
  if ((verdict !== 'yes' && verdict !== 'no') || typeof at !== 'string') return [];
  return [
    {
      path,
      root,
      query: query.slice(0, TEAMMATE_LIMITS.mineTextMax),
      years: wholeNumbers(years),
      kinds: shortTexts(kinds, 32),
      verdict,
      at: at.slice(0, 40),
    },
  ];
}

/**
 * The role is 1 to 32 small letters. A missing time doesn't cost the entry, as `timeOr` fills it
 * in.
 */
function readHolder({ role, holder, name, owner, at }: Record<string, unknown>): Holder[] {
  if (typeof role !== 'string' || !/^[a-z]{1,32}$/.test(role) || !isOwner(owner)) return [];
  if (!isTextOf(holder, 200) || !isTextOf(name, 120)) return [];
  return [{ role, holder, name, owner, at: timeOr(at) }];
}

function isOwner(value: unknown): value is string {
  return typeof value === 'string' && /^[\w-]{1,64}$/.test(value);
}

/**
 * Anything but text becomes the start of 1970, so an entry without a time counts as very old.
 */
function timeOr(value: unknown): string {
  return typeof value === 'string' ? value.slice(0, 40) : EPOCH;
}
