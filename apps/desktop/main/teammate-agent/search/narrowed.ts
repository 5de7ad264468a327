// What else an ask says of the file: its format, time, length, amount, the device that it is from, whose it is, and what it
// is not. What contradicts the ask is no answer; what says nothing of it may still be one.
import { personTokens } from '#shared/asks/documents/holders/person-tokens.ts';
import { statesIn } from '#shared/asks/documents/literals/states.ts';
import { familyById } from '#shared/asks/families/all-families.ts';
import { deviceNamed } from '#shared/asks/reader/order/device-names.ts';
import { DEVICES } from '#shared/asks/reader/order/order-words.ts';
import { kindsOfAsk } from '#shared/asks/request/kinds-of-ask.ts';
import { receivedByPath } from '#shared/asks/results/received.ts';
import { askLocales } from '#shared/asks/words/ask-locales.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { isScreenshot } from '#shared/files/screenshot-name.ts';
import type { PeriodCheck } from '#shared/teammate/records/offers.ts';
import { fold } from '#shared/text/fold.ts';
import { isOfDays, mediaFit, paperFit, periodCheck, wallMs } from './asked-time.ts';
import type { FileIndex, IndexedFile, Measured } from './file-index.ts';
import { isCount, isFormOf, placesOf, wordsOf } from './index-words.ts';
import { kindredOf } from './kindred-papers.ts';
import type { UnderstoodAsk } from './understood-ask.ts';
import { type Wanted, whoseIs } from './whose-paper.ts';

/** The formats that an asked kind stands for. */
const KINDS_OF: Readonly<Record<string, readonly string[]>> = {
  image: ['image'],
  screenshot: ['image'],
  video: ['video'],
  audio: ['audio'],
  recording: ['audio', 'video'],
  pdf: ['pdf'],
  doc: ['doc', 'pdf', 'text'],
  sheet: ['sheet'],
  slides: ['slides', 'pdf'],
  text: ['text', 'doc', 'pdf'],
  code: ['text', 'doc'],
  archive: ['archive'],
  email: ['text'],
};
export const MEDIA: ReadonlySet<string> = new Set(['image', 'video', 'audio']);
/** Groups of papers that are one person's. */
const OWN_PAPERS: ReadonlySet<string> = new Set(['identity', 'health', 'work', 'school', 'tax', 'money']);
/** "About 5 minutes", "around $200" */
const NEARLY = 0.25;

/** The kinds of file that are wanted; none where any will do. */
export function wantedKinds({ kinds, asked, text, ending, formats }: UnderstoodAsk): string[] {
  // The PDF that was exported from a Word file is no answer to whoever wants to go on writing.
  if (formats.length === 1 && ending === null && asked.constraints.kinds.length <= 1) return formats;
  // "What to pack for the holiday" may be after photos, and doesn't say so.
  const isSaid = kinds.length > 0;
  const named = isSaid && asked.constraints.kinds.length > 0 ? asked.constraints.kinds : kinds;
  const possible = named.flatMap((kind) => KINDS_OF[kind] ?? []);
  // A scan is mostly a PDF, and often a picture.
  const isScan = named.length === 1 && named[0] === 'pdf' && !/pdf/i.test(text);
  return [...new Set(isScan ? [...possible, 'image'] : possible)];
}

/** Whether it can be what is asked for, by what can be measured. Null where the file doesn't say. */
export function isWithin(file: Measured, { asked: { constraints }, currency }: UnderstoodAsk): boolean | null {
  const amount = isOtherMoney(currency, file) ? null : file.amount;
  const amounts = constraints.money.map(({ op, value }) => holds(amount, op, value));
  const bounds = constraints.filters.map(({ key, op, value }) =>
    holds({ duration: file.durS, pages: file.pages, size: file.sizeBytes }[key], op, value),
  );
  const all = [...amounts, ...bounds];
  if (all.includes(false)) return false;
  return all.includes(null) ? null : true;
}

/** Whether it shows all that the ask says of its measures, its state, and where it comes from. */
export function hasAttributes(ask: UnderstoodAsk, file: IndexedFile, measured: Measured): boolean {
  return isWithin(measured, ask) === true && deviceFit(ask, file, measured) === 1 && stateFit(ask, file) === 1;
}

/** Dollars aren't held against đồng. */
function isOtherMoney(asked: string | null, { currency }: Measured): boolean {
  return asked !== null && currency !== null && asked !== currency;
}

