// The words for kinds of file of English and Vietnamese, as one list of patterns over the text as typed. Accents count
// here: "ảnh" is a picture, "anh" is whoever is spoken to.

import { foldText } from '#shared/text/fold.ts';
import { pluralOf, wordsRe } from '#shared/text/phrase-patterns.ts';
import type { KindSlot } from '../words/lexicon.ts';
import { EN, VI } from '../words/lexicons.ts';

/** Kinds as the request reading names them. "recording" stands for audio and video. */
export type ParserKind =
  | 'image'
  | 'screenshot'
  | 'video'
  | 'audio'
  | 'recording'
  | 'pdf'
  | 'doc'
  | 'sheet'
  | 'slides'
  | 'text'
  | 'code'
  | 'archive'
  | 'email';

export const PARSER_KIND: Readonly<Record<KindSlot, ParserKind>> = {
  screenshot: 'screenshot',
  photo: 'image',
  video: 'video',
  audio: 'audio',
  recording: 'recording',
  pdf: 'pdf',
  sheet: 'sheet',
  slides: 'slides',
  doc: 'doc',
  text: 'text',
  code: 'code',
  archive: 'archive',
  email: 'email',
};

const EXTENSIONS: Partial<Record<ParserKind, string>> = {
  image: 'jpg jpgs jpeg jpegs png pngs heic heics heif gif gifs webp tif tiff bmp svg svgs',
  video: 'mp4 mp4s mov movs mkv avi webm m4v',
  audio: 'mp3 mp3s wav wavs m4a flac aac ogg',
  pdf: 'pdf pdfs',
  doc: 'doc docs docx odt rtf',
  sheet: 'xls xlsx xlsm csv csvs ods',
  slides: 'ppt ppts pptx odp',
  text: 'txt md',
  code: 'json html css js ts py sql xml yaml ipynb',
  archive: 'zip zips rar 7z tar gz',
  email: 'eml msg',
};

/** For each kind, the words that are its extensions, plurals among them. */
export const KIND_WORDS = Object.fromEntries(
  Object.values(PARSER_KIND).map((kind) => [kind, { ext: EXTENSIONS[kind]?.split(' ') ?? [] }]),
) as Readonly<Record<ParserKind, { ext: string[] }>>;

const FORMAT_NAMES: [names: string, extensions: string][] = [
  ['excel|excel file|excel sheet|file excel|bảng excel', 'xlsx xls xlsm'],
  ['word doc|word document|word file|file word|bản word|tệp word', 'docx doc'],
  ['powerpoint|power point|file powerpoint', 'pptx ppt'],
  ['keynote', 'key'],
  ['pdf file|pdf copy|file pdf|bản pdf', 'pdf'],
  ['csv file', 'csv'],
  ['zip file|zipped file|zipped folder|file zip', 'zip'],
  ['file rar', 'rar'],
  ['markdown|markdown file', 'md'],
  ['txt file|file txt', 'txt'],
  ['json file', 'json'],
  ['html file', 'html'],
  ['jupyter notebook', 'ipynb'],
];

/** Words and phrases that name a format, with the extensions that they mean. */
export const KIND_EXTS_OF: ReadonlyMap<string, string[]> = new Map(
  FORMAT_NAMES.flatMap(([names, extensions]) =>
    names.split('|').map((name): [string, string[]] => [name, extensions.split(' ')]),
  ),
);

/** Programs as they are called in many scripts, with the extensions of their files. No "password" names one. */
const PROGRAMS = (
  [
    ['word|ворд|уорд|ワード|워드|וורד|وورد|ورڈ|वर्ड|ওয়ার্ড|வேர்ட்|వర్డ్', 'word file'],
    ['excel|эксел|ексел|エクセル|엑셀|אקסל|إكسل|اكسل|ایکسل|एक्सेल|এক্সেল|எக்செல்|ఎక్సెల్', 'excel'],
    [
      'power ?point|паверпо[иї]нт|パワーポイント|パワポ|파워포인트|피피티|פאוורפוינט|باوربوينت|पावरपॉइंट',
      'powerpoint',
    ],
  ] as const
).map(([names, format]) => ({
  re: new RegExp(`(?<![\\p{L}\\p{M}])(?:${names})`, 'iu'),
  extensions: KIND_EXTS_OF.get(format)!,
}));

