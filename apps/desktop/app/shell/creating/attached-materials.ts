// Hands what is attached to the composer, and what is held for the next request, over to one run.
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { askChatWith } from '../../core/chat-prefill.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { flushHeldMaterials, getHeldItems, heldProgress, holdAgain } from '../../create/materials/held.ts';
import { listMaterials } from '../../create/materials/materials.ts';
import { attachComing, sendComing } from '../../create/materials/watch-materials.ts';
import { addAILogEntry } from '../ai-runs/activity-log.ts';
import { attachedIn, attachments, setAttachments } from './flow/attachments.ts';
import { chatBuild } from './flow/chat-host.ts';

export interface RunMaterials {
  materialIds?: string[];
  wsSlug?: string;
  /** How many things the person attached, also those that are no materials yet. */
  attachmentsDeclared?: number;
  /** Of what was held for it. */
  heldNames?: string[];
}

/** A request that `isWanted` no more once its files are there leaves them to the next one. */
export function consumeAttachedMaterials(
  extraIds: readonly string[] = [],
  isWanted = () => true,
): Promise<RunMaterials> {
  return consume(extraIds, isWanted, null);
}

/** What `say` has the chat say takes along what is attached to the composer. */
export async function sayWithAttached(say: () => void): Promise<void> {
  const { materialIds = [] } = await consumeAttachedMaterials();
  askChatWith(materialIds, say);
}

/** For a request from an open page. Its bars show what is held, and nothing of what is attached to the composer: that stays there. */
export function consumeHeldMaterials(
  extraIds: readonly string[] = [],
  isWanted = () => true,
): Promise<RunMaterials> {
  return consume(extraIds, isWanted, attachedIn(activeWorkspace.get()?.slug));
}

/** For what the questions were about: a conversation has its own files, and those of the composer wait there for their request. */
export function consumeAskedMaterials(): Promise<RunMaterials> {
  const ofChat = materialsOfChat();
  return ofChat ? consumeHeldMaterials(ofChat) : consumeAttachedMaterials();
}

/** The same, before it is sent. */
export function materialsAskedAbout(): readonly string[] {
  return materialsOfChat() ?? attachedIn(activeWorkspace.get()?.slug);
}

function materialsOfChat(): readonly string[] | undefined {
  const build = chatBuild.get();
  return build && !build.ended ? (build.request.materialIds ?? []) : undefined;
}

async function consume(
  extraIds: readonly string[],
  isWanted: () => boolean,
  staying: readonly string[] | null,
): Promise<RunMaterials> {
  // Whoever has stopped a request and sends it again means the same files, also those that are still on their way up.
  for (const other of taking) if (!other.isWanted()) await other.end.catch(() => {});
  const end = take(extraIds, isWanted, staying);
  const mine = { isWanted, end };
  taking.add(mine);
  return end.finally(() => taking.delete(mine));
}

const taking = new Set<{ isWanted(): boolean; end: Promise<unknown> }>();

async function take(
  extraIds: readonly string[],
  isWanted: () => boolean,
  staying: readonly string[] | null,
): Promise<RunMaterials> {
  const here = activeWorkspace.get()?.slug;
  const heldNames = getHeldItems().map(({ name }) => name);
  if (here && heldNames.length) await moveHeldInto(here);
  const late = staying ? null : attachComing();
  if (late) await late.finally(tellOfUploads());
  const wsSlug = here ?? attachments.get().wsSlug;
  const ids = attachedIn(here);
  const materialIds = [...new Set([...ids.filter((id) => !staying?.includes(id)), ...extraIds])];
  const attachmentsDeclared = materialIds.length + getHeldItems().length;
  const known = {
    ...(wsSlug && { wsSlug }),
    ...(attachmentsDeclared > 0 && { attachmentsDeclared }),
    ...(heldNames.length > 0 && { heldNames }),
  };
  if (materialIds.length === 0 || !wsSlug) return known;

  setAttachments({ ids: ids.filter((id) => staying?.includes(id)), wsSlug, lastRun: materialIds });
  const materials = await listMaterials(wsSlug).catch(() => []);
  if (!isWanted()) {
    giveBackMaterials(materialIds);
    return {};
  }
  const names = materialIds.flatMap((id) => materials.find((one) => one.id === id)?.originalFileName ?? []);
  const count = materialIds.length;
  const content = translateStandalone('materials.groundingLine', { count, names: names.join(', ') || count });
  addAILogEntry({ type: 'system', source: 'panel', content });
  return { materialIds, ...known };
}

/** The request is sent now: its files that are still on their way up go with it, wherever it was typed. */
export function sendAttached(): void {
  const wsSlug = activeWorkspace.get()?.slug;
  sendComing((id) => setAttachments({ ids: [...new Set([...attachedIn(wsSlug), id])], wsSlug }));
}

/** The run didn't come about: what was attached to it belongs to the next one. */
export function giveBackMaterials(materialIds: readonly string[]): void {
  const others = holdAgain(materialIds);
  if (others.length) setAttachments({ ids: [...new Set([...others, ...attachments.get().ids])] });
}

/** What can't be moved stays held, and the person is told. This computer's own model takes no materials. */
export async function moveHeldInto(wsSlug: string): Promise<void> {
  if (inPrivateMode()) return;
  const endTelling = tellOfUploads();
  const { ids, failed } = await flushHeldMaterials(wsSlug).finally(endTelling);
  const known = attachedIn(wsSlug);
  setAttachments({ ids: [...known, ...ids.filter((id) => !known.includes(id))], wsSlug });
  if (failed)
    showToast(translateStandalone('materials.uploadFailed'), { kind: 'error', code: 'upload_failed' });
}

/** Links and small files are there before anybody wonders. */
const SOON_MS = 800;

/** Until they are there, nothing else on the screen says what the request waits for. Answers how to end it. */
function tellOfUploads(): () => void {
  let shown: { dismiss(): void } | undefined;
  let told = 0;
  const tell = (): void => {
    const now = heldProgress.get();
    if (!now || now.fileIndex === told) return;
    told = now.fileIndex;
    shown?.dismiss();
    const about = { name: now.name, at: now.fileIndex, count: now.fileCount };
    shown = showToast(translateStandalone('materials.sending', about), { kind: 'loading' });
  };
  let end: (() => void) | undefined;
  const timer = setTimeout(() => {
    end = heldProgress.subscribe(tell);
    tell();
  }, SOON_MS);
  return () => {
    clearTimeout(timer);
    end?.();
    shown?.dismiss();
  };
}
