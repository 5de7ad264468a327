// What a document of the workspace on this computer may ask for.
import { mayReadAnswers } from '../data/read-access.ts';
import { mayShow } from '../private-share/shown-files.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { RequestingFrame } from './answers.ts';
import { type ApiCall, decoded } from './api-call.ts';
import { type DocumentAccess, documentMayAsk } from './document-asks.ts';
import { pageFromLocalId } from './local-id.ts';

export async function frameAccess(
  store: LocalStore,
  { docRel }: RequestingFrame,
  call: ApiCall,
): Promise<DocumentAccess> {
  const isFree = async (path: string) => {
    const there = await store.stat(store.relOf(path));
    return !there || there.size === 0;
  };
  // The route says itself what is wrong with a place for media.
  if (call.method === 'POST' && call.path === '/media/upload')
    return (await isFree(call.json().key as string)) ? 'open' : 'refused';
  return documentMayAsk(
    {
      page: store.keyOf(docRel),
      pathOf: (named) => store.keyOf(store.relOf(named)),
      isFree,
      isOwnId: async (id) => pageFromLocalId(decoded(id)) === docRel,
      stored: () => store.read(docRel),
      mayShow: (path) => mayShow(store, docRel, store.relOf(path)),
      mayReadAnswers: (key) => mayReadAnswers(store, docRel, decoded(key)),
    },
    call,
  );
}
