// Words that several readers of asks know, folded as the tokens of an ask are.

import { foldText } from '#shared/text/fold.ts';
import { EN, VI } from '../words/lexicons.ts';
import { plainPhrase, wordsIn } from '../words/vocabulary.ts';

/** The most that is read of an ask. */
export const MAX_ASK = 2000;

export type WordSet = ReadonlySet<string>;

/** A set of the words of a text. */
export function wordSet(words: string): WordSet {
  return new Set(words.split(' '));
}

/** A set of phrases with "|" between them. */
export function phraseSet(phrases: string): WordSet {
  return new Set(phrases.split('|'));
}

/** What has a length in time. */
export const TIMED = wordSet(
  'video videos vid vids clip clips movie movies film films footage reel reels vlog vlogs recording recordings audio song songs track tracks podcast podcasts episode episodes voicemail voicemails voicenote voicenotes memo interview interviews webinar webinars phim nhac',
);

/** What has pages. */
export const PAGED = wordSet(
  'pdf pdfs doc docs docx document documents contract contracts agreement agreements report reports lease leases book books ebook ebooks manual manuals thesis essay essays paper papers presentation presentations deck decks slides powerpoint statement statements letter letters brochure brochures handbook handbooks proposal proposals article articles plan plans transcript transcripts resume resumes cv manuscript manuscripts newsletter newsletters',
);

export const PICTURED = wordSet(
  'photo photos photograph photographs picture pictures pic pics image images selfie selfies snapshot snapshots screenshot screenshots wallpaper wallpapers portrait portraits drawing drawings logo logos icon icons gif gifs jpg jpgs jpeg jpegs png pngs',
);

/** What has a size on a disk, and no other one. */
export const SIZED_ONLY = wordSet(
  'file files attachment attachments folder folders zip zips archive archives backup backups download downloads mb gb kb tb megabytes gigabytes storage space disk heaviest lightest',
);

/** What has an amount of money. */
export const MONEY_THINGS = wordSet(
  'invoice invoices bill bills receipt receipts payment payments expense expenses purchase purchases order orders salary salaries paycheck paychecks payslip payslips paystub paystubs refund refunds cheque cheques transaction transactions transfer transfers quote quotes estimate estimates fee fees fine fines cost costs price prices donation donations rent deposit deposits',
);

/** The names of papers that have an amount. */
export const MONEY_FAMILIES = wordSet(
  'invoice receipt bank-statement card-statement quote purchase-order loan expense-report cheque wire-confirmation gift-card electric-bill water-bill gas-bill internet-bill phone-bill utility-bill payslip medical-bill tuition-bill parking-ticket property-tax flight-ticket train-ticket event-ticket hotel-booking car-rental vehicle-service',
);

/** Files that hold words. */
export const DOC_NOUNS = wordSet(
  'document documents doc docs file files form forms contract contracts agreement agreements letter letters email emails mail mails report reports spreadsheet spreadsheets sheet sheets template templates certificate certificates policy policies notes checklist checklists list lists plan plans itinerary',
);

export const FOLDER_WORDS = wordSet('folder folders directory directories album albums thu muc');

/** Written before a time or a place to fit it into the ask. */
export const FRAMES = wordSet(
  'from in on at during over since before after until till by around of for dated last this past next vao hoi luc trong tu ngay dip',
);

/** Said by those who aren't sure. */
export const HEDGE = wordSet(
  'maybe perhaps probably possibly about around roughly approximately approx somewhere sometime some sort kind like think guess believe ish something circa hinh nhu khoang tam chung',
);

/** Before what a document speaks of. */
export const ABOUT = wordSet(
  'about regarding concerning covering mentioning discussing re describing titled called named',
);

/** "I", "we", before a verb. */
export const SELF = wordSet('i we ive weve he she they');

/** Words that every ask may have, whatever it asks for. */
export const FILLER: WordSet = new Set(
  [EN, VI]
    .flatMap(({ stop, filler, frame }) => [...stop, ...filler, ...frame])
    .flatMap((phrase) => wordsIn(foldText(plainPhrase(phrase)).replace(/['’]/g, '')))
    .filter((word) => word.length > 0),
);

/** An ask that can only be Vietnamese. */
export const VI_ONLY = /[ăđơưạảấầẩẫậắằẳẵặẹẻẽếềểễệỉịọỏốồổỗộớờởỡợụủứừửữựỳỵỷỹ]/iu;

const YEAR = /^(?:19|20)\d\d$/;

export function isYearWord(word: string | undefined): boolean {
  return word !== undefined && YEAR.test(word);
}

const DIGITS = /^\d{1,3}$/;
const NUMERALS: ReadonlyMap<string, number> = new Map(
  [EN, VI].flatMap(({ numerals }) =>
    numerals.flatMap((words, at) => words.map((word): [string, number] => [foldText(word), at + 1])),
  ),
);

/** The small number that a folded word says, in digits or in English or Vietnamese. */
export function numOf(word: string | undefined): number | undefined {
  if (word === undefined) return undefined;
  return DIGITS.test(word) ? Number(word) : NUMERALS.get(word);
}
