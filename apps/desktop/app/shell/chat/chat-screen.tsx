// The chat, joined to the shell.
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { isOutputType } from '#shared/page/making/output-types.ts';
import { chatFeature } from '../../chat/chat-feature.ts';
import { chat } from '../../chat/store/chat-store.ts';
import { draftOf } from '../../chat/store/drafts.ts';
import { askForVideo, videoOffered } from '../../chat/video/offered.ts';
import { ChatView } from '../../chat/view/chat-view.tsx';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { type CreateKindKey, KIND_NAMES } from '../../core/kinds/kinds.ts';
import { session } from '../../core/session/session.ts';
import { feedRunMaterials, holdChatCarryOn, takeHeldChatCarryOn } from '../../core/sign-in/held-work.ts';
import { fireChatCarryOn } from '../../core/sign-in/sign-up-end.ts';
import { useStore } from '../../core/store.ts';
import { CHAT_NEW_EVENT } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { motionDoors } from '../../motion/flags.ts';
import { takeUpFeedRun } from '../creating/feed-run-door.ts';
import { FILMS } from '../creating/films.ts';
import { kindsOffered } from '../creating/kinds-offered.ts';
import { pageMade } from '../files/new-page.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { openWhenMade } from '../open-page/open-when-made.ts';
import { onNeedAccount, requireRealAccount } from '../session/guests/sign-up-ask.ts';
import { askWithMaterials } from './ask-with-materials.ts';
import { startChatBuild, useChatFlow } from './chat-builds.tsx';
import { openFromChat } from './chat-origin.ts';
import { useSaveDoor } from './save-door.tsx';
import { goToThread, isAtChat, useThreadAddress } from './thread-address.ts';

/**
 * Its code is fetched when it is first rendered, so opening the app doesn't pay for it.
 */
const ChatVideoExample = lazyNamed(
  () => import('../../onboarding/whats-new/chat-example/chat-video-example.tsx'),
  'ChatVideoExample',
);

export function ChatScreen(): ReactNode {
  const workspace = useStore(activeWorkspace);
  // This hook works in a layout effect, which runs before the passive effects of Chat below. As a
  // passive effect it would come after them, since React runs a child's effects before its
  // parent's.
  useThreadAddress(workspace);
  useEffect(() => {
    // An empty id stands for a new conversation.
    const begin = () => goToThread('');
    window.addEventListener(CHAT_NEW_EVENT, begin);
    return () => window.removeEventListener(CHAT_NEW_EVENT, begin);
  }, []);
  // The key mounts Chat anew for another workspace, so refs and an open save dialog don't carry
  // over. Without a workspace nothing is drawn.
  return workspace && <Chat key={workspace.id} workspace={workspace} />;
}

function Chat({ workspace }: { workspace: WorkspaceSummary }): ReactNode {
  const { t, locale } = useTranslation();
  // A guest gives null, so the name of a guest account isn't shown as if it were the person's own.
  const personName = useStore(session, ({ user }) => (user?.isGuest ? null : user?.displayName));
  const save = useSaveDoor();
  useEffect(() => void askForVideo(), []);
  const isKnown = useStore(chatFeature, ({ known }) => known);
  // Runs again when the answer about the chat arrives; the materials stay where they are until
  // then.
  useEffect(() => {
    // Until then it would be built without the chat.
    if (isKnown) askWithMaterials(feedRunMaterials(), takeUpFeedRun);
  }, [isKnown]);
  const hasVideo = useStore(videoOffered);
  const hasExplainers = useStore(motionDoors, ({ explainers }) => explainers);
  // Either flag is enough to offer the explainer. The memo keeps the same array between renders,
  // which also keeps `makes` below from being worked out again.
  const kinds = useMemo(() => chatKinds(hasVideo || hasExplainers), [hasVideo, hasExplainers]);
  const makes = useMemo(() => kinds.map((kind) => KIND_NAMES[kind].chat).filter(isOutputType), [kinds]);
  // The ref object stays the same for the whole life of Chat, while its content is renewed at each
  // render. Work that started earlier and reads through it finds the current language and address
  // name, not those of its first render.
  const cowriteDeps = useRef({ wsSlug: workspace.slug, locale, t });
  cowriteDeps.current = { wsSlug: workspace.slug, locale, t };
  // A viewer gets no save handler at all, as saving writes into the workspace.
  const isReader = workspace.role === 'VIEWER';
  return (
    <>
      <ChatView
        workspace={workspace}
        personName={personName}
        kinds={kinds}
        makes={makes}
        cowriteDeps={cowriteDeps}
        onGoThread={goToThread}
        onOpenPage={openFromChat}
        openConverted={() => openWhenMade((path) => openFromChat(path))}
        onMade={(path, threadId) => {
          // These two steps happen wherever the person is; only the opening below depends on
          // whether they still wait at this conversation.
          pageMade(path);
          void refreshTreeForPath(path);
          // Its card opens it for whoever has gone on to something else.
          if (isWaitingAt(threadId)) void openFromChat(path, threadId);
        }}
        onNeedAccount={onNeedAccount}
        onStartCreate={(request) => void startChatBuild(request, workspace.id)}
        onSave={isReader ? undefined : (artifact) => keepAsking(artifact, save.open)}
        placeOf={placeOf}
        flow={useChatFlow()}
        films={FILMS}
        example={<ChatVideoExample />}
      />
      {save.node}
    </>
  );
}

