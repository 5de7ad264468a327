// What a document says of itself, as far as asks speak of it: the kind of paper, whose it is, its months, whether it was
// signed or paid, its amount, and the numbers that somebody may look for.
import { cardHolder } from '#shared/asks/documents/holders/card-holder.ts';
import { inlineHolders } from '#shared/asks/documents/holders/inline-holders.ts';
import { personTokens } from '#shared/asks/documents/holders/person-tokens.ts';
import { collectLiterals, type LiteralBag } from '#shared/asks/documents/literals/collect-literals.ts';
import { monthKeys } from '#shared/asks/documents/literals/month-keys.ts';
import { paperKind } from '#shared/asks/documents/literals/paper-kind.ts';
import { statesIn } from '#shared/asks/documents/literals/states.ts';
import { type AmountPair, type AmountRole, amountPairs } from '#shared/asks/documents/money.ts';
import { docLines, filledLines } from '#shared/asks/documents/prepare.ts';
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import { ABOUT_PAPERS } from '#shared/asks/sensitive/about-papers.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { fold } from '#shared/text/fold.ts';
import { currencyOf } from '../currency.ts';

export interface PaperFacts {
  /** Kinds of paper that its name or its title call it. */
  papers: string[];
  /** The same, by the words that stand in it. */
  genres: string[];
  /** The people whose paper it is, each by the folded words of their name. */
  holders: string[][];
  /** It belongs to a person: an identity paper. */
  isPersonal: boolean;
  /** Something in it may be about one person: it never goes before somebody has looked at it. */
  isAboutPerson?: true;
  /** "2024-03" */
  months: string[];
  /** "payment:paid" */
  states: string[];
  /** What is to be paid, or was. */
  amount?: number;
  currency?: string;
  /** What was typed into its form, and what it says as an electronic invoice: values are read out of both. */
  form?: Record<string, string>;
  invoice?: Record<string, string[]>;
}

const TITLE_LINES = 3;
const TITLE_CHARS = 200;
/** Of a title, the kind of paper is a good part. */
const TITLE_SHARE = 0.3;
const MOST_LINES = 400;
/** Names behind a label in running text stand near its beginning. */
const HOLDER_LINES = 40;
const MOST_MONTHS = 60;
const MOST_NUMBERS = 1500;
const AMOUNT_ROLES: readonly (AmountRole | undefined)[] = ['due', 'total', 'net', 'rent', 'gross', 'other'];

export function paperFacts(name: string, text: string): PaperFacts {
  const stem = bareName(name);
  const { genres, person } = paperKind({ name }, text, new Date().getFullYear());
  const lines = filledLines(docLines(text), MOST_LINES);
  const isAbout = [stem, ...lines.slice(0, 1)].some(isAboutPapers);
  const families = isAbout
    ? []
    : [
        ...matchFamilies(stem).map(({ family }) => family),
        ...lines.slice(0, TITLE_LINES).flatMap(titleFamilies),
      ];
  const pair = amountOf(lines);
  const currency = pair && currencyOf(pair.value);
  const holders = holdersOf(lines);
  return {
    papers: [...new Set(families)],
    genres,
    holders,
    isPersonal: person && holders.length > 0,
    months: [...monthKeys(`${stem}\n${text}`)].slice(0, MOST_MONTHS),
    states: [...new Set([...statesIn(stem), ...statesIn(text)])],
    ...(pair && { amount: pair.amount }),
    ...(currency && { currency }),
  };
}

/** "How to renew your passport", a template of a lease. The policy of an insurance is its own paper. */
export function isAboutPapers(title: string): boolean {
  return ABOUT_PAPERS.test(fold(title).replace(/(?<!\p{L})(?:insurance\s)?polic(?:y|ies)(?!\p{L})/gu, ' '));
}

/** "Passport No. 517384920" is a passport's title, "Ben: the passport office is closed" is none. */
function titleFamilies(line: string): string[] {
  const title = line.slice(0, TITLE_CHARS);
  return matchFamilies(title).flatMap(({ family, start, end }) =>
    start === 0 || end - start >= title.length * TITLE_SHARE ? family : [],
  );
}

/** The numbers and codes that a file says, each in the one form in which asks are read, too. */
export function literalsOf(name: string, text: string): string[] {
  const bag: LiteralBag = { mag: new Set(), num: new Set(), code: new Set(), mixed: new Set() };
  collectLiterals(bareName(name), false, bag);
  collectLiterals(text, true, bag);
  return [...new Set([...bag.mag, ...bag.code, ...bag.num, ...bag.mixed])].slice(0, MOST_NUMBERS);
}

function bareName(name: string): string {
  const extension = extensionOf(name);
  const stem = extension ? name.slice(0, -extension.length - 1) : name;
  return stem.replace(/_+/g, ' ');
}

function holdersOf(lines: readonly string[]): string[][] {
  // "Patient: Daniel Okafor   DOB 06/21/1979" are two fields.
  const fields = lines.flatMap((line) =>
    line.split(/\s{2,}|\t|,\s*(?=(?:geb|born|dob|née?|nacid|sinh)(?!\p{L}))/iu),
  );
  const inline = lines
    .slice(0, HOLDER_LINES)
    .flatMap(inlineHolders)
    .flatMap((name) => {
      const words = personTokens(name);
      return words && words.length > 1 ? [words] : [];
    });
  return [...cardHolder(fields), ...inline].slice(0, 8);
}

function amountOf(lines: readonly string[]): AmountPair | undefined {
  const pairs = amountPairs(lines).filter(({ neg }) => !neg);
  return AMOUNT_ROLES.flatMap((wanted) => pairs.find(({ role }) => role === wanted) ?? [])[0];
}