function holds(found: number | null, op: 'gt' | 'lt' | 'near', value: number): boolean | null {
  if (found === null) return null;
  if (op === 'gt') return found > value;
  if (op === 'lt') return found < value;
  return Math.abs(found - value) <= value * NEARLY;
}

export interface Fit {
  /** 0 for a file that was not asked for. */
  factor: number;
  /** How well its time fits: one of another time is shown with a word on that. */
  time: number;
  checks?: PeriodCheck[];
}

/** `head` is the beginning of its text. */
export function fitOf(
  ask: UnderstoodAsk,
  {
    file,
    measured,
    wanted,
    head,
  }: { file: IndexedFile; measured: Measured; wanted: Wanted; head: () => string },
): Fit {
  const within = isWithin(measured, ask);
  if (within === false) return { factor: 0, time: 1 };
  const factors = [
    within === null ? (isOtherMoney(ask.currency, measured) ? 0.4 : 0.6) : 1,
    amountFit(ask, measured),
    kindFit(ask, file),
    endingFit(ask, file),
    deviceFit(ask, file, measured),
    personFit(file, wanted),
    stateFit(ask, file),
    paperFamilyFit(ask, file),
  ];
  return { ...timeFit(ask, file, measured, head), factor: factors.reduce((all, factor) => all * factor, 1) };
}

/** "The $84 invoice" is the one of $84.00, where there is one, and not one of $91. */
function amountFit({ asked: { constraints } }: UnderstoodAsk, { amount }: Measured): number {
  const near = constraints.money.filter(({ op }) => op === 'near');
  const isExact = near.every(({ value }) => amount !== null && Math.abs(amount - value) < 0.5);
  return isExact ? 1 : 0.8;
}

/** "Latest screenshot" is no photo, though some screenshots have other names. */
const NO_SCREENSHOT = 0.35;
/** "The latest photo" is no screenshot, and "picture" may be one. */
const SCREENSHOT = 0.6;
const NO_PAPER = 0.6;
/** "The song list" may be called so, and be a text. */
const CALLED_BY_KIND = 0.7;

function kindFit(ask: UnderstoodAsk, { kind, name, folder }: IndexedFile): number {
  const kinds = wantedKinds(ask);
  // "Documents from last week" may be of any format, and photos come behind them.
  const isOfPapers = ask.words.length === 0 && ask.asked.constraints.kinds.includes('doc');
  if (kinds.length === 0) return isOfPapers && MEDIA.has(kind) ? NO_PAPER : 1;
  if (!kinds.includes(kind)) {
    if (placesOf(ask.kindWords, name, 1).length > 0) return CALLED_BY_KIND;
    return kinds.every((wanted) => MEDIA.has(wanted)) ? 0.2 : 0.4;
  }
  if (kind !== 'image' || (ask.kinds.includes('image') && ask.kinds.includes('screenshot'))) return 1;
  if (ask.kinds.includes('screenshot')) return isScreenshot(name, folder) ? 1 : NO_SCREENSHOT;
  return isScreenshot(name, folder) ? SCREENSHOT : 1;
}

/** "The logo as svg" comes before all that is a picture, too. */
function endingFit({ endings, ending }: UnderstoodAsk, { name }: IndexedFile): number {
  return ending || endings.length === 0 || endings.includes(extensionOf(name).replace('jpeg', 'jpg')) ? 1 : 0.8;
}

/** "Your passport for the flight tomorrow": tickets speak of that day, and most files don't. */
const FOR_LATER = 0.9;

function timeFit(
  ask: UnderstoodAsk,
  file: IndexedFile,
  measured: Measured,
  head: () => string,
): Omit<Fit, 'factor'> {
  const { times, families, at } = ask;
  // No passport is of a Saturday.
  const isUndated =
    families.length > 0 && families.every(({ family }) => familyById(family)?.group === 'identity');
  // "The budget for 2027" says of which year it is.
  const isForLater = times.every(
    ({ kind, from }) =>
      (isUndated && kind === 'day') || (kind !== 'year' && from !== undefined && from > wallMs(at)),
  );
  const past = pastFit(ask, file, measured, head);
  return times.length === 0 || !isForLater ? past : { time: Math.max(past.time, FOR_LATER) };
}

/**
 * "Everything in the folder Taxes 2025" and "photos of the Christmas party" say the name of what lies there, whenever it was
 * made. "Photos from Monday" has no word but the time, which is one.
 */
