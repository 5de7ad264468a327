// Whether the open page is on the web, and the way to show everybody what it says now.
import { useEffect, useState } from 'react';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { folderInRoute } from '#shared/service/publishing.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { createStore, useStore } from '../../core/store.ts';
import {
  type PublishedLink,
  type PublishedLinkTarget,
  publishedLinkTargetFor,
} from '../../exports/published-link.ts';
import { type LiveUpdate, useLiveUpdate } from '../../publishing/published/use-live-update.ts';
import { usePublishedLink } from '../../publishing/published/use-published-link.ts';
import type { OpenFile } from '../open-page/open-file.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { saveState } from '../open-page/saving/save-status.ts';
import { resolveFolder, resolveOwningWorkspaceId } from './folder-facts.ts';

/** Whether the open page is on the web, for those who don't draw it. */
export const openPageLink = createStore<PublishedLink['state']>('unknown');

export function usePageLink(file: OpenFile | null): { link: PublishedLink; update: LiveUpdate } {
  const path = file && !isLocalContext() ? file.filePath : null;
  const target = useLinkTarget(path);
  const { status } = useStore(saveState);
  const link = usePublishedLink(target, file?.isDirty ? 'unsaved' : status);
  const { state } = link;
  useEffect(() => {
    openPageLink.set(state);
    return () => openPageLink.set('unknown');
  }, [state]);
  return { link, update: useLiveUpdate(target, link, () => flushPendingSave()) };
}

/** The ids of folders as they were last told, by their paths. Another folder may have the path by now, so each is asked for again. */
const folderIds = new Map<string, string>();

/** Null until the service has told the folder's id. A page beside the folders needs none. */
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
  if (path && !folder.includes('/'))
    return { workspaceId: resolveOwningWorkspaceId(path), folderId: folderInRoute(folder), file: leafOf(path) };
  return publishedLinkTargetFor({
    currentFilePath: path,
    folderIdFor: (place) => folderIds.get(place),
    workspaceIdFor: resolveOwningWorkspaceId,
  });
}
