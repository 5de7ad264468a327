// What has gone from this computer, by which ask. What a standing rule sends has been pressed nowhere: the person's screens learn
// from here which file it was.
import { lstat } from 'node:fs/promises';
import { errCode } from '#shared/crypto/err-code.ts';
import type { SentItem } from '#shared/teammate/records/sent-item.ts';
import { mediaTypeOf } from '../../local-api/media-types.ts';
import type { AgentCore } from '../agent-core.ts';
import type { Verbs } from '../areas.ts';
import { shownName } from '../search/walk-folder.ts';

const MOST = 500;

interface SentList {
  items: KeptItem[];
}

interface KeptItem extends SentItem {
  /** Of a file that nobody shares: its person can still look at what they have sent. */
  path?: string;
}

const lists = new WeakMap<AgentCore, Promise<SentList>>();

/** It is kept from the first call on. Never fails: without a place to keep it, nothing is known of it later. */
export function keepSentList(core: AgentCore): Promise<SentList> {
  let list = lists.get(core);
  if (!list) {
    list = begin(core).catch((error) => {
      core.log.warn('[teammate-send] sent list not read', { code: errCode(error) });
      return { items: [] };
    });
    lists.set(core, list);
  }
  return list;
}

async function begin(core: AgentCore): Promise<SentList> {
  const kept = await core.store<SentList>('sent', { items: [] });
  core.afterSend.add(async ({ ask, ref, name, path, sizeBytes, isLoose }) => {
    const { items } = kept.value;
    const { id: targetId } = ask.target;
    const before = items.find((item) => item.targetId === targetId);
    // A set goes file by file.
    if (before && !before.names.includes(name)) {
      before.names.push(name);
      before.bytes += sizeBytes;
    } else if (!before) {
      const about = { names: [name], ref, at: new Date().toISOString(), bytes: sizeBytes };
      items.push({ targetId, ...about, ...(isLoose && { path }) });
    }
    if (items.length > MOST) items.splice(0, items.length - MOST);
    await kept.keep();
  });
  return kept.value;
}

/** One that was found elsewhere and sent; null when it is gone, and for any other ref. */
export async function sentElsewhere(core: AgentCore, ref: string) {
  const { items } = await keepSentList(core);
  const path = items.find((item) => item.ref === ref)?.path ?? '';
  const facts = await lstat(path).catch(() => null);
  if (!facts?.isFile()) return null;
  const name = shownName(path);
  return { path, name, type: mediaTypeOf(name).replace(/;.*/, ''), sizeBytes: facts.size };
}

export function sentVerbs(core: AgentCore): Verbs {
  return {
    list: async (): Promise<SentItem[]> => (await keepSentList(core)).items.map(({ path: _, ...item }) => item),
  };
}
