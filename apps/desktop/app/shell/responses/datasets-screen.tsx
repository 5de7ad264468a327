// The person's datasets. A new one belongs to the open page and lies in its folder.
import { type ReactNode, useEffect, useState } from 'react';
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import type { DatasetPlace } from '../../responses/datasets/dataset-creator.tsx';
import { DatasetOverlay } from '../../responses/datasets/dataset-overlay.tsx';
import { accessibleFolders } from '../files/tree/accessible-folders.ts';
import { openFile } from '../open-page/open-file.ts';
import { resolveSourcePage } from './source-page.ts';

export interface DatasetsAbout {
  onOpenPage(pageId: string): Promise<void>;
}

export function DatasetsScreen({ about, onClose }: OverlayProps<DatasetsAbout>): ReactNode {
  const [place, setPlace] = useState<DatasetPlace | null>(null);
  useEffect(() => {
    let isWanted = true;
    void placeOfOpenPage().then((found) => isWanted && setPlace(found));
    return () => {
      isWanted = false;
    };
  }, []);
  return <DatasetOverlay place={place} onOpenPage={about.onOpenPage} onClose={onClose} />;
}

async function placeOfOpenPage(): Promise<DatasetPlace | null> {
  const path = openFile.get()?.filePath;
  const page = path && (await resolveSourcePage(path));
  if (!page) return null;
  const around = accessibleFolders().flat.filter((folder) => isInside(parentOf(path), folder.path));
  const folder = around.sort((a, b) => b.path.length - a.path.length)[0];
  const workspaceId = folder?.workspace?.id ?? activeWorkspace.get()?.id;
  return workspaceId ? { workspaceId, folderId: folder?.id ?? '', pageId: page.id } : null;
}
