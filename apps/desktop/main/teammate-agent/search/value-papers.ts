// The papers in which a question's value may stand: those of the person who is meant, and of the firm that is named.
import { ofAskedKind } from '#shared/asks/documents/asked-kind.ts';
import { SAID_ALIKE } from '#shared/asks/documents/concept-labels.ts';
import { FAMILY_GENRES } from '#shared/asks/documents/genres.ts';
import { linesAbout, saidLines } from '#shared/asks/documents/said-lines.ts';
import { saidWords, type ValueAsk } from '#shared/asks/documents/value-asks.ts';
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import type { FieldDef } from '#shared/asks/fields/field-table.ts';
import { idOwner, leftoverParty, partyInText, partyOf } from '#shared/asks/fields/party.ts';
import type { DocRecord } from '#shared/asks/records/doc-record.ts';
import { fold } from '#shared/text/fold.ts';
import type { FoundFile } from '../agent-core.ts';
import { timeFacts } from './asked-time.ts';
import { factWord, monthsOf } from './fact-words.ts';
import type { FileIndex, IndexedFile } from './file-index.ts';
import type { FindOptions } from './find-files.ts';
import { type AskedValue, isPersonField } from './told-values.ts';
import type { UnderstoodAsk } from './understood-ask.ts';
import { wantedPerson, whoseIs } from './whose-paper.ts';

export interface Paper {
  file: IndexedFile;
  rec: DocRecord;
  /** Of a list, the row of whoever the question names. */
  isOfRow: boolean;
}

export const MOST_FILES = 20;
const MOST_LOOKED_AT = 100;

/** Only the whole question says which paper is meant: every second one has a total, or a day on which it ends. */
export function isReadWhole(def: FieldDef | undefined): boolean {
  return def?.id === 'total' || def?.id === 'due.date' || def?.anchors.en.length === 0;
}

/** The papers that may hold the value, those of the person who is meant alone where there are such. */
export function papersFor(
  index: FileIndex,
  ask: UnderstoodAsk,
  {
    def,
    value,
    files: rows,
    ...options
  }: Omit<FindOptions, 'limit'> & {
    def: FieldDef | undefined;
    value: ValueAsk | undefined;
    files: readonly FoundFile[];
  },
): { papers: Paper[]; asked: AskedValue } {
  const found = index.byRefs(rows.map(({ ref }) => ref));
  const { concept, genres = [] } = value ?? {};
  const isField = def !== undefined && !isReadWhole(def);
  const alike =
    concept && concept in SAID_ALIKE ? SAID_ALIKE[concept as keyof typeof SAID_ALIKE].split('|') : [];
  // "The deposit" is what a lease says.
  const labels = concept === 'amount' && genres.length === 0 ? saidWords(ask.text) : alike;
  const speaking = [
    ...(isField ? index.saying([...def.anchors.en, ...def.anchors.vi], options.roots, MOST_LOOKED_AT) : []),
    ...(labels.length > 0 ? index.saying(labels, options.roots, MOST_FILES) : []),
    ...(isField ? [] : ofGenres(index, ask, genres, options.roots)),
  ];
  const files = [...new Map([...found, ...speaking].map((file) => [file.id, file])).values()];
  const wanted = wantedPerson(
    ask,
    files.flatMap(({ paper }) => paper?.holders ?? []),
    options.people,
  );
  const read = files.map((file) => paperOf(file, index.laidOutOf(file.id), ask.words));
  const all = ofAskedKind(read, ask.text);
  const party = isReadWhole(def) ? undefined : partyIn(ask.text, def, all);
  const ofParty = party ? all.filter(({ rec }) => partyInText(party, rec.text)) : all;
  const whose = new Map(ofParty.map((paper) => [paper, whoseIs(paper.file.paper?.holders ?? [], wanted)]));
  const own = ofParty.filter((paper) => whose.get(paper) === 'mine');
  const open = ofParty.filter((paper) => whose.get(paper) === 'unknown');
  // "Our account number" is nobody's own, a passport always is.
  const isOwn =
    wanted.who !== 'nobody' || (def ? isPersonField(def.id) : all.some(({ file }) => file.paper?.isPersonal));
  // Their insurance says nothing of a passport, which may lie there without a word on whose it is.
  const said = new Set(speaking.map(({ id }) => id));
  const isSaid = own.some(({ file }) => said.has(file.id)) || !open.some(({ file }) => said.has(file.id));
  const papers = (isOwn ? (own.length > 0 && isSaid ? own : open) : ofParty).slice(0, MOST_FILES);
  return { papers, asked: { text: ask.text, wanted, ...(party && { party }) } };
}

/** The newest papers of the kinds that a question names: "how much was electricity". Those of its time come first. */
function ofGenres(
  index: FileIndex,
  { times }: UnderstoodAsk,
  genres: readonly string[],
  roots: readonly string[],
): IndexedFile[] {
  const measured = index.measured();
  const isThen = new Set(index.stating(timeFacts(times)));
  const ids = index
    .stating([
      ...genres.map((genre) => factWord('genre', genre)),
      ...Object.entries(FAMILY_GENRES).flatMap(([family, own]) =>
        own.some((genre) => genres.includes(genre)) ? factWord('paper', family) : [],
      ),
    ])
    .filter((id) => roots.includes(measured.get(id)?.root ?? ''))
    .sort(
      (a, b) =>
        Number(isThen.has(b)) - Number(isThen.has(a)) || measured.get(b)!.mtimeMs - measured.get(a)!.mtimeMs,
    );
  return index.byId(ids.slice(0, MOST_FILES));
}

/** Whose value it is, where the ask says so. A word that no paper knows is no name. */
function partyIn(text: string, def: FieldDef | undefined, papers: readonly Paper[]): string | undefined {
  if (!def) return undefined;
  const composed = text.normalize('NFC');
  const party = partyOf(composed, fold(composed), def.id === 'bank.account');
  // "The home insurance" is a paper.
  if (party.kind === 'named' && matchFamilies(party.name).length === 0) return party.name;
  const name = idOwner(composed) ?? leftoverParty(composed, def);
  return name && papers.some(({ rec }) => partyInText(name, rec.text)) ? name : undefined;
}

/** What a paper says, as far as the question may mean it. */
function paperOf(file: IndexedFile, laidOut: string, words: readonly string[]): Paper {
  const { ref, name, sensitive, mtimeMs, periods, paper } = file;
  const isList = /\.[ct]sv$/i.test(name);
  const pages = laidOut.split('\f').map((page) => linesAbout(saidLines(page, isList), words));
  const text = pages.map((lines) => lines.map((line) => line.text).join('\n')).join('\f');
  const isOfRow = pages.some((lines) => lines.some(({ row }) => row));
  // Many a bill says its month, and no day.
  const months = [...new Set(monthsOf(periods))];
  return {
    isOfRow,
    // Whoever else stands in a list doesn't own it.
    file: isOfRow && paper ? { ...file, paper: { ...paper, holders: [] } } : file,
    rec: {
      id: ref,
      name,
      text,
      sensitive,
      mtimeMs,
      ...(months.length === 1 && { docDate: `${months[0]}-01` }),
    },
  };
}
