// Where this computer could look for an ask, once its person allows it: folders in which only they search, those that
// everybody has, one that they pick, or all of their files.
import { randomUUID } from 'node:crypto';
import { basename, dirname, join } from 'node:path';
import type { LookSuggestion } from '#shared/teammate/records/elsewhere.ts';
import { ruleForPath } from '#shared/teammate/rules/decide.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import type { AgentCore } from '../agent-core.ts';
import { checkFolder } from '../folders/check-folder.ts';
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

export async function placesFor(core: AgentCore, ask: UnderstoodAsk, people: AskPeople): Promise<Place[]> {
  const { home } = core.desk;
  const own = await ownPlaces(core, ask, people);
  const usual = SUGGESTED.map(
    (name): Place => ({ ...folderAt(join(home, name), home), ...askedBySystem(core) }),
  );
  const known = new Set<string>();
  const folders: Place[] = [];
  for (const place of [...own, ...usual]) {
    const path = place.path!;
    if (folders.length === MOST) break;
    if (known.has(path) || !(await mayLookIn(core, path))) continue;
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
async function ownPlaces(core: AgentCore, ask: UnderstoodAsk, people: AskPeople): Promise<Place[]> {
  const folders = core.ownFiles.folders.list().filter(({ away, error }) => !away && !error);
  if (folders.length === 0) return [];
  const found = await core.search.own.find(ask, { limit: MOST_COUNTED, people });
  const likely = found.filter(
    ({ path, score = 0 }) => score >= LIKELY && !ruleForPath(core.folders.list(), path),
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

/** What lies in a folder with a rule was searched, or is closed to others. */
export async function mayLookIn(core: AgentCore, path: string): Promise<boolean> {
  if (ruleForPath(core.folders.list(), path)) return false;
  return checkFolder(core, path).then(
    () => true,
    () => false,
  );
}
