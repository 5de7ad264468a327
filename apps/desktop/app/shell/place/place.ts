// Where the person is in the application, apart from the open page itself.
import { createStore } from '../../core/store.ts';

export interface Place {
  /** The workspace's main page is shown. */
  mainPageOpen: boolean;
  /** The create composer is open over the main page. */
  createOverlayOpen: boolean;
  /** The teammate's screen is shown. */
  teammateOpen: boolean;
  /** A drive destination: "files", "recent", "starred" … */
  driveDest: string | null;
  /** With "files": the folder shown, as a drive path. */
  driveFolderPath: string | null;
  /** A folder whose hub page is shown. */
  folderHubPath: string | null;
  selectedFolderPath: string | null;
  /** What is selected in the folder tree. */
  selection: TreeSelection;
  /** A file that is no page and is shown in the viewer. */
  viewedFile: string | null;
  /** An outside page shown in the preview. */
  externalPreviewUrl: string | null;
  /** The open page is shown as its source text. */
  sourceView: boolean;
  /** The open page is shown as a reader sees it. */
  previewMode: boolean;
  /** The open page is previewed alone: nothing of the shell stands around it. */
  fullscreenPreview: boolean;
  /** In that preview, its slides are being presented. */
  presentMode: boolean;
}

export type TreeSelection = { kind: 'none' } | { kind: 'file' | 'folder' | 'section'; path: string };

export const NOWHERE: Place = {
  mainPageOpen: false,
  createOverlayOpen: false,
  teammateOpen: false,
  driveDest: null,
  driveFolderPath: null,
  folderHubPath: null,
  selectedFolderPath: null,
  selection: { kind: 'none' },
  viewedFile: null,
  externalPreviewUrl: null,
  sourceView: false,
  previewMode: false,
  fullscreenPreview: false,
  presentMode: false,
};

export const place = createStore<Place>(NOWHERE);

/** Changes some of the place and keeps the rest. */
export function setPlace(change: Partial<Place>): void {
  place.update((now) => ({ ...now, ...change }));
}
