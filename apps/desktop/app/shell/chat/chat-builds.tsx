// What the service builds for a conversation: its questions and its pages show there, and the finished thing becomes a card, also
// when the person looks at something else by then.
import type { ReactNode } from 'react';
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { trustBuiltPage } from '../../chat/cards/thumbnails.ts';
import { chatApi } from '../../chat/client/chat-api.ts';
import { chatSpaceLocation } from '../../chat/client/chat-space.ts';
import type { ChatCreateRequest } from '../../chat/create-request.ts';
import { chat } from '../../chat/store/chat-store.ts';
import { recordMade } from '../../chat/store/handoffs.ts';
import { letWait, noteBegun } from '../../chat/store/waiting-handoffs.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { knownRuns } from '../../create/runs/read-runs.ts';
import { isGenerating } from '../../create/tray/row-view.ts';
import { isEmptyPage } from '../ai-runs/build-place.ts';
import { isClaimedFor } from '../ai-runs/claimed-place.ts';
import { readWholePage } from '../ai-runs/land-edit.ts';
import { isAnotherRunning } from '../ai-runs/run-steps.ts';
import { onStartCreate } from '../creating/chat-create.ts';
import { endCreateFlow } from '../creating/end-create-flow.ts';
import { beginChatBuild, type ChatBuild, chatBuild, writeChatBuild } from '../creating/flow/chat-host.ts';
import { intake } from '../creating/flow/intake.ts';
import { keepUnfinishedBuild } from '../creating/keep-unfinished.ts';
import { displayNameOf } from '../files/item-name.ts';
import { keepBuild, keptBuild } from './kept-build.ts';
import { isAtChat } from './thread-address.ts';

const IntakeScreen = lazyNamed(() => import('../creating/intake-screen.tsx'), 'IntakeScreen');
const StreamScreen = lazyNamed(() => import('../creating/stream-screen.tsx'), 'StreamScreen');

const log = createLogger('chat');
let isFollowing = false;
/** The end that was seen last. A build that is tried again has another one. */
let landed: ChatBuild['ended'] = null;

/** Something new gets a folder among the conversation's own files. `workspaceId`: that of the conversation. */
export async function startChatBuild(
  asked: ChatCreateRequest,
  workspaceId = activeWorkspace.get()?.id,
): Promise<void> {
  if (isTooLate(asked, workspaceId)) return letWait(asked);
  if (asked.outputType === 'audio') {
    noteBegun(asked);
    const { threadId, request, script, lang } = asked;
    const dest = { kind: 'chat', threadId } as const;
    openOverlay(
      'audioProject',
      script ? { dest, request: script, isOwnScript: true, lang } : { dest, request },
    );
    return;
  }
  const running = chatBuild.get();
  const isBusy = running && !running.ended && !running.asking;
  // It could not begin once its questions are answered, and would take the end of the other run for its own.
  if (!isBusy && isAnotherRunning()) return letWait(asked);
  const wish = asNewAtTop(asked);
  if (asked.isAgain && !isBusy) {
    const build = await buildElsewhere(wish);
    if (isTooLate(asked, workspaceId) || chatBuild.get() !== running) return;
    if (build && wish.into) return void showToast(t('chat.flow.busy'), { kind: 'info' });
    if (build) return follow({ ...wish, ...build.place }, build.run);
  }
  if (asked.into || isBusy) return begin(wish);
  const made = await chatApi.buildTarget(asked.threadId, asked.title).catch((error) => {
    log.warn('no folder for the build', String(error).slice(0, 120));
    return null;
  });
  if (isTooLate(asked, workspaceId)) return letWait(asked);
  const begun = chatBuild.get();
  // It was pressed twice while nothing showed yet.
  if (begun !== running && begun?.request.request === asked.request && !begun.ended) return;
  begin(made ? { ...asked, folderPath: made.folderPath } : asked);
}

/** What is asked for at the top of Files comes to what lies there: none of that is to change. */
function asNewAtTop(asked: ChatCreateRequest): ChatCreateRequest {
  const { into, ...others } = asked;
  return into?.path === activeWorkspace.get()?.slug ? others : asked;
}

/**
 * An answer can come when the person works in another workspace, or where its questions would take the place of others. Then it
 * asks nothing: the conversation offers to take it up again.
 */
