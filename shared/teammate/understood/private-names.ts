// Whether a file's name says that it may be private. One hint is enough: whoever looks over a person's shoulder reads what the
// first box shows, so a harmless file that stays closed costs little.
import { familyById } from '../../asks/families/all-families.ts';
import { matchFamilies } from '../../asks/families/match-families.ts';
import { detectSensitive } from '../../asks/sensitive/checks.ts';
import { fold } from '../../text/fold.ts';
import { JOINED_PRIVATE, LOOK_ALIKES, PRIVATE_CAPITALS, PRIVATE_WORDS } from './private-words.ts';

const PRIVATE_GROUPS = new Set(['identity', 'health', 'tax']);
const PRIVATE_PAPERS = new Set([
  ...['bank-statement', 'card-statement', 'investment-statement', 'savings-book', 'credit-report', 'cheque'],
  ...['loan', 'mortgage', 'payslip', 'employment-contract', 'offer-letter', 'resume', 'cover-letter'],
  ...['resignation', 'performance-review', 'social-insurance', 'leave-request', 'report-card', 'transcript'],
  ...['will', 'power-of-attorney', 'court-document', 'visa'],
]);
const HARMLESS_PAPERS = new Set(['pet-record', 'customs-declaration', 'vat-return']);

/** Numbers of tax forms, as `wordsOf` writes them. */
const TAX_FORMS =
  /(?<![\p{L}\p{N}])(?:10(?:40|65|95|98|99)|1120|w [249]|k 1|p (?:45|60|11 d)|sa 10[0-9]|t 4)(?![\p{L}\p{N}])/u;
/** Cameras, scanners and offices that count reach such a number one day. */
const COUNTED =
  /(?<![\p{L}\p{N}])(?:img|image|imagen|bild|photo|foto|dsc|dscf|dscn|pxl|mvi|mov|gopr|pict|scan|screenshot|invoice|order|ticket|receipt|quote|factura|fatura|facture|rechnung|no|nr) \d+/giu;
const ENDING = /\.[a-z\d]{1,5}$/i;

export function privateName(name: string): boolean {
  const given = name.normalize('NFC').replace(LOOK_ALIKES, ' ');
  const apart = spaced(given.replace(ENDING, '')).replace(COUNTED, ' ');
  const words = fold(apart);
  return (
    [fold(given), words].some((text) => PRIVATE_WORDS.test(text) || JOINED_PRIVATE.test(text)) ||
    JOINED_PRIVATE.test(words.replaceAll(' ', '')) ||
    PRIVATE_CAPITALS.test(given) ||
    TAX_FORMS.test(words) ||
    // With its accents: each language has its own names of papers.
    matchFamilies(apart).some(({ family }) => isPrivatePaper(family)) ||
    [given, words].some((text) => detectSensitive({}, text).length > 0)
  );
}

/** Whether a folder, or one of those around it, is called so. */
export function privatePath(folder: string): boolean {
  // It has no ending that could be taken off.
  return folder.split('/').some((name) => privateName(`${name}/`));
}

/** The words of a name, folded: "HarbourLease2024_v2" is "harbour lease 2024 v 2". */
export function wordsOf(name: string): string {
  return fold(spaced(name));
}

function spaced(name: string): string {
  return name
    .replace(/(?<=\p{Ll})(?=\p{Lu})|(?<=\p{Lu})(?=\p{Lu}\p{Ll})|(?<=\p{L})(?=\p{N})|(?<=\p{N})(?=\p{L})/gu, ' ')
    .replace(/[^\p{L}\p{M}\p{N}'’]+/gu, ' ')
    .trim();
}

function isPrivatePaper(family: string): boolean {
  if (HARMLESS_PAPERS.has(family)) return false;
  return PRIVATE_PAPERS.has(family) || PRIVATE_GROUPS.has(familyById(family)?.group ?? '');
}
