// Whether the open page is on the web, and the way to show everybody what it says now.
import { useEffect, useState } from 'react';
import { parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { createStore, useStore } from '../../core/store.ts';
import { PUBLISH_CHANGED_EVENT } from '../../core/window-events.ts';
import {
  type PublishedLink,
  type PublishedLinkTarget,
  publishedLinkTargetFor,
  UNKNOWN_LINK,
} from '../../exports/published-link.ts';
import { type LiveUpdate, useLiveUpdate } from '../../publishing/published/use-live-update.ts';
import { usePublishedLink } from '../../publishing/published/use-published-link.ts';
import type { OpenFile } from '../open-page/open-file.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { saveState } from '../open-page/saving/save-status.ts';
import { resolveFolder, resolveOwningWorkspaceId } from './folder-facts.ts';
import { publishedUrlOf } from './published-link.ts';

/** Whether the open page is on the web, for those who don't draw it. */
export const openPageLink = createStore<PublishedLink['state']>('unknown');

export function usePageLink(file: OpenFile | null): { link: PublishedLink; update: LiveUpdate } {
  const path = file && !isLocalContext() ? file.filePath : null;
  const target = useLinkTarget(path);
  const { status } = useStore(saveState);
  const inFolder = usePublishedLink(target, file?.isDirty ? 'unsaved' : status);
  const besideFolders = useRootLink(path && segmentsOf(path).length === 2 ? path : null);
  const link = target ? inFolder : besideFolders;
  const { state } = link;
  useEffect(() => {
    openPageLink.set(state);
    return () => openPageLink.set('unknown');
  }, [state]);
  return { link, update: useLiveUpdate(target, link, () => flushPendingSave()) };
}

/** The ids of folders as they were last told, by their paths. Another folder may have the path by now, so each is asked for again. */
const folderIds = new Map<string, string>();

/** Null until the service has told the folder's id. */
function useLinkTarget(path: string | null): PublishedLinkTarget | null {
  const folder = path ? parentOf(path) : '';
  const [, setFound] = useState('');
  useEffect(() => {
    if (!folder.includes('/')) return;
    let isWanted = true;
    resolveFolder(resolveOwningWorkspaceId(folder), folder).then(
      (found) => {
        const id = found && String(found.publicId || found.id);
        if (id) folderIds.set(folder, id);
        else folderIds.delete(folder);
        if (isWanted) setFound(`${folder} ${id}`);
      },
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [folder]);
  return publishedLinkTargetFor({
    currentFilePath: path,
    folderIdFor: (place) => folderIds.get(place),
    workspaceIdFor: resolveOwningWorkspaceId,
  });
}

/** Of a page that lies beside the folders. */
function useRootLink(path: string | null): PublishedLink {
  const [live, setLive] = useState<{ path: string; url: string | null } | null>(null);
  useEffect(() => {
    if (!path) return;
    let isWanted = true;
    const read = (): void => {
      publishedUrlOf(path).then(
        (url) => isWanted && setLive({ path, url }),
        () => {},
      );
    };
    read();
    window.addEventListener(PUBLISH_CHANGED_EVENT, read);
    return () => {
      isWanted = false;
      window.removeEventListener(PUBLISH_CHANGED_EVENT, read);
    };
  }, [path]);
  if (!live || live.path !== path) return UNKNOWN_LINK;
  const { url } = live;
  return url
    ? { state: 'live', url, changed: false, visibility: 'public' }
    : { state: 'not-published', url: null };
}
