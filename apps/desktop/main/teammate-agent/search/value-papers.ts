// The papers in which a question's value may stand: those that say what it is about, and are nobody else's.

import { saidDateOrder } from '#shared/asks/documents/dates.ts';
import { ROLE_RES } from '#shared/asks/documents/money.ts';
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import { fieldDef } from '#shared/asks/fields/field-table.ts';
import { fieldWords } from '#shared/asks/fields/field-words.ts';
import { idOwner, leftoverParty, partyInText, partyOf } from '#shared/asks/fields/party.ts';
import type { DateOrder } from '#shared/asks/records/doc-record.ts';
import { Lru } from '#shared/asks/text/lru.ts';
import { type Paper, readPaper } from '#shared/asks/values/paper.ts';
import type { ValueQuestion } from '#shared/asks/values/question.ts';
import { sameThings } from '#shared/asks/values/same-things.ts';
import { fold } from '#shared/text/fold.ts';
import { factWord, monthsOf } from './fact-words.ts';
import type { FileIndex, IndexedFile } from './file-index.ts';
import type { FindOptions } from './find-files.ts';
import { type AskedValue, isOfOther } from './told-values.ts';
import type { UnderstoodAsk } from './understood-ask.ts';
import { wantedPerson } from './whose-paper.ts';

/**
 * The pair stays together because later steps need both sides: the check for another person's
 * paper looks at `file`, the search for a party's name at the text in `paper`.
 */
export interface ValuePaper {
  file: IndexedFile;
  paper: Paper;
}

/**
 * Holds for each lookup by itself. Papers found by label and by kind are capped separately, and
 * those in `found` come on top.
 */
const MOST_READ = 40;

/**
 * Nothing is dropped until the wanted person and the party are known, because both are worked out
 * from all the papers, also from those that then turn out to be somebody else's.
 */
export function papersFor(
  index: FileIndex,
  ask: UnderstoodAsk,
  question: ValueQuestion,
  { found, roots, people }: Pick<FindOptions, 'roots' | 'people'> & { found: readonly IndexedFile[] },
): { papers: ValuePaper[]; asked: AskedValue } {
  const { wanted: value } = question;
  const speaking = speakingOf(index, question, roots);
  // A file in both lists keeps its first place: ids 7, 3 and then 3, 9 give 7, 3, 9.
  const files = [...new Map([...speaking, ...found].map((file) => [file.id, file])).values()];
  const wanted = wantedPerson(
    ask,
    files.flatMap(({ paper }) => paper?.holders ?? []),
    people,
  );
  const all = files.map((file): ValuePaper => ({ file, paper: paperOf(index, file, ask.at) }));
  const fieldId = value.form === 'field' ? value.fields[0] : undefined;
  const party = fieldId ? partyIn(ask.text, fieldId, all) : undefined;
  const papers = all.filter(({ file }) => !isOfOther(file, fieldId ?? '', wanted));
  return { papers, asked: { text: ask.text, wanted, ...(party && { party }) } };
}

/** The newest papers that say all that the question is about; where there are none, those that label such a value. */
function speakingOf(
  index: FileIndex,
  { about, wanted }: ValueQuestion,
  roots: readonly string[],
): IndexedFile[] {
  const measured = index.measured();
  // An id without a measure gets the root '', which is no shared folder, so the filter drops it
  // and the sort can read both measures unchecked. Newest come first, so that the cut below loses
  // the oldest.
  const ids = sayingAll(index, about)
    .filter((id) => roots.includes(measured.get(id)?.root ?? ''))
    .sort((one, other) => measured.get(other)!.mtimeMs - measured.get(one)!.mtimeMs);
  if (ids.length > 0) return index.byId(ids.slice(0, MOST_READ));
  const labels = labelsOf(wanted);
  // An identity paper may say no more than "No."
  const kind = kindOf(wanted);
  // `stating` is given no roots, hence the filter at the end. A paper may come from both lookups;
  // `papersFor` merges the two by id.
  return [
    ...(labels.length > 0 ? index.saying(labels, roots, MOST_READ) : []),
    ...(kind ? index.byId(index.stating([factWord('genre', kind)]).slice(0, MOST_READ)) : []),
  ].filter(({ root }) => roots.includes(root));
}

/**
 * A field that isn't listed here has no kind: it is looked for by its labels alone, and `mayShow`
 * is false for it.
 */
const KINDS: Readonly<Record<string, string>> = {
  'passport.number': 'passport',
  'licence.number': 'licence',
  'vn.cccd': 'idcard',
};

function kindOf(wanted: ValueQuestion['wanted']): string | undefined {
  return wanted.form === 'field' ? KINDS[wanted.fields[0]!] : undefined;
}

/** Whether it may stand in a picture: of a licence, say, whose number is wanted. */
export function mayShow({ paper, reading }: IndexedFile, { wanted }: ValueQuestion): boolean {
  const kind = kindOf(wanted);
  return reading !== 'whole' && kind !== undefined && paper?.genres.includes(kind) === true;
}

