// Where a person talks with Vyr about their files: their conversations, the open one, and a field to write in.
import { MessagesSquare, Plus } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { isPage } from '#shared/files/file-kind.ts';
import type { OutputTypeId } from '#shared/page/making/output-types.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { CHAT_PREFILL_EVENT } from '../../core/chat-prefill.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import type { CreateKindKey } from '../../core/kinds/kinds.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useStore } from '../../core/store.ts';
import { CHAT_CONTINUE_EVENT } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { CardHost } from '../cards/artifact-card.tsx';
import { openAttachmentAsPage, opensAsPage } from '../cards/open-as-page.ts';
import { useChatThumbnails } from '../cards/thumbnails.ts';
import type { ChipHandlers } from '../chips/run-chip.tsx';
import { noteTried } from '../chips/tried.ts';
import { ChatDock } from '../composer/dock.tsx';
import type { ChatCreateRequest } from '../create-request.ts';
import { useComposerGlide } from '../mood/glide.ts';
import { chat, liveTurns, refresh, threadKey } from '../store/chat-store.ts';
import {
  cowriting,
  createRequestOf,
  isVideoHandoff,
  type MakingHost,
  makeHandoffOnDevice,
  offeredHandoff,
} from '../store/handoffs.ts';
import { stopReply } from '../store/send.ts';
import type { ChatHandoff } from '../store/turn.ts';
import { useIsReplying } from '../store/use-replying.ts';
import { waitingHandoffs } from '../store/waiting-handoffs.ts';
import { videoFlows } from '../video/flow-state.ts';
import { beginVideo } from '../video/flow-steps.ts';
import { CowritingLine } from './cowriting-line.tsx';
import { ChatHero, HeroStarters } from './hero.tsx';
import { GuestNotice, LimitNotice } from './limit-notice.tsx';
import { MessageList } from './message-list.tsx';
import { takePrefill } from './prefill.ts';
import { Presence } from './presence.tsx';
import { say, sayAgain, sayWithFiles } from './say.ts';
import { ThreadDrawer } from './thread-drawer.tsx';
import { ThreadList } from './thread-list.tsx';
import { handOverVideo, type VideoDoor, VideoSlot, videoHostOf } from './video-slot.tsx';
import { useWideChat } from './wide-chat.ts';
import './chat.css';

/**
 * The view also hands these props on whole: handOver receives them as its host, and
 * makeHandoffOnDevice gets them through the MakingHost part. A changed or renamed callback
 * therefore affects making on this computer as well as what is drawn here.
 */
export interface ChatViewProps extends MakingHost {
  workspace: { id: string; slug: string };
  personName?: string | null;
  /** What this window can make. */
  kinds: readonly CreateKindKey[];
  /**
   * Decides which starters an empty conversation may show, while kinds goes to the dock.
   */
  makes: readonly OutputTypeId[];
  /** Without an id, a new conversation. */
  onGoThread(id: string): void;
  /** Opens a page in the editor. */
  onOpenPage(path: string): void;
  /** Called when a page is to be made of a file. What it answers opens the page. */
  openConverted?(): (path: string) => void;
  onNeedAccount(): void;
  /** Has it built in the conversation's flow slot. */
  onStartCreate(request: ChatCreateRequest): void;
  /**
   * Leaving this out takes saving away altogether: neither the cards nor the chips then get an
   * onSave handler.
   */
  onSave?(artifact: ChatArtifact): void;
  placeOf(artifact: ChatArtifact): string;
  /** The build that runs in the open conversation. */
  flow?: ReactNode;
  /** What films are made of, and where they go. */
  films: VideoDoor;
  /** Stands below an empty conversation. */
  example?: ReactNode;
}

/**
 * The panel's code is loaded apart from this module, since it is needed once a file is shown and
 * not before.
 */
const FilePanel = lazyNamed(() => import('../cards/file-panel.tsx'), 'FilePanel');
/**
 * One shared empty list, so a conversation without artifacts passes the same reference with each
 * render. A fresh [] would look like a change to whatever compares by identity.
 */
const NONE: readonly ChatArtifact[] = [];
const NOTHING_BUILT: ReadonlySet<string> = new Set();

