// The papers in which a question's value may stand: those of the person who is meant, and of the firm that is named.
import { ofAskedKind } from '#shared/asks/documents/asked-kind.ts';
import { parseValueAsk } from '#shared/asks/documents/value-asks.ts';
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
    files: rows,
    ...options
  }: Omit<FindOptions, 'limit'> & { def: FieldDef | undefined; files: readonly FoundFile[] },
): { papers: Paper[]; asked: AskedValue } {
  const found = index.byRefs(rows.map(({ ref }) => ref));
  const speaking =
    def && !isReadWhole(def)
      ? index.saying([...def.anchors.en, ...def.anchors.vi], options.roots, MOST_LOOKED_AT)
      : ofGenres(index, ask, options.roots);
  const files = [...new Map([...found, ...speaking].map((file) => [file.id, file])).values()];
  const wanted = wantedPerson(
    ask,
    files.flatMap(({ paper }) => paper?.holders ?? []),
    options.people,
  );
  const read = files.map((file): Paper => ({ file, rec: recordOf(file, index.textOf(file.id)) }));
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
  { text, times, at }: UnderstoodAsk,
  roots: readonly string[],
): IndexedFile[] {
  const { genres = [] } = parseValueAsk(text, at) ?? {};
  const measured = index.measured();
  const isThen = new Set(index.stating(timeFacts(times)));
  const ids = index
    .stating(genres.map((genre) => factWord('genre', genre)))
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

function recordOf({ ref, name, sensitive, mtimeMs, periods }: IndexedFile, text: string): DocRecord {
  // Many a bill says its month, and no day.
  const months = [...new Set(monthsOf(periods))];
  return {
    id: ref,
    name,
    text,
    sensitive,
    mtimeMs,
    ...(months.length === 1 && { docDate: `${months[0]}-01` }),
  };
}
