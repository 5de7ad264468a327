// What the file viewer may do with a file, and its ways out. One opening of the viewer is one history entry, however
// many files are looked at in it.
import { parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import type { ItemPermissions } from '#shared/files/tree-node.ts';
import { replaceAddress } from '../../core/address/address-bar.ts';
import { itemAddress } from '../../core/address/workspace-address.ts';
import { detectLocale, translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import type { ViewerHost } from '../../drive/viewer/viewer-bar.tsx';
import type { ConversionPhase } from '../../generation/convert/convert-docx.ts';
import { fileQuestion } from '../files/ask-about-file.ts';
import { folderTree } from '../files/tree/folder-tree.ts';
import { handleOpenFilePath, type ViewerEntry } from '../open-page/open-file-path.ts';
import { showDrive } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { sharingViewerOperations } from '../sharing/drive-doors.ts';

/** Shows another file in the open viewer. */
export function onShowFile(filePath: string): Promise<void> {
  const workspace = activeWorkspace.get();
  if (workspace && filePath.startsWith(`${workspace.slug}/`)) {
    const entry: ViewerEntry = { filePath, viewerFrom: viewerOrigin() };
    replaceAddress(itemAddress(workspace, filePath), entry);
  }
  return handleOpenFilePath(filePath, { explicit: true, keepAddress: true });
}

/** Back to where the viewer was opened from; whoever came by the file's address goes to its folder. */
export async function onCloseViewer(): Promise<void> {
  if (viewerOrigin()) return history.back();
  const filePath = place.get().viewedFile ?? '';
  await showDrive('files', segmentsOf(filePath).length > 2 ? parentOf(filePath) : null);
}

/** Makes a page beside a Word file, a PDF or a presentation. Answers its path, or null when the person has been told why not. */
export async function onOpenAsDoc(
  filePath: string,
  onPhase: (now: ConversionPhase) => void,
): Promise<string | null> {
  const { convertFileOnDevice } = await import('../../generation/convert/convert-file.ts');
  return convertFileOnDevice(filePath, { t: translateStandalone, locale: detectLocale() }, onPhase);
}

/** The person may make things beside the file. */
export function viewerCanEdit(filePath: string): boolean {
  return may('create', filePath);
}

/** The person may write in the file itself. */
export function viewerMayWrite(filePath: string): boolean {
  return may('write', filePath);
}

/** The viewer's other buttons, as far as the person may. */
export function viewerOperations(filePath: string): ReturnType<NonNullable<ViewerHost['operationsFor']>> {
  return {
    ...sharingViewerOperations(filePath, (action) => may(action, filePath)),
    askAi: fileQuestion(filePath),
    ...(/\.pptx$/i.test(filePath) && { convert: () => onOpenAsDoc(filePath, () => {}) }),
  };
}

/** Those of the top-level folder that is, or holds, the file; undefined when none is known. */
export function viewedFilePermissions(filePath: string): Partial<ItemPermissions> | undefined {
  const segments = segmentsOf(filePath);
  const at = (path: string) => folderTree.get().folders.find((folder) => folder.path === path)?.permissions;
  return at(filePath) ?? (segments.length >= 3 ? at(segments.slice(0, 2).join('/')) : undefined);
}

/** Without known permissions, everything is allowed to whoever may write in the active workspace, and nothing outside it. */
function may(action: string, filePath: string): boolean {
  const permissions = viewedFilePermissions(filePath);
  if (permissions) return permissions[action] !== false;
  const workspace = activeWorkspace.get();
  return workspace !== null && segmentsOf(filePath)[0] === workspace.slug && workspace.role !== 'VIEWER';
}

function viewerOrigin(): string | undefined {
  return (history.state as Partial<ViewerEntry> | null)?.viewerFrom;
}
