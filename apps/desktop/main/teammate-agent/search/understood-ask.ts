// An ask as the search takes it: its whole reading, and the words, numbers and states by which files are looked up.
import { collectLiterals, type LiteralBag } from '#shared/asks/documents/literals/collect-literals.ts';
import { statesIn } from '#shared/asks/documents/literals/states.ts';
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import { fileSearchWords, ownLanguageWords } from '#shared/asks/fields/search-words.ts';
import { askStops } from '#shared/asks/reader/attributes/ask-stops.ts';
import { withoutNegated } from '#shared/asks/reader/negation/neg-words.ts';
import { deviceNamed } from '#shared/asks/reader/order/device-names.ts';
import { type OwnerSaid, ownerSaid } from '#shared/asks/reader/people/owner-said.ts';
import { readAsk } from '#shared/asks/reader/read-ask.ts';
import { saidOf } from '#shared/asks/reader/time-mentions.ts';
import type { AskReading } from '#shared/asks/records/ask-reading.ts';
import type { RequestReadingV2 } from '#shared/asks/records/request-reading.ts';
import type { TimeReading } from '#shared/asks/records/time-reading.ts';
import { kindsOfAsk, namesFileKind } from '#shared/asks/request/kinds-of-ask.ts';
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import { askBreadth } from '#shared/asks/results/breadth.ts';
import type { Breadth } from '#shared/asks/results/cut.ts';
import { askTokens } from '#shared/asks/time/tokens.ts';
import { askLocales } from '#shared/asks/words/ask-locales.ts';
import { DAY_MS, dayMs, wallMs } from './asked-time.ts';
import { askedWords, inSingular } from './asked-words.ts';
import { currencyOf } from './currency.ts';
import { papersOfEverydayWords } from './everyday-words.ts';
import { folderSaid, folderWords, isOneThere } from './folder-words.ts';
import { isCount, wordsOf } from './index-words.ts';
import { peopleIn } from './named-people.ts';
import { isAboutPapers } from './reading/paper-facts.ts';
import { kindOfName } from './walk-folder.ts';

export interface UnderstoodAsk extends RequestReadingV2 {
  text: string;
  /** When it was asked. */
  at: number;
  asked: AskReading;
  /** What was typed without the words of asking: it may be a file's very name. */
  title: string;
  /** "docx", where a file's name was typed with it: nobody else's will do. The title is without it. */
  ending: string | null;
  /** "As a Word file": whoever names the program, or the format, wants to go on working in it. None where any will do. */
  formats: string[];
  /** "As svg": such a file comes before others of its kind. */
  endings: string[];
  /** Folded: "song" in "the song list". */
  kindWords: string[];
  /** Folded, each once. */
  words: string[];
  /** Given names, also of people of whom no paper says anything: Jonas's payslip isn't Ben's. */
  people: string[];
  /** Numbers and codes, in the form in which documents are read. */
  literals: string[];
  /** "signature:signed" */
  states: string[];
  /** The same, of what is left out: "not the draft". */
  notStates: string[];
  /** The kinds of paper that are named, with the folded words that name them. */
  families: { family: string; words: string[] }[];
  /** The times from which the files are, or of which they speak. */
  times: TimeReading[];
  /** The one time that is named, as one would repeat it: "last March". */
  timeSaid: string | null;
  owner: OwnerSaid | null;
  /** With which the photos or clips were made that are wanted. */
  device: string | null;
  /** Of the amounts that it bounds. */
  currency: string | null;
  breadth: Breadth;
  /** They are to lie in a folder of that name, "maybe" where there is one. */
  inFolder: 'surely' | 'maybe' | null;
  /** All that lies in the folders of this name is wanted. */
  folder?: string;
  /** Each thing of a list, by itself. */
  parts?: UnderstoodAsk[];
}

/** Each is looked up by itself. */
const MOST_WORDS = 40;

