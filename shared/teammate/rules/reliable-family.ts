// Which kind of paper a file surely is, so that "invoices may go" sends nothing else: its name and its title must agree.
import { DOC_FAMILIES } from '#shared/asks/families/all-families.ts';
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import { ABOUT_PAPERS } from '#shared/asks/sensitive/about-papers.ts';
import { fold } from '#shared/text/fold.ts';

export const ARCHIVE_EXT = /\.(?:zip|7z|rar|tar|t?gz|tgz|bz2|tbz2?|xz|txz|zst|cab|iso|lzh|jar)$/i;

/** The file is about such papers: a template, a guide, an example. */
export const NOT_THE_KIND = ABOUT_PAPERS;

const TITLE_MAX = 160;

export function reliableFamily(name: string, titleText: string | null | undefined): string | null {
  if (ARCHIVE_EXT.test(name)) return null;
  const stem = name.replace(/\.[a-z0-9]{1,6}$/i, '').replace(/[_\-–—.]+/g, ' ');
  if (NOT_THE_KIND.test(fold(stem)) || namesSeveral(stem)) return null;
  const title = titleLine(titleText ?? '');
  const inTitle = familiesIn(title);
  let families = familiesIn(stem);
  const [named] = families;
  if (families.size === 1 && inTitle.size > 0 && !inTitle.has(named!)) return null;
  if (families.size === 0) {
    if (NOT_THE_KIND.test(fold(title)) || namesSeveral(title)) return null;
    families = inTitle;
  }
  const [family] = families;
  return families.size === 1 && grantFamilyAllowed(family!) ? family! : null;
}

/** "Invoices to be paid" is a list of them, or a whole year at once: more than a permission for invoices means. */
function namesSeveral(text: string): boolean {
  return matchFamilies(text).some(({ plural }) => plural);
}

function titleLine(text: string): string {
  const line = /\S[^\r\n]*/.exec(text)?.[0] ?? '';
  return line.slice(0, TITLE_MAX).trim();
}

function familiesIn(text: string): Set<string> {
  return new Set(matchFamilies(text).map(({ family }) => family));
}

const PRIVATE_GROUPS = new Set(['identity', 'health']);
const PRIVATE = new Set(
  'payslip bank-statement card-statement investment-statement savings-book credit-report tax-return w2 social-insurance report-card employment-contract'.split(
    ' ',
  ),
);
const ALLOWED = new Set(
  DOC_FAMILIES.filter(({ id, group }) => !PRIVATE_GROUPS.has(group) && !PRIVATE.has(id)).map(({ id }) => id),
);

/** A permission may name it. What is private by its nature is always asked for. */
export function grantFamilyAllowed(family: string): boolean {
  return ALLOWED.has(family);
}

const GROUPS_OF_THINGS = new Set(['money', 'home', 'vehicles', 'travel']);
const OF_THINGS = new Set(
  DOC_FAMILIES.filter(({ id, group }) => GROUPS_OF_THINGS.has(group) && ALLOWED.has(id)).map(({ id }) => id),
);

/** Its papers speak of goods, rooms and journeys, and not of what befalls people. */
export function isFamilyOfThings(family: string | null): boolean {
  return family !== null && OF_THINGS.has(family);
}
