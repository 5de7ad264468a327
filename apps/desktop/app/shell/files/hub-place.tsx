// A folder's hub in place of the drive's listing, with the same operations.
import type { ReactNode } from 'react';
import type { DriveBrowserProps } from '../../drive/browser/drive-browser.tsx';
import { FolderHub } from '../../drive/browser/folder/folder-hub.tsx';
import { openFolderHub, showDrive } from '../place/landing.ts';

export function HubPlace(drive: DriveBrowserProps): ReactNode {
  return (
    <FolderHub
      {...drive}
      key={drive.folderPath}
      folderPath={drive.folderPath ?? ''}
      onOpenHub={(path) => void openFolderHub(path)}
      onOpenFolder={(path) => void showDrive('files', path)}
    />
  );
}
