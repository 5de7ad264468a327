// Where the person is, for whatever may come up by itself.
import { useMemo } from 'react';
import { specForName } from '#shared/files/file-kind.ts';
import { isExplainerText } from '#shared/motion/explainer/explainer-text.ts';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { useChatFeature } from '../../chat/chat-feature.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import type { FolderEntry } from '../../drive/model/folder-entry.ts';
import { readFoldersCache } from '../../drive/model/folders-cache.ts';
import { motionDoors } from '../../motion/flags.ts';
import type { MomentFacts } from '../../onboarding/moment-host.ts';
import { aiRunning } from '../ai-runs/run-status.ts';
import { folderTree } from '../files/tree/folder-tree.ts';
import { mayEdit, type OpenFile, openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';
import { openPageLink } from '../sharing/page-link.ts';
import { mayPublishFile } from '../sharing/publish-doors.ts';

export function useMomentFacts(): MomentFacts {
  const user = useStore(session, (now) => now.user);
  const file = useStore(openFile);
  const where = useStore(place);
  const chat = useChatFeature();
  const video = useStore(motionDoors, ({ explainers }) => explainers);
  const generating = useStore(aiRunning, ({ active }) => active);
  const busy = useStore(openOverlays, (open) => open.size > 0);
  const kind = useKind(file, generating);
  const isInEditor = file !== null && mayEdit(file) && !where.previewMode && !where.sourceView;
  return {
    user,
    filePath: file?.filePath ?? null,
    editor: isInEditor ? kind : null,
    openedAt: file?.openedAt ?? null,
    previewOpen: file !== null && where.previewMode,
    sourceOpen: where.sourceView,
    presenting: where.presentMode,
    generating,
    canPublish: mayPublishFile(file),
    hasPublished: useHasPublished(),
    viewerIsImage: where.viewedFile !== null && specForName(where.viewedFile).kind === 'image',
    homeVisible: !file && !where.viewedFile && (where.mainPageOpen || where.driveDest !== null),
    busy,
    chat: chat.on,
    video,
    flagsKnown: chat.known,
  };
}

/** Asked once for each opening, and when Vyr has written the page: writing in it doesn't change it. */
function useKind(file: OpenFile | null, generating: boolean): MomentFacts['editor'] {
  // biome-ignore lint/correctness/useExhaustiveDependencies: not with each change of the page.
  return useMemo(() => {
    // An explainer has a studio of its own.
    if (!file || isExplainerText(file.content)) return null;
    const kind = pageKindOfHtml(file.content);
    return kind === 'slides' ? 'deck' : kind;
  }, [file?.opening, generating]);
}

function useHasPublished(): boolean | null {
  const page = useStore(openPageLink);
  const workspace = useStore(activeWorkspace);
  const isListed = useStore(folderTree, ({ folders }) => folders.some(isOwnSite));
  // Whoever comes straight to a page has no list yet, but the one of last time.
  const wasListed = useMemo(
    () => readFoldersCache(workspace?.id ?? '')?.folders.some(isOwnSite) === true,
    [workspace?.id],
  );
  if (isListed || wasListed || page === 'live') return true;
  return page === 'unknown' ? null : false;
}

const isOwnSite = ({ isOwner, isPublished }: FolderEntry): boolean => isOwner && isPublished;
