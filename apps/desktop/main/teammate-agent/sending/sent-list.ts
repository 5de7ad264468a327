// What has gone from this computer, by which ask. What a standing rule sends has been pressed nowhere: the person's screens learn
// from here which file it was.
import { errCode } from '#shared/crypto/err-code.ts';
import type { SentItem } from '#shared/teammate/records/sent-item.ts';
import type { AgentCore } from '../agent-core.ts';
import type { Verbs } from '../areas.ts';

const MOST = 500;

interface SentList {
  items: SentItem[];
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
  core.afterSend.add(async ({ ask, ref, name, sizeBytes }) => {
    const { items } = kept.value;
    const { id: targetId } = ask.target;
    const before = items.find((item) => item.targetId === targetId);
    // A set goes file by file.
    if (before && !before.names.includes(name)) {
      before.names.push(name);
      before.bytes += sizeBytes;
    } else if (!before) {
      items.push({ targetId, names: [name], ref, at: new Date().toISOString(), bytes: sizeBytes });
    }
    if (items.length > MOST) items.splice(0, items.length - MOST);
    await kept.keep();
  });
  return kept.value;
}

export function sentVerbs(core: AgentCore): Verbs {
  return {
    list: async (): Promise<SentItem[]> => (await keepSentList(core)).items,
  };
}
