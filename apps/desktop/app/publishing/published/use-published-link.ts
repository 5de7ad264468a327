// Whether the folder or page in front of the person is on the web, kept current while they work on it.
import { useEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { PUBLISH_CHANGED_EVENT } from '../../core/window-events.ts';
import {
  linkFromStatus,
  type PublishedLink,
  type PublishedLinkTarget,
  UNKNOWN_LINK,
} from '../../exports/published-link.ts';

/** So long after a save the service knows the difference from the live copy. */
const AFTER_SAVE_MS = 400;
const log = createLogger('publish');

/** `saveState` is that of the open page; "saved" once a save has landed. */
export function usePublishedLink(target: PublishedLinkTarget | null, saveState: string): PublishedLink {
  const key = target && keyOf(target);
  const [known, setKnown] = useState<{ key: string | null; link: PublishedLink }>({ key, link: UNKNOWN_LINK });
  const link = known.key === key ? known.link : UNKNOWN_LINK;
  const read = useRef<() => void>(() => {});

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the target.
  useEffect(() => {
    if (!target) return;
    let isWanted = true;
    const readNow = async (): Promise<void> => {
      try {
        const { workspaceId, folderId, file } = target;
        const answer = await ask(
          'GET /workspaces/:workspace/folders/:folder/publish/status',
          { workspace: workspaceId, folder: folderId },
          { query: { file: file ?? undefined }, credentials: 'include', silent: true, noRetry: true },
        );
        if (isWanted) setKnown({ key, link: linkFromStatus(answer) });
      } catch (error) {
        const status = statusOf(error);
        if (status) log.debug('[published-link] status read failed', { status });
        else log.warn('[published-link] status read threw');
      }
    };
    read.current = () => void readNow();
    read.current();
    window.addEventListener(PUBLISH_CHANGED_EVENT, read.current);
    window.addEventListener('focus', read.current);
    const hear = read.current;
    return () => {
      isWanted = false;
      window.removeEventListener(PUBLISH_CHANGED_EVENT, hear);
      window.removeEventListener('focus', hear);
    };
  }, [key]);

  const isLive = link.state === 'live';
  useEffect(() => {
    if (saveState !== 'saved' || !isLive) return;
    const timer = setTimeout(() => read.current(), AFTER_SAVE_MS);
    return () => clearTimeout(timer);
  }, [saveState, isLive]);
  return link;
}

function keyOf({ workspaceId, folderId, file }: PublishedLinkTarget): string {
  return `${workspaceId}|${folderId}|${file ?? ''}`;
}
