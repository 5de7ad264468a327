// What a document's own scripts may ask for. They are strangers: a page can have come from anywhere. It gets what
// it shows, its own comments and answers, and new files beside itself; never another document.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { RequestingFrame } from './answers.ts';
import { type ApiCall, decoded } from './api-call.ts';
import { pageFromLocalId } from './local-id.ts';
import { mediaTypeOf } from './media-types.ts';

/** "refused": the route is open to documents, but not for this place. "absent": documents have no such route. */
export type FrameAccess = 'open' | 'refused' | 'absent';

export async function frameAccess(
  store: LocalStore,
  frame: RequestingFrame,
  call: ApiCall,
): Promise<FrameAccess> {
  const allowed = (isAllowed: boolean): FrameAccess => (isAllowed ? 'open' : 'refused');
  const [, family = '', second = '', ...rest] = call.path.split('/');
  const below = (prefix: string): string => store.relOf(decoded(call.path.slice(prefix.length)));
  const isRead = call.method === 'GET';
  const isPost = call.method === 'POST';

  if (isRead && family === 'static') return 'open';
  if (isRead && call.path.startsWith('/media/raw/')) return allowed(mayRead(frame, below('/media/raw/')));
  if (isRead && family === 'preview') return allowed(mayRead(frame, below('/preview/')));
  if (isPost && call.path === '/media/list')
    return allowed(isOwnMedia(frame, store.relOf(call.json().prefix || store.keyOf(''))));
  // Pictures have no versions: what is there stays.
  if (isPost && call.path === '/media/upload')
    return allowed(await isFree(store, store.relOf(call.json().key)));
  if (isPost && call.path === '/files') return allowed(store.relOf(call.json().folderPath) === frame.folderRel);
  if (isPost && family === 'files' && second) return allowed(await mayWrite(store, frame, below('/files/')));
  if (family === 'pages' && ['comments', 'responses'].includes(rest[0] ?? '')) {
    return allowed(pageFromLocalId(decoded(second)) === frame.docRel);
  }
  if (family === 'ds' || call.path === '/capture-pages/wire') return 'open';
  if (isRead && call.path === '/ai/element-create/sources') return 'open';
  return 'absent';
}

/** Itself, any other file beside it that is no page, and what pages show from anywhere. */
function mayRead(frame: RequestingFrame, rel: string): boolean {
  if (rel === frame.docRel) return true;
  if (isHtmlName(rel) || /\.x(?:html|ml)$/i.test(rel)) return false;
  return isBeside(frame, rel) || SHOWN_IN_PAGES.test(mediaTypeOf(baseName(rel)));
}

const SHOWN_IN_PAGES = /^(?:image|audio|video|font)\/|^text\/(?:css|javascript|vtt)/;

function isBeside({ folderRel }: RequestingFrame, rel: string): boolean {
  return folderRel ? rel.startsWith(`${folderRel}/`) : !rel.includes('/');
}

/** Its folder and below; at the workspace's top, where everything is below, only the folder for media. */
function isOwnMedia({ folderRel }: RequestingFrame, rel: string): boolean {
  return `${rel}/`.startsWith(`${folderRel || 'media'}/`);
}

/** A new file in its own folder, or one that is still empty: nobody's words are lost. */
async function mayWrite(store: LocalStore, frame: RequestingFrame, rel: string): Promise<boolean> {
  return parentRel(rel) === frame.folderRel && isFree(store, rel);
}

async function isFree(store: LocalStore, rel: string): Promise<boolean> {
  const there = await store.stat(rel);
  return !there || there.size === 0;
}