export function understandAsk(text: string, now: Date): UnderstoodAsk {
  const reading = parseRequestV2(text, { now });
  const { order, constraints: read, softWindows, ...rest } = readAsk(text, now.getTime());
  // "Draft 3, not draft 4" wants a draft.
  const wanted = new Set(askTokens(read.keywords).map(({ f }) => f));
  const constraints = { ...read, not: read.not.map((group) => group.filter((word) => !wanted.has(word))) };
  const money =
    reading.shape === 'file' && IS_OF_SUM.test(text)
      ? read.money.map((one) => ({ ...one, op: 'near' as const }))
      : read.money;
  const asked: AskReading = {
    ...rest,
    order,
    softWindows: softWindows.map(sendable),
    constraints: { ...read, money, when: read.when.map(sendable) },
  };
  const content = constraints.any ? withoutNegated(constraints.keywords, constraints) : text;
  const locales = askLocales(text);
  const families = isAboutPapers(content.replace(MY_OWN, ''))
    ? []
    : [
        ...matchFamilies(content).map((hit) => ({
          family: hit.family,
          words: wordsOf(inSingular(hit.text, locales)),
        })),
        ...papersOfEverydayWords(content, withoutTimes(text, softWindows)),
      ];
  const said = askedWords(text, reading, constraints);
  // "Last will" has nothing but small words.
  const small = families.flatMap((one) =>
    one.words.some((word) => said.includes(word)) ? [] : one.words.slice(-1),
  );
  const ending = endingIn(text);
  const all = [...new Set([...said, ...small])];
  // Of "About us.docx" nothing is left but what every such file has in its name.
  const words = ending && all.every((word) => word === ending) ? [] : all;
  const people = peopleIn(text);
  // "Fotos vom iPhone"
  const isOfMedia = reading.kinds.some((kind) => /image|video|audio|recording/.test(kind));
  const device =
    constraints.device ?? (isOfMedia ? words.flatMap((word) => deviceNamed(word) ?? [])[0] : null) ?? null;
  const ofThing = device ? words.filter((word) => deviceNamed(word) !== device) : words;
  // "Aren't paid" leaves out what is paid, and wants what is unpaid. "Not draft 4" leaves out that one alone.
  const leftOut = read.not.filter((group) => !group.some(isCount));
  const notStates = leftOut.flatMap((group) => [...statesIn(group.join(' '))]);
  const wantedStates = [...statesIn(content), ...(leftOut.length > 0 ? statesIn(text) : [])];
  const states = [...new Set(wantedStates)].filter((state) => !notStates.includes(state));
  const named = states.length > 0 ? withoutStates(ofThing, content, families) : ofThing;
  const folder = folderWords(text);
  const isPaper = families.some((one) => one.words.some((word) => folder.includes(word)));
  const inFolder = !isPaper && words.some((word) => !folder.includes(word)) ? folderSaid(text) : null;
  // "The folder Weber" is all that lies there.
  const isWhole =
    inFolder !== null &&
    families.length === 0 &&
    reading.kinds.length === 0 &&
    reading.shape === 'file' &&
    !isOneThere(text);
  const { heldExts } = kindsOfAsk(content, locales);
  const parts = (reading.items ?? []).map((item) => understandAsk(item, now));
  const times = timesOf(reading, asked, people, now);
  const readTimes = [...asked.constraints.when, ...asked.softWindows];
  return {
    ...reading,
    ...(isWhole && { shape: 'set', wantsAll: true }),
    text,
    at: now.getTime(),
    asked,
    title: titleIn(text, ending),
    ending,
    formats: [...new Set(heldExts.map((one) => kindOfName(`a.${one}`)))],
    endings: heldExts,
    kindWords: reading.kinds.length > 0 ? wordsOf(content).filter((word) => namesFileKind(word)) : [],
    words: [...new Set([...(asked.value ? withoutQuestion(text, named, families) : named), ...people])].slice(
      0,
      MOST_WORDS,
    ),
    people,
    literals: literalsIn(content, asked),
    states: asked.value ? [] : states,
    notStates,
    families,
    times,
    // "2024" isn't all that "school year 2024" says.
    timeSaid: times.some((time) => !readTimes.includes(time)) ? null : timeSaidIn(text, asked),
    owner: ownerSaid(text),
    device,
    currency: constraints.money.length > 0 ? (currencyOf(text) ?? null) : null,
    breadth: isWhole ? 'many' : askBreadth(text, reading),
    inFolder,
    ...(parts.length > 1 && { parts }),
  };
}

/** "Open" in "open invoices" and "haven't" in "we haven't signed" say a state only with the other words. */
function withoutStates(words: string[], text: string, families: UnderstoodAsk['families']): string[] {
  const all = statesIn(text);
  const rest = words.filter((word) => {
    if (statesIn(word).size > 0 || families.some((one) => one.words.includes(word))) return true;
    const others = askTokens(text).filter(({ raw }) => !wordsOf(raw).includes(word));
    const left = statesIn(others.map(({ raw }) => raw).join(' '));
    return [...all].every((state) => left.has(state));
  });
  return rest.length > 0 ? rest : words;
}

/** "Die Rechnung über 310 Euro" has that sum; "Rechnungen über 300 Euro" have more. */
const IS_OF_SUM = /(?<!\p{L})(?:der|die|das|den|dem|eine[nmr]?|ein)\s\p{L}+\s(?:über|ueber)\s\d/iu;

function withoutTimes(text: string, times: readonly TimeReading[]): string {
  const rest = askTokens(text).filter((_, at) => !times.some(({ span: [from, to] }) => at >= from && at < to));
  return rest.map(({ raw }) => raw).join(' ');
}

