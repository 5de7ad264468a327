// Where this computer could look for an ask, once its person allows it: folders in which only they search, those that
// everybody has, one that they pick, or all of their files.
import { randomUUID } from 'node:crypto';
import { realpath } from 'node:fs/promises';
import { basename, dirname, join, relative } from 'node:path';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { LookSuggestion } from '#shared/teammate/records/elsewhere.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { decide, ruleForPath } from '#shared/teammate/rules/decide.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import { othersCanAsk } from '#shared/teammate/rules/rule-tests.ts';
import type { AgentCore } from '../agent-core.ts';
import { checkFolder } from '../folders/check-folder.ts';
import { ruledAsk } from '../rules/ask-journal.ts';
import type { UnderstoodAsk } from '../search/understood-ask.ts';
import type { AskPeople } from '../search/whose-paper.ts';

export interface Place extends LookSuggestion {
  /** Null for a folder that is still to be picked. */
  path: string | null;
}

const SUGGESTED = ['Documents', 'Desktop', 'Downloads', 'Pictures'];
const MOST = 3;
const MOST_COUNTED = 50;
/** From there on, a file is likely to be it. */
const LIKELY = 0.5;

export async function placesFor(
  core: AgentCore,
  ask: ReceivedAsk,
  reading: UnderstoodAsk,
  people: AskPeople,
): Promise<Place[]> {
  const { home } = core.desk;
  const own = await ownPlaces(core, ask, reading, people);
  const usual = SUGGESTED.map(
    (name): Place => ({ ...folderAt(join(home, name), home), ...askedBySystem(core) }),
  );
  const known = new Set<string>();
  const folders: Place[] = [];
  for (const place of [...own, ...usual]) {
    const path = place.path!;
    if (folders.length === MOST) break;
    if (known.has(path) || (await whyNoLook(core, ask, path))) continue;
    known.add(path);
    folders.push(place);
  }
  return [
    ...folders,
    { id: randomUUID(), kind: 'pick', name: '', path: null },
    { id: randomUUID(), kind: 'computer', name: '', path: home },
  ];
}

/** Those that were read whole and hold nothing like it aren't worth a look. The person's own index knows them. */
async function ownPlaces(
  core: AgentCore,
  ask: ReceivedAsk,
  reading: UnderstoodAsk,
  people: AskPeople,
): Promise<Place[]> {
  const folders = core.ownFiles.folders.list().filter(({ away, error }) => !away && !error);
  if (folders.length === 0) return [];
  const found = await core.search.own.find(reading, { limit: MOST_COUNTED, people });
  const likely = found.filter(
    ({ path, score = 0 }) => score >= LIKELY && !whyClosed(core, ask, ruleForPath(core.folders.list(), path)),
  );
  return folders
    .map(({ path, indexing }) => {
      const count = likely.filter((file) => contains(path, file.path)).length;
      const isMore = indexing || found.length === MOST_COUNTED;
      return { ...folderAt(path, core.desk.home), likely: count, ...(isMore && { atLeast: true }) };
    })
    .filter((place) => place.likely > 0)
    .sort((a, b) => b.likely - a.likely);
}

function folderAt(path: string, home: string): Place {
  const around = dirname(path);
  return {
    id: randomUUID(),
    kind: 'folder',
    name: basename(path),
    ...(around !== home && { parent: basename(around) }),
    path,
  };
}

/** There, the system asks for itself before a program reads the folders that everybody has. */
function askedBySystem({ device }: AgentCore): Pick<Place, 'hint'> {
  return device.platform === 'darwin' ? { hint: 'systemAsks' } : {};
}

type NoLook = 'SEARCHED' | 'KEPT_PRIVATE';

/** A folder that others can ask in, but not these ones, is like one that nobody shares. */
function whyClosed(core: AgentCore, ask: ReceivedAsk, rule: FolderRule | null): NoLook | null {
  if (!rule) return null;
  if (!othersCanAsk(rule)) return 'KEPT_PRIVATE';
  return decide({ ...ruledAsk(core, ask, false), rule }) === 'skip' ? null : 'SEARCHED';
}

/** Null for a folder that could be looked in for this ask; else a code. */
export async function whyNoLook(core: AgentCore, ask: ReceivedAsk, path: string): Promise<string | null> {
  try {
    await checkFolder(core, path);
  } catch (error) {
    return (error as { code: string }).code;
  }
  for (const way of await waysTo(path)) {
    const why = whyClosed(core, ask, ruleForPath(core.folders.list(), way));
    if (why) return why;
  }
  return null;
}

/** The folders below `root` that a look for this ask leaves out, as it meets them. */
export async function leftOut(core: AgentCore, ask: ReceivedAsk, root: string): Promise<Set<string>> {
  const closed = core.folders.list().filter((rule) => whyClosed(core, ask, rule));
  const ways = await Promise.all(closed.map(({ path }) => waysTo(path)));
  const [, top] = await waysTo(root);
  // A link may lead to the root, or to the folder.
  return new Set(ways.flat().flatMap((way) => [way, join(root, relative(top, way))]));
}

/** The person keeps it to themselves. */
export async function isKeptPrivate(core: AgentCore, path: string): Promise<boolean> {
  const rules = (await waysTo(path)).map((way) => ruleForPath(core.folders.list(), way));
  return rules.some((rule) => rule && !othersCanAsk(rule));
}

/** As it is called, and where it lies. */
async function waysTo(path: string): Promise<[called: string, real: string]> {
  return [path, await realpath(path).catch(() => path)];
}