/**
 * A file must have every word, in its text or its name. With no words at all the result is empty,
 * which sends `speakingOf` on to the labels.
 */
function sayingAll(index: FileIndex, about: readonly string[]): number[] {
  const [rarest, ...more] = about
    .map((word) => {
      const others = sameThings(word);
      // "Kruka" is Kruk.
      const stem = word.length > 4 ? word.slice(0, word.length > 7 ? -2 : -1) : word;
      // Words of up to four letters stay whole, those of five to seven lose one letter and longer
      // ones two: "insurance" becomes "insuran". The flag tells the index whether the word was
      // cut.
      return new Set([
        ...index.having(stem, stem !== word, 'text'),
        ...index.having(stem, stem !== word, 'name'),
        ...(others.length > 0
          ? [...index.havingJust(others, 'text'), ...index.havingJust(others, 'name')]
          : []),
      ]);
    })
    .sort((one, other) => one.size - other.size);
  // Walking the smallest set keeps the work low, and a word that no file has ends it at once.
  return [...(rarest ?? [])].filter((id) => more.every((set) => set.has(id)));
}

function labelsOf(wanted: ValueQuestion['wanted']): readonly string[] {
  switch (wanted.form) {
    case 'field':
      return wanted.fields.flatMap((id) => {
        const { anchors } = fieldDef(id)!;
        return [...anchors.en, ...anchors.vi, ...fieldWords(id)];
      });
    case 'money':
      return ROLE_RES.flatMap(({ role, phrases }) => (role === wanted.role ? phrases : []));
    case 'labelled':
      return wanted.names;
    case 'date':
      // For other dates the list is empty, so without papers that say what the question is about,
      // only those in `found` remain.
      return wanted.role === 'birth' ? fieldWords('birth.date') : [];
  }
}

/**
 * An order holds for its index until the number of measured files changes.
 */
const ORDERS = new WeakMap<FileIndex, { files: number; order: DateOrder }>();
const MOST_ASKED = 100;
const HEAD_CHARS = 4000;

/** An insurance card says "12/01/2026" and nothing else; the papers beside it tell what that is. */
function usualOrder(index: FileIndex): DateOrder {
  const measured = index.measured();
  const known = ORDERS.get(index);
  if (known?.files === measured.size) return known.order;
  const newest = [...measured].sort(([, one], [, other]) => other.mtimeMs - one.mtimeMs).slice(0, MOST_ASKED);
  const said = newest.flatMap(([id]) => saidDateOrder(index.laidOutOf(id).slice(0, HEAD_CHARS)) ?? []);
  const american = said.filter((order) => order === 'mdy').length;
  // Only papers that show their order are counted, and month-first needs more than half of them: 3
  // of 5 is enough, 2 of 4 is not. With none, day-first stands.
  const order = american * 2 > said.length ? 'mdy' : 'dmy';
  ORDERS.set(index, { files: measured.size, order });
  return order;
}

/** People ask several things of the same papers. */
const READ = new WeakMap<FileIndex, Lru<string, Paper>>();
const MOST_KEPT = 200;

function paperOf(index: FileIndex, file: IndexedFile, now: number): Paper {
  let kept = READ.get(index);
  if (!kept) READ.set(index, (kept = new Lru(MOST_KEPT)));
  const { id, ref, name, sensitive, mtimeMs, periods, sha256, reading } = file;
  // Until it is read, it has no words.
  const usual = usualOrder(index);
  // The usual order is part of the key because `readPaper` depends on it: when it flips, the same
  // text must be read anew.
  const key = `${id} ${sha256} ${reading} ${usual}`;
  const known = kept.get(key);
  if (known) return known;
  // Many a bill says its month, and no day.
  const months = [...new Set(monthsOf(periods))];
  // The month serves as a date only when it is the sole one, and then as its first day. Two
  // different months leave `docDate` out.
  const rec = {
    id: ref,
    name,
    text: index.laidOutOf(id),
    sensitive,
    mtimeMs,
    ...(months.length === 1 && { docDate: `${months[0]}-01` }),
  };
  const paper = readPaper(rec, new Date(now).getFullYear(), usual);
  kept.set(key, paper);
  return paper;
}

/** Whose value it is, where the ask says so. A word that no paper knows is no name. */
function partyIn(text: string, fieldId: string, papers: readonly ValuePaper[]): string | undefined {
  // An accent typed as a separate mark is joined to its letter first, so both forms of a name are
  // treated alike.
  const composed = text.normalize('NFC');
  const party = partyOf(composed, fold(composed), fieldId === 'bank.account');
  // "The home insurance" is a paper.
  if (party.kind === 'named' && matchFamilies(party.name).length === 0) return party.name;
  const name = idOwner(composed) ?? leftoverParty(composed, fieldDef(fieldId));
  // These names are inferred from the wording, so one must stand in the text of at least one
  // paper. The named party above is returned without that test.
  return name && papers.some(({ paper }) => partyInText(name, paper.rec.text)) ? name : undefined;
}
