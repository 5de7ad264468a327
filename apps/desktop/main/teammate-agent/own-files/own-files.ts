// What a person finds on their own computer: in the folders that only they search, and in the shared ones. Nobody else's ask
// is ever answered from here.
import type { FilePlace, FindRow } from '#shared/asks/records/find-row.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import { isShared } from '#shared/teammate/rules/rule-tests.ts';
import { Hearers } from '../../../platform/hearers.ts';
import type { AgentCore, FoundFile, Part } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { openPicks } from '../learning/picks.ts';
import { openReviews } from '../learning/reviews.ts';
import type { UnderstoodAsk } from '../search/understood-ask.ts';
import { openDrives } from './drives.ts';
import { openFinds } from './finds.ts';
import { openKnownKin } from './known-kin.ts';
import { lookUpNames } from './look-up-names.ts';
import { openNotPrivate } from './not-private.ts';
import { openOwnFolders } from './own-folders.ts';
import { openSentFiles } from './sent-files.ts';

/** So many of the best files say what an ask has missed. */
const CUED = 12;
/** From there on, a file has nearly all that was asked for. */
const SURE = 0.8;

export async function makeOwnFiles(core: AgentCore): Promise<Part<'ownFiles'>> {
  const folders = await openOwnFolders(core);
  const drives = await openDrives(core, folders);
  const [picks, reviews] = await Promise.all([openPicks(core), openReviews(core)]);
  const [finds, sent] = await Promise.all([openFinds(core), openSentFiles(core)]);
  const [kin, notPrivate] = await Promise.all([openKnownKin(core), openNotPrivate(core)]);
  const names = lookUpNames();
  // "My payslip" is that of whoever searches.
  const { displayName } = core.person;
  const people = { asker: displayName, asked: displayName };
  const understood = (text: string) => core.search.understand(text, new Date().toISOString());

  /** An index that isn't there yet has no files. */
  async function namesIn(query: string | null, most: number): Promise<FindRow[]> {
    const { index, roots } = core.search.own;
    const places = Object.fromEntries(roots().map((path) => [path, drives.placeOf(path) ?? {}]));
    return names.ask({ index, roots: places, query, most }).catch(() => []);
  }

  /** On which drives each file lies, its own first. Without any, nothing has to be looked up. */
  async function copiesOf(rows: readonly FoundFile[]): Promise<(row: FoundFile) => FilePlace[]> {
    const { own } = core.search;
    const roots = own.roots();
    if (!roots.some((root) => drives.placeOf(root))) return () => [];
    const paths = await own.copiesOf(rows.flatMap(({ sha256 }) => sha256 || []));
    return ({ path, sha256 }) => {
      const others = (paths[sha256] ?? []).filter((one) => roots.some((root) => contains(root, one)));
      const places = [path, ...others].map((one) => drives.placeOf(one) ?? {});
      return [...new Map(places.map((place) => [place.drive, place])).values()];
    };
  }

  /** Null where the ask was typed well, or finds no less as it was typed. */
  async function asMeant(
    typed: UnderstoodAsk,
    found: readonly FoundFile[],
    look: (ask: UnderstoodAsk) => Promise<FoundFile[]>,
  ): Promise<{ ask: UnderstoodAsk; rows: FoundFile[] } | null> {
    const most = found[0]?.score ?? 0;
    const text = most < SURE ? await core.search.own.respelled(typed) : null;
    if (text === null) return null;
    const ask = await understood(text);
    const rows = await look(ask);
    return (rows[0]?.score ?? 0) > most ? { ask, rows } : null;
  }

  return {
    folders,
    drives,
    picks,
    reviews,
    finds,
    sent,
    kin,
    notPrivate,
    byName: namesIn,
    newest: (most) => namesIn(null, most),
    async byWords(text, most, byName = [], mayRespell = false) {
      const { text: meant, whose } = await kin.withName(text);
      const typed = await understood(meant);
      const { own } = core.search;
      const refs = byName.map(({ ref }) => ref);
      const look = (one: UnderstoodAsk) => own.find(one, { limit: most, people, isTyped: true });
      const [found, named] = await Promise.all([look(typed), own.about(refs, typed.words)]);
      const better = mayRespell && refs.length === 0 ? await asMeant(typed, found, look) : null;
      const { ask, rows } = better ?? { ask: typed, rows: found };
      const copies = await copiesOf([...rows, ...named]);
      const placed = (row: FoundFile): FoundFile => {
        const places = copies(row);
        return {
          ...notPrivate.row(row),
          ...drives.placeOf(row.path),
          ...(places.length > 1 && { copiesOn: places }),
        };
      };
      const { breadth, wantsAll = false, parts = [], words, literals } = ask;
      // "The invoices and the lease" are any number.
      const single = parts.some((part) => part.breadth === 'many') ? [] : parts;
      const firsts = await Promise.all(
        single.map((part) => own.find(part, { limit: 1, people, isTyped: true, isOwn: false })),
      );
      const each = new Set(firsts.flat().map(({ ref }) => ref)).size;
      const best = rows.slice(0, CUED);
      const [cue, missed] = await Promise.all([own.cueQuestion(ask, best), own.missed(ask, best)]);
      const isUnnamed = words.length === 0 && literals.length === 0;
      const spell = better && { shown: better.ask.text };
      const about = {
        breadth,
        isUnnamed,
        wantsAll,
        each,
        cue,
        missed,
        ...(whose && { whose }),
        ...(spell && { spell }),
      };
      return { ...about, rows: rows.map(placed), named: named.map(placed) };
    },
    findValues: async (text) => core.search.own.findValues(await understood(text), { people }),
    isReading: () =>
      [...folders.list(), ...core.folders.list().filter(isShared)].some(({ indexing }) => indexing),
    allRead: new Hearers(),
    async read(ref) {
      const file = await core.search.own.read(ref);
      if (file) return notPrivate.read(file);
      const path = await core.search.own.pathOf(ref);
      if (path && drives.placeOf(path)?.away) throw new AgentError('DRIVE_OFFLINE', 409);
      return null;
    },
    async start() {
      core.beforeOffer.add(reviews.order);
      // With many files, the first letter would wait for their names.
      await namesIn(null, 1);
    },
    end: () => names.end(),
  };
}
