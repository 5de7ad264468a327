// What a document of the workspace on this computer may ask for.
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { mayReadAnswers } from '../data/read-access.ts';
import { load, mayShow } from '../private-share/shown-files.ts';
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
  if (!call.path.startsWith('/static/') && !(await isThere(store, docRel))) return 'refused';
  // The route says itself what is wrong with a place for media.
  if (call.method === 'POST' && call.path === '/media/upload')
    return (await isFree(call.json().key as string)) ? 'open' : 'refused';
  const access = await documentMayAsk(
    {
      page: store.keyOf(docRel),
      pathOf: (named) => store.keyOf(store.relOf(named)),
      isFree,
      isOwnId: async (id) => pageFromLocalId(decoded(id)) === docRel,
      stored: () => store.read(docRel),
      mayShow: async (path) => mayShow(store, docRel, store.relOf(path)),
      async mayReadAnswers(key) {
        // Whose the page is may still be on its way to its new name.
        await store.followed(docRel);
        return mayReadAnswers(store, docRel, decoded(key));
      },
    },
    call,
  );
  const file = access === 'open' && LOADED.exec(call.path)?.[1];
  if (file) await load({ store, rel: docRel }, { store, rel: store.relOf(decoded(file)) });
  return access;
}

const LOADED = /^\/(?:preview|media\/raw)\/(.+)/;

/** A window of the page's own stays open when the page is deleted. Whoever has it open may not know its new name yet. */
async function isThere(store: LocalStore, page: string): Promise<boolean> {
  if (await store.exists(page)) return true;
  const places = store.movedItems.placesSince(page).filter((place) => !isInTrash(place));
  return (await Promise.all(places.map((place) => store.exists(place)))).includes(true);
}