function isNamedSo({ words, inFolder, timeSaid }: UnderstoodAsk, { kind, folder, name }: IndexedFile): boolean {
  if (!timeSaid || words.length === 0 || !(inFolder || MEDIA.has(kind))) return false;
  const said = [...words, ...wordsOf(timeSaid)];
  const places = inFolder ? folder.split('/') : [...folder.split('/'), name];
  return places.some((place) => said.every((word) => placesOf([word], place, 1).length > 0));
}

function pastFit(
  ask: UnderstoodAsk,
  file: IndexedFile,
  measured: Measured,
  head: () => string,
): Omit<Fit, 'factor'> {
  const { times, dateRange } = ask;
  if (times.length === 0 || isNamedSo(ask, file)) return { time: 1 };
  const { takenMs, mtimeMs } = measured;
  if (MEDIA.has(file.kind)) return { time: mediaFit(takenMs ?? wallMs(mtimeMs), takenMs !== null, times) };
  const { name, folder, periods = null } = file;
  const said = periods ?? { periods: [], years: [] };
  const first = ask.words.length > 0 && isOfDays(times) ? head() : null;
  const { fit, isOther } = paperFit(
    { name, folder, periods: said, months: file.paper?.months ?? [], mtimeMs, head: first },
    times,
  );
  const check = isOther && dateRange ? periodCheck(said, dateRange) : null;
  return { time: fit, ...(check && { checks: [check] }) };
}

/** As messengers name what they save. */
const SAVED_BY: Readonly<Record<string, RegExp>> = {
  whatsapp: /whatsapp|-wa\d{4}/i,
  telegram: /telegram|(?:^|\/)photo_\d{4}-\d\d-\d\d_/i,
};

function isSavedBy(via: string, place: string): boolean {
  return (SAVED_BY[via] ?? new RegExp(via, 'i')).test(place);
}

/** The files that tell that they come from the device or the messenger that is named; null where none is. */
export function fromSource(index: FileIndex, { device, asked }: UnderstoodAsk): ReadonlySet<number> | null {
  const { via } = asked.constraints;
  if (via && via !== 'sent') return new Set(index.placed((place) => isSavedBy(via, place)));
  if (!isCamera(device)) return null;
  const files = [...index.measured().values()];
  return new Set(files.flatMap((file) => (file.device === device ? file.id : [])));
}

/** A computer has taken no photos, and keeps those of all others. */
function isCamera(device: string | null): device is string {
  return device !== null && device !== 'computer' && device !== 'laptop';
}

function deviceFit(
  { device: wanted, asked }: UnderstoodAsk,
  { name, folder, kind, path }: IndexedFile,
  { device }: Measured,
): number {
  const { via } = asked.constraints;
  const place = `${folder}/${name}`;
  let factor = 1;
  if (isCamera(wanted) && MEDIA.has(kind)) {
    if (device) factor = device === wanted ? 1 : 0;
    else factor = fold(place).includes(wanted) ? 1 : 0.6;
  }
  // What came from others lies where programs put it, unless somebody has put it elsewhere since.
  if (via === 'sent') return receivedByPath(path) ? factor : factor * 0.8;
  if (via) factor *= isSavedBy(via, place) ? 1 : 0.6;
  return factor;
}

function personFit({ paper, name }: IndexedFile, wanted: Wanted): number {
  if (!paper) return 1;
  // A CV has no field for whose it is, and is called by them.
  const isCalledSo = paper.holders.length === 0 && isNamedAfter(name, wanted);
  const whose = isCalledSo ? 'mine' : whoseIs(paper.holders, wanted);
  if (whose === 'mine') return 1;
  if (wanted.who === 'nobody') return whose === 'other' ? 0.8 : 1;
  if (whose === 'other') {
    // A contract names its people, and belongs to none of them.
    const isOwn = paper.papers.some((family) => OWN_PAPERS.has(familyById(family)?.group ?? ''));
    return paper.isPersonal ? 0.1 : isOwn ? 0.3 : 0.7;
  }
  return 0.9;
}

/** "CV Ben Okafor", where Ben is asked for his own. */
function isNamedAfter(name: string, { who, names }: Wanted): boolean {
  if (who !== 'self' && who !== 'asked') return false;
  const said = wordsOf(name);
  return names.some((one) => personTokens(one)?.some((word) => said.includes(word)));
}