/**
 * "Als Word-Datei", "w Wordzie": the extensions of the program that is named in a phrase for a kind. `isForeign`: the ask is in no language that has
 * a word "word" of its own.
 */
export function extensionsOfProgram(phrase: string, isForeign = false): readonly string[] {
  if (/^words?$/i.test(phrase) && phrase !== 'Word' && !isForeign) return [];
  return PROGRAMS.find(({ re }) => re.test(phrase))?.extensions ?? [];
}

/** "In Word" is no "in word and deed". */
export const IN_WORD_RE =
  /(?<!\p{L})(?:(?:[Aa]s|[Ii]n|[Ii]nto|[Tt]o)\s(?:an?\s)?(?:Word|word(?=\s*(?:$|[.?!,]|please)))|[Ww]ord[\s-](?:version|format|copy|template))(?!\p{L})/gu;

/** The patterns of all kinds; they are global, so use them with `matchAll` or start them anew. */
export const KIND_RES: readonly { kind: ParserKind; re: RegExp }[] = (
  Object.entries(PARSER_KIND) as [KindSlot, ParserKind][]
).map(([slot, kind]) => ({ kind, re: wordsRe(phrasesFor(slot, kind), 'giu', pluralOf(EN)) }));

/** Programming languages; a name that is also an ordinary word counts only before a word for code. */
export const CODE_LANG_RE =
  /(?<![\p{L}\p{N}])(?:python|javascript|typescript|php|kotlin|matlab|fortran|haskell|c\+\+|c#|objective-c|(?:java|ruby|rust|swift|go|golang|scala|perl|basic|bash|shell|r|c)(?=\s+(?:script|source|program|project|notebook|snippet|repo|function|class|file)s?(?!\p{L})))(?![\p{L}\p{N}])/giu;

let words: ReadonlySet<string> | undefined;

/** Every single word for a kind, in small letters. */
export function allKindWords(): ReadonlySet<string> {
  words ??= new Set(
    [EN, VI]
      .flatMap((lexicon) => [
        ...Object.values(lexicon.kinds).flat(),
        ...Object.values(lexicon.kindTokens).flat(),
      ])
      .concat(Object.values(KIND_WORDS).flatMap(({ ext }) => ext))
      .map((word) => word.toLowerCase())
      .filter((word) => !word.includes(' '))
      .flatMap((word) => [word, `${word}s`]),
  );
  return words;
}

/** Whether the words of a match name a format of files, and not only a kind. */
export function namesFormat(match: string): boolean {
  if (extensionsOfProgram(match).length > 0) return true;
  const name = plainMatch(match);
  const singular = name.replace(/s$/, '');
  return [name, singular].some(
    (form) => KIND_EXTS_OF.has(form) || Object.values(KIND_WORDS).some(({ ext }) => ext.includes(form)),
  );
}

/** A match in small letters, with single spaces. */
export function plainMatch(match: string): string {
  return match.toLowerCase().replace(/\s+/g, ' ');
}

function phrasesFor(slot: KindSlot, kind: ParserKind): string[] {
  const vietnamese = VI.kinds[slot] ?? [];
  // A phrase of several words is known without its accents, too.
  const unaccented = vietnamese.filter((phrase) => phrase.includes(' ')).map(foldText);
  return [
    ...new Set([
      ...(EN.kinds[slot] ?? []),
      ...(EN.kindTokens[slot] ?? []),
      ...vietnamese,
      ...unaccented,
      ...KIND_WORDS[kind].ext,
    ]),
  ];
}
