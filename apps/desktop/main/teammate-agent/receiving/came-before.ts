// Which files have ever come from others, by the beginnings of their digests: each was meant for this person, so no rule of theirs
// hands it on. It outlives the list of received files.
import { readdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { listIn, textsIn } from '#shared/values/given.ts';
import { type CameWith, NOTHING_CAME } from '../../workspace/local-store.ts';
import type { AgentCore } from '../agent-core.ts';
import type { KeptFile } from './into-downloads.ts';

/** Enough that a wrong match, which only asks the person, never happens. */
const DIGITS = 16;
const DIGEST = /^[0-9a-f]{16}$/;

interface Kept {
  /** On any of the person's computers. */
  files: string[];
  /** Those that somebody else has sent to this computer, the oldest first. */
  fromOthers?: string[];
  /** Those that the person has sent from another computer of theirs. */
  fromOwn?: string[];
  /** Those that somebody else has sent to another computer of theirs. */
  elsewhere?: string[];
}

export async function cameBefore(core: AgentCore, received: readonly KeptFile[]) {
  const kept = await core.store<Kept>('came', { files: [] });
  const all = new Set([...kept.value.files, ...received.flatMap(digestsOf)]);
  const isFromOthers = ({ from }: KeptFile) => from !== core.person.userId;
  const known = received.filter(isFromOthers).toReversed().flatMap(digestsOf);
  const fromOthers = new Set([...(kept.value.fromOthers ?? []), ...known]);
  const ownReceived = received.filter((file) => !isFromOthers(file)).flatMap(digestsOf);
  const fromOwn = new Set([...(kept.value.fromOwn ?? []), ...ownReceived]);
  // In an older list, nothing tells what was heard of: all of it may be somebody else's.
  const elsewhere = new Set(kept.value.elsewhere ?? kept.value.files);
  // The other computers are told by their places in it, which hold also once the list of received files is shorter.
  const isLonger = fromOthers.size > (kept.value.fromOthers?.length ?? 0);
  if (isLonger || fromOwn.size > (kept.value.fromOwn?.length ?? 0)) await keep().catch(() => {});

  function keep(): Promise<void> {
    kept.value = {
      files: [...all],
      fromOthers: [...fromOthers],
      fromOwn: [...fromOwn],
      elsewhere: [...elsewhere],
    };
    return kept.keep();
  }

  async function add(digests: readonly string[], to: readonly Set<string>[]): Promise<void> {
    if (digests.every((digest) => to.every((set) => set.has(digest)))) return;
    for (const set of to) for (const digest of digests) set.add(digest);
    await keep();
  }
  return {
    has: (sha256: string) => all.has(sha256.slice(0, DIGITS)),
    note: (file: KeptFile) => add(digestsOf(file), [all, isFromOthers(file) ? fromOthers : fromOwn]),
    /** What somebody else has sent to this computer, the oldest first. */
    fromOthers: (): readonly string[] => [...fromOthers],
    /** The same of another computer of the person. */
    heard: (digests: readonly unknown[]) =>
      add(
        digests.filter((one): one is string => typeof one === 'string' && DIGEST.test(one)),
        [all, elsewhere],
      ),
  };
}

/** As it was last read, by the folder. Whoever copies or places many pages asks for each of them. */
const lastRead = new Map<string, { state: string; cameWith: CameWith }>();

/** The same for whoever runs no agent: `folder` holds a folder for each person of this computer. */
export async function cameTogether(folder: string): Promise<CameWith> {
  const people = await readdir(folder).catch(() => []);
  const lists = people.flatMap((person) => [join(folder, person, CAME), join(folder, person, RECEIVED)]);
  const state = (await Promise.all(lists.map(stateOf))).join();
  const known = lastRead.get(folder);
  if (known?.state === state) return known.cameWith;
  const cameWith = await readTogether(folder, people);
  lastRead.set(folder, { state, cameWith });
  return cameWith;
}

const CAME = 'came.json';
const RECEIVED = 'received.json';

async function stateOf(list: string): Promise<string> {
  const facts = await stat(list).catch(() => null);
  return facts ? `${facts.ino} ${facts.mtimeMs} ${facts.size}` : '';
}

async function readTogether(folder: string, people: readonly string[]): Promise<CameWith> {
  const together = new Map<string, Set<string>>();
  const fetched = new Map<string, Set<string>>();
  const add = (digest: string, others: readonly string[]) =>
    together.set(digest, new Set([...(together.get(digest) ?? []), ...others]));
  for (const person of people) {
    const read = (name: string): Promise<unknown> =>
      readFile(join(folder, person, name), 'utf8')
        .then(JSON.parse)
        .catch(() => null);
    const [came, received] = await Promise.all([read(CAME), read(RECEIVED)]);
    const { files, fromOthers, fromOwn, elsewhere } = Object(came) as Partial<Record<keyof Kept, unknown>>;
    for (const digest of textsIn(files)) add(digest, []);
    // What was fetched from the person's own computers belongs together, whenever it came. A stranger's page may be among it.
    const own = new Set(textsIn(fromOwn));
    const theirs = new Set([...textsIn(fromOthers), ...textsIn(elsewhere)]);
    for (const digest of own) if (!theirs.has(digest)) fetched.set(digest, own);
    for (const digests of (listIn(received) as KeptFile[]).map(digestsOf))
      for (const digest of digests) add(digest, digests);
  }
  if (together.size === 0) return NOTHING_CAME;
  return (sha256) => {
    const page = sha256.slice(0, DIGITS);
    const others = together.get(page);
    if (!others) return null;
    return (file) => [others, fetched.get(page)].some((digests) => digests?.has(file.slice(0, DIGITS)));
  };
}

function digestsOf(file: KeptFile): string[] {
  return (file.entries ?? [file]).flatMap(({ sha256 }) => (sha256 ? [sha256.slice(0, DIGITS)] : []));
}
