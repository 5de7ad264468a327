// Films in a conversation: the person says which kind it is to be, chooses what it shows, and finds it there when it is made.
import type { ReactNode } from 'react';
import { useEffect, useMemo } from 'react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { PickableFolder } from '../../create/pages/pickable-pages.ts';
import { chatApi } from '../client/chat-api.ts';
import { chat, putArtifact } from '../store/chat-store.ts';
import { isVideoHandoff, lastHandoffOf } from '../store/handoffs.ts';
import type { ChatHandoff } from '../store/turn.ts';
import { letWait, noteBegun } from '../store/waiting-handoffs.ts';
import { chooseVideo } from '../video/choose-video.ts';
import { flowOf, keyNow, videoFlows } from '../video/flow-state.ts';
import { beginVideo, resumeVideo, type VideoHost } from '../video/flow-steps.ts';
import { VideoKindChoice } from '../video/kind-choice.tsx';
import { canBeShown } from '../video/sources.ts';

export interface VideoDoor {
  /** Of the workspace, with their pages and pictures. */
  useFolders(isShown: boolean): readonly PickableFolder[];
  /** True when all that was written in these pages is in their files. */
  saveFirst(paths: readonly string[]): Promise<boolean>;
  /** Where a film goes that is put beside a page. One that has a folder to itself keeps it so. */
  folderBeside(path: string): string;
  /** A film lies there now. */
  onMade(path: string): void;
}

export interface VideoSlotProps {
  /** The conversation's key. */
  flowKey: string;
  workspaceId: string;
  films: VideoDoor;
  /** A reply is being written. */
  isBusy: boolean;
  onHandoff(threadId: string, handoff: ChatHandoff, materialIds: readonly string[]): void;
}

const VideoFlow = lazyNamed(() => import('../video/video-flow.tsx'), 'VideoFlow');
const log = createLogger('slides-video');

export function VideoSlot({ flowKey, workspaceId, films, isBusy, onHandoff }: VideoSlotProps): ReactNode {
  const { t } = useTranslation();
  const isOpen = useStore(videoFlows, (flows) => flows.has(flowKey));
  const open = useStore(chat, (now) => now.open);
  const host = useMemo(() => videoHostOf(flowKey, workspaceId, films), [flowKey, workspaceId, films]);
  useEffect(() => {
    if (host.threadId) resumeVideo(host.threadId, host);
  }, [host]);
  const folders = films.useFolders(isOpen);
  if (isOpen) return <VideoFlow flowKey={flowKey} host={host} folders={folders} />;
  const last = open && lastHandoffOf(open.messages);
  const isNewest = last?.messageId === open?.messages.at(-1)?.id;
  if (!open || !last || !isNewest || isBusy || !isVideoHandoff(last.handoff)) return null;
  const { messageId, handoff, materialIds } = last;
  if (handoff.videoChoice)
    return (
      <VideoKindChoice
        recommended={handoff.videoChoice}
        onPick={(kind) => chooseVideo(open.id, messageId, kind, onHandoff)}
      />
    );
  if (open.artifacts.some((artifact) => artifact.messageId === messageId && isFilm(artifact))) return null;
  return (
    <Button look="outline" testId="video-resume" onClick={() => onHandoff(open.id, handoff, materialIds)}>
      {t('slidesVideo.resume')}
    </Button>
  );
}

/** Of pages that were named, or else of what was attached last. Where the kind is open, the person chooses that first. */
export function handOverVideo(
  threadId: string,
  handoff: ChatHandoff,
  workspaceId: string,
  films: VideoDoor,
): void {
  const { videoChoice, videoFrom, request, into } = handoff;
  if (videoChoice) return;
  if (flowOf(threadId)?.step === 'making') {
    letWait({ threadId, ...handoff });
    showToast(t('chat.flow.busy'), { kind: 'info' });
    return;
  }
  noteBegun({ threadId, ...handoff });
  const paths = videoFrom ? videoFrom.paths.map(String) : attachedLast(threadId);
  beginVideo(threadId, videoHostOf(threadId, workspaceId, films), {
    paths,
    brief: request,
    folderPath: into?.kind === 'folder' ? into.path : '',
  });
}

export function videoHostOf(key: string, workspaceId: string, films: VideoDoor): VideoHost {
  const threadOf = () => (keyNow(key).startsWith('new:') ? undefined : keyNow(key));
  return {
    workspaceId,
    threadId: threadOf(),
    saveFirst: films.saveFirst,
    folderBeside: films.folderBeside,
    onMade({ path, bytes }) {
      films.onMade(path);
      const threadId = threadOf();
      if (!threadId) return;
      chatApi.recordVideo(threadId, { path, bytes }).then(
        ({ artifact }) => putArtifact(threadId, artifact),
        (error) => log.warn('record failed', String(error).slice(0, 120)),
      );
    },
  };
}

function attachedLast(threadId: string): string[] {
  const { open } = chat.get();
  if (open?.id !== threadId) return [];
  const uploads = open.artifacts.filter(({ kind, name }) => kind === 'upload' && canBeShown(name));
  const last = uploads.at(-1)?.messageId;
  return uploads.filter(({ messageId }) => messageId === last).map(({ path }) => path);
}

function isFilm({ fileKind }: ChatArtifact): boolean {
  return fileKind === 'video';
}