function isTooLate({ threadId, outputType }: ChatCreateRequest, workspaceId: string | undefined): boolean {
  if (activeWorkspace.get()?.id !== workspaceId) return true;
  const isShown = isAtChat() && chat.get().currentId === threadId;
  return !isShown && (outputType === 'audio' || intake.get().prompt !== null);
}

/** The build of the open conversation; null while there is none. */
export function useChatFlow(): ReactNode {
  const build = useStore(chatBuild);
  const currentId = useStore(chat, (now) => now.currentId);
  const isAsked = useStore(intake, ({ prompt }) => prompt !== null);
  if (!build || build.request.threadId !== currentId) return null;
  return (
    <section key={build.instance} className="cht-flow" data-testid="chat-flow">
      {isAsked ? <IntakeScreen embedded /> : <StreamScreen embedded />}
    </section>
  );
}

/** The window was loaded anew while the service built something. */
export async function resumeChatBuild(): Promise<void> {
  const request = keptBuild();
  if (!request || chatBuild.get()) return;
  const runs = await knownRuns();
  if (!runs) return;
  const { folderPath, threadId } = request;
  const run = runs.find(
    ({ filePath }) =>
      filePath && (folderPath ? isInside(filePath, folderPath) : isClaimedFor(threadId, filePath)),
  );
  const path = run?.openPath ?? run?.filePath;
  if (run && isGenerating(run)) return follow(request, run);
  keepBuild(null);
  // Of one that was stopped or has failed, there may be a part.
  if (!path || !(run?.state === 'done' || (await holdsWords(path)))) return;
  noteBegun(request);
  await record(request, path);
}

async function holdsWords(path: string): Promise<boolean> {
  const page = await readWholePage(path);
  return page !== null && !isEmptyPage(page.text);
}

/** What another window of the person has asked for in this conversation, while it is being built, or built into the same place. */
async function buildElsewhere({
  threadId,
  into,
}: ChatCreateRequest): Promise<{ run: GenRun; place: { folderPath?: string } } | null> {
  const runs = await knownRuns();
  if (!runs) return null;
  for (const run of runs.filter(isGenerating)) {
    const { filePath, isFolderRun } = run;
    if (!filePath) continue;
    const folderPath = isFolderRun ? filePath : parentOf(filePath);
    const isInChat = chatSpaceLocation(filePath)?.threadId === threadId;
    const isIt = into
      ? [filePath, folderPath].includes(into.path)
      : isInChat || isClaimedFor(threadId, filePath);
    if (isIt) return { run, place: isInChat ? { folderPath } : {} };
  }
  return null;
}

/** The service builds it already: its pages show in the conversation, and the finished thing becomes a card. */
async function follow(request: ChatCreateRequest, run: GenRun): Promise<void> {
  followBuilds();
  keepBuild(request);
  beginChatBuild(request);
  writeChatBuild();
  const { followRun } = await import('../creating/stream/follow-run.ts');
  return followRun(run);
}

function begin(asked: ChatCreateRequest): void {
  followBuilds();
  // Its card stands with the newest answer, which is the one that has asked for this: whoever leaves the questions can still have it.
  if (chatBuild.get()?.ended && keepUnfinishedBuild()) letWait(asked);
  const now = chatBuild.get();
  const isRefused = now !== null && !now.ended && !now.asking;
  if (!isRefused && !asked.into) keepBuild(asked);
  onStartCreate(asked);
}

function followBuilds(): void {
  if (!isFollowing) chatBuild.subscribe(followEnd);
  isFollowing = true;
}

function followEnd(): void {
  const build = chatBuild.get();
  if (!build?.ended || build.ended === landed) return;
  landed = build.ended;
  noteBegun(build.request);
  void land(build);
}

async function land({ request, ended, instance }: ChatBuild): Promise<void> {
  // What has come to nothing may be tried again.
  if (!ended?.openPath) return;
  keepBuild(null);
  await record(request, ended.openPath);
  // Its card stands in the conversation now.
  if (chatBuild.get()?.instance === instance) endCreateFlow({ reason: 'chat-landed' });
}

async function record(
  { threadId, title: asked, folderPath, into }: ChatCreateRequest,
  path: string,
): Promise<void> {
  trustBuiltPage(path);
  // What was changed has a name already.
  const title = into?.path === path ? displayNameOf(path) : asked;
  const inFiles = !folderPath || !isInside(path, folderPath);
  await recordMade(threadId, { path, folderPath: parentOf(path), title, inFiles });
}