/**
 * Joins the chat stores to the parts of the window. Sending, resuming and handing over go through
 * the memoized host, opening and saving files through cards, and both read the newest props from a
 * ref. The conversation's key ties together the live turn, the video flow and the file shown
 * beside it.
 */
export function ChatView(props: ChatViewProps): ReactNode {
  const { t } = useTranslation();
  const { workspace, onGoThread, flow } = props;
  const currentId = useStore(chat, (now) => now.currentId);
  const open = useStore(chat, (now) => now.open);
  const key = useStore(chat, threadKey);
  const limit = useStore(chat, (now) => now.limit);
  const isGuestDone = useStore(chat, (now) => now.guestDone);
  // Waits for threadsKnown, because an empty list before that says nothing about whether the
  // person has talked here before.
  const isFirst = useStore(chat, (now) => now.threadsKnown && now.threads.length === 0);
  const hasTurn = useStore(liveTurns, (turns) => turns.has(key));
  const isReplying = useIsReplying();
  const hasVideo = useStore(videoFlows, (flows) => flows.has(key));
  const isFilming = useStore(videoFlows, (flows) => flows.get(key)?.step === 'making');
  const isMaking = useStore(cowriting, (now) => now !== null);
  const waiting = useStore(waitingHandoffs);
  const isWide = useWideChat();
  const [isListOpen, setListOpen] = useState(false);
  const [shownFile, setShownFile] = useState<ChatArtifact | null>(null);
  // Holds the props of the newest render. Callbacks made once inside useMemo read latest.current
  // when they run, so they neither go stale nor need to be made again when a parent passes new
  // functions.
  const latest = useRef(props);
  latest.current = props;
  const artifacts = open?.artifacts ?? NONE;
  const thumbnails = useChatThumbnails({
    threadId: currentId,
    artifacts,
    building: NOTHING_BUILT,
    refresh: (id) => void refresh(id),
  });

  // Made again when the workspace slug changes and otherwise kept, which matters because the
  // effect with the window listeners depends on it. The isResuming flag lives in this closure, so
  // it is shared by the calls on one host and survives renders without causing any.
  const host = useMemo(() => {
    let isResuming = false;
    const onHandoff = (
      threadId: string,
      handoff: ChatHandoff,
      materialIds: readonly string[],
      isAgain = false,
    ) => void handOver(threadId, handoff, materialIds, latest.current, isAgain);
    return {
      slug: workspace.slug,
      onNeedAccount: () => latest.current.onNeedAccount(),
      onGoThread: (id: string) => latest.current.onGoThread(id),
      onHandoff,
      // The key parameter hides the component's own key here: the film starts in the conversation
      // the caller names, which need not be the one now open. A folderPath of null becomes an
      // empty string, set after the spread so that it wins over the value in video.
      onVideo(key: string, video: { paths: readonly string[]; folderPath: string | null }, brief: string) {
        const { workspace: now, films } = latest.current;
        beginVideo(key, videoHostOf(key, now.id, films), {
          ...video,
          brief,
          folderPath: video.folderPath ?? '',
        });
      },
      // Takes up a handoff that was offered but not carried out. It reads the conversation again
      // first, then works out the offer from the fresh state and passes it on with isAgain set to
      // true.
      async onResume() {
        const { open: shown } = chat.get();
        // A second press while the first still waits for refresh ends here, so one offer isn't
        // started twice.
        if (!shown || isResuming) return;
        isResuming = true;
        // Another window may have made it meanwhile.
        await refresh(shown.id);
        isResuming = false;
        // The store is read anew after the wait: the person may have gone to another conversation,
        // and a handoff must not start from one that is no longer open.
        const { open: now } = chat.get();
        if (now?.id !== shown.id) return;
        // The offer is asked for again because the refreshed conversation may no longer hold one,
        // in which case nothing is started.
        const offered = offeredHandoff(now, Boolean(latest.current.flow));
        if (offered) onHandoff(now.id, offered.handoff, offered.materialIds, true);
      },
    };
  }, [workspace.slug]);
  // A boolean in place of the function itself: cards is rebuilt when saving becomes possible or
  // impossible, not whenever the parent passes another onSave.
  const canSave = props.onSave !== undefined;
  const cards = useMemo<CardHost>(() => {
    const openPage = (path: string) => latest.current.onOpenPage(path);
    return {
      // Tries three ways in order. A page that isn't an upload opens in the editor, a file that
      // can become a page is converted, and the rest is shown in the side panel. An uploaded page
      // skips the first way even though isPage holds for its path.
      onOpen(artifact) {
        thumbnails.opened(artifact);
        const page = artifact.openPath ?? artifact.path;
        if (artifact.kind !== 'upload' && isPage(page)) openPage(page);
        else if (opensAsPage(artifact))
          void openAttachmentAsPage(artifact, {
            thread: chat.get().open,
            onShowFile: setShownFile,
            onOpenPage: latest.current.openConverted?.() ?? openPage,
          });
        else setShownFile(artifact);
      },
      placeOf: (artifact) => latest.current.placeOf(artifact),
      ...(canSave && { onSave: (artifact) => latest.current.onSave?.(artifact) }),
    };
  }, [thumbnails, canSave]);

  // Takes a prefill once on mounting, since one left before the listener existed would otherwise
  // wait for the next event. The cleanup must remove the same two function objects, which is why
  // they are named constants.
  useEffect(() => {
    takePrefill(host);
    const take = () => takePrefill(host);
    // Clears guestDone before saying anything, so the guest notice goes away as the conversation
    // continues. No text is passed to say here, just as when the dock sends.
    const goOn = () => {
      chat.update((now) => ({ ...now, guestDone: false }));
      void say(host);
    };
    window.addEventListener(CHAT_PREFILL_EVENT, take);
    window.addEventListener(CHAT_CONTINUE_EVENT, goOn);
    return () => {
      window.removeEventListener(CHAT_PREFILL_EVENT, take);
      window.removeEventListener(CHAT_CONTINUE_EVENT, goOn);
    };
  }, [host]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a file belongs to its conversation.
  useEffect(() => setShownFile(null), [key]);

  useEffect(() => {
    if (open) noteTried(open);
  }, [open]);

  // Picks out the kind of the first thing being made, or undefined. The effect below depends on
  // that value alone, so new words in the reply don't run it again.
  const coming = useStore(liveTurns, (turns) => turns.get(key)?.making[0]?.kind);
  useEffect(() => {
    // While Vyr still answers. Without it, the thing is made all the same.
    if (!coming || !inPrivateMode()) return;
    // Loads the maker ahead of need. A failure is dropped because nothing waits for this result:
    // handOver calls loadMakers itself when the handoff comes.
    loadMakers()
      .then(({ makerOf }) => makerOf(coming))
      .catch(() => {});
  }, [coming]);

  const handlers: ChipHandlers = {
    disabled: isReplying,
    onSend: (text) => void say(host, text),
    onAttach: (files, text) => void sayWithFiles(host, files, text),
    onResend: () => void sayAgain(host),
    ...(canSave && {
      onSave() {
        // Searches from the end. With a saved report, an unsaved sheet and then an upload, the
        // upload is passed over and the sheet is saved.
        const unsaved = artifacts.findLast(({ kind, saved }) => kind !== 'upload' && !saved);
        if (unsaved) props.onSave?.(unsaved);
      },
    }),
  };
  // A conversation without an id isn't empty once a turn or a film has begun under its key.
  // Without those two checks the greeting would stand in place of the message just sent.
  const isEmpty = !currentId && !hasTurn && !hasVideo;
  const talk = useRef<HTMLElement>(null);
  useComposerGlide(talk, isEmpty);
  // Broader than isReplying: something being made on this computer or a running build also counts,
  // and offeredHandoff is told so. The dock isn't given this value, and the chips are disabled by
  // isReplying alone.
  const isBusy = isReplying || isMaking || Boolean(flow);
  const offered = open && offeredHandoff(open, isBusy, waiting);
  // While a film is being made in this conversation, the offer of another video is held back. An
  // offer of another kind, such as a document, still reaches Presence.
  const mustWait = isFilming && offered !== null && isVideoHandoff(offered.handoff);
  // The same list stands beside the conversation in a wide window and inside the drawer in a
  // narrow one. Choosing a conversation closes the drawer before going there; in a wide window
  // that changes nothing visible.
  const threads = (
    <ThreadList
      currentId={currentId}
      onGoThread={(id) => {
        setListOpen(false);
        onGoThread(id);
      }}
    />
  );
  return (
    <div className="cht" data-testid="chat" data-chat-busy={isReplying ? '' : undefined}>
      {isWide
        ? threads
        : isListOpen && <ThreadDrawer onClose={() => setListOpen(false)}>{threads}</ThreadDrawer>}
      <section ref={talk} className="cht-talk" data-empty={isEmpty || undefined} aria-label={t('chat.open')}>
        {!isWide && (
          <header className="cht-head">
            <IconButton label={t('chat.threads.label')} testId="chat-threads" onClick={() => setListOpen(true)}>
              <MessagesSquare size={18} aria-hidden="true" />
            </IconButton>
            <ThreadTitle />
            <IconButton label={t('chat.threads.new')} onClick={() => onGoThread('')}>
              <Plus size={18} aria-hidden="true" />
            </IconButton>
          </header>
        )}
        {isEmpty ? (
          <ChatHero key="hero" personName={props.personName} />
        ) : (
          <MessageList key="list" cards={cards}>
            {flow && <div data-testid="chat-flow-slot">{flow}</div>}
            <CowritingLine threadId={currentId} />
            <VideoSlot
              flowKey={key}
              workspaceId={workspace.id}
              films={props.films}
              isBusy={isReplying}
              onHandoff={host.onHandoff}
            />
            <Presence
              turnKey={key}
              last={open?.messages.at(-1)}
              artifacts={artifacts}
              handlers={handlers}
              onChoose={({ text, mode }) => void say(host, text, mode)}
              resume={mustWait ? null : offered}
              onResume={() => void host.onResume()}
              isBusy={isBusy}
            />
          </MessageList>
        )}
        {limit && <LimitNotice key="limit" resetsAt={limit.resetsAt} />}
        {isGuestDone && <GuestNotice key="guest" onNeedAccount={props.onNeedAccount} />}
        <ChatDock
          key="dock"
          slug={workspace.slug}
          kinds={props.kinds}
          placeholder={isWide ? undefined : t('chat.composer.short')}
          onSend={() => void say(host)}
          onStop={() => void stopReply()}
        />
        {isEmpty && <HeroStarters key="starters" makes={props.makes} isFirst={isFirst} handlers={handlers} />}
        {isEmpty && props.example}
      </section>
      {shownFile && <FilePanel artifact={shownFile} onClose={() => setShownFile(null)} />}
    </div>
  );
}

/**
 * Shared by the early load and by handOver. A module that has loaded is kept by the runtime, so
 * the later import answers from the one already there.
 */
const loadMakers = () => import('../../generation/making/make-privately.ts');

/**
 * Takes the title from the list of conversations, not from the open one, so it can stand before
 * the messages are read. A conversation missing from the list gives an empty heading.
 */
function ThreadTitle(): ReactNode {
  const title = useStore(chat, ({ threads, currentId }) => threads.find(({ id }) => id === currentId)?.title);
  return <h1 dir="auto">{title}</h1>;
}

/** What Vyr hands over is built by the service, or made on this computer for whoever keeps their AI there. */
async function handOver(
  threadId: string,
  handoff: ChatHandoff,
  materialIds: readonly string[],
  host: ChatViewProps,
  isAgain: boolean,
): Promise<void> {
  // Comes before the check for private mode, so a film goes through its own flow in either mode.
  // The other handoffs are then split between the service and this computer.
  if (isVideoHandoff(handoff)) return handOverVideo(threadId, handoff, host.workspace.id, host.films);
  if (!inPrivateMode())
    return host.onStartCreate({
      ...createRequestOf(threadId, handoff, materialIds),
      ...(isAgain && { isAgain }),
    });
  // Loaded at this point so that whoever has things built by the service never waits for the code
  // that makes them here.
  const { makePrivately } = await loadMakers();
  await makeHandoffOnDevice(threadId, handoff, { makeFromChat: makePrivately }, host);
}
