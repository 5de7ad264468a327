// Takes pictures of the pages that a conversation has made and that have none yet, while nobody waits for anything.
import { useEffect, useRef, useState } from 'react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { createLogger } from '../../core/log/logger.ts';
import { chatThumbPath, chatThumbsToCapture } from '../../create/chat-thumbs/to-capture.ts';
import { captureMissingThumbnails, isScriptTrustedPath } from '../../drive/viewer/thumbnails/capture-run.ts';

export interface ThumbnailWishes {
  threadId: string;
  artifacts: readonly ChatArtifact[];
  /** The ids of those that are being built. */
  building: ReadonlySet<string>;
  /** Reads a conversation again. */
  refresh(threadId: string): void;
}

/** After something has landed; more may follow. */
export const LAND_SETTLE_MS = 1500;

const log = createLogger('chat');
/** By all screens of this window. */
const attempted = new Set<string>();
/** Built by this window, from what its own person has asked for. */
const ownPages = new Set<string>();

/** Its scripts may run while its picture is taken. */
export function trustBuiltPage(path: string): void {
  ownPages.add(path);
}

/** `opened` is told of each thing that the person opens: its picture is taken at once. */
export function useChatThumbnails(wishes: ThumbnailWishes): { opened(artifact: ChatArtifact): void } {
  const { threadId, artifacts, building } = wishes;
  const latest = useRef(wishes);
  latest.current = wishes;
  const isBusy = useRef(false);
  const [runs, setRuns] = useState(0);
  const capture = useRef(async (paths: readonly string[], force = false) => {
    const of = latest.current.threadId;
    try {
      const allowScripts = (path: string) => ownPages.has(path) || isScriptTrustedPath(path);
      const result = await captureMissingThumbnails(paths, { allowScripts, force });
      log.debug('[chat-thumb] captured', { asked: paths.length, ...result });
      if (result.captured > 0 && latest.current.threadId === of) latest.current.refresh(of);
    } catch (error) {
      log.warn('[chat-thumb] capture failed', String(error).slice(0, 120));
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what has ended lets the next one begin.
  useEffect(() => {
    if (isBusy.current) return;
    const paths = chatThumbsToCapture(artifacts, { attempted, building });
    if (paths.length === 0) return;
    const timer = setTimeout(async () => {
      if (isBusy.current || latest.current.threadId !== threadId) return;
      isBusy.current = true;
      for (const path of paths) attempted.add(path);
      await capture.current(paths);
      isBusy.current = false;
      setRuns((count) => count + 1);
    }, LAND_SETTLE_MS);
    return () => clearTimeout(timer);
  }, [threadId, artifacts, building, runs]);
  const handle = useRef({
    opened(artifact: ChatArtifact) {
      const path = chatThumbPath(artifact);
      if (!path || artifact.thumbnailUrl) return;
      attempted.add(path);
      void capture.current([path], true);
    },
  });
  return handle.current;
}
