// The search over one's own files in the demo: the person's share of the sample library, found, looked at and sent as on a
// computer.
import type { FindRow, RowCut, WhyEntry } from '#shared/asks/records/find-row.ts';
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import type { MineHost, MineResult } from '#shared/teammate/records/mine.ts';
import { candidateAsFile } from '../../transfer/previews/candidate-previews.ts';
import { mockMeChat } from '../me-chat/me-chat.ts';
import type { World } from '../world/world.ts';
import { appsFor } from './apps.ts';
import { bigSet } from './big-set.ts';
import { askedWords, type Found, find, findVisual } from './find.ts';
import { ownFolders } from './own-folders.ts';
import { samplePictures } from './pictures.ts';
import { sendingRoom } from './room.ts';
import { sampleRows } from './sample-rows.ts';
import { ownSends } from './sends.ts';
import { viewedFile } from './viewed-file.ts';
import { whoseSaid } from './whose.ts';

const SEARCH_MS = 30;
const OPENS_MS = 100;
const SNIPPET_MAX = 160;
/** Of all that were asked for, so many are seen at first. */
const SOME = 4;

export function mockMine(world: World): MineHost {
  const { visual } = world.settings;
  const folders = ownFolders(world);
  const big = bigSet({ now: world.t0 });
  const whose = whoseSaid();
  const room = sendingRoom(world.now);
  let loading: Promise<readonly FindRow[]> | undefined;

  /** The library comes with the first search. */
  const allRows = () => (loading ??= sampleRows(world));
  const rowOf = async (ref: string) => big.row(ref) ?? (await allRows()).find((row) => row.ref === ref) ?? null;
  const pictures = samplePictures(world, { rowOf, isBig: (ref) => big.row(ref) !== null });

  /** Of each folder, as many files are known as have been read. */
  async function searched(): Promise<FindRow[]> {
    const counts = new Map<string, number>();
    const all = await allRows();
    return all.filter(({ folder = '' }) => {
      const at = counts.get(folder) ?? 0;
      counts.set(folder, at + 1);
      const total = all.filter((row) => row.folder === folder).length;
      return at < total * folders.readShare(folder);
    });
  }

  async function open(ref: string): Promise<void> {
    const found = await pictures.candidateFile(ref);
    if (!found) throw Object.assign(new Error('[teammate-mock] no such file'), { code: 'FILE_GONE' });
    const file = candidateAsFile(ref, { ...found, size: found.file.size });
    // The panel from which it is opened has closed by then, and given the keyboard back.
    world.after(OPENS_MS, () => viewedFile.set(file));
  }

  return {
    async search(query, seq): Promise<MineResult> {
      const [known] = await Promise.all([searched(), world.wait(SEARCH_MS)]);
      folders.look();
      const isAll = big.wantsAll(query);
      // "What is my passport number" looks for "passport number".
      const meant = parseRequestV2(query, { now: new Date(world.now()) }).query || query;
      const found = isAll ? [] : (visual ? findVisual : find)(known, meant);
      const named = whose.known(query);
      return {
        seq,
        stage: 'refined',
        ...(isAll
          ? { rows: big.first(query), cut: { shown: SOME, how: 'confident' } }
          : shownOf(found, askedWords(meant))),
        complete: !folders.isReading(),
        ms: SEARCH_MS,
        ...(isAll && { allOf: true }),
        ...(named && { whoseKnown: named }),
      };
    },
    async recent(count) {
      const known = await searched();
      const newest = known.toSorted((a, b) => (b.modifiedAt ?? '').localeCompare(a.modifiedAt ?? ''));
      return newest.slice(0, count).map((row) => shown(row, []));
    },
    ...pictures,
    view: open,
    open,
    async check(ref) {
      if (!(await rowOf(ref)))
        throw Object.assign(new Error('[teammate-mock] no such file'), { code: 'FILE_GONE' });
    },
    appsFor: async (ref) => {
      const row = await rowOf(ref);
      return row ? appsFor(row.kind) : [];
    },
    openWith: open,
    where: async (ref) => (await rowOf(ref))?.folder ?? null,
    chat: mockMeChat(world),
    ...big.verbs,
    ...whose.verbs,
    ...folders.verbs,
    ...ownSends(world, { rowOf, room }),
  };
}

/** Those with all the words, or else the closest, come first, and names before what is only said in a file. */
function shownOf(found: readonly Found[], words: readonly string[]): { rows: FindRow[]; cut: RowCut } {
  const named = ({ row }: Found) => words.filter((word) => row.name.toLowerCase().includes(word)).length;
  const ranked = found
    .map((one) => ({ ...one, inName: named(one) }))
    .sort((a, b) => b.count - a.count || b.inName - a.inName);
  const [best] = ranked;
  const isBest = (one: (typeof ranked)[number]) => one.count === best?.count && one.inName === best.inName;
  const how = best?.count === words.length ? 'confident' : 'closest';
  return {
    rows: ranked.map(({ row }) => shown(row, words)),
    cut: { shown: ranked.filter(isBest).length, how },
  };
}

/** With the line that says most of what was asked for, in place of all that the file says. */
function shown({ snippet = '', ...row }: FindRow, words: readonly string[]): FindRow {
  const has = (text: string) => words.filter((word) => text.toLowerCase().includes(word));
  const lines = snippet.split('\n').filter((line) => line.trim());
  const said = lines.toSorted((a, b) => has(b).length - has(a).length)[0] ?? '';
  const [inName, inText] = [has(row.name), has(said)];
  const shows = row.look?.tags?.filter((tag) => has(tag).length > 0) ?? [];
  const why: WhyEntry[] = [
    ...(inName.length > 0 ? [{ k: 'name', terms: inName }] : []),
    ...(inText.length > 0 ? [{ k: 'content', terms: inText }] : []),
    ...(shows.length > 0 ? [{ k: 'shows', labels: shows, sure: true }] : []),
  ];
  return { ...row, ...(said && { snippet: said.slice(0, SNIPPET_MAX) }), ...(why.length > 0 && { why }) };
}