/** "What is my salary" wants a paper, "what is a payslip" none. */
const MY_OWN = /^what is (?=(?:my|our|your|his|her|their)\s)/i;

/** "The file called", and its name behind it. */
const CALLED = /^.*?(?<!\p{L})(?:called|named|titled|tên là)\s+(?=\S)/isu;

const ENDING = /(?<=[\p{L}\p{N})_-])\.([a-z\d]{2,5})(?![\p{L}\p{N}])/giu;

function endingIn(text: string): string | null {
  const endings = Array.from(text.matchAll(ENDING), ([, ending]) => ending!.toLowerCase());
  return endings.find((ending) => kindOfName(`a.${ending}`) !== 'file') ?? null;
}

function titleIn(text: string, ending: string | null): string {
  const typed = fileSearchWords(text.slice(CALLED.exec(text)?.[0].length ?? 0));
  const isAtEnd = ending !== null && typed.toLowerCase().endsWith(`.${ending}`);
  return plainTitle(isAtEnd ? typed.slice(0, -ending.length - 1) : typed);
}

/** As two titles are compared. */
export function plainTitle(text: string): string {
  return wordsOf(text).join(' ');
}

/** "When does Anna's passport expire" is after a passport of Anna's; "number" and "expire" name no file. */
function withoutQuestion(text: string, words: string[], families: UnderstoodAsk['families']): string[] {
  const own = ownLanguageWords(text);
  const rest = words.filter((word) => !own.has(word) || families.some((one) => one.words.includes(word)));
  // "Our EIN" may stand on a paper of that name.
  return rest.length > 0 ? rest : words;
}

function literalsIn(content: string, { constraints }: AskReading): string[] {
  const bag: LiteralBag = { mag: new Set(), num: new Set(), code: new Set(), mixed: new Set() };
  collectLiterals(content, false, bag);
  const sums = constraints.money.flatMap(({ op, value }) => (op === 'near' ? String(value) : []));
  return [...new Set([...bag.code, ...bag.mag, ...bag.num, ...sums])].slice(0, MOST_WORDS);
}

function timesOf(
  { dateRange }: RequestReadingV2,
  { softWindows, constraints }: AskReading,
  people: readonly string[],
  now: Date,
): TimeReading[] {
  const { when } = constraints;
  const all = [...when, ...softWindows.filter(({ span }) => !when.some((one) => one.span[0] === span[0]))];
  // "I need it by Friday" says nothing of the file, and "photos from July by tomorrow" are from July.
  const isDeadline = (time: TimeReading): boolean => {
    const { bound, to = 0 } = time;
    const isOnly = all.length === 1 && when.includes(time) && to <= wallMs(now.getTime());
    return bound === 'before' && to > wallMs(now.getTime()) - DEADLINE_MS && !isOnly;
  };
  // "May Nguyen's" is no month.
  const isName = ({ months }: TimeReading) =>
    months?.some((month) => people.includes(MONTHS_OF_PEOPLE[month] ?? ''));
  const times = all.filter((time) => !isName(time) && !isDeadline(time));
  if (all.length > times.length || !dateRange) return times;
  const [time] = times;
  const isOwnYear = times.length === 1 && isCalendarYears(time!) && !dateRange.from.endsWith('-01-01');
  if (time && !isOwnYear) return times;
  const { from, to } = dateRange;
  return [{ kind: 'range', span: time?.span ?? [0, 0], from: dayMs(from), to: dayMs(to, 1), margin: 3 }];
}

/** "2024", and the "2024/25" of a school year, which has days of its own. */
function isCalendarYears({ from, to, bound = 'between' }: TimeReading): boolean {
  const isNewYear = (ms = Number.NaN) => new Date(ms).getUTCMonth() === 0 && new Date(ms).getUTCDate() === 1;
  return bound === 'between' && isNewYear(from) && isNewYear(to);
}

/** The Friday by which something is wanted may be read as the last one. */
const DEADLINE_MS = 8 * DAY_MS;

const MONTHS_OF_PEOPLE: Readonly<Record<number, string>> = { 4: 'april', 5: 'may', 6: 'june', 8: 'august' };

function timeSaidIn(text: string, { constraints, softWindows }: AskReading): string | null {
  const { when, not } = constraints;
  // Without what is left out, the words have other places.
  const [time, ...others] = when.length > 0 || not.length > 0 ? when : softWindows;
  if (!time || others.length > 0 || time.bound === 'before' || time.bound === 'after') return null;
  const said = saidOf(askTokens(text), time, askStops(text));
  // "Last week's report" is from last week.
  return said?.replace(/(?<!new year)['’]s$/i, '') ?? null;
}

/** Without its function, which can't go from one thread to another. */
function sendable({ inYear: _, ...time }: TimeReading): TimeReading {
  return time;
}
