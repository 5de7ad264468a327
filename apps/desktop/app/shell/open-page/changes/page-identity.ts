// How the service knows the open page: its id, and the public id under which its answers and comments are found.
import { classifyNetworkError } from '../../../core/service/network-error.ts';
import { session } from '../../../core/session/session.ts';
import { createStore } from '../../../core/store.ts';
import { idsOf } from '../../../drive/files/path-by-now.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { livePage } from '../live-page.ts';
import { openFile } from '../open-file.ts';

export interface PageIdentity {
  pageId: string | null;
  publicId: string | null;
  /** Leads to the page also when it has got another name, and another page its old one. */
  lastingId?: string;
}

const LOOKS_AGAIN_MS = 3000;

const UNKNOWN: PageIdentity = { pageId: null, publicId: null };

export const pageIdentity = createStore<PageIdentity>(UNKNOWN);

/** Leads to the open page, also when it gets another name. Null until the page was looked up. */
export function lastingPageId(): string | null {
  const { pageId, lastingId = pageId } = pageIdentity.get();
  return lastingId;
}

/** Looks the page up whenever another one opens or another person signs in, until the function is called. */
export function installPageIdentity(): () => void {
  let asked = '';
  const follow = () => {
    const filePath = openFile.get()?.filePath;
    const person = session.get().user?.id;
    const wanted = filePath && person && /\.html?$/i.test(filePath) ? filePath : '';
    if (`${person} ${wanted}` === asked) return;
    asked = `${person} ${wanted}`;
    pageIdentity.set(UNKNOWN);
    if (wanted) void lookUp(wanted, () => asked === `${person} ${wanted}`);
  };
  const ends = [openFile.subscribe(follow), session.subscribe(follow), onFrameReport('frame:ready', tellFrame)];
  follow();
  return () => {
    for (const end of ends) end();
  };
}

async function lookUp(filePath: string, isStillWanted: () => boolean): Promise<void> {
  try {
    const page = await idsOf(filePath);
    if (!isStillWanted()) return;
    const { lastingId } = page;
    const open = livePage();
    if (open?.filePath === filePath) open.lastingId = lastingId;
    pageIdentity.set({ pageId: page.id ?? null, publicId: page.publicId ?? null, lastingId });
    tellFrame();
  } catch (error) {
    // A page that the service doesn't know has no id. Without an answer, it would stay away from its room for good.
    if (!classifyNetworkError(error).transient || !isStillWanted()) return;
    setTimeout(() => isStillWanted() && void lookUp(filePath, isStillWanted), LOOKS_AGAIN_MS);
  }
}

function tellFrame(): void {
  const { publicId } = pageIdentity.get();
  if (publicId) toEditorFrame('set-page-public-id', publicId);
}