/** Anna's passport isn't her payslip; an electricity bill is an invoice, too. */
function paperFamilyFit({ families }: UnderstoodAsk, { paper }: IndexedFile): number {
  const groupOf = (family: string) => familyById(family)?.group;
  const said = paper?.papers ?? [];
  if (families.length === 0 || said.length === 0) return 1;
  const isAlike = families.some(({ family }) =>
    said.some((own) => groupOf(own) === groupOf(family) || kindredOf(family).includes(own)),
  );
  return isAlike ? 1 : 0.5;
}

/** An unpaid invoice isn't the paid one. */
function stateFit({ states }: UnderstoodAsk, { paper }: IndexedFile): number {
  const isOther = states.some((state) => {
    const said = paper?.states.filter((one) => axisOf(one) === axisOf(state)) ?? [];
    return said.length > 0 && !said.includes(state);
  });
  return isOther ? 0.3 : 1;
}

/** What an ask leaves out: "not from 2023", "except Telekom", "not the draft". `head` is the beginning of a file's text. */
export function leftOutTest(
  ask: UnderstoodAsk,
): (file: IndexedFile, device: string | null, head: () => string) => boolean {
  const { asked, times, notStates, text } = ask;
  const { not } = asked.constraints;
  if (not.length === 0) return () => false;
  const locales = askLocales(text);
  const wanted = wantedKinds(ask);
  const groups = not.map((group) => ({
    numbered: numberedThing(group),
    // "Without captures d’écran" is two words, and one thing.
    isOfScreens: kindsOfAsk(group.join(' '), locales).kinds[0] === 'screenshot',
    words: group.map((word) => ({ word, ...kindsOfAsk(word, locales) })),
  }));
  return ({ name, folder, kind, mtimeMs, paper, periods }, device, head) => {
    if (paper?.states.some((state) => notStates.includes(state))) return true;
    const said = [...(periods?.years ?? []), ...(periods?.periods ?? []).flatMap(({ year }) => year ?? [])];
    const years = said.length > 0 ? said : [new Date(mtimeMs).getFullYear()];
    let own: string[] | undefined;
    return groups.some(({ numbered, isOfScreens, words }) => {
      if (numbered) return numbered.test(fold(name));
      if (isOfScreens) return kind === 'image' && isScreenshot(name, folder);
      return words.every(({ word, kinds, heldExts }) => {
        const source = MEDIA.has(kind) ? (DEVICES.get(word) ?? deviceNamed(word)) : undefined;
        if (source) return device === source;
        // "Not taken with my phone"
        if (word === 'taken' || word === 'made') return words.length > 1;
        if (/^(?:19|20)\d\d$/.test(word)) return times.length === 0 && years.includes(Number(word));
        // "Not paid yet" has the word, and says the other thing.
        if (notStates.length > 0 && paper && isOfOtherState(paper.states, statesIn(word))) return false;
        const [ofKind, ...others] = kinds.flatMap((one) => KINDS_OF[one] ?? []);
        if (ofKind && others.length === 0 && word !== 'scan' && word !== 'scans') {
          // "Photos, not gifs" and "music, no podcasts" leave out some of the kind that is wanted.
          if (!wanted.includes(ofKind)) return ofKind === kind;
          if (heldExts.length > 0) return heldExts.includes(extensionOf(name));
        }
        own ??= wordsOf(`${folder} ${name} ${MEDIA.has(kind) ? '' : head()}`);
        return own.some((one) => isFormOf(one, word));
      });
    });
  };
}

/** "payment:unpaid", where "payment:paid" is meant. */
function isOfOtherState(own: readonly string[], meant: ReadonlySet<string>): boolean {
  return [...meant].some((state) => own.some((one) => one !== state && axisOf(one) === axisOf(state)));
}

const axisOf = (state: string) => state.slice(0, state.indexOf(':') + 1);

/** "Not draft 4" means the file that is called so, not each that speaks of a draft and has a 4 somewhere. */
function numberedThing(group: readonly string[]): RegExp | null {
  const at = group.findIndex(isCount);
  if (at < 0) return null;
  const noun = group[at - 1] ?? group[at + 1];
  const names = noun === 'version' ? 'v(?:er(?:sion)?)?' : (noun ?? '');
  const before = names && `(?<![\\p{L}\\p{N}])(?:${names})[^\\p{L}\\p{N}]*`;
  return new RegExp(`${before}(?<!\\p{N})0*${group[at]}(?!\\p{N})`, 'u');
}