/** The person looks at this conversation and isn't writing, nor about to in a dialog over it. */
function isWaitingAt(threadId: string): boolean {
  // The focused element shows where the person would type. An empty field in the page, such as an
  // unused message box, doesn't count as writing, so the page may open. An empty field inside a
  // dialog does count, because the person is about to fill it.
  const field = document.activeElement;
  const isField = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
  const isBegun = isField && (field.value.trim() !== '' || field.closest('[role="dialog"]') !== null);
  // The draft is checked apart from the focus: a half-written message counts even after the person
  // has clicked elsewhere. Spaces alone don't.
  const isWriting = draftOf(threadId).text.trim() !== '' || isBegun;
  return isAtChat() && chat.get().currentId === threadId && !isWriting;
}

/** The service also reads aloud. */
function chatKinds(hasVideo: boolean): CreateKindKey[] {
  const video = hasVideo ? (['explainer'] as const) : [];
  const audio = inPrivateMode() ? [] : (['audio'] as const);
  // The set drops a kind that is already offered and keeps its first position: a list that has
  // 'explainer' doesn't get it a second time at the end.
  return [...new Set([...kindsOffered(), ...video, ...audio])];
}

/** A guest is asked for an account first; then the chat asks where to. */
function keepAsking(artifact: ChatArtifact, ask: (artifact: ChatArtifact) => void): void {
  // Taken now, because the sign-up can last a while and another conversation may be open by its
  // end.
  const { currentId: threadId } = chat.get();
  // biome-ignore lint/suspicious/noThenProperty: the record's own field; nobody awaits it.
  const carryOn = { then: 'save', threadId, artifactId: artifact.id } as const;
  // For a sign-up that leaves this page.
  if (session.get().user?.isGuest) holdChatCarryOn(carryOn);
  // Runs when the account is there and this page is still open. The held copy is taken out first,
  // so that the same saving isn't carried on twice. CarryOn in hear-events.tsx takes it up from
  // there.
  const goOn = () => {
    takeHeldChatCarryOn();
    fireChatCarryOn(carryOn);
  };
  // False means that nothing stands in the way, and the dialog opens at once. Otherwise goOn is
  // what brings the person back to it.
  if (!requireRealAccount('save', goOn)) ask(artifact);
}

/** The folder that holds it. */
function placeOf({ kind, path, openPath }: ChatArtifact): string {
  // A page whose path differs from the file to open is itself a folder. With path 'ws/Trips/Plan'
  // and openPath 'ws/Trips/Plan/index.html', the parent of the path is taken and the answer is
  // 'Trips', not 'Plan'.
  const isFolder = kind === 'page' && path !== openPath;
  const folder = parentOf(isFolder || !openPath ? path : openPath);
  // A folder without a slash is the top of the workspace and gets no name: 'ws/Plan.html' gives
  // 'ws', hence an empty string.
  return folder.includes('/') ? leafOf(folder) : '';
}
